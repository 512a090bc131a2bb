/** Publishing to other services, and reading web pages. */
import type { PageContent } from '#model/ai/protocol';
import type { ConfluenceSite } from '#model/publish/confluence-urls';
import { longRequest, request } from './channel';
import type {
  Attachment,
  AttachmentRequest,
  ConfluenceRequest,
  FtpPublishRequest,
  YoutubeUploadRequest,
  YoutubeVideo,
} from './publishing';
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
  youtubeUploadVideoFromFilePath: longRequest<[request: YoutubeUploadRequest], YoutubeVideo>(
    'youtube:uploadVideoFromFilePath',
  ),
  publishViaFtp: longRequest<[request: FtpPublishRequest], string | null>('ftp:publish'),
  /** Tells Cloud from Server and Data Center. Rejects if the site cannot be reached. */
  findConfluenceSite: longRequest<[siteUrl: string], ConfluenceSite>('confluence:findSite'),
  confluenceApiRequest: longRequest<[request: ConfluenceRequest], unknown>('confluence:apiRequest'),
  confluenceUploadAttachment: longRequest<[request: AttachmentRequest], Attachment>(
    'confluence:uploadAttachment',
  ),
  processUrl: longRequest<[url: string], WebPageContent>('processUrl'),
};
