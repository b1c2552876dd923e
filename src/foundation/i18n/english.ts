// A table is built while its file loads, before the catalogue is there. So it holds English texts, which are translated
// when they are read. These functions return their texts unchanged. They only mark them for `npm run texts`, which
// searches the source for texts to translate.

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
