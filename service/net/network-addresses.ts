import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { networkInterfaces } from 'node:os';

/** What the system names as the hardware address where there is none: of VPNs, and of the machine itself. */
const NO_HARDWARE = '00:00:00:00:00:00';

/**
 * This machine's addresses in the networks that phones can share with it. The one that leads to the internet comes first.
 */
export async function networkAddresses(): Promise<string[]> {
  const all = Object.values(networkInterfaces()).flatMap((addresses = []) => addresses);
  const own = all.filter(({ family, mac }) => family === 'IPv4' && mac !== NO_HARDWARE).map(({ address }) => address);
  const main = await internetAddress();
  return own.sort((a, b) => Number(b === main) - Number(a === main));
}

async function internetAddress(): Promise<string | undefined> {
  const socket = createSocket('udp4');
  try {
    socket.connect(9, '198.51.100.1'); // sends nothing, but the system chooses a network for it
    await once(socket, 'connect');
    return socket.address().address;
  } catch {
    return undefined;
  } finally {
    socket.close();
  }
}
