const MAX_LENGTH = 5000;

/**
 * Prints an error for those who run the service. The error may quote what a user has sent, so its message is cut, and
 * stays on one line. Otherwise users could add lines to the terminal, which also shows the links for new passwords.
 */
export function logError(place: string, error: unknown): void {
  const message = String(error);
  const calls = error instanceof Error && error.stack?.startsWith(message) ? error.stack.slice(message.length) : '';
  const line = `${place}: ${message}`.replace(/[\s\p{C}]+/gu, ' ');
  console.error(line.slice(0, MAX_LENGTH) + calls);
}
