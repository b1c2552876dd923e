/*
 * Tests the chat of one game without rooms or a network. `say` sends a line through `SentLines`,
 * which decides its outcome, and then through `RoomChat`, which passes it to the callers. What
 * they get ends up in `heard`, in order, so the tests empty that list before they look at a
 * `recall` or `release`.
 */
import { expect, test } from 'vitest';
import { SentLines } from '../sent-lines.ts';
import type { Caller } from '../switchboard.ts';
import { readXml } from '../xml.ts';
import { Game } from './game.ts';
import { RoomChat } from './room-chat.ts';

/** Opens the room of a game between Ann and Bob, with Eve as an onlooker. `heard` lists who got which line. */
function openRoom() {
  const terms = { initTime: 300, perMoveTime: 0, maxTime: 0, rated: false, position: '', ply: 1, moves: [] };
  const players = { white: 'ann', black: 'bob', ratings: { white: 1500, black: 1500 }, times: { white: 9, black: 9 } };
  const game = new Game({ ...terms, ...players, id: 'g1' });
  const chat = new RoomChat(game);
  const heard: string[] = [];
  const callers = ['ann', 'bob', 'eve'].map((name): Caller => {
    const send: Caller['send'] = (_, { from }, content = '') => {
      // A stanza without a body, such as a refusal, is listed with its whole content.
      heard.push(`${name} from ${from?.split('/')[1]}: ${/<body>(.*)<\/body>/.exec(content)?.[1] ?? content}`);
    };
    return { name, jid: '', isGuest: false, mayChat: () => true, readsChat: () => true, send };
  }) as [Caller, Caller, Caller];
  const lines = new SentLines();
  const say = (caller: Caller, text: string, nick = '') => {
    const message = readXml(`<message><body>${text}</body></message>`) as Element;
    const outcome = lines.follow(caller, message);
    if (outcome) chat.pass(new Set(callers), { caller, nick, message, outcome });
  };
  return { game, chat, callers, heard, say };
}

test('whoever comes back hears what was said, but players hear onlookers only after the game', () => {
  const { game, chat, callers, heard, say } = openRoom();
  const [ann, bob, eve] = callers;
  say(bob, 'Hi');
  say(eve, 'Take on h7');
  // This line is for Ann alone, and `recall` below doesn't repeat it to her.
  say(bob, 'Only you', 'ann');
  say(eve, 'x'.repeat(15_000));
  // Eve hears herself, so her line is the last one, cut from 15,000 characters to 2000.
  expect(heard.at(-1)).toHaveLength('eve from eve: '.length + 2000);
  heard.length = 0;
  chat.recall(ann);
  expect(heard.splice(0)).toEqual(['ann from bob: Hi']);
  chat.recall(eve);
  expect(heard.splice(0).slice(0, 2)).toEqual(['eve from bob: Hi', 'eve from eve: Take on h7']);
  game.resign('white');
  // Eve has heard her own lines already, so only Ann gets those that were held back during the
  // game.
  chat.release(new Set([ann, eve]));
  expect(heard.map((line) => line.slice(0, 24))).toEqual(['ann from eve: Take on h7', 'ann from eve: xxxxxxxxxx']);
});

test('however much onlookers write, a player who comes back hears what the other has said', () => {
  const { chat, callers, heard, say } = openRoom();
  const [ann, bob, eve] = callers;
  say(bob, 'Hi');
  // These 60 lines must not push Bob's only line out of what is kept for Ann.
  for (let i = 0; i < 60; i++) say(eve, `${i}`);
  heard.length = 0;
  chat.recall(ann);
  expect(heard).toEqual(['ann from bob: Hi']);
});

test('whoever may not chat neither speaks nor hears, and the other player learns it', () => {
  const { callers, heard, say } = openRoom();
  const [ann, bob] = callers;
  ann.mayChat = () => false;
  say(ann, 'Hi');
  say(bob, 'Hello');
  // `splice(2)` takes out all but the first two entries. Bob's line reaches Bob and Eve, then Bob
  // learns that Ann can't get it. Her own "Hi" has reached nobody.
  expect(heard.splice(2)).toEqual([expect.stringMatching(/^bob from ann: .*recipient-unavailable/)]);
  expect(heard).toEqual(['bob from bob: Hello', 'eve from bob: Hello']);
});
