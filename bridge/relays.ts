/** Publishing to other services, and reading web pages. */
import { type Later, longRequest } from './channel';

export const relayChannels = {
  youtubeUploadVideoFromFilePath: longRequest<[args: Later], Later>(
    'youtube:uploadVideoFromFilePath',
  ),
  publishViaFtp: longRequest<[args: Later], Later>('ftp:publish'),
  confluenceApiRequest: longRequest<[args: Later], Later>('confluence:apiRequest'),
  confluenceUploadAttachment: longRequest<[args: Later], Later>('confluence:uploadAttachment'),
  processUrl: longRequest<[url: string], Later>('processUrl'),
};
