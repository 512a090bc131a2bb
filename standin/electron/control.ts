// Lets tests control what is outside the pages. With STANDIN_CONTROL set, the stand-in listens on that Unix
// socket; each request and response is one line of JSON.
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import type { Rectangle } from 'electron';
import type { DialogAnswer, OpenDialog } from './system/open-dialogs';
import type { HandedOver } from './system/outside';

export type { DialogAnswer, HandedOver, OpenDialog };

export interface ShownWindow {
  /** The X11 window id. */
  readonly xid: number;
  readonly url: string;
  /** The DevTools target id of its page. */
  readonly target: string;
  /** The content bounds, without the window manager's frame. */
  readonly bounds: Rectangle;
  readonly visible: boolean;
  readonly focused: boolean;
}

export interface Control {
  windows(): ShownWindow[];
  /** Where Playwright can attach to the pages. */
  debuggingAddress(): string;
  openDialogs(): OpenDialog[];
  answerDialog(id: number, response: DialogAnswer): void;
  trayLabels(): string[];
  chooseInTray(labels: readonly string[]): void;
  chooseInMenu(labels: readonly string[]): void;
  handedOver(): HandedOver[];
}

export interface ControlRequest {
  readonly id: number;
  readonly method: keyof Control;
  readonly values: readonly unknown[];
}

export interface ControlResponse {
  readonly id: number;
  readonly value?: unknown;
  readonly error?: string;
}

export type Remote<T> = {
  readonly [Method in keyof T]: T[Method] extends (...values: infer Values) => infer Result
    ? (...values: Values) => Promise<Result>
    : never;
};

/** Returns a proxy that forwards `Control` calls to the running app. */
export function connectControl(socket: string): Promise<Remote<Control>> {
  return new Promise((resolve, reject) => {
    const connection = connect(socket);
    const pending = new Map<number, (response: ControlResponse) => void>();
    let lastId = 0;
    const ask = (method: keyof Control, values: readonly unknown[]) =>
      new Promise((onResult, onError) => {
        const id = ++lastId;
        pending.set(id, ({ value, error }) =>
          error === undefined ? onResult(value) : onError(new Error(error)),
        );
        connection.write(`${JSON.stringify({ id, method, values } satisfies ControlRequest)}\n`);
      });
    connection.on('error', reject);
    connection.once('close', () => {
      for (const [id, response] of pending) response({ id, error: 'The program has ended' });
    });
    connection.once('connect', () => {
      createInterface(connection).on('line', (line) => {
        const response = JSON.parse(line) as ControlResponse;
        pending.get(response.id)?.(response);
        pending.delete(response.id);
      });
      const methods = new Proxy({} as Remote<Control>, {
        // The proxy must not look like a thenable when a promise resolves to it.
        get: (_, method: keyof Control | 'then') =>
          method === 'then' ? undefined : (...values: unknown[]) => ask(method, values),
      });
      resolve(methods);
    });
  });
}
