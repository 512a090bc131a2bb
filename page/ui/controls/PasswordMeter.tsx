/*
 * Shows how strong a password is, judged anew in each render. The level from `passwordStrength`
 * picks the tone and caption below, and its percent sets the width of the bar.
 */
import { passwordStrength } from '#model/account/password';
import { useTranslation } from '../text/translation';

/**
 * The captions are text keys, translated while rendering. The keys of this table must cover the
 * levels that `passwordStrength` returns.
 */
const levels = {
  weak: { tone: 'tone-danger', caption: 'auth.errorWeakPassword' },
  medium: { tone: 'tone-warning', caption: 'profile.passwordStrength.medium' },
  strong: { tone: 'tone-success', caption: 'profile.passwordStrength.strong' },
} as const;

export function PasswordMeter({ password }: { readonly password: string }) {
  const { t } = useTranslation();
  const { level, percent } = passwordStrength(password);
  const { tone, caption } = levels[level];
  return (
    <div className={`grid gap-1 ${tone}`}>
      <div className="progress h-1.5" aria-hidden>
        <i className="bg-tint transition-all duration-500" style={{ width: `${percent}%` }} />
      </div>
      <p className="text-xs text-tone" aria-live="polite">
        {t(caption)}
      </p>
    </div>
  );
}
