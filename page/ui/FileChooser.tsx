import { useState, type ReactNode } from 'react';

interface FileChooserProps {
  /** The file types on offer, as in `<input accept>`. */
  readonly accept: string;
  onChoose(file: File): void;
  /** Renders the control that opens the chooser. */
  children(open: () => void): ReactNode;
}

/** Opens the system's chooser for one file. The same file can be chosen twice in a row. */
export function FileChooser({ accept, onChoose, children }: FileChooserProps) {
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  return (
    <>
      {children(() => input?.click())}
      <input
        ref={setInput}
        hidden
        type="file"
        accept={accept}
        onChange={({ target }) => {
          const file = target.files?.[0];
          target.value = '';
          if (file) onChoose(file);
        }}
      />
    </>
  );
}
