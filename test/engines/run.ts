// Runs the page tests in WebKit and Firefox. Name an engine, parts of paths, or both, to run only these:
//   npm run test:engines -- webkit dialog
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { firefox, webkit } from 'playwright';

/**
 * An engine can run if the file at `ownBuild` exists or `debianProgram` is on the path. The keys
 * are also the words of the command line and the names of the Vitest projects.
 */
const ENGINES = {
  webkit: {
    ownBuild: webkit.executablePath(),
    debianProgram: 'WebKitWebDriver',
    debianPackages: ['webkit2gtk-driver', 'gir1.2-webkit2-4.1', 'python3-gi', 'xvfb'],
  },
  firefox: {
    ownBuild: firefox.executablePath(),
    debianProgram: 'firefox-esr',
    debianPackages: ['firefox-esr'],
  },
};
type Engine = keyof typeof ENGINES;

/**
 * A program that can't be started has the status null, so it counts as failed.
 */
const run = (command = '', ...args: string[]) => spawnSync(command, args, { stdio: 'inherit' }).status === 0;
const isOnPath = (program: string) => spawnSync('which', [program]).status === 0;
const hasOwnBuild = (engine: Engine) => existsSync(ENGINES[engine].ownBuild);

function install(engines: Engine[]): boolean {
  if (run(process.execPath, 'node_modules/playwright/cli.js', 'install', ...engines)) return true;
  // Debian's packages need root and apt-get. Where `getuid` doesn't exist, as on Windows, this
  // gives up, too.
  if (process.getuid?.() !== 0 || !isOnPath('apt-get')) return false;
  console.log("Playwright's builds can't be downloaded. Installing Debian's packages instead.");
  const packages = engines.flatMap((engine) => ENGINES[engine].debianPackages);
  return (
    run('apt-get', 'update', '-qq') && run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...packages)
  );
}

const isEngine = (word: string): word is Engine => word in ENGINES;
const words = process.argv.slice(2);
/**
 * "webkit dialog" runs WebKit with the filter "dialog"; "dialog" alone runs both engines with it.
 */
const engines = words.some(isEngine) ? words.filter(isEngine) : (Object.keys(ENGINES) as Engine[]);
const missing = engines.filter((engine) => !hasOwnBuild(engine) && !isOnPath(ENGINES[engine].debianProgram));
// Installs only what is missing, and stops before Vitest starts if that fails.
if (missing.length > 0 && !install(missing)) process.exit(1);

const projects = engines.flatMap((engine) => ['--project', engine]);
const vitest = [process.execPath, 'node_modules/vitest/vitest.mjs', 'run', '--config', 'test/engines/vitest.config.ts'];
const others = words.filter((word) => !isEngine(word));
// Passes on whether the tests succeeded, as an exit code.
process.exit(run(...vitest, ...projects, ...others) ? 0 : 1);
