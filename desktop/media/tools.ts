/** Finds the external programs that media jobs run. */
import { existsSync } from 'node:fs';
import { posix, win32 } from 'node:path';

export type Tool = 'ffmpeg' | 'yt-dlp';

export interface ToolSettings {
  /** Relative paths start here. */
  readonly programFolder: string;
  readonly paths: { readonly [T in Tool]?: string };
}

export interface System {
  readonly platform: NodeJS.Platform;
  readonly searchPath: string;
  readonly exists: (file: string) => boolean;
}

const settingNames: Record<Tool, string> = { ffmpeg: 'FFMPEG_PATH', 'yt-dlp': 'YT_DLP_PATH' };
const wingetIds: Record<Tool, string> = { ffmpeg: 'Gyan.FFmpeg', 'yt-dlp': 'yt-dlp.yt-dlp' };

/** An app that the Finder starts does not inherit the shell's PATH. */
const macPackageFolders = ['/opt/homebrew/bin', '/usr/local/bin', '/opt/local/bin'];

let settings: ToolSettings = { programFolder: '.', paths: {} };

export function configureTools(configured: ToolSettings): void {
  settings = configured;
}

/** Looked up for every run, so that a tool that is installed later works without a restart. */
export function toolPath(tool: Tool): string {
  const searchPath = process.env.PATH ?? '';
  return locateTool(tool, settings, { platform: process.platform, searchPath, exists: existsSync });
}

/** Returns the configured path, else the first match on PATH, else the bare name, which will fail to start. */
export function locateTool(tool: Tool, { programFolder, paths }: ToolSettings, system: System) {
  const path = system.platform === 'win32' ? win32 : posix;
  const configured = paths[tool];
  if (configured) {
    // Nothing can be executed from inside the archive of a packaged build.
    return path.resolve(programFolder, configured).replace(/\.asar(?=[/\\])/, '.asar.unpacked');
  }
  const name = system.platform === 'win32' ? `${tool}.exe` : tool;
  const folders = system.searchPath.replaceAll('"', '').split(path.delimiter).filter(Boolean);
  if (system.platform === 'darwin') folders.push(...macPackageFolders);
  return folders.map((folder) => path.join(folder, name)).find(system.exists) ?? name;
}

/** What the Linux distributions call their package managers, and how those install a complete FFmpeg. */
const linuxPackages = [
  ['apt-get', 'sudo apt-get install ffmpeg'],
  // Fedora's own FFmpeg lacks H.264.
  ['dnf', 'enable RPM Fusion, then sudo dnf install --allowerasing ffmpeg'],
  ['zypper', 'add the Packman repository, then sudo zypper install --allow-vendor-change ffmpeg'],
  ['pacman', 'sudo pacman -S ffmpeg'],
] as const;

/** Tells the user how to get a tool that is missing. */
export function installHint(tool: Tool, platform: NodeJS.Platform, exists = existsSync): string {
  const command = installCommand(tool, platform, exists);
  return `Install ${tool} (${command}), or set ${settingNames[tool]} in settings.json.`;
}

/** For an FFmpeg that was built without an encoder that the program needs. */
export function encoderHint(platform: NodeJS.Platform, exists = existsSync): string {
  return `This FFmpeg cannot write the video format. ${installHint('ffmpeg', platform, exists)}`;
}

function installCommand(
  tool: Tool,
  platform: NodeJS.Platform,
  exists: (file: string) => boolean,
): string {
  if (platform === 'win32') return `winget install ${wingetIds[tool]}`;
  if (platform === 'darwin') return `brew install ${tool}`;
  if (tool === 'yt-dlp') return 'pipx install "yt-dlp[default]"';
  const known = linuxPackages.find(([manager]) => exists(`/usr/bin/${manager}`));
  return known?.[1] ?? "with your system's package manager";
}
