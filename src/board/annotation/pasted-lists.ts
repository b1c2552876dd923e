/** The bullets of the first, second and third level. */
const BULLETS = ['•·', '◦', '▪'];

/** Makes lists of lines that have their bullets and numbers as text. */
export function makeLists(pasted: HTMLElement): void {
  /** The lists that the next item may continue, from the outermost to the innermost. */
  let open: { level: number; element: Element }[] = [];
  for (const line of pasted.querySelectorAll<HTMLElement>('p, h1, h2, h3, h4, h5, h6')) {
    const { level, sign } = takeSign(line) ?? {};
    if (!level || !sign) continue;
    if (/^H\d$/.test(line.tagName)) {
      line.prepend(`${sign} `); // the number of a heading
      continue;
    }
    if (line.previousElementSibling !== open[0]?.element) open = [];
    while (open.length > 1 && (open.at(-1)?.level ?? 0) > level) open.pop();
    const tag = /\w[.)]$/.test(sign) ? 'ol' : 'ul';
    let list = open.at(-1);
    const isInner = list !== undefined && list.level < level;
    if (!list || isInner || list.element.localName !== tag) {
      const element = document.createElement(tag);
      element.setAttribute('start', sign.match(/\d+/g)?.at(-1) ?? '1'); // 1 in "2.1."
      if (isInner) list?.element.lastElementChild?.append(element);
      else if (open.pop()) list?.element.after(element);
      else line.before(element);
      list = { level, element };
      open.push(list);
    }
    list.level = level;
    const item = document.createElement('li');
    list.element.append(item);
    item.append(line);
  }
  // Some programs put an inner list beside the items. Without one before it, it is a part of the outer list.
  for (const list of pasted.querySelectorAll(':is(ul, ol) > :is(ul, ol):first-child')) {
    list.replaceWith(...list.childNodes);
  }
}

/** Takes the bullet or number from the start of a line. Returns undefined for other lines, also for moves. */
function takeSign(line: HTMLElement): { level: number; sign: string } | undefined {
  const [, level] = /mso-list:[^;:]*level(\d)/.exec(line.getAttribute('style') ?? '') ?? [];
  const mark = level && line.querySelector('[style*="mso-list"]');
  const [bullet = ''] = /^[•·◦▪](?=\s)/.exec(line.textContent.trimStart()) ?? [];
  const sign = mark ? mark.textContent.trim() : bullet;
  if (mark) mark.remove();
  if (!sign) return undefined;
  const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT);
  for (let text = texts.nextNode(); text; text = texts.nextNode()) {
    text.textContent = (text.textContent ?? '').replace(/^[\s•·◦▪]+/, '');
    if (text.textContent) break;
  }
  return { level: Number(level ?? BULLETS.findIndex((kind) => kind.includes(sign)) + 1), sign };
}
