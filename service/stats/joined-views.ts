import type { SavedPanel, StatsView } from '../../src/stats/records.ts';

/**
 * Merges what two devices have made of the same views. `given` is what one of them has made of `before`, `kept` what
 * the others have. If both have changed the same panel, or the order of a view, `given` counts.
 */
export function joinViews(given: StatsView[], before: StatsView[], kept: StatsView[]): StatsView[] {
  const panelsIn = (views: StatsView[], name: string) => views.find(({ viewName }) => viewName === name)?.panels ?? [];
  const isNew = ({ viewName }: StatsView) => ![...given, ...before].some((view) => view.viewName === viewName);
  const joined = given.map(({ viewName, panels }) => ({
    viewName,
    panels: joinPanels(panels, panelsIn(before, viewName), panelsIn(kept, viewName)),
  }));
  return [...joined, ...kept.filter(isNew)];
}

function joinPanels(given: SavedPanel[], before: SavedPanel[], kept: SavedPanel[]): SavedPanel[] {
  const find = (panels: SavedPanel[], wanted: string) => panels.find(({ id }) => id === wanted);
  const changed = given.filter((panel) => JSON.stringify(panel) !== JSON.stringify(find(before, panel.id)));
  const latest = ({ id }: SavedPanel) => find(changed, id) ?? find(kept, id) ?? [];
  const idsOf = (panels: SavedPanel[]) => panels.map(({ id }) => id).join();
  if (idsOf(given) === idsOf(before)) return kept.flatMap(latest);
  const added = kept.filter(({ id }) => !find(before, id) && !find(given, id));
  return [...added, ...given.flatMap(latest)];
}
