// Makes the files of public/sounds from sine waves. Needs the encoder `lame` on the PATH:
//   npx tsx tools/sounds.ts
import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

const RATE = 44_100;
const ATTACK = 0.001;
const FADE = 0.02;

/** One way in which a struck body rings. After `decay` seconds it has fallen to 1/e; it is struck at `at` seconds. */
interface Mode {
  hertz: number;
  level: number;
  decay: number;
  at: number;
}

interface Sound {
  seconds: number;
  /** The largest sample, where 1 would clip. */
  peak: number;
  modes: Mode[];
}

type Body = [ratio: number, level: number, decay: number][];

/** A piece on a board: many modes out of tune with each other, which die too soon to be heard as a note. */
const WOOD: Body = [
  [0.52, 0.5, 0.014],
  [1, 1, 0.011],
  [1.47, 0.75, 0.008],
  [2.09, 0.6, 0.0065],
  [2.83, 0.45, 0.005],
  [3.71, 0.3, 0.0035],
  [5.3, 0.16, 0.0022],
  [7.4, 0.08, 0.0014],
];

/** A wooden bar under a soft mallet, tuned as a marimba's. */
const BAR: Body = [
  [1, 1, 0.07],
  [4, 0.18, 0.02],
  [9.2, 0.03, 0.006],
];

/** Brighter, to be noticed by a player who is thinking of something else. */
const BLEEP: Body = [
  [1, 1, 0.03],
  [2, 0.45, 0.025],
  [3, 0.25, 0.02],
];

function strike(body: Body, hertz: number, at = 0, force = 1): Mode[] {
  return body.map(([ratio, level, decay]) => ({ hertz: hertz * ratio, level: level * force, decay, at }));
}

/** Notes, in semitones above the middle C, one every `gap` seconds. */
function tune(body: Body, notes: number[], gap: number, peak: number): Sound {
  const modes = notes.flatMap((note, i) => strike(body, 261.63 * 2 ** (note / 12), i * gap));
  return { modes, peak, seconds: Math.max(...modes.map(({ at, decay }) => at + 5 * decay)) };
}

// Little lies below 400 Hz, which a phone's loudspeaker would not play.
const SOUNDS: Record<string, Sound> = {
  'movesounds/white': { seconds: 0.09, peak: 0.55, modes: strike(WOOD, 470) },
  'movesounds/black': { seconds: 0.09, peak: 0.55, modes: strike(WOOD, 420) },
  // Piece against piece, then piece on board.
  'takesounds/take': { seconds: 0.13, peak: 0.7, modes: [...strike(WOOD, 820, 0, 0.7), ...strike(WOOD, 450, 0.038)] },
  'analysis/finished': tune(BAR, [16, 23], 0.1, 0.4),
  'playing/gameStarted': tune(BAR, [12, 12, 19], 0.11, 0.55),
  'playing/gameWon': tune(BAR, [12, 16, 19, 24], 0.09, 0.5),
  'playing/gameLost': tune(BAR, [15, 12, 8], 0.14, 0.45),
  'playing/gameDrawn': tune(BAR, [14, 14], 0.17, 0.45),
  'playing/timeWarning': tune(BLEEP, [23, 23, 23], 0.12, 0.6),
  'playing/chatArrived': tune(BAR, [21, 26], 0.06, 0.35),
  'playing/seekArrived': tune(BLEEP, [19], 0, 0.35),
};

/** The value of a mode at a moment. A strike swells for a short time, because a sudden start would click. */
function ring({ hertz, level, decay, at }: Mode, time: number): number {
  const age = time - at;
  if (age < 0) return 0;
  return level * Math.min(1, age / ATTACK) * Math.exp(-age / decay) * Math.sin(2 * Math.PI * hertz * age);
}

/** The sound as 16-bit samples, faded to nothing at its end. */
function render({ seconds, peak, modes }: Sound): Int16Array {
  const wave = Array.from({ length: Math.round(seconds * RATE) }, (_, i) => {
    const time = i / RATE;
    return Math.min(1, (seconds - time) / FADE) * modes.reduce((sum, mode) => sum + ring(mode, time), 0);
  });
  const gain = (peak * 0x7fff) / Math.max(...wave.map(Math.abs));
  return Int16Array.from(wave, (sample) => Math.round(sample * gain));
}

for (const [name, sound] of Object.entries(SOUNDS)) {
  const file = fileURLToPath(new URL(`../public/sounds/${name}.mp3`, import.meta.url));
  mkdirSync(dirname(file), { recursive: true });
  // The encoder stores its own delay only in a file. Players then skip it. A pipe would leave 25 ms of silence.
  const format = ['-r', '-s', String(RATE / 1000), '-m', 'm', '-V', '4'];
  execFileSync('lame', ['--quiet', ...format, '-', file], { input: render(sound), stdio: 'pipe' });
}
