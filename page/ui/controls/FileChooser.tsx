import { useState, type ReactNode } from 'react';

interface ChooserProps<Choice> {
  /** The file types on offer, as in `<input accept>`. */
  readonly accept: string;
  onChoose(choice: Choice): void;
  /** Renders the control that opens the chooser. */
  children(open: () => void): ReactNode;
}

/** Opens the system's chooser for one file. The same file can be chosen twice in a row. */
export function FileChooser({ onChoose, ...rest }: ChooserProps<File>) {
  return <FilesChooser {...rest} onChoose={([file]) => file && onChoose(file)} />;
}

/** Like `FileChooser`, for a list of files, which is never empty. */
export function FilesChooser({
  accept,
  multiple,
  onChoose,
  children,
}: ChooserProps<readonly File[]> & { readonly multiple?: boolean }) {
  const [input, setInput] = useState<HTMLInputElement | null>(null);
  return (
    <>
      {children(() => input?.click())}
      <input
        ref={setInput}
        hidden
        type="file"
        accept={accept}
        multiple={multiple}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])];
          target.value = '';
          if (files.length > 0) onChoose(files);
        }}
      />
    </>
  );
}
