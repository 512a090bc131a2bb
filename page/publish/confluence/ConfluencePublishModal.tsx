/*
 * Lets the user choose a space and, if wanted, a parent page, and publishes one guide there.
 * Creating the page is tried first; if the title is taken, a second dialog asks, and agreeing
 * starts a new publication that replaces the existing page. Both ways end in publishContentToPage.
 * The dialog shows the state of loading the spaces until a publication leaves idle, and that of
 * the publication from then on.
 */
import { useState } from 'react';
import { waitForUser } from '#page/hub/jobs/owner';
import { currentSession, useSession } from '#page/session/session';
import { Field, Select } from '#page/ui/controls/Field';
import { showModal } from '#page/ui/overlays/modals';
import { message } from '#page/ui/text/message';
import { useTranslation } from '#page/ui/text/translation';
import { type PublishSource, usePublication } from '../publication';
import { PublishDialog } from '../PublishDialog';
import { useChoices } from '../use-choices';
import { ParentPageField } from './ParentPageField';
import {
  createPage,
  findPageByTitle,
  getSpaces,
  type Page,
  publishContentToPage,
  type Space,
} from './service';

export function ConfluencePublishModal({
  guide,
  allGuides,
  onClose,
}: PublishSource & { onClose(): void }) {
  const { t } = useTranslation();
  const settings = useSession((session) => session.userSettings.confluenceSettings);
  const spaces = useChoices('confluence', settings, getSpaces);
  const { state, publish } = usePublication('confluence', guide.title);
  const [chosenKey, setChosenKey] = useState('');
  const [parent, setParent] = useState<Page>();
  // Looked up by key on each render, so a key that is no longer in the list leaves no space, which
  // hides the parent field and withholds onPublish. The initial empty key matches nothing, since
  // spaceOf refuses a space without a key.
  const space = spaces.choices.find(({ key }) => key === chosenKey);
  const source = { guide, allGuides };

  function handlePublish(chosen: Space) {
    // Read before the publication starts, so that the wait below concerns the user who started it,
    // even if the session has changed by then.
    const userId = currentSession().user?.uid;
    void publish('confluence.publish.statusCreatingPage', async (report) => {
      const page = await createPage(chosen, guide.title, parent?.id, settings);
      // Only a taken title gives no page here. Other failures throw and end the publication as
      // errors.
      if (page) return { url: await publishContentToPage(page, source, settings, report) };
      if (userId) await waitForUser(userId);
      askToOverwrite(chosen);
      return undefined;
    });
  }

  function askToOverwrite(chosen: Space) {
    showModal({
      type: 'warning',
      title: t('confluence.publish.overwriteTitle'),
      message: message(t, 'confluence.publish.overwriteMessage', guide.title),
      confirmText: t('confluence.publish.overwriteConfirmText'),
      isDestructive: true,
      // Keeps the space that the question was about, whatever is selected by the time of the
      // answer.
      onConfirm: () => handleOverwrite(chosen),
    });
  }

  function handleOverwrite(chosen: Space) {
    void publish('confluence.publish.statusFindingPage', async (report) => {
      // The refused creation tells only that the title is taken, not by which page, so its id and
      // version have to be fetched before it can be replaced.
      const page = await findPageByTitle(chosen, guide.title, settings);
      if (!page) throw new Error(t('confluence.publish.errorFindingPage'));
      return { url: await publishContentToPage(page, source, settings, report) };
    });
  }

  function chooseSpace(key: string) {
    setChosenKey(key);
    // A parent belongs to one space. Without this, the id of a page in the previous space would go
    // along with the new one.
    setParent(undefined);
  }
  return (
    <PublishDialog
      target="confluence"
      icon="description"
      state={state.status === 'idle' ? spaces.state : state}
      viewLabel={t('confluence.publish.viewPage')}
      onPublish={space && (() => handlePublish(space))}
      onClose={onClose}
    >
      <div className="grid grid-cols-1 gap-4">
        <Field label={t('confluence.publish.selectSpace')}>
          <Select value={space?.key ?? ''} onChange={chooseSpace}>
            <option value="" disabled>
              --
            </option>
            {spaces.choices.map(({ key, name }) => (
              <option key={key} value={key}>
                {name}
              </option>
            ))}
          </Select>
        </Field>
        {space && (
          <ParentPageField
            key={space.key}
            spaceKey={space.key}
            settings={settings}
            value={parent}
            onChange={setParent}
          />
        )}
      </div>
    </PublishDialog>
  );
}
