/*
 * Draws a group of radio buttons as cards and reports the value of the one picked. The chosen
 * value belongs to the caller, and the type parameter ties the cards, the value and both callbacks
 * to one set of strings. The preview link of each card is asked for on every render.
 */
import { useId } from 'react';
import { desktop } from '#page/outside/desktop';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';

interface Props<Value extends string> {
  readonly label: string;
  readonly cards: readonly {
    readonly value: Value;
    readonly title: string;
    readonly description?: string;
  }[];
  readonly value: Value;
  onChange(value: Value): void;
  /** The portal as it would look with a value; undefined without a portal. */
  previewUrl(value: Value): string | undefined;
}

/** A choice among cards, each of which can be previewed without choosing it. */
export function RadioCards<Value extends string>(props: Props<Value>) {
  const { t } = useTranslation();
  // Radio buttons with the same name exclude each other. A generated name keeps two groups on one
  // page apart, such as the layout and the theme.
  const name = useId();
  return (
    <fieldset>
      <legend className="mb-2 text-sm font-semibold">{props.label}</legend>
      <div className="grid grid-cols-2 gap-4">
        {props.cards.map(({ value, title, description }) => {
          // Without a link the button is disabled and its title tells why. It stands outside the
          // label, so pressing it doesn't select the card.
          const url = props.previewUrl(value);
          return (
            <div
              key={value}
              className="card flex flex-wrap content-center items-center justify-end gap-2 py-3 pr-3 has-checked:bg-primary-soft"
            >
              <label className="flex min-w-0 flex-1 basis-48 cursor-pointer items-center gap-3 py-1 pl-4">
                <input
                  type="radio"
                  name={name}
                  checked={value === props.value}
                  onChange={() => props.onChange(value)}
                />
                <span className="min-w-0 text-sm font-semibold">
                  {title}
                  <span className="block text-xs font-normal text-muted">{description}</span>
                </span>
              </label>
              <Button
                small
                disabled={!url}
                title={url ? undefined : t('kb.noPortal')}
                onClick={() => url && desktop.openExternal(url)}
              >
                {t('settings.kb.preview')}
              </Button>
            </div>
          );
        })}
      </div>
    </fieldset>
  );
}
