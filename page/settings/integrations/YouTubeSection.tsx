/*
 * Shows the YouTube card, with the connected channel's account and a sign-out button, or with a
 * sign-in button. Two sources meet here: the account store decides which of them appears, and the
 * user's settings supply the name and address.
 */
import { useSession } from '#page/session/session';
import {
  signInToYouTube,
  signOutFromYouTube,
  useYouTubeAccount,
} from '#page/session/youtube-account';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { GoogleSignInButton } from './GoogleSignInButton';
import { IntegrationAccordionItem, type SectionProps } from './IntegrationAccordionItem';

export function YouTubeSection(props: SectionProps) {
  const { t } = useTranslation();
  const isConnected = useYouTubeAccount((account) => account.isConnected);
  // Can be missing even while connected, since it comes from another store than isConnected. Name
  // and address are then left blank, and signing out stays possible.
  const account = useSession((session) => session.userSettings.youtubeSettings);
  return (
    <IntegrationAccordionItem
      {...props}
      icon="smart_display"
      title={t('youtube.settings.title')}
      subtitle={t('youtube.settings.subtitle')}
      isConfigured={isConnected}
    >
      {isConnected ? (
        <div className="flex items-center gap-4">
          <p className="grid min-w-0 flex-1">
            <strong className="truncate">{account?.userName}</strong>
            <span className="truncate text-sm text-muted">{account?.userEmail}</span>
          </p>
          <Button onClick={signOutFromYouTube}>{t('youtube.settings.signOut')}</Button>
        </div>
      ) : (
        <GoogleSignInButton label={t('youtube.settings.signIn')} onSignIn={signInToYouTube} />
      )}
    </IntegrationAccordionItem>
  );
}
