/*
 * Stands in for Electron's session, with one instance for the whole app. It stores the app's
 * permission and display handlers, which `mayUse` and `chooseDisplay` call later when a page asks
 * for something. Cookies and granted permissions live in Chromium and are reached through
 * DevTools, whereas scheme handlers go into the shared `schemes` map.
 */
import { EventEmitter } from 'node:events';
import type {
  Cookie,
  CookiesGetFilter,
  DisplayMediaRequestHandlerHandlerRequest,
  Session as RealSession,
  Streams,
} from 'electron';
import { addWord, dictionaries } from '../chromium/spell-checker';
import type { MediaType, Permission } from '../page/protocol';
import { isStarted, runtime } from '../runtime';
import { asReal } from '../shell-event';
import type { PageFrame } from '../windows/page-frame';
import { accessCookieName } from './scheme-access';
import { type SchemeHandler, schemes, toBrowserUrl } from './schemes';

type RequestHandler = Parameters<RealSession['setPermissionRequestHandler']>[0];
type CheckHandler = Parameters<RealSession['setPermissionCheckHandler']>[0];
type DisplayHandler = Parameters<RealSession['setDisplayMediaRequestHandler']>[0];

const browserPermissions = {
  audio: 'microphone',
  video: 'camera',
  'clipboard-read': 'clipboard-read',
  'clipboard-sanitized-write': 'clipboard-write',
} as const;

class Session extends EventEmitter {
  #requested: RequestHandler = null;
  #checked: CheckHandler = null;
  #display: DisplayHandler = null;
  #spellCheckerLanguages: string[] = [];
  readonly availableSpellCheckerLanguages = Object.keys(dictionaries);

  readonly protocol = {
    handle(scheme: string, handler: SchemeHandler) {
      // The map would silently replace the earlier handler.
      if (schemes.has(scheme)) throw new Error(`The scheme ${scheme} has a handler already`);
      schemes.set(scheme, handler);
    },
    unhandle: (scheme: string) => void schemes.delete(scheme),
    isProtocolHandled: (scheme: string) => schemes.has(scheme),
  };

  readonly cookies = {
    async get({ name, domain, url }: CookiesGetFilter): Promise<Cookie[]> {
      const { cookies } = await runtime().devTools.send('Storage.getCookies');
      const host = url && new URL(url).hostname;
      // True if `wanted` is the domain `of` or lies below it: `a.example.com` is for
      // `.example.com`, but `notexample.com` is not, thanks to the leading dot. The two filters
      // use it in opposite directions: a `domain` also finds cookies of its subdomains, a `url`
      // finds cookies of its parent domains.
      const isFor = (of: string, wanted: string) =>
        `.${wanted}`.endsWith(`.${of.replace(/^\./, '')}`);
      return cookies
        .filter((cookie) => cookie.name !== accessCookieName)
        .filter((cookie) => !name || cookie.name === name)
        .filter((cookie) => !domain || isFor(domain, cookie.domain.replace(/^\./, '')))
        .filter((cookie) => !host || isFor(cookie.domain, host))
        .map((cookie) => ({ ...cookie, sameSite: 'unspecified', expirationDate: cookie.expires }));
    },
    async remove(url: string, name: string) {
      // An expiry one second after the epoch is long past, so setting this cookie deletes the
      // existing one.
      const outdated = { url: toBrowserUrl(url), name, value: '', expires: 1 };
      await runtime().devTools.send('Storage.setCookies', { cookies: [outdated] });
    },
  };

  setPermissionRequestHandler(handler: RequestHandler) {
    this.#requested = handler;
  }

  setPermissionCheckHandler(handler: CheckHandler) {
    this.#checked = handler;
  }

  setDisplayMediaRequestHandler(handler: DisplayHandler) {
    this.#display = handler;
  }

  getSpellCheckerLanguages() {
    return this.#spellCheckerLanguages;
  }

  setSpellCheckerLanguages(languages: string[]) {
    // All codes are checked before any is stored, so a wrong one leaves the earlier list in place.
    for (const language of languages)
      if (!this.availableSpellCheckerLanguages.includes(language))
        throw new Error(
          `Invalid language code provided: "${language}" is not a valid language code`,
        );
    this.#spellCheckerLanguages = languages;
  }

  addWordToSpellCheckerDictionary(word: string) {
    if (word) addWord(runtime().userData, word);
    return word !== '';
  }

  /**
   * Calls both of the app's permission handlers, and grants the permission in Chromium for this origin only
   * if both allow it. Without handlers everything is allowed, as in Electron.
   */
  async mayUse(
    contents: object,
    frame: PageFrame,
    permission: Permission,
    mediaTypes: readonly MediaType[],
  ): Promise<boolean> {
    const { url, origin } = frame;
    const page = asReal<Electron.WebContents>(contents);
    const details = { requestingUrl: url, securityOrigin: origin, isMainFrame: true };
    // Audio and video are checked one by one, and one refusal is enough. Without media types the
    // handler is still asked once, with `mediaType` undefined.
    const checked = (mediaTypes.length ? mediaTypes : [undefined]).every(
      (mediaType) => this.#checked?.(page, permission, origin, { ...details, mediaType }) ?? true,
    );
    // The request handler is asked only after the check has passed. The page waits until the
    // handler calls back.
    const allowed =
      checked &&
      (!this.#requested ||
        (await new Promise<boolean>((callback) =>
          this.#requested?.(page, permission, callback, {
            ...details,
            mediaTypes: [...mediaTypes],
          }),
        )));
    // Chromium has separate permissions for microphone and camera, so `media` with both types sets
    // two, each to the same result.
    const gates = permission === 'media' ? mediaTypes : [permission];
    // Display capture has no entry in `browserPermissions`; for it the returned answer is all
    // there is.
    if (permission !== 'display-capture')
      for (const gate of gates)
        await runtime().devTools.send('Browser.setPermission', {
          permission: { name: browserPermissions[gate as keyof typeof browserPermissions] },
          setting: allowed ? 'granted' : 'denied',
          origin: new URL(toBrowserUrl(url)).origin,
        });
    return allowed;
  }

  /** Returns the capture source that the app chose, or undefined if it denied the request. */
  chooseDisplay(frame: PageFrame): Promise<Streams | undefined> {
    return new Promise((resolve) => {
      // Unlike in `mayUse`, a missing handler means a refusal here, as nobody can choose a source.
      if (!this.#display) return resolve(undefined);
      const request = {
        frame: asReal<Electron.WebFrameMain>(frame),
        securityOrigin: frame.origin,
        videoRequested: true,
        audioRequested: false,
        userGesture: true,
      } satisfies DisplayMediaRequestHandlerHandlerRequest;
      this.#display(request, (streams) => resolve(streams ?? undefined));
    });
  }
}

export const defaultSession = new Session();

export const session = {
  defaultSession,
  fromPartition(partition: string): Session {
    throw new Error(`The stand-in has one session only, none for "${partition}"`);
  },
};

/**
 * The copied functions work on the shared `schemes` map and do not use `this`, so handlers set
 * here also show in the session's `protocol`.
 */
export const protocol = {
  ...defaultSession.protocol,
  registerSchemesAsPrivileged(_schemes: Electron.CustomScheme[]) {
    // Only the order of calls is checked; the list of schemes is not used.
    if (isStarted())
      throw new Error('protocol.registerSchemesAsPrivileged should be called before app is ready');
  },
};
