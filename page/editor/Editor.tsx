import { useEffect, useRef, useState } from 'react';
import { stepPicture } from '#model/guide/guide';
import { handleEditGuideDescriptionStart } from '#page/guides/edit-boxes';
import { changeOpenGuide } from '#page/guides/open-guide';
import { useHub } from '#page/hub/store';
import { Button } from '#page/ui/Button';
import { TextArea } from '#page/ui/Field';
import { RichText } from '#page/ui/Html';
import { useTranslation } from '#page/ui/translation';
import { DescriptionBox, useOpener } from './EditBox';
import { Options } from './Options';
import { StepCard } from './StepCard';
import { Tags } from './Tags';

/** The open guide: what it says about itself, and its steps. */
export function Editor() {
  return (
    <div className="mx-auto grid max-w-[960px] gap-6 p-6">
      <section className="card grid gap-4 p-6">
        <Title />
        <Tags />
        <Options />
        <Description />
      </section>
      <Steps />
    </div>
  );
}

function Title() {
  const { t } = useTranslation();
  const title = useHub((hub) => hub.currentGuide?.title) ?? '';
  const untitled = t('app.steps.blankGuideTitle');
  const field = useRef<HTMLTextAreaElement>(null);
  const before = useRef(title);
  const rename = (next: string) => changeOpenGuide((guide) => ({ ...guide, title: next }));
  // A new guide gets its name first. Later, in another language, this would take the keyboard from other fields.
  const [isNew] = useState(title === untitled);
  useEffect(() => {
    if (isNew) field.current?.select();
  }, [isNew]);
  return (
    <TextArea
      ref={field}
      rows={1}
      aria-label={t('stepGuide.tooltips.editTitle')}
      className="field-sizing-content resize-none text-2xl font-semibold"
      value={title}
      placeholder={untitled}
      onFocus={() => (before.current = title)}
      onBlur={() => title.trim() || rename(before.current)}
      onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      onChange={(next) => rename(next.replace(/[\r\n]+/g, ' '))}
    />
  );
}

function Description() {
  const { t } = useTranslation();
  const isEditing = useHub((hub) => hub.isEditingGuideDescription);
  const description = useHub((hub) => hub.currentGuide?.description) ?? '';
  const opener = useOpener(isEditing);
  return (
    <div className="grid gap-2 border-t pt-4">
      <div className="flex items-center justify-between gap-4">
        <h2 className="text-sm font-semibold">{t('stepGuide.descriptionLabel')}</h2>
        {!isEditing && (
          <Button
            ref={opener}
            className="-mr-3"
            kind="quiet"
            small
            icon="edit"
            onClick={() => void handleEditGuideDescriptionStart()}
          >
            {t(description ? 'stepGuide.description.edit' : 'stepGuide.description.add')}
          </Button>
        )}
      </div>
      {isEditing ? <DescriptionBox /> : <RichText text={description} />}
    </div>
  );
}

function Steps() {
  const guide = useHub((hub) => hub.currentGuide);
  return guide?.steps.map((step, index) => (
    <StepCard key={step.id} step={step} number={index + 1} picture={stepPicture(guide, step)} />
  ));
}
