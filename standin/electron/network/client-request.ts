/*
 * Sends a request through Node's `http` or `https` and follows redirects itself. A body is
 * collected by `_write` and sent by `_final`, or goes straight to the open connection with
 * `chunkedEncoding`. Each hop runs through `#open` and `#receive`, which either emits `response`
 * or opens the next hop with the changed URL, method and body. `#stop` lets a request end in one
 * `abort` or one `error`, not both.
 */
import * as http from 'node:http';
import * as https from 'node:https';
import { Writable } from 'node:stream';
import type { ClientRequestConstructorOptions } from 'electron';
import { netError } from './net-errors';

const redirectStatuses = new Set([301, 302, 303, 307, 308]);
const maxRedirects = 20;
/** Chromium sets these itself, and fails a request that has one. */
const restrictedHeaders = new Set([
  'content-length',
  'cookie2',
  'host',
  'keep-alive',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
]);

/** What `net.request` returns. It never sends cookies. */
export class ClientRequest extends Writable {
  /** Streams the body as it is written. Otherwise all of it is held in memory until `end`. */
  chunkedEncoding = false;

  readonly #headers = new Map<string, string>();
  readonly #redirect: ClientRequestConstructorOptions['redirect'];
  #url: URL;
  #method: string;
  /**
   * Kept after sending, since a redirect may have to send it again.
   */
  #body: Buffer[] = [];
  #outgoing: http.ClientRequest | undefined;
  #redirects = 0;
  #followsRedirect = false;
  #hasWritten = false;
  #isStopped = false;

  constructor(optionsOrUrl: ClientRequestConstructorOptions | string) {
    // By default a Writable destroys itself once its body is finished, when the response is still
    // to come.
    super({ autoDestroy: false });
    const options = typeof optionsOrUrl === 'string' ? { url: optionsOrUrl } : optionsOrUrl;
    if (!options.url) throw new Error('The stand-in needs the whole URL of a request');
    this.#url = new URL(options.url);
    if (!isWebUrl(this.#url)) throw new Error('ClientRequest only supports http: and https:');
    this.#method = options.method?.toUpperCase() ?? 'GET';
    this.#redirect = options.redirect ?? 'follow';
    for (const [name, value] of Object.entries(options.headers ?? {}))
      this.setHeader(name, String(value));
  }

  setHeader(name: string, value: string) {
    if (this.#hasWritten) throw new Error("Can't set headers after they are sent");
    this.#headers.set(name.toLowerCase(), value);
  }

  /** Only has an effect during the `redirect` event. */
  followRedirect() {
    this.#followsRedirect = true;
  }

  abort() {
    if (this.#stop()) process.nextTick(() => this.emit('abort'));
  }

  override _write(chunk: Buffer, _encoding: string, done: () => void) {
    this.#hasWritten = true;
    if (this.chunkedEncoding) {
      // A failure is reported by the request's `error` event.
      (this.#outgoing ?? this.#open())?.write(chunk, (error) => error ?? done());
      return;
    }
    this.#body.push(chunk);
    done();
  }

  override _final(done: () => void) {
    this.#hasWritten = true;
    this.#finish(this.#outgoing ?? this.#open());
    done();
  }

  #finish(outgoing: http.ClientRequest | undefined) {
    // Passing the whole body to `end` lets Node work out its Content-Length. A streamed body has
    // left already, so the buffer is empty then.
    if (!this.#isStopped) outgoing?.end(Buffer.concat(this.#body));
  }

  #open(): http.ClientRequest | undefined {
    // `setHeader` accepts these names; the request fails here, before a connection is made.
    if ([...this.#headers.keys()].some((name) => restrictedHeaders.has(name)))
      this.#fail('net::ERR_INVALID_ARGUMENT');
    if (this.#isStopped) return undefined;
    const { request } = this.#url.protocol === 'https:' ? https : http;
    const headers = Object.fromEntries(this.#headers);
    const outgoing = request(this.#url, { method: this.#method, headers });
    outgoing.on('response', (response) => this.#receive(response));
    outgoing.on('error', (cause) => {
      // After a redirect `#outgoing` is the newer request, so a late error of the earlier one is
      // ignored.
      if (outgoing === this.#outgoing) this.#fail(netError(cause).message, cause);
    });
    this.#outgoing = outgoing;
    return outgoing;
  }

  #receive(response: http.IncomingMessage) {
    const { statusCode = 0, headers } = response;
    if (!redirectStatuses.has(statusCode) || !headers.location) {
      this.emit('response', response);
      return;
    }
    response.destroy();
    const url = URL.parse(headers.location, this.#url.href);
    if (!url || !isWebUrl(url)) return this.#fail('net::ERR_UNSAFE_REDIRECT');
    // The count rises before the comparison: 20 redirects are followed and the 21st fails.
    if (++this.#redirects > maxRedirects) return this.#fail('net::ERR_TOO_MANY_REDIRECTS');
    if (this.#redirect === 'error')
      return this.#fail("Attempted to redirect, but redirect policy was 'error'");

    // A POST answered with 302 goes on as a GET without a body; a POST answered with 307, or a PUT
    // with 302, is repeated unchanged.
    const dropsBody = statusCode === 303 || (statusCode < 303 && this.#method === 'POST');
    if (dropsBody) this.#method = 'GET';
    // Set before the event, because listeners run during `emit` and a call of `followRedirect`
    // there must not be overwritten.
    this.#followsRedirect = this.#redirect === 'follow';
    this.emit('redirect', statusCode, this.#method, url.href, response.headersDistinct);
    if (!this.#followsRedirect) return this.#fail('Redirect was cancelled');
    // The chunks were not kept, so there is nothing to send again.
    if (this.chunkedEncoding) return this.#fail('The stand-in cannot redirect a streamed body');
    if (dropsBody) this.#body = [];
    // Credentials meant for one origin must not reach another.
    if (url.origin !== this.#url.origin) this.#headers.delete('authorization');
    this.#url = url;
    this.#finish(this.#open());
  }

  #fail(message: string, cause?: unknown) {
    // The event waits for the next tick, so a caller can still add its listener after the call
    // that failed.
    if (this.#stop()) process.nextTick(() => this.emit('error', new Error(message, { cause })));
  }

  /** Returns false if the request had stopped already. */
  #stop(): boolean {
    if (this.#isStopped) return false;
    this.#isStopped = true;
    this.#outgoing?.destroy();
    return true;
  }
}

function isWebUrl({ protocol }: URL): boolean {
  return protocol === 'http:' || protocol === 'https:';
}
