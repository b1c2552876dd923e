/*
 * Turns a problem's title and the counters of its set into what the screen shows. Plain text goes
 * through the markdown renderer and may be drawn a second time once the parser arrives, while a
 * title that comes as HTML waits for the sanitiser, which is imported on demand. Counters are
 * returned as markup for the caller to place.
 */
import { markdownArrived, renderText } from '../../board/markdown/comment-text.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup, trusted } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { ProblemRecord, ProblemSetCounters } from '../records.ts';

const log = new Logger('chess-problems');

/** Shows a text in markdown. If the parser hasn't loaded yet, shows the text again when it has. */
export function fillMarkdown(place: Element, text: string, adapt = (markup: Markup) => markup): void {
  fill(place, adapt(renderText(text, () => undefined)));
  const rough = place.querySelector('.ov-comment-unformatted');
  // If other content has replaced the rough text meanwhile, it is no longer inside `place`, and
  // the late parser must not overwrite what is there now.
  if (rough) void markdownArrived.then(() => place.contains(rough) && fillMarkdown(place, text, adapt));
}

/** Shows a problem's title, or none. */
export function fillTitle(
  place: Element,
  { problem_title: text = '', problem_title_html: markup }: ProblemRecord,
): void {
  if (!markup) {
    // A title is a single line, so its paragraph is unwrapped: `<p>Mate in 2</p>` becomes `Mate in
    // 2`.
    fillMarkdown(place, text, (title) => trusted(String(title).replace(/^<p>(.*)<\/p>\s*/s, '$1')));
    return;
  }
  // Each call fills its own holder. If another title replaces it before the import resolves, the
  // late markup lands in a detached element.
  const holder = document.createElement('div');
  place.replaceChildren(holder);
  import('../../foundation/sanitise.ts').then(
    ({ sanitise }) => fill(holder, sanitise(markup.replace(/<br><br>$/, '<br>'))),
    (error) => log.error(error, 'could not show a title'),
  );
}

/** The progress in a set, as text. */
export function describeCounters({
  numberProblems,
  numberLearning,
  numberScheduled,
  loopCounter,
}: ProblemSetCounters): Markup {
  if (numberLearning !== undefined) {
    return html`${translateSub(
      '{NUMBER_PROBLEMS} in set ( Learning: {NUMBER_LEARNING}, Scheduled: {NUMBER_SCHEDULED} )',
      { NUMBER_PROBLEMS: numberProblems, NUMBER_LEARNING: numberLearning, NUMBER_SCHEDULED: numberScheduled },
    )}`;
  }
  if (numberProblems === undefined) return html``;
  const size = translateSub('{NUMBER_PROBLEMS} in set', { NUMBER_PROBLEMS: numberProblems });
  if (loopCounter === undefined) return html`${size}`;
  // The counter starts at zero, so 0 reads "Loop 1".
  const loop = translateSub('Loop {LOOP_COUNTER}', { LOOP_COUNTER: loopCounter + 1 });
  const settings = { iconOnly: true, iconName: 'tune', tooltip: translate('Loop settings') };
  return html`${size}, ${loop}${ButtonElement.create(settings, 'ov-loop-settings-button')}`;
}
