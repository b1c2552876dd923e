/** The bullets of the first, second and third level. */
const BULLETS = ['•·', '◦', '▪'];

/** Makes lists of lines that have their bullets and numbers as text. */
export function makeLists(pasted: HTMLElement): void {
  // A heading keeps its number.
  for (const heading of pasted.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6')) {
    const { sign } = takeSign(heading) ?? {};
    if (sign) heading.prepend(`${sign} `);
  }
  /** The lists that the next item may continue, from the outermost to the innermost. */
  let open: { level: number; element: Element }[] = [];
  for (const line of pasted.querySelectorAll('p')) {
    const { level, sign } = takeSign(line) ?? {};
    if (!level || !sign) continue;
    if (line.previousElementSibling !== open[0]?.element) open = [];
    while (open.length > 1 && (open.at(-1)?.level ?? 0) > level) open.pop();
    let list: Element = document.createElement(/\w[.)]$/.test(sign) ? 'ol' : 'ul');
    list.setAttribute('start', sign.match(/\d+/g)?.at(-1) ?? '1'); // 1 in "2.1."
    const last = open.at(-1);
    if (!last) line.before(list);
    else if (last.level < level) last.element.lastElementChild?.append(list);
    else {
      open.pop();
      if (last.element.localName === list.localName) list = last.element;
      else last.element.after(list);
    }
    open.push({ level, element: list });
    const item = document.createElement('li');
    list.append(item);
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
