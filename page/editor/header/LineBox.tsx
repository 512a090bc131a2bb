import type { ComponentProps, KeyboardEvent } from 'react';
import { TextInput } from '#page/ui/controls/Field';
import { focusOnMount } from '../use-opener';

interface LineBoxProps extends ComponentProps<typeof TextInput> {
  /** Called on Enter and on blur. A box that closes loses the focus, so it must do nothing once closed. */
  onSave(): void;
  onCancel(): void;
}

/** A one-line field that takes the place of a text while it is edited. */
export function LineBox({ onSave, onCancel, ...rest }: LineBoxProps) {
  function handleKeyDown(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    event.preventDefault();
    if (event.key === 'Enter') onSave();
    else onCancel();
  }
  return <TextInput {...rest} ref={focusOnMount} onBlur={onSave} onKeyDown={handleKeyDown} />;
}
