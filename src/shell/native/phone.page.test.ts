/*
 * Runs the real plugin libraries against a faked native side, and checks which calls reach it when
 * texts and files are shared.
 */
import { expect, test, vi } from 'vitest';
import { MoveListDisplay } from '../../board/notation/move-list.ts';
import { fileSaver } from '../../foundation/storage/download.ts';

const URI = 'file:///cache/game.pgn';
/**
 * Answers every call alike; only the one that writes a file needs the address.
 */
const nativePromise = vi.fn(async (_plugin: string, _method: string, _options: object) => ({ uri: URI }));
const plugin = (name: string, method: string) => ({ name, methods: [{ name: method, rtype: 'promise' }] });

// The library looks for the phone as it loads.
Object.assign(window, {
  androidBridge: {},
  Capacitor: { nativePromise, PluginHeaders: [plugin('Filesystem', 'writeFile'), plugin('Share', 'share')] },
});
// A static import would run before the assignment above, and the library would find no phone.
await import('./phone.ts');

test("texts and files reach the phone's share sheet, files byte for byte", async () => {
  const text = { title: 'game.pgn', text: '1. e4', dialogTitle: 'Share PGN' };
  await MoveListDisplay.nativeShare?.share(text);
  // In UTF-8, "é" takes two bytes, so the name has five: a conversion by characters would give
  // other Base64.
  await fileSaver.native?.(new Blob(['Réti']), 'game.pgn');
  expect(nativePromise.mock.calls).toEqual([
    ['Share', 'share', text],
    ['Filesystem', 'writeFile', { path: 'game.pgn', data: 'UsOpdGk=', directory: 'CACHE' }],
    ['Share', 'share', { title: 'game.pgn', files: [URI] }],
  ]);
});

test('a share sheet that the user closes is no failure, one that breaks is', async () => {
  const save = (message: string) => {
    // The first answer goes to writing the file, the second to the share sheet.
    nativePromise.mockResolvedValueOnce({ uri: URI }).mockRejectedValueOnce(new Error(message));
    return fileSaver.native?.(new Blob([]), 'game.pgn');
  };
  await expect(save('Share canceled')).resolves.toBeUndefined();
  await expect(save('No space left')).rejects.toThrow('No space left');
});
