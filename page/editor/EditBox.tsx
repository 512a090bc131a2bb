/*
 * Boxes for editing a step or the guide's description, and the hook that brings the keyboard back
 * when they close. The texts being edited live in the hub, not in the components: each change is
 * written there, and Save calls `handleEditSave` without passing any text. Both boxes end in the
 * same pair of buttons, and Cancel does the same as cancelling in the rich text editor.
 */
import { useEffect, useRef, useTransition, type RefObject } from 'react';
import { closeEditBoxes, handleEditSave } from '#page/guides/edit-boxes';
import { changeHub, useHub } from '#page/hub/store';
import { RichTextEditor } from '#page/richtext/RichTextEditor';
import { Button } from '#page/ui/Button';
import { Field, TextInput } from '#page/ui/Field';
import { useTranslation } from '#page/ui/translation';

/** For the first field of a box. */
function focus(field: HTMLElement | null): void {
  // React also calls a ref with null when the field goes away.
  field?.focus();
}

/** For the button that opens a box and gives way to it: the keyboard returns to it when the box has gone. */
export function useOpener(isEditing: boolean): RefObject<HTMLButtonElement | null> {
  const opener = useRef<HTMLButtonElement>(null);
  const wasEditing = useRef(isEditing);
  // Effects run after the page has been updated, so the button is back in the document by the time
  // it is to be focused.
  useEffect(() => {
    // When the focused element is removed, the browser falls back to the body. Any other active
    // element means that the user has already moved on, and the focus must not be taken from
    // there.
    const hasFocus = document.activeElement !== document.body;
    // Only the change from editing to not editing counts; a button that is mounted while nothing
    // is edited does not grab the focus.
    if (wasEditing.current && !isEditing && !hasFocus) opener.current?.focus();
    wasEditing.current = isEditing;
  }, [isEditing]);
  return opener;
}

/** The title and the description of a step while they are edited. */
export function StepBox() {
  const { t } = useTranslation();
  const title = useHub((hub) => hub.editStepTitle);
  const description = useHub((hub) => hub.editStepDescription);
  const language = useHub((hub) => hub.currentGuide?.language);
  return (
    <div className="grid gap-4">
      <Field label={t('library.sortBy.title')}>
        <TextInput
          ref={focus}
          value={title}
          placeholder={t('stepGuide.titlePlaceholder')}
          onChange={(editStepTitle) => changeHub({ editStepTitle })}
        />
      </Field>
      <RichTextEditor
        lang={language}
        onCancel={closeEditBoxes}
        value={description}
        onChange={(editStepDescription) => changeHub({ editStepDescription })}
      />
      <Actions />
    </div>
  );
}

/**
 * There is no title field here, so the editor itself takes the focus when the box opens.
 */
export function DescriptionBox() {
  const description = useHub((hub) => hub.editGuideDescription);
  const language = useHub((hub) => hub.currentGuide?.language);
  return (
    <div className="grid gap-4">
      <RichTextEditor
        lang={language}
        onCancel={closeEditBoxes}
        focusOnOpen
        value={description}
        onChange={(editGuideDescription) => changeHub({ editGuideDescription })}
      />
      <Actions />
    </div>
  );
}

function Actions() {
  const { t } = useTranslation();
  // The transition stays pending until the save settles, which keeps the button busy and its label
  // on "saving".
  const [isSaving, startSaving] = useTransition();
  return (
    <div className="flex flex-wrap justify-end gap-3">
      <Button small onClick={closeEditBoxes}>
        {t('common.cancel')}
      </Button>
      <Button small kind="primary" busy={isSaving} onClick={() => startSaving(handleEditSave)}>
        {t(isSaving ? 'common.saving' : 'common.save')}
      </Button>
    </div>
  );
}
