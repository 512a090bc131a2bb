import { appendFileSync } from 'node:fs';
import type { MailKind } from './store';

/** An email that a real project would send. */
export interface Mail {
  readonly kind: MailKind;
  readonly to: string;
  readonly link: string;
}

/** Returns a sender that appends emails to a JSON Lines file and passes their links to `openMail`. */
export function outbox(file: string, openMail?: (link: string) => void): (mail: Mail) => void {
  return (mail) => {
    const line = JSON.stringify({ ...mail, at: new Date().toISOString() });
    appendFileSync(file, `${line}\n`, { mode: 0o600 });
    openMail?.(mail.link);
  };
}
