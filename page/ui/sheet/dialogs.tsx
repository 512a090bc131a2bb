/*
 * Lists samples of the dialogs and of the loading card. A dialog would cover the sheet, so each
 * waits behind an `Opener` button and is mounted only while open, whereas the loading cards stand
 * in the page itself. The questions are kept as functions and become configs when their dialog is
 * drawn.
 */
import { useState, type ReactNode } from 'react';
import { Button } from '../controls/Button';
import { Loader } from '../Loader';
import { CaptureCountdownOverlay } from '../overlays/CaptureCountdownOverlay';
import { ConfirmationModal, type ModalConfig } from '../overlays/ConfirmationModal';
import { CreateFolderModal } from '../overlays/CreateFolderModal';
import { Dialog } from '../overlays/Dialog';
import { message, plain } from '../text/message';
import { currentTranslation, useTranslation } from '../text/translation';
import type { Piece } from './piece';

const noop = () => undefined;

/** A button that shows its children until they call `close`. */
function Opener(props: { readonly name: string; children(close: () => void): ReactNode }) {
  // Closing unmounts the children, so the next opening starts with fresh state, such as an empty
  // name field.
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>{props.name}</Button>
      {open && props.children(() => setOpen(false))}
    </>
  );
}

/**
 * Functions, because `currentTranslation` is read at the time of the call. As ready objects they
 * would be built when the module loads, before the sheet has set its language, and would keep
 * those texts after a change. The keys are the labels of the buttons.
 */
const questions: Readonly<Record<string, () => ModalConfig>> = {
  'Lost for good': () => ({
    type: 'warning',
    title: 'Delete Folder',
    message: plain(
      'Are you sure you want to delete the folder "<b>Warehouse</b>"?\nIts guides move to the library.',
    ),
    isDestructive: true,
    confirmText: 'Yes, delete',
    onConfirm: noop,
  }),
  'Only informs': () => ({
    type: 'success',
    title: 'Import finished',
    message: plain('All guides are in your library.'),
  }),
  'Three answers': () => ({
    type: 'question',
    title: 'Unsaved changes',
    message: plain(currentTranslation().t('common.saveChangesMessage')),
    confirmText: currentTranslation().t('common.saveChanges'),
    cancelText: currentTranslation().t('common.discard'),
    showDismissButton: true,
    onConfirm: noop,
    onCancel: noop,
  }),
  'Long text': () => ({
    type: 'info',
    title: 'Integration',
    message: message(
      currentTranslation().t,
      'deployConfig.confirmMessage',
      'Larkfield-Intranet-Publishing-Server-Of-The-Whole-Company',
    ),
    onConfirm: noop,
  }),
};

/**
 * Shows waiting, progress and failure in turn. The status is a plain text, or a title with details
 * after a failure. The progress of 15 of 40 fills the bar to 37.5% before it trickles on.
 */
function Loaders() {
  const { t } = useTranslation();
  return (
    <>
      <Loader status={t('app.loader.loading')} onBackToLibrary={noop} />
      <Loader
        status={t('app.loader.loading')}
        progress={{ current: 15, total: 40 }}
        onBackToLibrary={noop}
        onCancel={noop}
      />
      <Loader
        status={{ title: t('app.error.unknown'), details: 'Error: The service answered 503.' }}
        size="lg"
        onBackToLibrary={noop}
        onRetry={noop}
        onDownloadVideo={noop}
        onCreateGuideNoVideo={noop}
      />
    </>
  );
}

export const dialogs: readonly Piece[] = [
  {
    name: 'ConfirmationModal',
    use: 'Every question and message of a window; screens open it with showModal.',
    // `config()` runs at each render of an open dialog and makes a new object every time, so a
    // config cannot be recognised here by identity. `close` needs none, as it just clears the flag
    // of its own `Opener`.
    show: () =>
      Object.entries(questions).map(([name, config]) => (
        <Opener key={name} name={name}>
          {(close) => <ConfirmationModal config={config()} onClose={close} />}
        </Opener>
      )),
  },
  {
    name: 'Dialog, Modal',
    use: 'A few fields or a task of its own. Modal is the bare card.',
    // Forty paragraphs make the text long enough to scroll. The countdown is given a fixed 3, and
    // nothing here lowers it.
    show: () => (
      <>
        <Opener name="Long dialog">
          {(close) => (
            <Dialog
              title="A dialog with more than fits"
              className="max-w-3xl"
              onClose={close}
              actions={
                <>
                  <Button onClick={close}>Cancel</Button>
                  <Button kind="primary" onClick={close}>
                    Save
                  </Button>
                </>
              }
            >
              {Array.from({ length: 40 }, (_, line) => (
                <p key={line} className="mb-2">
                  {line + 1}. Title and buttons stay in view while this part scrolls.
                </p>
              ))}
            </Dialog>
          )}
        </Opener>
        <Opener name="CreateFolderModal">
          {(close) => (
            <CreateFolderModal
              onClose={close}
              onCreate={async () => {
                // Keeps the creation pending for a second and a half, long enough to see the
                // dialog while it waits.
                await new Promise((done) => setTimeout(done, 1500));
                // The dialog does not close itself after a creation; that is left to its parent.
                close();
              }}
            />
          )}
        </Opener>
        <Opener name="CaptureCountdownOverlay">
          {(close) => <CaptureCountdownOverlay countdown={3} onCancel={close} />}
        </Opener>
      </>
    ),
  },
  {
    name: 'Loader',
    use: 'The card for what holds the whole view: waiting, progress, and what to do after a failure.',
    // An element and not a call of `Loaders()`, whose hook would then run as part of the sheet.
    show: () => <Loaders />,
  },
];
