// A table can't be translated while its file loads, so it holds English texts and they are translated when they are
// read. These marks change nothing: they show such texts to `npm run texts`, which only sees what is written out.

/** Marks a text, or all the texts of a list or record, for `translate` and `translateSub`. */
export function english<const T>(texts: T): T {
  return texts;
}

/** Marks the two forms of a text for `translatePlural`. */
export function englishForms(one: string, many: string): [one: string, many: string] {
  return [one, many];
}

/** Marks a text for `translateContext`. */
export function englishIn(context: string, text: string): [context: string, text: string] {
  return [context, text];
}
