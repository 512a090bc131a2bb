import type { Page } from 'playwright-core';
import type { Language } from '#locales/languages';
import type { Theme, UserChange } from '#model/account/user';
import type { Folder, Guide } from '#model/guide/guide';
import { pack, unpack, type Packed } from '#page/guides/testing/packed';
import { startProgram, type Program, type ProgramOptions } from './driver';
import { buildGuides, type GuideDraft } from './guides';
import { injectModule } from './inject-module';
import { createPerson, type Person } from './person';
import { accountButton, waitForView } from './views';

export interface SignedInOptions extends ProgramOptions {
  readonly guides?: readonly GuideDraft[];
  readonly folders?: readonly (Pick<Folder, 'id' | 'name'> & Partial<Folder>)[];
  /** Default: English. */
  readonly language?: Language;
  /** Default: light. */
  readonly theme?: Theme;
  /** Other fields of the user's document, such as `{ role: 'admin' }` or `{ hasSeenTutorial: false }`. */
  readonly user?: UserChange;
}

/** The running program. Its functions can be destructured, and keep working after `restart`. */
export interface SignedIn {
  readonly program: Program;
  /** The main window's page, until `restart`. */
  readonly page: Page;
  readonly person: Person;
  /** Clicks a guide in the library and waits for the editor. */
  readonly openGuide: (title: string) => Promise<void>;
  /** Reads a guide from disk, with its pictures and videos. Wrap it in `expect.poll` to wait for a save. */
  readonly storedGuide: (titleOrId: string) => Promise<Guide | null>;
  /** Shrinks the main window to its minimum size. */
  readonly setSmallestWindow: () => Promise<void>;
  /** Saves the main window as a PNG file, with its animations finished. */
  readonly screenshot: (file: string) => Promise<void>;
  /** Kills the program, starts it on the same data and waits for the library. Returns the new page. */
  readonly restart: () => Promise<Page>;
  readonly stop: () => Promise<void>;
}

const smallestWindow = { width: 1000, height: 800 };

/** Starts the program and signs in; resolves when the library shows. Tests use `startSignedIn`, which also stops it. */
export async function launchSignedIn(options: SignedInOptions = {}): Promise<SignedIn> {
  const { language = 'en', theme = 'light', user } = options;
  const program = await startProgram(options);
  let person: Person | undefined;
  const stop = async () => {
    await person?.close();
    await program.stop();
  };
  try {
    person = await createPerson(program, { lang: language, theme, ...user });
    const page = await program.page();
    await seedLibrary(page, person.uid, options);
    await person.signIn();
    return { program, page, person, stop, ...actions(program, person.uid) };
  } catch (cause) {
    await stop();
    throw new Error(`Could not sign in. The program's output:\n${program.output}`, { cause });
  }
}

/** Signs out through the account menu, in English. */
export async function logOut(program: Program, page: Page): Promise<void> {
  await program.click(accountButton(page));
  await program.click(page.getByRole('menuitem', { name: 'Log Out' }));
}

interface LibraryAccess {
  writeLibrary: (guides: Packed, folders: readonly Folder[]) => void;
  readGuideIds: () => readonly string[];
  readGuideById: (id: string) => Packed;
  readGuide: (userId: string, titleOrId: string) => Packed;
}

export function libraryAccess(page: Page) {
  return injectModule<LibraryAccess>(page, 'page/guides/testing/library-access.ts');
}

/** Stores guides and folders. The library lists them at the next sign-in. */
export async function seedLibrary(
  page: Page,
  userId: string,
  options: Pick<SignedInOptions, 'guides' | 'folders'>,
): Promise<void> {
  const { guides = [], folders = [] } = options;
  if (!guides.length && !folders.length) return;
  const folderDefaults = { userId, color: '#1a73e8', createdAt: '2026-01-01T10:00:00.000Z' };
  const { writeLibrary } = await libraryAccess(page);
  await writeLibrary(
    await pack(buildGuides(guides, userId)),
    folders.map((folder) => ({ ...folderDefaults, ...folder })),
  );
}

function actions(program: Program, userId: string) {
  return {
    async openGuide(title: string) {
      const page = await program.page();
      const library = await waitForView(page, 'library');
      const titles = library.getByText(title, { exact: true }).filter({ visible: true });
      await program.click(titles.first());
      await waitForView(page, 'viewer');
    },
    async storedGuide(titleOrId: string) {
      const { readGuide } = await libraryAccess(await program.page());
      return unpack<Guide | null>(await readGuide(userId, titleOrId));
    },
    async setSmallestWindow() {
      const { width, height } = smallestWindow;
      const [window] = await program.windows();
      const page = await program.page();
      await program.run('xdotool', 'windowsize', `${window?.xid}`, `${width}`, `${height}`);
      // The page is zoomed, so its CSS pixels are not the window's.
      await page.waitForFunction(
        (wanted) => Math.abs(innerWidth * devicePixelRatio - wanted) < 2,
        width,
      );
    },
    async screenshot(file: string) {
      const [window] = await program.windows();
      await (await program.page()).evaluate(finishAnimations);
      await program.screenshot(file, window);
    },
    async restart() {
      await program.killAndRestart();
      const page = await program.page();
      await waitForView(page, 'library');
      return page;
    },
  };
}

/** Runs in the page. Resolves when the result has been painted. */
async function finishAnimations(): Promise<void> {
  await document.fonts.ready;
  for (const animation of document.getAnimations())
    if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish();
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
}
