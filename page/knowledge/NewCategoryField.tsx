import { useState } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { showAlert } from '#page/ui/overlays/modals';
import { failureText } from './failure-text';
import { reportWrite } from './show-queued';

export interface NewCategory {
  readonly name: string;
  readonly isCreating: boolean;
  onChange(name: string): void;
  onCreate(): void;
}

/** Returns the state of the field under a main category, or with `null` that of the field for main categories. */
export type NewCategoryFields = (parentId: string | null) => NewCategory;

/** Keeps each field's text until its category exists. A failure is shown after `failurePrefix`. */
export function useNewCategoryFields(
  create: (name: string, parentId: string | null) => Promise<void>,
  failurePrefix: string,
): NewCategoryFields {
  const [names, setNames] = useState<ReadonlyMap<string | null, string>>(new Map());
  const [running, setRunning] = useState<readonly (string | null)[]>([]);

  return (parentId) => {
    const name = names.get(parentId) ?? '';
    const isCreating = running.includes(parentId);
    const onChange = (text: string) => setNames((all) => new Map(all).set(parentId, text));

    async function submit() {
      if (isCreating || !name.trim()) return;
      setRunning((all) => [...all, parentId]);
      const isCreated = await reportWrite(create(name.trim(), parentId), (cause) =>
        showAlert(failurePrefix + failureText(cause)),
      );
      // After a failure the name stays for another try.
      if (isCreated) onChange('');
      setRunning((all) => all.filter((id) => id !== parentId));
    }
    return { name, isCreating, onChange, onCreate: () => void submit() };
  };
}

/** A name field with its add button. Enter adds too. */
export function NewCategoryField(props: NewCategory & { readonly placeholder: string }) {
  const { name, isCreating, onChange, onCreate, placeholder } = props;
  return (
    <div className="flex items-center gap-2">
      <TextInput
        value={name}
        placeholder={placeholder}
        aria-label={placeholder}
        onChange={onChange}
        onKeyDown={({ key, nativeEvent }) =>
          key === 'Enter' && !nativeEvent.isComposing && onCreate()
        }
      />
      <IconButton
        icon="add"
        title={placeholder}
        busy={isCreating}
        disabled={!name.trim()}
        onClick={onCreate}
      />
    </div>
  );
}
