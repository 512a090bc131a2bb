import type { FtpSettings } from '#model/account/integrations';
import { documentFileName } from '#page/export/file-names';
import { getHtmlContent } from '#page/export/html/generate';
import { openSecret } from '#page/outside/cloud/sealing';
import { desktop } from '#page/outside/desktop';
import type { PublishSource } from '../publication';

/** Uploads the guide as one web page. Returns its public URL, or null if the settings name none. */
export async function publishViaFtp(
  source: PublishSource,
  settings: FtpSettings,
  primaryColor: string,
): Promise<string | null> {
  const content = await getHtmlContent({ ...source, primaryColor });
  return desktop.publishViaFtp({
    settings: { ...settings, pass: await openSecret(settings.pass) },
    fileName: documentFileName(source.guide.title, '.html'),
    content,
  });
}
