import type { Theme } from '#model/account/user';

/** How the windows look, and speak. */
export interface Look {
  readonly theme: Theme;
  readonly primaryColor: string;
  readonly documentPrimaryColor: string;
  /** Empty is the system's. */
  readonly lang: string;
}

const key = 'veldo_look';

/** What the signed-in person last had, so that the next window begins with it and not with a flash. */
export function lastLook(): Look | undefined {
  const text = localStorage.getItem(key);
  return text ? (JSON.parse(text) as Look) : undefined;
}

export function keepLook(look: Look | undefined): void {
  if (look) localStorage.setItem(key, JSON.stringify(look));
  else localStorage.removeItem(key);
}
