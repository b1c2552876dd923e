import { Logger } from '../logger.ts';
import { decodePayload, encodePayload } from './codec.ts';
import { readReply } from './read-reply.ts';

/** One message, in either direction. */
export interface Envelope {
  eventName: string;
  data: unknown;
  /** Whether the data are encoded; see `encodePayload`. */
  enc?: boolean;
}

/** Sends a frame, at once or when the connection is ready, and then calls `sent`. */
export type Transmit = (frame: string, sent?: () => void) => void;

const log = new Logger('ws');

/** The text that carries a message. */
export function writeFrame(message: Envelope): string {
  if (!message.enc) return JSON.stringify(message);
  return JSON.stringify({ ...message, encVers: 1, data: encodePayload(JSON.stringify(message.data)) });
}

/** The message in a frame, decoded; undefined if the frame is broken or lacks a name or data. */
export function readFrame(frame: string): Envelope | undefined {
  try {
    const record = readReply(frame);
    if (!isRecord(record) || !record.data) return undefined;
    const eventName = record['event-name'] || record.eventName;
    if (!eventName) return undefined;
    const data = record.enc ? readReply(decodePayload(String(record.data))) : record.data;
    return { eventName: String(eventName), data };
  } catch (error) {
    log.error(error, 'unreadable frame');
    return undefined;
  }
}

/** Whether a value from the server has fields that can be read. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
