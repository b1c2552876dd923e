import { spawnSync } from 'node:child_process';
import { parseArgs } from 'node:util';

/** The folder in which the service keeps its data, unless `--data` names another one. */
const USUAL_FOLDER = 'data';

// --data FOLDER stores everything there, --phone also serves other devices, --test takes faults by POST /test/fault and
// stores nothing.
const OPTIONS = { data: { type: 'string' }, phone: { type: 'boolean' }, test: { type: 'boolean' } } as const;

/** Reads the options of the command line, and the addresses in environment variables. Ends the process if one is wrong. */
export function readOptions() {
  const { data, phone, test } = readArguments();
  const origin = readOrigin('ORIGIN');
  const appOrigin = readOrigin('APP_ORIGIN');
  if (test && (phone || origin)) stop('--test lets everybody break the service. Use it without --phone and ORIGIN.');
  if (appOrigin && !origin) stop('APP_ORIGIN needs ORIGIN, too: see android/README.md.');
  checkEngine();
  return { data: data || (test ? undefined : USUAL_FOLDER), phone, test, origin, appOrigin };
}

/** Ends the process, and says why. */
export function stop(reason: string): never {
  console.error(reason);
  process.exit(1);
}

function readArguments() {
  try {
    return parseArgs({ args: [...takenByNpm(), ...process.argv.slice(2)], options: OPTIONS }).values;
  } catch (error) {
    return stop((error as Error).message);
  }
}

/**
 * The options that npm has taken for its own, because the separate dashes were missing: `npm start --phone`. Of
 * `--data FOLDER`, npm still passes on the folder. So `--data` comes last here, just before it.
 */
function takenByNpm(): string[] {
  return ['phone', 'test', 'data'].flatMap((name) => {
    const value = process.env[`npm_config_${name}`];
    if (!value) return [];
    return value === 'true' ? `--${name}` : `--${name}=${value}`;
  });
}

/** Reads an address such as "https://chess.example" from an environment variable. */
function readOrigin(name: string): string | undefined {
  const value = process.env[name];
  if (!value) return undefined;
  if (/^https?:\/\/[^/]+\/?$/i.test(value) && URL.canParse(value)) return new URL(value).origin;
  return stop(`${name} can't be "${value}". It is an address such as https://chess.example`);
}

/** Ends the process if ENGINE names no chess engine. Otherwise players would wait for one in vain. */
function checkEngine(): void {
  const { ENGINE } = process.env;
  if (!ENGINE) return;
  const { stdout } = spawnSync(ENGINE, { input: 'uci\nquit\n', timeout: 10_000, encoding: 'utf8' });
  if (!stdout?.includes('uciok')) stop(`ENGINE can't be "${ENGINE}". It is the path of a program that speaks UCI.`);
}
