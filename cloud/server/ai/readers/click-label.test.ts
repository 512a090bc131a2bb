import { expect, test, vi } from 'vitest';
import { clickWithStrip } from '../testing/samples';
import { readClickLabel } from './click-label';

vi.mock('tesseract.js', async (importOriginal) => {
  const original = await importOriginal<typeof import('tesseract.js')>();
  const createWorker: typeof original.createWorker = (language, mode, options) => {
    const langPath = language === 'spa' ? options?.langPath : 'missing';
    return original.createWorker(language, mode, { ...options, langPath });
  };
  return { ...original, createWorker };
});

test('if only the Spanish model can be loaded, its reading counts', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { image, labelStrip } = clickWithStrip('french-menu-entry');
  const click = { image, labelStrip, point: { x: 1, y: 1 }, capturedWidth: 2 };
  expect(await readClickLabel(click)).toBe('Fenétre');
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('ENOENT'));
});
