/** Publishing to other services, and reading web pages. */
import type { PageContent } from '#model/ai/protocol';
import { type Later, longRequest, request } from './channel';
import type { WebRequest, WebResponse } from './web-service';

/** What the thumbnail service answered. It may be no picture at all. */
export interface YoutubeThumbnail {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly type: string;
}

/** The title and main text of a web page, and its larger pictures in page order. */
export type WebPageContent = PageContent<Uint8Array<ArrayBuffer>>;

export const relayChannels = {
  webServiceRequest: longRequest<[request: WebRequest], WebResponse>('web:request'),
  getYoutubeThumbnail: request<[videoId: string], YoutubeThumbnail>('youtube:getThumbnail'),
  youtubeUploadVideoFromFilePath: longRequest<[args: Later], Later>(
    'youtube:uploadVideoFromFilePath',
  ),
  publishViaFtp: longRequest<[args: Later], Later>('ftp:publish'),
  confluenceApiRequest: longRequest<[args: Later], Later>('confluence:apiRequest'),
  confluenceUploadAttachment: longRequest<[args: Later], Later>('confluence:uploadAttachment'),
  processUrl: longRequest<[url: string], WebPageContent>('processUrl'),
};
