import { createSocket } from 'node:dgram';
import { once } from 'node:events';

/** This machine's address in the network that leads to the internet. 127.0.0.1 if there is no network. */
export async function networkAddress(): Promise<string> {
  const socket = createSocket('udp4');
  try {
    socket.connect(9, '198.51.100.1'); // sends nothing, but the system chooses a network for it
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return '127.0.0.1';
  } finally {
    socket.close();
  }
}
