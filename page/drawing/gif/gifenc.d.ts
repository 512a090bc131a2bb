/** The part of the package that writes a GIF; it comes without types. */
declare module 'gifenc' {
  interface FrameOptions {
    /** Up to 256 colours, each as red, green and blue. */
    readonly palette: readonly (readonly number[])[];
    /** Milliseconds. */
    readonly delay: number;
    /** Also writes the size of the file and its loop count. */
    readonly first: boolean;
    /** 0 loops for ever. */
    readonly repeat: number;
  }

  interface Encoder {
    writeHeader(): void;
    writeFrame(indices: Uint8Array, width: number, height: number, options: FrameOptions): void;
    bytesView(): Uint8Array<ArrayBuffer>;
  }

  export function GIFEncoder(options: { readonly auto: false }): Encoder;
}
