/** The subset of `XMLHttpRequest` that the database client's browser build needs, built on `fetch`. */
export class FetchedXmlHttpRequest extends EventTarget {
  readyState = 0;
  status = 0;
  statusText = '';
  responseText = '';
  withCredentials = false;
  timeout = 0;
  onreadystatechange: (() => void) | undefined;
  private method = 'GET';
  private url = '';
  private fetchResponse: Response | undefined;
  private readonly headers = new Headers();
  /**
   * An aborted controller stays aborted, so each request needs an object of its own.
   */
  private readonly controller = new AbortController();

  open(method: string, url: string): void {
    this.method = method;
    this.url = url;
    this.setReadyState(1);
  }

  setRequestHeader(name: string, value: string): void {
    this.headers.append(name, value);
  }

  getResponseHeader(name: string): string | null {
    return this.fetchResponse?.headers.get(name) ?? null;
  }

  abort(): void {
    this.controller.abort();
  }

  /**
   * Moves through the ready states: 2 once the headers are here, 3 after each part of the body,
   * and 4 at the end, also after a failure.
   */
  async send(body?: string): Promise<void> {
    const { method, headers, controller } = this;
    try {
      this.fetchResponse = await fetch(this.url, {
        method,
        headers,
        body,
        signal: controller.signal,
      });
      this.status = this.fetchResponse.status;
      this.setReadyState(2);
      const decoder = new TextDecoder();
      for await (const part of this.fetchResponse.body ?? []) {
        // Streaming mode holds back a character that is split between two parts until its
        // remaining bytes arrive.
        this.responseText += decoder.decode(part, { stream: true });
        this.setReadyState(3);
      }
    } catch {
      // Network errors and aborts both end here. Callers see status 0 in state 4 instead of a
      // rejected promise.
      this.status = 0;
    }
    this.setReadyState(4);
  }

  private setReadyState(state: number): void {
    this.readyState = state;
    this.onreadystatechange?.();
  }
}
