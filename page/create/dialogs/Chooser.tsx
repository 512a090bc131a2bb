import { useState } from 'react';
import { languageOptions } from '#model/guide/languages';
import { setSelectedLanguage } from '#page/hub/new-guide-defaults';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/controls/Button';
import { Field, Select } from '#page/ui/controls/Field';
import { Icon } from '#page/ui/Icon';
import { Dialog } from '#page/ui/overlays/Dialog';
import { ImportGradientIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';
import { type NewGuideEntry, newGuideEntries } from '../menu/entries';

type CardEntry = Omit<NewGuideEntry, 'pinIcon'>;

const entriesWith = (...ids: readonly string[]) =>
  newGuideEntries.filter(({ id }) => ids.includes(id));

const mainCards = entriesWith('record', 'blank');
const importCards = entriesWith(
  'import_url',
  'import_video',
  'import_docx',
  'import_pdf',
  'import_images',
  'import_veld',
);

/** The ways to start a guide, as cards. The source picker and the address dialog open on top of it. */
export function Chooser({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const language = useHub((hub) => hub.selectedLanguage);
  const [showsImports, setShowsImports] = useState(false);
  const importCard: CardEntry = {
    id: 'import_menu',
    icon: <ImportGradientIcon />,
    label: 'creator.importTitle',
    description: 'creator.tooltips.import',
    action: () => setShowsImports(true),
  };
  const cards = showsImports ? importCards : [...mainCards, importCard];

  function run(card: CardEntry) {
    if (card.id === 'blank') onClose();
    card.action();
  }
  return (
    <Dialog
      title={t(showsImports ? 'creator.importTitleMain' : 'creator.title')}
      className="max-w-[850px]"
      onClose={onClose}
      actions={
        <Button onClick={showsImports ? () => setShowsImports(false) : onClose}>
          {t(showsImports ? 'creator.back' : 'common.cancel')}
        </Button>
      }
    >
      <div className="grid gap-6">
        <p className="text-muted">
          {t(showsImports ? 'creator.importSubtitleMain' : 'creator.subtitle')}
        </p>
        <Field
          className="max-w-xs"
          label={
            <span className="flex items-center gap-2">
              <Icon name="language" className="text-[18px] text-muted" />
              {t('creator.languageLabel')}
            </span>
          }
        >
          <Select value={language} onChange={setSelectedLanguage}>
            {languageOptions.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <div className="grid grid-cols-3 gap-4">
          {cards.map((card, position) => (
            // Keyed by position, so that the focus survives the change to the import cards.
            <Card key={position} card={card} onClick={() => run(card)} />
          ))}
        </div>
      </div>
    </Dialog>
  );
}

/** Under the pointer or the focus, the description takes the place of icon and title. */
function Card({ card, onClick }: { readonly card: CardEntry; onClick(): void }) {
  const { t } = useTranslation();
  const face = 'col-start-1 row-start-1 transition-opacity duration-300';
  return (
    <button
      type="button"
      id={card.tutorialId}
      className="group card grid min-h-40 cursor-pointer place-items-center p-4 text-center"
      onClick={onClick}
    >
      <span
        className={`${face} grid justify-items-center gap-3 font-semibold group-hover:opacity-0 group-focus-visible:opacity-0`}
      >
        <span className="grid text-[48px]">{card.icon}</span>
        {t(card.label)}
      </span>
      <span
        className={`${face} text-sm opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100`}
      >
        {t(card.description)}
      </span>
    </button>
  );
}
