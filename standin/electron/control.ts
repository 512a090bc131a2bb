// How tests reach what lies outside of the pages. With STANDIN_CONTROL the stand-in listens on the Unix socket of
// that name; a request and its answer are one line of JSON each.
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import type { Rectangle } from 'electron';
import type { DialogAnswer, OpenDialog } from './open-dialogs';
import type { HandedOver } from './outside';

export type { DialogAnswer, HandedOver, OpenDialog };

export interface ShownWindow {
  /** The name of the window in X11. */
  readonly xid: number;
  readonly url: string;
  /** The name of its page in the DevTools protocol. */
  readonly target: string;
  /** Of its page, without the frame of the window manager. */
  readonly bounds: Rectangle;
  readonly visible: boolean;
  readonly focused: boolean;
}

export interface Control {
  windows(): ShownWindow[];
  /** Where Playwright can attach to the pages. */
  debuggingAddress(): string;
  openDialogs(): OpenDialog[];
  answerDialog(id: number, answer: DialogAnswer): void;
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

export interface ControlAnswer {
  readonly id: number;
  readonly value?: unknown;
  readonly error?: string;
}

export type Remote<T> = {
  readonly [Method in keyof T]: T[Method] extends (...values: infer Values) => infer Answer
    ? (...values: Values) => Promise<Answer>
    : never;
};

/** The same members as `Control`, answered by the program at the other end. */
export function connectControl(socket: string): Promise<Remote<Control>> {
  return new Promise((resolve, reject) => {
    const connection = connect(socket);
    const waiting = new Map<number, (answer: ControlAnswer) => void>();
    let lastId = 0;
    const ask = (method: keyof Control, values: readonly unknown[]) =>
      new Promise((answered, failed) => {
        const id = ++lastId;
        waiting.set(id, ({ value, error }) =>
          error === undefined ? answered(value) : failed(new Error(error)),
        );
        connection.write(`${JSON.stringify({ id, method, values } satisfies ControlRequest)}\n`);
      });
    connection.on('error', reject);
    connection.once('close', () => {
      for (const [id, answer] of waiting) answer({ id, error: 'The program has ended' });
    });
    connection.once('connect', () => {
      createInterface(connection).on('line', (line) => {
        const answer = JSON.parse(line) as ControlAnswer;
        waiting.get(answer.id)?.(answer);
        waiting.delete(answer.id);
      });
      const methods = new Proxy({} as Remote<Control>, {
        // A promise that resolves to this must not take it for another promise.
        get: (_, method: keyof Control | 'then') =>
          method === 'then' ? undefined : (...values: unknown[]) => ask(method, values),
      });
      resolve(methods);
    });
  });
}
