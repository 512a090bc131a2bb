import { schemes } from '../network/schemes';

/** A page's main frame, for the lifetime of one document. Subframes get no preload script. */
export class PageFrame {
  readonly parent = null;
  readonly top = this;
  readonly processId = 1;
  readonly routingId = 1;
  detached = false;

  constructor(public url: string) {}

  get origin(): string {
    const { protocol, host, origin } = new URL(this.url);
    return schemes.has(protocol.slice(0, -1)) ? `${protocol}//${host}` : origin;
  }

  isDestroyed() {
    return this.detached;
  }
}
