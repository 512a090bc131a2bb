/*
 * Keeps one handler per channel and passes a page's request to it. Registering a second handler
 * for a channel throws until the first is removed. Ordinary events go through the inherited
 * emitter and are separate from these handlers.
 */
import { EventEmitter } from 'node:events';
import type { IpcMainInvokeEvent } from 'electron';

export type InvokeHandler = (event: IpcMainInvokeEvent, ...values: unknown[]) => unknown;

class IpcMain extends EventEmitter {
  readonly #handlers = new Map<string, InvokeHandler>();

  handle(channel: string, handler: InvokeHandler) {
    if (this.#handlers.has(channel))
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    this.#handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: InvokeHandler) {
    this.handle(channel, (...values) => {
      // Removed before it runs, so a second request cannot reach it and the handler may itself
      // register a successor.
      this.removeHandler(channel);
      return handler(...values);
    });
  }

  removeHandler(channel: string) {
    this.#handlers.delete(channel);
  }

  /** Dispatches a page's request to its handler. */
  async invoke(channel: string, event: IpcMainInvokeEvent, values: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    // Because the method is async, an exception thrown by the handler also becomes a rejected
    // promise.
    return handler(event, ...values);
  }
}

export const ipcMain = new IpcMain();
