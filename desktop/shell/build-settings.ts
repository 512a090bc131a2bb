import { existsSync, readFileSync } from 'node:fs';
import type { PageConfiguration } from '#bridge/configuration';

/** What a build is set up with. A feature whose setting is missing says that it is not configured. */
export interface BuildSettings {
  /** HTTPS address of the AI service. */
  readonly PROXY_URL?: string;
  readonly GOOGLE_CLIENT_ID?: string;
  readonly GOOGLE_CLIENT_SECRET?: string;
  /** Opens Google's folder picker. */
  readonly GOOGLE_API_KEY?: string;
  /** The cloud project. Without one the program keeps its cloud on this machine. */
  readonly CLOUD_PROJECT?: PageConfiguration['cloud'];
  /** Goes with the cloud project: Base64 of 32 random bytes that seal the integration secrets of its users. */
  readonly SEALING_KEY?: string;
  /** Web pages that a person accepts when registering; without an address their names are plain words. */
  readonly LEGAL_PAGES?: PageConfiguration['legalPages'];
}

let settings: BuildSettings = {};

/** Reads the settings once. Without a file nothing is configured. */
export function readBuildSettings(file: string): void {
  if (!existsSync(file)) return;
  try {
    settings = JSON.parse(readFileSync(file, 'utf8')) as BuildSettings;
  } catch {
    // The parser's own message quotes the file, and so its secrets.
    throw new Error(`${file} is not readable as JSON`);
  }
}

export function buildSetting<Name extends keyof BuildSettings>(name: Name): BuildSettings[Name] {
  return settings[name];
}

/** A setting that a feature cannot do without. */
export function neededSetting<Name extends keyof BuildSettings>(
  name: Name,
  feature: string,
): NonNullable<BuildSettings[Name]> {
  const value = settings[name];
  if (!value) throw new Error(`${feature} is not configured.`);
  return value;
}
