// What the app and its tests need from the system. To add a program, add a row.
import { chromiumNames } from '../find-program.mjs';

/**
 * A row names what to look for, never a package: package names differ between distributions, and a program
 * may have been installed by hand. Any one of `programs`, or of `files`, is enough.
 *
 * @typedef {object} Requirement
 * @property {string[]} [programs] on PATH, without ".exe"
 * @property {string} [library] a shared library; Linux only
 * @property {string[]} [files] absolute paths; Linux only
 * @property {string[]} apt the Debian or Ubuntu package: the first name that apt knows is installed
 * @property {string} [brew] the Homebrew formula. Without it the row is not checked on macOS.
 * @property {string} [winget] the winget id. Without it the row is not checked on Windows.
 * @property {Readonly<Record<string, string>>} [linux] what to do where another package manager has the name
 * @property {Need} [neededBy] what cannot start without it
 * @property {string} [feature] what does not work without it, for the warning. The app still starts, but the
 *   tests need it.
 *
 * @typedef {'electron' | 'standin' | 'virtual display' | 'tests'} Need
 */

/** @type {(name: string, apt: string) => Requirement} */
const dictionary = (name, apt) => ({
  files: [`/usr/share/hunspell/${name}.dic`],
  apt: [apt],
  neededBy: 'tests',
});

/** @type {readonly Requirement[]} */
export const requirements = [
  {
    programs: ['ffmpeg'],
    apt: ['ffmpeg'],
    // Like `linuxPackages` in desktop/media/tools.ts. Fedora's own FFmpeg lacks H.264.
    linux: {
      dnf: 'Enable RPM Fusion, then type: sudo dnf install --allowerasing ffmpeg',
      zypper:
        'Add the Packman repository, then type: sudo zypper install --allow-vendor-change ffmpeg',
      pacman: 'Type: sudo pacman -S ffmpeg',
    },
    brew: 'ffmpeg',
    winget: 'Gyan.FFmpeg',
    feature: 'converting videos',
  },
  {
    programs: ['yt-dlp'],
    apt: ['yt-dlp'],
    brew: 'yt-dlp',
    winget: 'yt-dlp.yt-dlp',
    feature: 'importing YouTube videos',
  },
  { library: 'libXrandr.so.2', apt: ['libxrandr2'], feature: 'capturing clicks' },
  { library: 'libXt.so.6', apt: ['libxt6t64', 'libxt6'], feature: 'capturing clicks' },
  { library: 'libXtst.so.6', apt: ['libxtst6'], feature: 'capturing clicks' },

  {
    programs: ['gio'],
    apt: ['libglib2.0-bin'],
    feature: 'moving replaced documents to the trash',
  },
  {
    files: [
      'truetype/noto/NotoColorEmoji.ttf',
      'noto/NotoColorEmoji.ttf',
      'google-noto-color-emoji-fonts',
    ].map((path) => `/usr/share/fonts/${path}`),
    apt: ['fonts-noto-color-emoji'],
    feature: 'showing emoji',
  },

  { library: 'libasound.so.2', apt: ['libasound2t64', 'libasound2'], neededBy: 'electron' },
  { library: 'libgbm.so.1', apt: ['libgbm1'], neededBy: 'electron' },
  { library: 'libgtk-3.so.0', apt: ['libgtk-3-0t64', 'libgtk-3-0'], neededBy: 'electron' },
  { library: 'libnss3.so', apt: ['libnss3'], neededBy: 'electron' },

  { programs: chromiumNames, apt: ['chromium', 'chromium-browser'], neededBy: 'standin' },
  { programs: ['wmctrl'], apt: ['wmctrl'], neededBy: 'standin' },
  { programs: ['xclip'], apt: ['xclip'], neededBy: 'standin' },
  { programs: ['xdotool'], apt: ['xdotool'], neededBy: 'standin' },
  { programs: ['xrandr'], apt: ['x11-xserver-utils'], neededBy: 'standin' },
  { programs: ['xwininfo'], apt: ['x11-utils'], neededBy: 'standin' },
  { programs: ['zenity'], apt: ['zenity'], neededBy: 'standin' },

  { programs: ['openbox'], apt: ['openbox'], neededBy: 'virtual display' },
  { programs: ['Xvfb'], apt: ['xvfb'], neededBy: 'virtual display' },
  // A machine without a display may have no font at all.
  {
    files: ['truetype/liberation', 'liberation', 'liberation-sans'].map(
      (folder) => `/usr/share/fonts/${folder}/LiberationSans-Regular.ttf`,
    ),
    apt: ['fonts-liberation'],
    neededBy: 'virtual display',
  },

  { programs: ['gifsicle'], apt: ['gifsicle'], neededBy: 'tests' },
  { programs: ['hunspell'], apt: ['hunspell'], neededBy: 'tests' },
  { programs: ['import'], apt: ['imagemagick'], neededBy: 'tests' },
  { programs: ['jq'], apt: ['jq'], neededBy: 'tests' },
  { programs: ['openssl'], apt: ['openssl'], neededBy: 'tests' },
  { programs: ['pdftotext'], apt: ['poppler-utils'], neededBy: 'tests' },
  { programs: ['lowriter'], apt: ['libreoffice-writer'], neededBy: 'tests' },
  { programs: ['loimpress'], apt: ['libreoffice-impress'], neededBy: 'tests' },
  { programs: ['unzip'], apt: ['unzip'], neededBy: 'tests' },
  { programs: ['xmllint'], apt: ['libxml2-utils'], neededBy: 'tests' },
  {
    files: ['/usr/lib/python3/dist-packages/pyftpdlib'],
    apt: ['python3-pyftpdlib'],
    neededBy: 'tests',
  },
  dictionary('ca', 'hunspell-ca'),
  dictionary('en_US', 'hunspell-en-us'),
  dictionary('es_ES', 'hunspell-es'),
  dictionary('eu', 'hunspell-eu'),
  dictionary('gl_ES', 'hunspell-gl'),
];
