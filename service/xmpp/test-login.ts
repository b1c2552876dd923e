import { once } from 'node:events';
import { WebSocket } from 'ws';
import type { Service } from '../server.ts';

/** Logs a user in to online play, by default with a new session. Resolves with a function that sends any frames. */
export async function logIn(service: Service, name: string, known?: string) {
  const sid = known ?? (await service.signIn(name)).sid;
  const socket = new WebSocket(`${service.url.replace('http', 'ws')}/xmpp/`);
  await once(socket, 'open');
  let heard = '';
  let done = (_text: string) => {};
  socket.on('close', () => done('closed'));
  socket.on('message', (frame) => {
    if (String(frame).includes('id="last"')) done(heard);
    else heard += frame;
  });
  /** Sends frames. When the service has handled them, resolves with all that came since the last call, or with "closed". */
  const say = async (...frames: string[]) => {
    for (const frame of [...frames, '<iq type="get" id="last"><ping/></iq>']) socket.send(frame);
    const text = await new Promise<string>((resolve) => {
      done = resolve;
    });
    heard = '';
    return text;
  };
  await say(`<auth>${btoa(`\0${name}\0${sid}`)}</auth>`, '<iq type="set"><bind/></iq>', '<presence/>');
  return Object.assign(say, { socket, sid });
}
