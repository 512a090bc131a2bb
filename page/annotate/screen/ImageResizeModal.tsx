/*
 * Lets the user choose a new picture size by percentage, width or height. The number fields and
 * the slider feed their text through edit into one form value, from which the fields, the slider
 * and the messages are drawn. Nothing reaches the caller until apply has checked the form; it then
 * reports the size and closes the dialog.
 */
import { useRef, useState } from 'react';
import {
  editResizeForm,
  isInRange,
  MAX_PERCENTAGE,
  parseCount,
  startResizeForm,
  type ResizeField,
} from '#model/annotation/resize-form';
import type { Size } from '#model/geometry';
import { fitsCanvas } from '#page/drawing/canvas';
import { Button } from '#page/ui/controls/Button';
import { Checkbox } from '#page/ui/controls/choices';
import { Field, TextInput } from '#page/ui/controls/Field';
import { Dialog } from '#page/ui/overlays/Dialog';
import { Notice } from '#page/ui/notices';
import { useTranslation } from '#page/ui/text/translation';

/**
 * The end of the slider only. The number field is judged by isInRange, so with 250 typed the thumb
 * rests at its end while the form keeps 250.
 */
const SLIDER_MAX = 200;

interface ImageResizeModalProps {
  /** Its present size. */
  readonly picture: Size;
  /** Whether the proportions are kept. The editor remembers it between openings. */
  readonly isLocked: boolean;
  onLockChange(isLocked: boolean): void;
  /**
   * Called only with a size that is in range and fits a canvas, just before onClose.
   */
  onResize(size: Size): void;
  onClose(): void;
}

export function ImageResizeModal({
  picture,
  isLocked,
  onLockChange,
  onResize,
  onClose,
}: ImageResizeModalProps) {
  const { t } = useTranslation();
  // The picture is read for the starting values at mounting only. PictureControls keys the dialog
  // by the picture's size, so a changed size starts a new form.
  const [form, setForm] = useState(() => startResizeForm(picture));
  const { width, height, aspectRatio } = form;
  // The canvas limit is tested only once the form is in range, so the range error and this notice
  // never show together.
  const isTooLarge = isInRange(form) && !fitsCanvas(form);

  // The picture's original size goes along with each edit, since the form by itself holds only the
  // edited values.
  function edit(field: ResizeField, text: string) {
    setForm(editResizeForm(form, { field, value: parseCount(text), isLocked }, picture));
  }
  function changeLock(locked: boolean) {
    // Locking adopts the proportions now in the form, not the picture's: 800 by 400 gives a ratio
    // of 2 for later edits. Unlocking leaves the form as it is.
    if (locked) setForm({ ...form, aspectRatio: width / height });
    onLockChange(locked);
  }
  function apply() {
    // The submit button is never disabled and skips the browser's own validation, so this check
    // alone keeps a bad size from being applied.
    if (!isInRange(form) || isTooLarge) return;
    onResize({ width, height });
    onClose();
  }
  const numberInput = (field: ResizeField) => (
    <CountInput value={form[field]} onChange={(text) => edit(field, text)} />
  );
  // A click on the backdrop is ignored, so that it doesn't discard the values entered.
  return (
    <Dialog
      title={t('imageEditor.resize.title')}
      onClose={(by) => by !== 'backdrop' && onClose()}
      onSubmit={apply}
      actions={
        <>
          <Button
            kind="quiet"
            className="mr-auto"
            onClick={() => setForm({ ...startResizeForm(picture), aspectRatio })}
          >
            {t('imageEditor.resize.reset')}
          </Button>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button kind="primary" type="submit" formNoValidate>
            {t('imageEditor.resize.apply')}
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-2 gap-4">
        <div className="col-span-2 grid gap-2">
          <Field
            label={`${t('imageEditor.resize.percentage')} (%)`}
            error={!isInRange(form) && `1 – ${MAX_PERCENTAGE} %`}
          >
            {numberInput('percentage')}
          </Field>
          <input
            type="range"
            aria-label={t('imageEditor.resize.percentage')}
            min={1}
            max={SLIDER_MAX}
            value={form.percentage}
            onChange={(event) => edit('percentage', event.target.value)}
          />
        </div>
        <Field label={`${t('imageEditor.resize.width')} (px)`}>{numberInput('width')}</Field>
        <Field label={`${t('imageEditor.resize.height')} (px)`}>{numberInput('height')}</Field>
        <Checkbox className="col-span-2" checked={isLocked} onChange={changeLock}>
          {t('imageEditor.resize.maintainAspectRatio')}
        </Checkbox>
        {isTooLarge && (
          <Notice tone="danger" className="col-span-2">
            {t('imageEditor.resize.tooLarge')}
          </Notice>
        )}
      </div>
    </Dialog>
  );
}

interface CountInputProps {
  readonly value: number;
  onChange(text: string): void;
}

function CountInput({ value, onChange }: CountInputProps) {
  const input = useRef<HTMLInputElement>(null);
  // The selecting waits for a microtask, when the handler has returned and React can have put the
  // 1 into the field. After clearing 640, typing 5 then gives 5 and not 15.
  function handleChange(text: string) {
    onChange(text);
    // A cleared field shows 1. Selected, that gives way to the next digit.
    if (!text) queueMicrotask(() => input.current?.select());
  }
  return (
    <TextInput ref={input} type="number" min={1} value={String(value)} onChange={handleChange} />
  );
}
