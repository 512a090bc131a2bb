import { randomBytes } from 'node:crypto';

/** Anybody on this machine can start a sign-in, so memory use must be bounded. */
const maxTickets = 1000;

/** Holds values in memory under random tickets, each of which can be redeemed once before it expires. */
export class Tickets<Value> {
  private readonly held = new Map<string, { value: Value; expiresAt: number }>();

  constructor(private readonly lifetimeMs: number) {}

  issue(value: Value): string {
    const [oldest] = this.held.keys();
    if (oldest && this.held.size >= maxTickets) this.held.delete(oldest);
    const ticket = randomBytes(32).toString('base64url');
    this.held.set(ticket, { value, expiresAt: Date.now() + this.lifetimeMs });
    return ticket;
  }

  redeem(ticket: string): Value | undefined {
    const entry = this.held.get(ticket);
    this.held.delete(ticket);
    return entry && entry.expiresAt > Date.now() ? entry.value : undefined;
  }
}
