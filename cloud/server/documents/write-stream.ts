/*
 * Opens the stream with a handshake, then commits the writes of each later message with one call,
 * checked against the caller's access rules, and answers with the outcome.
 */
import type { Caller } from '../accounts/tokens';
import type { AccessRules } from '../rules/access-rules';
import type { DocumentStore } from './store';
import { toTimestamp, toToken } from './versions';
import type { Stream } from './webchannel';
import type { Write } from './write';

/** Applies a client's writes in order. */
export class WriteStream implements Stream {
  private handshakeDone = false;

  constructor(
    private readonly store: DocumentStore,
    private readonly rules: AccessRules,
    private readonly caller: Caller,
    private readonly send: (message: object) => void,
  ) {}

  receive(message: unknown): void {
    if (!this.handshakeDone) {
      // The first message only names the database.
      this.handshakeDone = true;
      this.send({ streamId: '1', streamToken: toToken(this.store.nextVersion()) });
      return;
    }
    // A message without writes becomes an empty list, so it takes the same path as the others.
    const { writes = [] } = message as { readonly writes?: readonly Write[] };
    // The commit's version supplies both the token and the commit time, so the two agree.
    const { results, version } = this.store.commit(writes, this.rules.guard(this.caller));
    this.send({
      streamToken: toToken(version),
      writeResults: results,
      commitTime: toTimestamp(version),
    });
  }

  close(): void {}
}
