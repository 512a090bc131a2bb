import type { Theme } from '#model/account/user';
import { oneOf, preference } from './preference';

/** The theme, colours and language of the windows. */
export interface Look {
  readonly theme: Theme;
  readonly primaryColor: string;
  readonly documentPrimaryColor: string;
  /** Empty stands for the language of the OS. */
  readonly lang: string;
}

/** What the signed-in user last had, so that the next window starts with it and not with a flash. */
export const lastLook = preference<Look | undefined>('veldo_look', undefined, { parse: parseLook });

function parseLook(stored: unknown): Look | undefined {
  const record: Partial<Record<keyof Look, unknown>> = Object(stored);
  const { primaryColor, documentPrimaryColor, lang } = record;
  const theme = oneOf('light', 'dark', 'system')(record.theme);
  const isValid =
    theme &&
    typeof primaryColor === 'string' &&
    typeof documentPrimaryColor === 'string' &&
    typeof lang === 'string';
  return isValid ? { theme, primaryColor, documentPrimaryColor, lang } : undefined;
}
