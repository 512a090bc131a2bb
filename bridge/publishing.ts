/** Requests to the publishing targets that need more than a plain relay. Their settings hold unsealed secrets. */
import type { ConfluenceSettings, FtpSettings } from '#model/account/integrations';

export interface FtpPublishRequest {
  readonly settings: FtpSettings;
  readonly fileName: string;
  readonly content: string;
}

export interface ConfluenceRequest {
  /** The whole URL, on the origin of `settings.url`. */
  readonly endpoint: string;
  readonly settings: ConfluenceSettings;
  readonly options?: {
    readonly method?: 'GET' | 'POST' | 'PUT';
    readonly headers?: Readonly<Record<string, string>>;
    readonly body?: string;
  };
}

export interface AttachmentRequest {
  readonly pageId: string;
  readonly frameData: { readonly bytes: Uint8Array<ArrayBuffer>; readonly type: string };
  /** Without an extension. */
  readonly fileNameBase: string;
  readonly settings: ConfluenceSettings;
}

export interface Attachment {
  readonly response: unknown;
  /** The name by which the page refers to it. */
  readonly fileName: string;
}

export interface YoutubeVideoMetadata {
  readonly snippet: {
    readonly title: string;
    readonly description: string;
    readonly tags: readonly string[];
  };
  readonly status: { readonly privacyStatus: 'private' | 'unlisted' | 'public' };
}

export interface YoutubeUploadRequest {
  readonly accessToken: string;
  /** An MP4 that a media job returned. */
  readonly filePath: string;
  readonly metadata: YoutubeVideoMetadata;
  /** The folder of that file, to have it deleted afterwards; otherwise empty. */
  readonly tempDir: string;
}

/** YouTube's resource for the new video. */
export interface YoutubeVideo {
  readonly id: string;
}
