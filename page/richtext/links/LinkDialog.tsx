import { useEffect, useRef, useState, type KeyboardEvent } from 'react';
import { Button } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import type { EditingArea } from '../editing-area';
import { suggestAddress, withScheme } from './link-address';

interface LinkDialogProps {
  readonly area: EditingArea;
  /** The text that becomes the link. */
  readonly range: Range;
  onClose(): void;
}

export function LinkDialog({ area, range, onClose }: LinkDialogProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  const [address, setAddress] = useState(() => suggestAddress(range.toString()));
  useEffect(() => field.current?.focus({ preventScroll: true }), []);

  function save() {
    const typed = address.trim();
    if (!typed) return;
    // On a collapsed range (the text was deleted meanwhile) the command would insert the address.
    if (!range.collapsed && area.select(range)) area.run('createLink', withScheme(typed));
    onClose();
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    save();
  }
  return (
    <div
      role="dialog"
      aria-label={t('richTextEditor.toolbar.insertLink')}
      className="menu absolute inset-x-2 top-full mx-auto mt-1 flex max-w-lg items-center gap-2 p-2"
    >
      <TextInput
        ref={field}
        aria-label={t('richTextEditor.toolbar.insertLink')}
        placeholder="https://example.com"
        spellCheck={false}
        value={address}
        onChange={setAddress}
        onKeyDown={handleKeyDown}
      />
      <Button small onClick={onClose}>
        {t('richTextEditor.linkModal.cancel')}
      </Button>
      <Button small kind="primary" onClick={save}>
        {t('richTextEditor.linkModal.save')}
      </Button>
    </div>
  );
}
