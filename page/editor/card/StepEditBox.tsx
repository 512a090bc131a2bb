/*
 * Shows the fields in which a step's title and description are edited. Neither field keeps its own
 * text: both read a draft from the hub and write each change back there, which is why saving needs
 * no arguments. The hub's `editingStepCaret` decides which of the two takes the focus when the box
 * opens.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { discardEditBoxes, handleEditSave } from '#page/guides/edit-boxes';
import { changeHub, useHub } from '#page/hub/store';
import { advanceTutorial } from '#page/hub/tutorial';
import { RichTextEditor } from '#page/richtext/RichTextEditor';
import { TextInput } from '#page/ui/controls/Field';
import { useTranslation } from '#page/ui/text/translation';
import { tutorialTargets } from '#page/ui/tutorial-targets';
import { EditBoxButtons } from '../EditBoxButtons';
import { useGuide } from '../open-guide';
import { typeOn } from '../type-on';
import { focusOnMount } from '../use-opener';

/** The title and the description of a step while they are edited. */
export function StepEditBox({ isFirst }: { readonly isFirst: boolean }) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The text editor has its full height only in the next frame.
    const frame = requestAnimationFrame(() => box.current?.scrollIntoView({ block: 'nearest' }));
    // Drops the scroll if the box closes before that frame comes.
    return () => cancelAnimationFrame(frame);
  }, []);
  /** The toolbar lies between the two fields, where the first letters of a description would choose a text style. */
  function focusDescription() {
    // No ref to the text editor is held here, so its editable element is looked up inside the box.
    // While there is none, the call does nothing.
    box.current?.querySelector<HTMLElement>('[contenteditable]')?.focus();
  }
  return (
    <div
      ref={box}
      id={isFirst ? tutorialTargets.firstStepEditBox : undefined}
      role="none"
      className="flex scroll-mb-4 flex-col gap-3 transition starting:scale-98 starting:opacity-0"
      onKeyDown={typeOn}
    >
      <TitleField onTab={focusDescription} />
      <DescriptionField />
      <EditBoxButtons
        saveId={tutorialTargets.saveStep}
        onSave={() => advanceTutorial('EXPORT_MENU')}
      />
    </div>
  );
}

function TitleField({ onTab }: { onTab(): void }) {
  const { t } = useTranslation();
  // Undefined means that no place in the description was given, as after a press on the title.
  // Otherwise `DescriptionField` passes the place to the text editor, and the title must not take
  // the focus from it.
  const isFocused = useHub((hub) => hub.editingStepCaret === undefined);
  const title = useHub((hub) => hub.editStepTitle);
  function handleKeyDown(event: KeyboardEvent) {
    // Shift+Tab and Ctrl+Tab are left to the browser, so the focus can still move backwards.
    const isTab = event.key === 'Tab' && !event.shiftKey && !event.ctrlKey;
    // While an input method is composing, Enter and Tab belong to it, for example to accept a
    // suggestion, and must neither save nor move the focus.
    if ((event.key !== 'Enter' && !isTab) || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (isTab) onTab();
    else void handleEditSave();
  }
  return (
    <TextInput
      ref={isFocused ? focusOnMount : undefined}
      aria-label={t('library.sortBy.title')}
      placeholder={t('stepGuide.titlePlaceholder')}
      className="-mt-1.5 py-1.5 text-lg font-semibold placeholder:font-normal"
      value={title}
      onChange={(editStepTitle) => changeHub({ editStepTitle })}
      onKeyDown={handleKeyDown}
    />
  );
}

function DescriptionField() {
  const description = useHub((hub) => hub.editStepDescription);
  const caret = useHub((hub) => hub.editingStepCaret);
  const language = useGuide((guide) => guide.language);
  return (
    <RichTextEditor
      lang={language}
      focusOnOpen={caret}
      value={description}
      onChange={(editStepDescription) => changeHub({ editStepDescription })}
      onCancel={discardEditBoxes}
      onDictation={(dictation) => changeHub({ dictation })}
    />
  );
}
