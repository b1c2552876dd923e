import { parseArgs } from 'node:util';

/** Reads the options of a script. `defaults` has their names and default values. The file for `--out` must be given. */
export function readOptions<Name extends string>(defaults: Record<Name, string>): Record<Name | 'out', string> {
  const texts = Object.entries<string>({ out: '', ...defaults });
  const options = Object.fromEntries(texts.map(([name, text]) => [name, { type: 'string', default: text } as const]));
  const { values } = parseArgs({ options });
  if (!values.out) throw new Error('Name a file with --out');
  return values as Record<Name | 'out', string>;
}
