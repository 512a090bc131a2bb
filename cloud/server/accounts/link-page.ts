/*
 * Answers both the GET and the POST of an emailed link with one self-contained HTML page. The code
 * in the query string is looked up first, and without a live one the page holds just an error
 * notice. A GET only renders a form; the change happens on the POST, through the same `call` that
 * serves the auth client. Translations and the email address are escaped before they enter a
 * template, while `content` is passed around as finished markup.
 */
import { translators } from '#locales/all-languages';
import { getInitialLang, type Language } from '#locales/languages';
import type { TextKey } from '#locales/translate';
import { escapeMarkup } from '#model/markup';
import type { Incoming } from '../http';
import { AuthError, type AccountRequests } from './requests';
import type { MailCode } from './store';

/** Serves the page for an emailed link: a password reset form, or a button that confirms a new address. */
export async function linkPage(requests: AccountRequests, incoming: Incoming): Promise<void> {
  const { request, response, url, body } = incoming;
  const language = getInitialLang(request.headers['accept-language']);
  const text = (key: TextKey) => escapeMarkup(translators[language](key));
  // Ends the response, so a path through `linkPage` may call it only once. The title is a key that
  // is translated and escaped here, but `content` goes in unchanged.
  const show = (status: number, title: TextKey, content: string) => {
    response.writeHead(status, {
      'Content-Type': 'text/html; charset=utf-8',
      'Content-Security-Policy':
        "default-src 'none'; style-src 'unsafe-inline'; form-action 'self'; frame-ancestors 'none'",
      'Cache-Control': 'no-store',
      // The URL contains the code. With `no-referrer` the form would be posted from the origin "null".
      'Referrer-Policy': 'same-origin',
    });
    response.end(page(language, text(title), content));
  };

  // The form has no `action`, so the browser posts it to the same URL and the code is found in the
  // query then too.
  const link = requests.findLink(url.searchParams.get('oobCode') ?? '');
  if (!link) return show(400, 'common.error', notice(text('profile.error.linkUsed')));
  const isPassword = link.kind === 'PASSWORD_RESET';
  const title = isPassword ? 'profile.changePasswordTitle' : 'profile.changeEmailTitle';
  // Merely opening the link changes nothing, so a mail program that fetches it for a preview
  // doesn't use up the code.
  if (request.method !== 'POST') return show(200, title, form(link, text));
  const failure = await performAction(requests, link, new URLSearchParams(body));
  // A refused password or address leaves the code in place, so the user can try again with the
  // same form.
  if (failure) return show(400, title, notice(text(failure)) + form(link, text));
  const success = isPassword ? 'profile.successPassword' : 'common.saved';
  show(200, title, `<p role="status">${text(success)}</p>`);
}

/** Performs the link's action. Returns the key of an error message if it fails. */
async function performAction(
  requests: AccountRequests,
  { kind, code }: MailCode,
  fields: URLSearchParams,
): Promise<TextKey | undefined> {
  const newPassword = fields.get('password') ?? '';
  const isReset = kind === 'PASSWORD_RESET';
  // The repetition is compared only here and isn't passed on. If both fields are absent, the empty
  // string still differs from null, so this returns as well.
  if (isReset && newPassword !== fields.get('repeated')) return 'profile.error.passwordsDontMatch';
  try {
    // `newPassword` must be sent even when empty: without it, `resetPassword` only describes the
    // code and would seem to succeed.
    await (isReset
      ? requests.call('resetPassword', { oobCode: code, newPassword })
      : requests.call('update', { oobCode: code }));
    return undefined;
  } catch (error) {
    if (!(error instanceof AuthError)) throw error;
    // The weak password message continues after its code with " : Password should be…", so only
    // the start is compared.
    if (/^(WEAK|MISSING)_PASSWORD/.test(error.message)) return 'auth.errorWeakPassword';
    return error.message === 'EMAIL_EXISTS' ? 'auth.errorEmailInUse' : 'profile.error.generic';
  }
}

const notice = (text: string) => `<p role="alert">${text}</p>`;

/**
 * The address is escaped here, whereas the results of `text` already are.
 */
function form({ kind, email }: MailCode, text: (key: TextKey) => string): string {
  const address = `<p>${escapeMarkup(email)}</p>`;
  if (kind !== 'PASSWORD_RESET')
    return `<form method="post">${address}<button>${text('common.confirm')}</button></form>`;
  // The names must match those read in `performAction`. The minimum of 6 mirrors `newPasswordIn`,
  // which checks again on the server.
  const field = (name: string, label: TextKey) =>
    `<label>${text(label)}
      <input type="password" name="${name}" required minlength="6" autocomplete="new-password">
    </label>`;
  return `<form method="post">${address}
    ${field('password', 'profile.newPassword')}
    ${field('repeated', 'profile.confirmNewPassword')}
    <button>${text('profile.savePassword')}</button>
  </form>`;
}

/** The app's colours and spacing, in the browser's light or dark theme. */
const style = `
  :root { color-scheme: light dark; font: 14px/1.5 system-ui, sans-serif; }
  body { margin: 0; background: light-dark(#f8f9fa, #121212); color: light-dark(#202124, #e8eaed); }
  main { box-sizing: border-box; width: min(400px, 100% - 32px); margin: 15vh auto 32px; padding: 24px;
    border: 1px solid light-dark(#dadce0, #3c4043); border-radius: 12px; background: light-dark(#fff, #1e1e1e); }
  h1 { margin: 0; font-size: 20px; }
  p { margin: 8px 0 0; overflow-wrap: anywhere; }
  [role='alert'] { color: light-dark(#b3261e, #f6aea9); }
  label { display: grid; gap: 6px; margin-top: 16px; font-weight: 600; }
  input, button { box-sizing: border-box; width: 100%; min-height: 40px; padding: 8px 12px; border-radius: 8px;
    font: inherit; }
  input { border: 1px solid light-dark(#8f959b, #7d8389); background: transparent; color: inherit; font-weight: 400; }
  button { margin-top: 24px; border: 0; background: #1a73e8; color: #fff; font-weight: 600; cursor: pointer; }
  :focus-visible { outline: 2px solid light-dark(#1a73e8, #8ab4f8); outline-offset: 2px; }
`;

/**
 * Takes title and content as finished markup. The styles must stay inline, because the content
 * security policy blocks stylesheet files.
 */
function page(language: Language, title: string, content: string): string {
  return `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} - VELDO</title>
<style>${style}</style>
<main><h1>${title}</h1>${content}</main>
</html>
`;
}
