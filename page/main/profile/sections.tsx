/*
 * Provides the forms for the name, the e-mail address and the password. Each keeps its typed
 * values in its own state and gives `SectionForm` a submit function, which returns on success and
 * throws on failure. The e-mail and password forms send the current password along and empty their
 * fields once the change is accepted. The name form also follows the name stored in the session.
 */
import { useEffect, useRef, useState } from 'react';
import { updateUserEmail, updateUserPassword } from '#page/outside/cloud/accounts/accounts';
import { currentSession, onSessionChange, useSession } from '#page/session/session';
import { updateUserSettings } from '#page/session/settings';
import { Field, TextInput } from '#page/ui/controls/Field';
import { PasswordMeter } from '#page/ui/controls/PasswordMeter';
import { useTranslation } from '#page/ui/text/translation';
import { newPasswordProblem } from './rules';
import { SectionForm } from './SectionForm';

export function NameSection() {
  const { t } = useTranslation();
  // Read once, when the section mounts; later changes arrive through the subscription below.
  const [name, setName] = useState(() => currentSession().userSettings.name);
  // A rejected write is rolled back in the session, which must not wipe what was typed.
  const isSaving = useRef(false);
  // Subscribes once per mount. The flag is a ref because this callback outlives the render it was
  // made in, and would see only that render's state.
  useEffect(
    () =>
      onSessionChange(({ userSettings: { name: stored } }, before) => {
        // With "Ann" stored and "Anna" typed, a rejected save takes the session to "Anna" and back
        // to "Ann". Without the flag, that last step would put "Ann" into the field.
        if (stored && stored !== before.userSettings.name && !isSaving.current) setName(stored);
      }),
    [],
  );

  async function handleNameSubmit() {
    // Thrown before the flag is raised, so that the field goes on following the session.
    if (currentSession().isLoading) throw new Error('User settings not found.');
    isSaving.current = true;
    const isSaved = await updateUserSettings({ name });
    isSaving.current = false;
    // A failed write is returned as false, so it has to be thrown for the form to show it as a
    // failure.
    if (!isSaved) throw new Error(t('profile.error.generic'));
  }
  return (
    <SectionForm
      title={t('profile.nameTitle')}
      submitLabel={t('profile.saveName')}
      successText={t('profile.successName')}
      onSubmit={handleNameSubmit}
    >
      <Field label={t('profile.newName')}>
        <TextInput required autoComplete="name" value={name} onChange={setName} />
      </Field>
    </SectionForm>
  );
}

export function EmailSection() {
  const { t } = useTranslation();
  // Selected from the session, so the address shown changes along with it.
  const email = useSession((session) => session.user?.email);
  const [newEmail, setNewEmail] = useState('');
  const [password, setPassword] = useState('');

  async function handleEmailSubmit() {
    // A rejection skips the lines below, and what was typed stays there to be corrected.
    await updateUserEmail(password, newEmail);
    setNewEmail('');
    setPassword('');
  }
  return (
    <SectionForm
      title={t('profile.changeEmailTitle')}
      submitLabel={t('profile.saveEmail')}
      successText={t('profile.successEmail')}
      onSubmit={handleEmailSubmit}
    >
      <dl className="field">
        <dt>{t('profile.currentEmail')}</dt>
        <dd className="text-base font-normal wrap-anywhere text-muted select-text">{email}</dd>
      </dl>
      <Field label={t('profile.newEmail')}>
        <TextInput required type="email" value={newEmail} onChange={setNewEmail} />
      </Field>
      <PasswordField label={t('profile.currentPassword')} value={password} onChange={setPassword} />
    </SectionForm>
  );
}

export function PasswordSection() {
  const { t } = useTranslation();
  const [current, setCurrent] = useState('');
  const [next, setNext] = useState('');
  const [repeated, setRepeated] = useState('');

  async function handlePasswordSubmit() {
    // Checked before the service is called. The problem is a text key, so it is translated here,
    // and the error carries the finished text.
    const problem = newPasswordProblem(next, repeated);
    if (problem) throw new Error(t(problem));
    await updateUserPassword(current, next);
    // Only an accepted password gets here. Emptying `next` also hides the strength meter.
    setCurrent('');
    setNext('');
    setRepeated('');
  }
  return (
    <SectionForm
      title={t('profile.changePasswordTitle')}
      submitLabel={t('profile.savePassword')}
      successText={t('profile.successPassword')}
      onSubmit={handlePasswordSubmit}
    >
      <PasswordField label={t('profile.currentPassword')} value={current} onChange={setCurrent} />
      <div className="grid gap-2">
        <PasswordField isNew label={t('profile.newPassword')} value={next} onChange={setNext} />
        {next && <PasswordMeter password={next} />}
      </div>
      <PasswordField
        isNew
        label={t('profile.confirmNewPassword')}
        value={repeated}
        onChange={setRepeated}
      />
    </SectionForm>
  );
}

interface PasswordFieldProps {
  readonly label: string;
  readonly isNew?: boolean;
  readonly value: string;
  readonly onChange: (value: string) => void;
}

/**
 * `isNew` is taken out here and only sets the autofill hint; the value and its handler go on to
 * the input.
 */
function PasswordField({ label, isNew, ...input }: PasswordFieldProps) {
  // Tells password managers whether to offer a new password or fill in the stored one.
  const autoComplete = isNew ? 'new-password' : 'current-password';
  return (
    <Field label={label}>
      <TextInput required type="password" autoComplete={autoComplete} {...input} />
    </Field>
  );
}
