import { beforeEach, expect, test, vi } from 'vitest';
import { discardBackup, writeBackup } from '#page/guides/files/backup';
import { downloadBlob } from '#page/outside/download';
import { pretendSignIn } from '#page/session/testing/sign-in';
import { closeAllModals, currentModal } from '#page/ui/overlays/modals';
import { handleExportData } from './export-backup';
import { backupHistory } from './history';

vi.mock('#page/guides/files/backup', { spy: true });
vi.mock('#page/outside/download', { spy: true });

const file = new File(['12345'], 'backup');

beforeEach(() => {
  vi.clearAllMocks();
  closeAllModals();
  pretendSignIn('ann');
  backupHistory('ann').remove();
  vi.mocked(writeBackup).mockResolvedValue({ file, incomplete: ['Invoices'] });
});

test.each(['completed', 'cancelled', 'interrupted'] as const)(
  'only a completed backup is recorded and names its incomplete guides: %s',
  async (state) => {
    vi.mocked(downloadBlob).mockImplementation((_blob, fileName) => {
      expect(discardBackup).not.toHaveBeenCalled();
      return Promise.resolve({ address: '', fileName, state });
    });
    await Promise.all([handleExportData(), handleExportData()]);
    const isCompleted = state === 'completed';
    expect(backupHistory('ann').get()).toMatchObject(isCompleted ? [{ size: 5 }] : []);
    expect(backupHistory('ben').get()).toEqual([]);
    expect(currentModal()?.message.endsWith(': Invoices')).toBe(isCompleted || undefined);
    expect(discardBackup).toHaveBeenCalledOnce();
  },
);

test('a backup that cannot be written is reported', async () => {
  vi.mocked(writeBackup).mockRejectedValue(new Error('The disk is full'));
  await handleExportData();
  expect(currentModal()).toMatchObject({ type: 'error', message: 'The disk is full' });
});
