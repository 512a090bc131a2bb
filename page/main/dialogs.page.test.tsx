import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { sampleAnnotation } from '#model/annotation/testing/sample-annotations';
import { sampleGuide } from '#model/guide/testing/sample-guide';
import { paint } from '#page/drawing/testing/pixels';
import { handleEditFrame } from '#page/editor/image-editing/edit-frame';
import { changeGuide } from '#page/guides/open-guide';
import { pretendOpen } from '#page/guides/testing/open-guide';
import '#page/ui/theme.css';
import { setLanguage } from '#page/ui/text/translation';
import { DialogHost } from './DialogHost';
import { dialogs } from './dialogs';

vi.mock('#page/guides/open-guide', { spy: true });

test('the image editor closes with its guide, and its drawing still reaches that guide', async () => {
  setLanguage('en');
  const sourceImage = await paint(400, 300, 'white');
  const annotations = [sampleAnnotation('rectangle', [20, 20, 100, 80])];
  const guide = sampleGuide({
    id: 'drawn',
    steps: [{ id: 'step', title: 'A', description: '', frameIndex: 0 }],
    frames: [{ sourceImage, annotations }],
    renderedFrames: [sourceImage],
  });
  const saved = vi.mocked(changeGuide).mockImplementation(async (_, change) => change(guide));
  pretendOpen(guide);
  await render(<DialogHost table={dialogs} />);
  handleEditFrame('step');
  await expect.element(page.getByRole('button', { name: 'Select All' })).toBeEnabled();
  await userEvent.keyboard('{Control>}a{/Control}{ArrowRight}');

  pretendOpen(sampleGuide({ id: 'other' }));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await vi.waitUntil(() => saved.mock.lastCall, 30_000);
  expect(saved.mock.lastCall?.[0]).toBe('drawn');
  const stored = await saved.mock.settledResults[0]?.value;
  expect(stored).toMatchObject({ frames: [{ annotations: [{ x: 21 }] }] });
});
