/*
 * Connects the form-based services to their cards by choosing the form and deciding when the card
 * counts as configured. For Confluence, WordPress and FTP the stored settings decide, whatever is
 * typed at the moment. SharePoint needs a sign-in besides its form, so there the account decides,
 * and its controls are added beside the form's buttons.
 */
import { useTransition } from 'react';
import {
  isConfluenceConfigured,
  isFtpConfigured,
  isWordPressConfigured,
} from '#model/account/integrations';
import { useSession } from '#page/session/session';
import {
  signInToSharePoint,
  signOutFromSharePoint,
  useSharePointAccount,
} from '#page/session/sharepoint-account';
import { Button } from '#page/ui/controls/Button';
import { useTranslation } from '#page/ui/text/translation';
import { integrationForms as forms } from './forms';
import { FormSection } from './FormSection';
import type { SectionProps } from './IntegrationAccordionItem';

export function ConfluenceSection(props: SectionProps) {
  const settings = useSession((session) => session.userSettings.confluenceSettings);
  return (
    <FormSection
      {...props}
      form={forms.confluenceSettings}
      isConfigured={isConfluenceConfigured(settings)}
    />
  );
}

export function WordPressSection(props: SectionProps) {
  const settings = useSession((session) => session.userSettings.wordpressSettings);
  return (
    <FormSection
      {...props}
      form={forms.wordpressSettings}
      isConfigured={isWordPressConfigured(settings)}
    />
  );
}

export function FtpSection(props: SectionProps) {
  const settings = useSession((session) => session.userSettings.ftpSettings);
  return (
    <FormSection {...props} form={forms.ftpSettings} isConfigured={isFtpConfigured(settings)} />
  );
}

/**
 * Saved settings alone do not mark this card as configured. It takes a signed-in account.
 */
export function SharePointSection(props: SectionProps) {
  const isSignedIn = useSharePointAccount((account) => account.userEmail !== undefined);
  return (
    <FormSection
      {...props}
      form={forms.sharepointSettings}
      isConfigured={isSignedIn}
      renderAccount={renderMicrosoftAccount}
    />
  );
}

/**
 * The form calls this as a plain function while it renders. The hooks therefore belong in the
 * component it returns, where React counts them apart from those of the form.
 */
function renderMicrosoftAccount(isFormComplete: boolean) {
  return <MicrosoftAccount canSignIn={isFormComplete} />;
}

function MicrosoftAccount({ canSignIn }: { readonly canSignIn: boolean }) {
  const { t } = useTranslation();
  const userEmail = useSharePointAccount((account) => account.userEmail);
  const [isBusy, startSignIn] = useTransition();
  // The same test as in SharePointSection, so the check mark and the controls agree on who is
  // signed in.
  if (userEmail === undefined) {
    return (
      <Button
        icon="account_circle"
        busy={isBusy}
        disabled={!canSignIn}
        onClick={() => startSignIn(signInToSharePoint)}
      >
        {t('settings.sharepointSignIn')}
      </Button>
    );
  }
  // The link sits inside the form, where a button without a type would submit it.
  return (
    <p className="flex min-w-0 gap-3 py-2 text-sm">
      <span className="truncate">
        {t('settings.sharepointConnectedAs')}: <strong>{userEmail}</strong>
      </span>
      <button type="button" className="link flex-none" onClick={() => void signOutFromSharePoint()}>
        {t('settings.sharepointSignOut')}
      </button>
    </p>
  );
}
