/*
 * Takes a backup through the settings, deletes all data, and restores it after a first attempt
 * with a broken file. The stored frames are read before and after, so the comparison covers the
 * pictures' data and not only the titles on the screen.
 */
import { writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { expect, test } from 'vitest';
import { pack } from '#page/guides/testing/packed';
import { recordedSteps, startSignedIn } from '../support/fixture';

test('back up, delete everything and restore; a failed restore is seen above the screen', async () => {
  const { program, page, storedGuide } = await startSignedIn({
    guides: [{ title: 'Invoices', steps: recordedSteps(3), folderId: 'work' }, { title: 'Orders' }],
    folders: [{ id: 'work', name: 'Accounting' }],
  });
  const press = (name: string) => program.click(page.getByRole('button', { name, exact: true }));
  const restore = (file: string) => page.getByRole('dialog').locator('input').setInputFiles(file);
  // Read from the store at each call, so the same function gives the state before the deletion and
  // after the restoring.
  const frames = async () => pack((await storedGuide('Invoices'))?.frames);
  const before = await frames();
  const backup = join(program.userData, 'all.veldb');

  await press('Settings');
  await press('Backup');
  await press('Create Backup');
  const saveDialog = await program.dialog();
  expect(basename(saveDialog.path)).toMatch(/^VELDO_Backup_\d{4}-\d\d-\d\d\.veldb$/);
  // Saved under another name than the suggested one, so the list of backups must show the name
  // that was chosen.
  await saveDialog.answer([backup]);
  await page.getByRole('cell', { name: 'all.veldb' }).waitFor();

  await press('Data');
  await press('Delete all data...');
  await page.getByText('delete all your 2 guides').waitFor();
  // The line break at the end presses Enter, which confirms the typed words.
  await program.type('delete all\n');
  await page.getByText('All your guides and folders have been deleted.').waitFor();
  expect(await storedGuide('Invoices')).toBeNull();

  await press('Settings');
  await press('Backup');
  const broken = join(program.userData, 'broken.veldb');
  writeFileSync(broken, 'not a backup');
  await restore(broken);
  // A trial click makes all checks of a click without clicking, so it fails if a dialog lies over
  // the message.
  await page.getByRole('alert').getByText('broken.veldb').click({ trial: true });
  await restore(backup);
  await page.getByRole('heading', { name: 'Backup Restored' }).waitFor();
  // Restoring the good file right after the broken one also shows that the failure left nothing
  // that blocks a second attempt.
  expect(await frames()).toEqual(before);
  expect(await storedGuide('Orders')).not.toBeNull();
  expect(await page.getByText('Accounting').count()).toBeGreaterThan(0);
});
