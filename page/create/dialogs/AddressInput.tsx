import type { ComponentProps } from 'react';
import { IconButton } from '#page/ui/controls/Button';
import { TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';

/** A field for a web address, with a button that replaces its text by the clipboard's. */
export function AddressInput(props: ComponentProps<typeof TextInput>) {
  const { t } = useTranslation();

  async function paste() {
    try {
      const text = await navigator.clipboard.readText();
      if (text) props.onChange(text);
    } catch (error) {
      console.error('Failed to read clipboard:', error);
    }
  }
  return (
    <div className="relative flex items-center">
      <TextInput data-autofocus spellCheck={false} {...props} className="pr-11" />
      <IconButton
        icon="content_paste"
        title={t('common.paste')}
        small
        className="absolute right-1"
        onClick={paste}
      />
    </div>
  );
}
