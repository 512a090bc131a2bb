/** The messages between the stand-in's page scripts and the desktop process. */

/** Passed to the injected scripts of every page. */
export interface Setup {
  /** Secret names of the events between the page's two worlds, and of the send binding. */
  readonly events: string;
  readonly sender: string;
  readonly messagePath: string;
  readonly messageKey: string;
  readonly zoom: number;
}

export interface Envelope {
  /** Messages from one document are delivered in sequence order. */
  readonly document: string;
  readonly order: number;
  /** "ask" goes to the stand-in itself, the others to the app. */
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
  /** Either the inline values, or the name under which a large message can be fetched. */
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

/** Why screen capture was denied: the name and message of the DOMException. */
export interface CaptureError {
  readonly name: 'InvalidStateError' | 'NotAllowedError' | 'NotReadableError' | 'NotSupportedError';
  readonly message: string;
}

/** The requests that the page scripts can make to the stand-in. */
export interface Services {
  begin(url: string): void;
  /** The document is about to unload: for a URL, or (null) because its window is closing. */
  leave(destination: string | null): void;
  contextMenu(at: {
    x: number;
    y: number;
    selectionText: string;
    isEditable: boolean;
    word: string;
  }): Promise<void>;
  /** Ctrl+R, which reloads the page under Electron's default menu. */
  reloadKey(): void;
  startMove(): void;
  moveBy(x: number, y: number): void;
  title(title: string): void;
  openWindow(url: string): void;
  filePaths(held: number, count: number): Promise<KnownFile[]>;
  setZoom(factor: number): void;
  mayUse(permission: Permission, mediaTypes: readonly MediaType[]): Promise<boolean>;
  chooseDisplay(): Promise<'screen' | 'window' | CaptureError>;
}
