/** As much of `XMLHttpRequest` as the browser build of the database client needs, over `fetch`. */
export class FetchedXmlHttpRequest extends EventTarget {
  readyState = 0;
  status = 0;
  statusText = '';
  responseText = '';
  withCredentials = false;
  timeout = 0;
  onreadystatechange: (() => void) | undefined;
  private method = 'GET';
  private address = '';
  private answer: Response | undefined;
  private readonly headers = new Headers();
  private readonly stop = new AbortController();

  open(method: string, address: string): void {
    this.method = method;
    this.address = address;
    this.enter(1);
  }

  setRequestHeader(name: string, value: string): void {
    this.headers.append(name, value);
  }

  getResponseHeader(name: string): string | null {
    return this.answer?.headers.get(name) ?? null;
  }

  abort(): void {
    this.stop.abort();
  }

  async send(body?: string): Promise<void> {
    const { method, headers, stop } = this;
    try {
      this.answer = await fetch(this.address, { method, headers, body, signal: stop.signal });
      this.status = this.answer.status;
      this.enter(2);
      const decoder = new TextDecoder();
      for await (const part of this.answer.body ?? []) {
        this.responseText += decoder.decode(part, { stream: true });
        this.enter(3);
      }
    } catch {
      this.status = 0;
    }
    this.enter(4);
  }

  private enter(state: number): void {
    this.readyState = state;
    this.onreadystatechange?.();
  }
}
