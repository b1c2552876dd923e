let view = 'Deriri';
let notice: string | undefined;

/** Names what the page shows, in its title: the innermost part first, such as a post of the blog, and then its section. */
export function nameView(...parts: (string | null | undefined)[]): void {
  view = [...parts.filter(Boolean), 'Deriri'].join(' – ');
  document.title = notice ?? view;
}

/** Shows a text as the title in whatever view, until it is called without one. */
export function showInTitle(text: string | undefined): void {
  notice = text;
  document.title = notice ?? view;
}
