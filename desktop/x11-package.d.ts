/** The part of the package that is used; it comes without types. */
declare module 'x11' {
  type Reply<T> = (error: Error | null, reply: T) => void;

  interface XEvent {
    readonly name: string;
    readonly wid: number;
    readonly atom?: number;
    /** Whether the window manager leaves the window alone. */
    readonly overrideRedirect?: boolean;
  }

  /** Somebody gave a window another shape; `shaped` is 0 when it has none any more. */
  interface ShapeEvent {
    /**
     * XEvent declares its name as any string, so comparing with ShapeNotify does not narrow the
     * union to this type. The window is in window here, but in wid there.
     */
    readonly name: 'ShapeNotify';
    readonly window: number;
    readonly kind: number;
    readonly shaped: number;
  }

  interface Shape {
    readonly Kind: { readonly Bounding: number; readonly Input: number };
    Rectangles(
      operation: number,
      kind: number,
      window: number,
      x: number,
      y: number,
      rectangles: readonly (readonly number[])[],
    ): void;
    /**
     * ShapeNotify events arrive for a window only after they were enabled here.
     */
    SelectInput(window: number, enable: 0 | 1): void;
    Mask(
      operation: number,
      kind: number,
      window: number,
      x: number,
      y: number,
      bitmap: number,
    ): void;
  }

  // Requests go to the X server without waiting. Those with a Reply hand over their result later;
  // the others return nothing, so the call itself does not show whether the server accepted it.
  interface Client {
    on(event: 'event', listener: (event: XEvent | ShapeEvent) => void): void;
    on(event: 'error', listener: (error: Error) => void): void;
    on(event: 'end', listener: () => void): void;
    require(extension: 'shape', reply: Reply<Shape>): void;
    /**
     * With onlyIfExists an unknown name yields atom 0 instead of a new atom.
     */
    InternAtom(onlyIfExists: boolean, name: string, reply: Reply<number>): void;
    /**
     * name and type are atoms, and unit is the size of one element in bits: 8, 16 or 32.
     */
    ChangeProperty(
      mode: number,
      window: number,
      name: number,
      type: number,
      unit: number,
      data: Buffer,
    ): void;
    DeleteProperty(window: number, name: number): void;
    /**
     * offset and length count units of four bytes, so a length of 4 reads at most 16 bytes.
     */
    GetProperty(
      remove: number,
      window: number,
      name: number,
      type: number,
      offset: number,
      length: number,
      reply: Reply<{ readonly data: Buffer }>,
    ): void;
    SendEvent(destination: number, propagate: number, mask: number, event: Buffer): void;
    ChangeWindowAttributes(
      window: number,
      values: { eventMask?: number; overrideRedirect?: 0 | 1 },
    ): void;
    ConfigureWindow(
      window: number,
      values: { x?: number; y?: number; width?: number; height?: number },
    ): void;
    /**
     * The client chooses the id, so this comes before CreateWindow, which takes it as window.
     */
    AllocID(): number;
    CreateWindow(
      window: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
    ): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    GetWindowAttributes(window: number, reply: Reply<{ readonly mapState: number }>): void;
    GetGeometry(window: number, reply: Reply<{ width: number; height: number }>): void;
    /**
     * With x and y 0 and the root window as to, the reply is the window's position on the screen.
     */
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      reply: Reply<{ destX: number; destY: number }>,
    ): void;
    GetImage(
      format: number,
      window: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      reply: Reply<{ readonly data: Buffer }>,
    ): void;
  }

  interface Display {
    readonly client: Client;
    readonly screen: readonly [{ readonly root: number }];
  }

  export function createClient(ready: (error: Error | null, display: Display) => void): void;
}
