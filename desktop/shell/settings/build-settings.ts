import { existsSync, readFileSync } from 'node:fs';
import type { PageConfiguration } from '#bridge/configuration';
import type { GoogleHosts } from '#model/account/google';
import type { MicrosoftHosts } from '#model/account/microsoft';
import { isPlainObject } from '#model/json';

/** Build configuration. A feature whose setting is missing reports that it is not configured. */
export interface BuildSettings {
  /** HTTPS address of the AI service. */
  readonly PROXY_URL?: string;
  /** An address whose host answers whenever the machine is online. Default: the AI service. */
  readonly CONNECTIVITY_URL?: string;
  readonly GOOGLE_CLIENT_ID?: string;
  readonly GOOGLE_CLIENT_SECRET?: string;
  /** Opens Google's folder picker. */
  readonly GOOGLE_API_KEY?: string;
  /** Origins of Google's services. Default: the public ones. */
  readonly GOOGLE_HOSTS?: Partial<GoogleHosts>;
  /** The redirect address of the OAuth client. Default: "http://localhost/callback". */
  readonly GOOGLE_REDIRECT_URL?: string;
  /** The loopback port of the folder picker's page; 0 takes any free one. Default: 3001. */
  readonly PICKER_PORT?: number;
  /** Origins of Microsoft's sign-in and of Graph. Default: the public ones. */
  readonly MICROSOFT_HOSTS?: Partial<MicrosoftHosts>;
  /** How the URL of a Confluence Cloud site ends. Default: ".atlassian.net". */
  readonly CONFLUENCE_CLOUD_DOMAIN?: string;
  /** Paths of the media tools, absolute or from the app's folder. Default: the ones on PATH. */
  readonly FFMPEG_PATH?: string;
  readonly YT_DLP_PATH?: string;
  /** Sent as the Referer of video downloads. Default: "youtube.com". */
  readonly YOUTUBE_DOMAIN?: string;
  /** Origins of YouTube's site, short links and thumbnails. Default: the public ones. */
  readonly YOUTUBE_HOSTS?: Partial<PageConfiguration['youtubeHosts']>;
  /** The cloud project. Without one the app runs an embedded cloud on this machine. */
  readonly CLOUD_PROJECT?: PageConfiguration['cloud'];
  /** Used with the cloud project: 32 random bytes in Base64 that encrypt users' integration secrets. */
  readonly SEALING_KEY?: string;
  /** Where the newest version is announced. It may hold an access token: never log it. */
  readonly VERSION_MANIFEST_URL?: string;
  /** The style sheet of the web-font service for exported pages. Default: Google Fonts. Empty: none. */
  readonly WEB_FONT_URL?: string;
  /** The page that "Help" in the account menu opens. */
  readonly HELP_URL?: string;
  /** The origin of the web portal that serves the knowledge bases. Without it there are no links to them. */
  readonly KB_PORTAL_BASE_URL?: string;
  /** Pages that the user accepts when registering. Without a URL their names are shown as plain text. */
  readonly LEGAL_PAGES?: PageConfiguration['legalPages'];
}

let settings: BuildSettings = {};

/** Reads the settings once. Without a file nothing is configured. */
export function readBuildSettings(file: string): void {
  if (!existsSync(file)) return;
  let parsed: unknown;
  try {
    // Editors on Windows may begin the file with a byte-order mark.
    parsed = JSON.parse(readFileSync(file, 'utf8').replace(/^\uFEFF/, ''));
  } catch {
    // The parser's message quotes the file, which could leak secrets.
    throw new Error(`${file} is not readable as JSON`);
  }
  if (!isPlainObject(parsed)) throw new Error(`${file} does not hold a JSON object`);
  settings = parsed;
}

export function buildSetting<Name extends keyof BuildSettings>(name: Name): BuildSettings[Name] {
  return settings[name];
}

/** Returns a required setting. Throws if it is missing. */
export function requireSetting<Name extends keyof BuildSettings>(
  name: Name,
  feature: string,
): NonNullable<BuildSettings[Name]> {
  const value = settings[name];
  if (!value) throw new Error(`${feature} is not configured.`);
  return value;
}
