/*
 * Checks how the sound player gets leave to sound, what becomes of sounds that are wanted too
 * early, and how it deals with lost or broken files. Spies stand in for the state of the audio
 * context and, where a failure is needed, for the network. Loading gives the tests no signal, so
 * several of them ask for a sound again and again until a count or the log changes. The last test
 * uses no player: it decodes the sound files themselves and measures them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { whenIdle } from '../util/next-turn.ts';
import { SoundPlayer } from './sound.ts';

// The spies sit on shared prototypes, so a state that one test has faked would otherwise reach the
// players of the next.
afterEach(() => void vi.restoreAllMocks());

// Must come first: from then on, the page has its audio context.
test('in Safari, the first touch itself asks for leave to sound', async () => {
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  vi.spyOn(AudioContext.prototype, 'state', 'get').mockReturnValue('suspended');
  const resume = vi.spyOn(AudioContext.prototype, 'resume').mockResolvedValue();
  new SoundPlayer().createSound('takesounds/take');
  await new Promise<void>(whenIdle);
  document.body.click();
  // Counted right after the click, without a wait: a request that is put off to a later turn would
  // be missing here.
  expect(resume).toHaveBeenCalledTimes(1);
});

test('a sound plays by its name and its alias once it is loaded, and only while the player is on', async () => {
  const started = vi.spyOn(AudioBufferSourceNode.prototype, 'start').mockReturnValue();
  vi.spyOn(AudioContext.prototype, 'state', 'get').mockReturnValue('running');
  const logged = vi.spyOn(console, 'warn').mockReturnValue();
  const player = new SoundPlayer();
  player.createSound('takesounds/take', 'takePiece');
  // No turn has passed since `createSound`, so the file can't have arrived yet, and this call ends
  // in the log.
  player.playSound('takePiece');
  expect(logged.mock.calls.flat()).toContain('had no sound for soundname');
  const play = () => {
    player.playSound('takePiece');
    return started.mock.calls.length;
  };
  // Each poll asks for the sound again. Polling stops at the first start, so the count is exactly
  // 1.
  await expect.poll(play).toBe(1);
  // Drops the start that the poll has caused, so the counts below begin at 0.
  started.mockClear();
  player.setEnabled(false);
  player.playSound('takePiece');
  expect(started).not.toHaveBeenCalled();
  player.setEnabled(true);
  // One start by the alias and one by the name make the two that are expected.
  player.playSound('takePiece');
  player.playSound('takesounds/take');
  expect(started).toHaveBeenCalledTimes(2);
});

test('a page that may make no sound yet does not keep them all for the first tap', async () => {
  const started = vi.spyOn(AudioBufferSourceNode.prototype, 'start').mockReturnValue();
  vi.spyOn(AudioContext.prototype, 'state', 'get').mockReturnValue('suspended');
  // Settles what `resume` returns, so the test decides when the page gets its leave.
  let allow = () => {};
  const allowed = new Promise<void>((resolve) => {
    allow = resolve;
  });
  vi.spyOn(AudioContext.prototype, 'resume').mockReturnValue(allowed);
  const player = new SoundPlayer();
  player.createSound('takesounds/take');
  const log = vi.spyOn(console, 'warn').mockReturnValue();
  // The log is emptied before each try, so an empty log afterwards means that this very call has
  // found the sound.
  const isLoaded = () => {
    log.mockClear();
    player.playSound('takesounds/take');
    return log.mock.calls.length === 0;
  };
  await expect.poll(isLoaded).toBe(true);
  const now = performance.now();
  // The sound that the poll asked for is now five seconds old, and the one wanted next is new.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now + 5000);
  player.playSound('takesounds/take');
  allow();
  await allowed;
  // Gives callbacks that wait for the leave another turn before the starts are counted.
  await Promise.resolve();
  clock.mockRestore();
  // Two calls found the sound, the last one of the poll and the one five seconds later, but the
  // leave starts only one.
  expect(started).toHaveBeenCalledTimes(1);
});

test('each touch asks for leave to sound, until the page has it', async () => {
  const state = vi.spyOn(AudioContext.prototype, 'state', 'get').mockReturnValue('suspended');
  const resume = vi.spyOn(AudioContext.prototype, 'resume').mockResolvedValue();
  new SoundPlayer().createSound('takesounds/take');
  await new Promise<void>(whenIdle);
  document.body.click();
  await expect.poll(() => resume.mock.calls.length).toBe(1);
  document.body.click();
  // The page has its leave before the third tap, so three taps make two requests.
  state.mockReturnValue('running');
  document.body.click();
  expect(resume).toHaveBeenCalledTimes(2);
});

test('a sound whose file was lost on the way is fetched again when it is wanted', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Only the first fetch fails. Later ones go through to the real `fetch`.
  const fetched = vi.spyOn(window, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const player = new SoundPlayer();
  player.createSound('playing/gameStarted', 'gameStarted');
  await expect.poll(() => fetched.mock.calls.length).toBe(1);
  const play = () => {
    player.playSound('gameStarted');
    return fetched.mock.calls.length;
  };
  await expect.poll(play).toBe(2);
});

test('players that want the same sound fetch it once', async () => {
  // An answer that never comes keeps the first fetch under way while the second player asks for
  // the same sound.
  const fetched = vi.spyOn(window, 'fetch').mockReturnValue(new Promise(() => {}));
  for (const player of [new SoundPlayer(), new SoundPlayer()]) player.createSound('wanted-twice');
  await new Promise<void>(whenIdle);
  expect(fetched).toHaveBeenCalledOnce();
});

test.each([
  ['is missing', new Response('', { status: 404 }), 'Error loading sound /sounds/x.mp3'],
  ['is no sound', new Response('<html>'), 'Error deocde audio sound /sounds/x.mp3'],
])('a file that %s ends in a log line', async (_, reply, line) => {
  vi.spyOn(window, 'fetch').mockResolvedValue(reply);
  // Resolves with the arguments of the first logged error, which also tells the test when loading
  // has ended.
  const logged = new Promise((done) => vi.spyOn(console, 'error').mockImplementation((...parts) => done(parts)));
  new SoundPlayer().createSound('x');
  // The arguments are a list, so one of them must equal the line in full, with its spelling.
  expect(await logged).toContain(line);
});

test.each([
  'movesounds/white',
  'movesounds/black',
  'takesounds/take',
  'analysis/finished',
  'playing/gameStarted',
  'playing/gameWon',
  'playing/gameLost',
  'playing/gameDrawn',
  'playing/timeWarning',
  'playing/chatArrived',
  'playing/seekArrived',
])('%s is small and short, begins at once, does not clip and ends in silence', async (name) => {
  const file = await (await fetch(`/sounds/${name}.mp3`)).arrayBuffer();
  expect(file.byteLength).toBeLessThan(8000);
  // Decoding converts the sound to the rate of this context, so the sample counts below hold for
  // whatever rate a file has.
  const sound = await new OfflineAudioContext(1, 1, 44_100).decodeAudioData(file);
  const levels = sound.getChannelData(0).map(Math.abs);
  // At 44,100 samples a second, 88 samples last 88 / 44,100 s, which is about 2 ms.
  const twoMs = 88;
  expect(sound.duration).toBeLessThan(0.8);
  // Silence at the start of a file would make the sound lag behind the move.
  expect(Math.max(...levels.subarray(0, twoMs))).toBeGreaterThan(0.05);
  expect(Math.max(...levels)).toBeLessThan(0.9);
  // A sound that is cut off at a higher level ends in an audible click.
  expect(Math.max(...levels.subarray(-twoMs))).toBeLessThan(0.002);
});
