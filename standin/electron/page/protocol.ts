/** What a page's side of the stand-in and the desktop process tell each other. */

/** Given to the scripts of every page before they start. */
export interface Setup {
  /** Secret names: of the events between the page's two worlds, and of the function that sends. */
  readonly events: string;
  readonly sender: string;
  readonly messagePath: string;
  readonly messageKey: string;
  readonly zoom: number;
}

export interface Envelope {
  /** Messages of one document arrive in the order of their numbers. */
  readonly document: string;
  readonly order: number;
  /** "ask" is for the stand-in itself, the others are for the program. */
  readonly kind: 'send' | 'invoke' | 'ask';
  readonly channel: string;
  readonly call: number;
}

export interface SmallMessage extends Envelope {
  readonly json: string;
  readonly bytes: readonly string[];
}

export interface ToPage {
  readonly kind: 'event' | 'answer';
  readonly channel?: string;
  readonly call?: number;
  readonly error?: string;
  /** Either the values, or the name under which a big message waits to be fetched. */
  readonly fetch?: string;
  readonly json?: string;
  readonly bytes?: readonly string[];
}

export type Permission =
  'media' | 'display-capture' | 'clipboard-read' | 'clipboard-sanitized-write';
export type MediaType = 'audio' | 'video';

export interface KnownFile {
  readonly name: string;
  readonly size: number;
  readonly path: string;
}

/** Why a page gets no picture of the screen: name and message of its DOMException. */
export interface Refusal {
  readonly name: 'InvalidStateError' | 'NotAllowedError' | 'NotReadableError' | 'NotSupportedError';
  readonly message: string;
}

/** What the page's side asks of the stand-in. */
export interface Services {
  begin(url: string): void;
  /** The document is about to go: for an address, or because its window is to close. */
  leave(destination: string | null): void;
  contextMenu(at: { x: number; y: number; selectionText: string; isEditable: boolean }): void;
  startMove(): void;
  moveBy(x: number, y: number): void;
  title(title: string): void;
  openWindow(url: string): void;
  filePaths(held: number, count: number): Promise<KnownFile[]>;
  setZoom(factor: number): void;
  mayUse(permission: Permission, mediaTypes: readonly MediaType[]): Promise<boolean>;
  chooseDisplay(): Promise<'screen' | 'window' | Refusal>;
}
