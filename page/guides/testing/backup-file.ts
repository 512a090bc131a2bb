import { writePrivateFile } from '#page/outside/private-files';
import { writeBackup } from '../files/backup';

/** Writes a backup where no dialog asks for its place. */
export async function writeBackupFile(userId: string) {
  let incomplete: readonly string[] = [];
  const file = await writePrivateFile('backup.veldb', async (writer) => {
    incomplete = await writeBackup(userId, writer);
  });
  return { file, incomplete };
}
