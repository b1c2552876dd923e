import { createSocket } from 'node:dgram';
import { once } from 'node:events';

/** This machine's address in the network that leads to all others; 127.0.0.1 when it is in none. */
export async function networkAddress(): Promise<string> {
  const socket = createSocket('udp4');
  try {
    socket.connect(9, '198.51.100.1'); // sends nothing: the system only chooses the way to there
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return '127.0.0.1';
  } finally {
    socket.close();
  }
}
