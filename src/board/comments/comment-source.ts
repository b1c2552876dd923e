import { stripPGNFormatComments } from '../../chess/notation/comments.ts';
import { decodeHtmlText } from '../../foundation/markup.ts';
import { joinChessLines } from '../markdown/comment-text.ts';
import type { PlacedComment, UserComment } from './comment-messages.ts';

/** A comment as its author typed it. */
export function rawText({ comment, escaped }: UserComment): string {
  return escaped ? (decodeHtmlText(comment) ?? comment) : comment;
}

/** A comment as the markdown parser needs it: each chess block on one line, and no commands of a PGN comment. */
export function cleanText(record: PlacedComment): string {
  const text = rawText(record);
  if (/\[(moves|fen)/.test(text)) return joinChessLines(text, '');
  return record.cleanPGN ? stripPGNFormatComments(text) : text;
}

/** The quotation with which a reply to a comment begins. */
export function quote(record: UserComment): string {
  const lines = rawText(record).split(/\r?\n/);
  return `@${record.username}:\n${lines.map((line) => `> ${line}`).join('\n')}\n\n`;
}
