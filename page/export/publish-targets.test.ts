/*
 * Checks that publishing a guide with a recording to YouTube first asks which video is meant, and
 * opens the matching dialog only after the answer.
 */
import { beforeEach, expect, test, vi } from 'vitest';

// Hoisted code runs before the imports, so modules that read the language while loading already
// find it.
vi.hoisted(() => vi.stubGlobal('navigator', { language: 'en' }));
vi.mock('#page/session/settings', () => ({}));
vi.mock('#page/hub/dialogs');

import { sampleGuide } from '#model/guide/testing/sample-guide';
import { openDialog } from '#page/hub/dialogs';
import { useYouTubeAccount } from '#page/session/youtube-account';
import { answerModal } from '#page/ui/testing/modals';
import type { ExportInput } from './contract';
import { openYouTubeDialog } from './publish-targets';

const input = { guide: sampleGuide({ videoFiles: [new File([], 'take.webm')] }) } as ExportInput;

beforeEach(() => {
  // Both rows share the mocked `openDialog`, so calls left from the first would break the count in
  // the second.
  vi.clearAllMocks();
  useYouTubeAccount.setState({ isConnected: true });
});

test.each([
  ['confirm', 'videoExport'],
  ['cancel', 'videoOriginalExport'],
] as const)('YouTube, with a recording: the %s button opens %s', async (button, dialog) => {
  openYouTubeDialog(input);
  expect(openDialog).not.toHaveBeenCalled();
  await answerModal(button);
  expect(openDialog).toHaveBeenCalledExactlyOnceWith(dialog, { input, isForYoutube: true });
});
