import { handle } from '../../shell/bridge';
import { confluenceApiRequest, confluenceUploadAttachment } from './confluence';
import { findConfluenceSite } from './confluence-site';
import { publishViaFtp } from './ftp';
import { uploadVideo } from './youtube';

/** @param isPreviewFile whether a path is that of an MP4 that a media job returned */
export function registerPublishingHandlers(isPreviewFile: (path: string) => boolean): void {
  handle('publishViaFtp', publishViaFtp);
  handle('findConfluenceSite', findConfluenceSite);
  handle('confluenceApiRequest', confluenceApiRequest);
  handle('confluenceUploadAttachment', confluenceUploadAttachment);
  handle('youtubeUploadVideoFromFilePath', (request, signal) =>
    uploadVideo(request, isPreviewFile, signal),
  );
}
