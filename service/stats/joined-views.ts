import type { SavedPanel, StatsView, ViewsChange } from '../../src/stats/records.ts';

/**
 * Merges what two devices have made of the same views. `given` is what one of them has made of `before`, where it has
 * added or changed the panels with the ids `changed`. `kept` is what the others have made of it. If both have changed the
 * same panel, or the order of a view, `given` counts.
 */
export function joinViews(
  given: StatsView[],
  before: ViewsChange['before'],
  changed: ReadonlySet<string>,
  kept: StatsView[],
): StatsView[] {
  const isNew = ({ viewName }: StatsView) => ![...given, ...before].some((view) => view.viewName === viewName);
  const joined = given.map(({ viewName, panels }) => {
    const isSame = (view: { viewName: string }) => view.viewName === viewName;
    const ids = before.find(isSame)?.ids ?? [];
    return { viewName, panels: joinPanels(panels, ids, changed, kept.find(isSame)?.panels ?? []) };
  });
  return [...joined, ...kept.filter(isNew)];
}

function joinPanels(
  given: SavedPanel[],
  before: string[],
  changed: ReadonlySet<string>,
  kept: SavedPanel[],
): SavedPanel[] {
  const find = (panels: SavedPanel[], wanted: string) => panels.find(({ id }) => id === wanted);
  const latest = ({ id }: SavedPanel) => (changed.has(id) && find(given, id)) || find(kept, id) || [];
  if (given.map(({ id }) => id).join() === before.join()) return kept.flatMap(latest);
  const added = kept.filter(({ id }) => !before.includes(id) && !find(given, id));
  return [...added, ...given.flatMap(latest)];
}
