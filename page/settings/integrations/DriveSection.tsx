/*
 * Shows the Google Drive card: a sign-in button while signed out, otherwise the account, the
 * chosen folder and buttons to pick another one or sign out. Whether it is signed in comes from
 * the Drive account store, the folder from the user's settings in the session. Picking stores the
 * folder through handleSelectFolder, and the new name is read back from the session, not passed
 * back to this component.
 */
import { useTransition } from 'react';
import { signInToGoogle, signOutFromGoogle, useDriveAccount } from '#page/session/drive-account';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';
import { useTranslation } from '#page/ui/text/translation';
import { GoogleSignInButton } from './GoogleSignInButton';
import { IntegrationAccordionItem, type SectionProps } from './IntegrationAccordionItem';
import { handleSelectFolder } from './select-folder';

export function DriveSection(props: SectionProps) {
  const { t } = useTranslation();
  const isSignedIn = useDriveAccount((account) => account.isGapiSignedIn);
  return (
    <IntegrationAccordionItem
      {...props}
      icon="cloud"
      title={t('settings.googleDriveTitle')}
      subtitle={t('settings.googleDriveSubtitle')}
      isConfigured={isSignedIn}
    >
      {isSignedIn ? (
        <Connection />
      ) : (
        <GoogleSignInButton label={t('settings.signIn')} onSignIn={signInToGoogle} />
      )}
    </IntegrationAccordionItem>
  );
}

/**
 * A component of its own, so that its hooks run only while the card is open and signed in.
 */
function Connection() {
  const { t } = useTranslation();
  // Without an address from Google, the line falls back to the one of the session's user.
  const googleEmail = useDriveAccount((account) => account.gapiUser?.email);
  const ownEmail = useSession((session) => session.user?.email);
  const folder = useSession((session) => session.userSettings.googleDriveFolder);
  // Stays pending until handleSelectFolder settles, so the button is busy while the picker is open
  // and while the folder is saved.
  const [isPicking, startPicking] = useTransition();
  return (
    <>
      <p className="truncate">
        {t('settings.connectedAs')} <strong>{googleEmail ?? ownEmail}</strong>
      </p>
      <p className="flex items-center gap-2">
        <Icon name="folder" className="text-muted" />
        <span className="truncate">
          {t('settings.selectedFolder')}:{' '}
          <strong>{folder?.name ?? t('settings.noFolderSelected')}</strong>
        </span>
      </p>
      <div className="flex flex-wrap gap-2">
        <Button kind="primary" busy={isPicking} onClick={() => startPicking(handleSelectFolder)}>
          {t('settings.selectFolder')}
        </Button>
        <Button onClick={signOutFromGoogle}>{t('settings.signOut')}</Button>
      </div>
    </>
  );
}
