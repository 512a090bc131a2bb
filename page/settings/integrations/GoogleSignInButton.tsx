/*
 * Runs a given Google sign-in from a button that is busy, and without its logo, until the sign-in
 * has settled.
 */
import { useTransition } from 'react';
import { googleConfiguration } from '#page/outside/configuration';
import { Button } from '#page/ui/controls/Button';
import { Notice } from '#page/ui/notices';
import { GoogleIcon } from '#page/ui/pictures';
import { useTranslation } from '#page/ui/text/translation';

interface GoogleSignInButtonProps {
  readonly label: string;
  /**
   * The promise must last as long as the sign-in does, as it ends the busy state.
   */
  readonly onSignIn: () => Promise<void>;
}

/** Gives way to a notice in a build that has no Google client. */
export function GoogleSignInButton({ label, onSignIn }: GoogleSignInButtonProps) {
  const { t } = useTranslation();
  const [isBusy, startSignIn] = useTransition();
  // Stands after the hooks, which React needs in the same order on each render.
  if (!googleConfiguration()) return <Notice tone="info">{t('settings.googleNotSetUp')}</Notice>;
  return (
    <Button className="justify-self-start" busy={isBusy} onClick={() => startSignIn(onSignIn)}>
      {!isBusy && <GoogleIcon />}
      {label}
    </Button>
  );
}
