import { appendFileSync } from 'node:fs';
import type { MailKind } from './store';

/** A mail that a real project would send. */
export interface Mail {
  readonly kind: MailKind;
  readonly to: string;
  readonly link: string;
}

/** Lays the mails into a file, one JSON record a line, and hands their links to the desktop. */
export function outbox(file: string, openMail?: (link: string) => void): (mail: Mail) => void {
  return (mail) => {
    const line = JSON.stringify({ ...mail, at: new Date().toISOString() });
    appendFileSync(file, `${line}\n`, { mode: 0o600 });
    openMail?.(mail.link);
  };
}
