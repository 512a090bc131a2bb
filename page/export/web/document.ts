/** What the stand-alone page and the tutorial have in common. */
import { webFontUrl, youtubeHosts } from '#page/outside/configuration';
import { plainText } from '#page/ui/text/plain-text';
import { textBlob } from '../in-turns';
import { type Markup, markup, trusted } from './markup';

const DEFAULT_COLOR = '#1a73e8';
/** The public font service keeps the files of its fonts there. */
const FONT_FILES = 'https://fonts.gstatic.com';
const DEFAULT_RGB = '26, 115, 232';

interface WebDocument {
  readonly language: string;
  readonly title: string;
  readonly primaryColor?: string;
  /** In the syntax of the font service: "Roboto:wght@400;700". */
  readonly font: string;
  readonly style: string;
  readonly script: string;
  /** JSON, which the script gets from `readPageData`. */
  readonly data: Markup;
  /** Each with a blank before it. */
  readonly bodyAttributes?: Markup;
  readonly body: Markup;
}

export function webDocument(page: WebDocument): Markup {
  // The font comes last: without a network, the page must not wait for it.
  return markup`<!DOCTYPE html>
<html lang="${page.language}" style="${colorVariables(page.primaryColor)}">
<head>
<meta charset="UTF-8">
<meta http-equiv="Content-Security-Policy" content="${contentPolicy()}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${page.title}</title>
<style>${trusted(page.style)}</style>
</head>
<body${page.bodyAttributes}>
${page.body}
<script type="application/json" id="page-data">${page.data}</script>
<script>${trusted(page.script)}</script>
${fontLink(page.font)}
</body>
</html>
`;
}

/** The page loads the web font and YouTube's player. All else is in it, whatever its guide names. */
function contentPolicy(): string {
  const fontService = webFontUrl();
  const stylesheets = URL.canParse(fontService) ? new URL(fontService).origin : '';
  return [
    "default-src 'none'",
    'img-src data:',
    'media-src data:',
    `style-src 'unsafe-inline' ${stylesheets}`,
    `font-src ${stylesheets && `${stylesheets} ${FONT_FILES}`}`,
    "script-src 'unsafe-inline'",
    `frame-src ${youtubeHosts().site}`,
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}

function colorVariables(color = DEFAULT_COLOR): string {
  const isColor = /^[#\w(),.%/ -]+$/.test(color) && CSS.supports('color', color);
  const channels = /^#?([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color)?.slice(1);
  const rgb = channels?.map((channel) => parseInt(channel, 16)).join(', ') ?? DEFAULT_RGB;
  return `--primary: ${isColor ? color : `rgb(${rgb})`}; --primary-rgb: ${rgb}`;
}

function fontLink(font: string): Markup | undefined {
  const service = webFontUrl();
  if (!service) return undefined;
  return markup`<link rel="stylesheet" href="${service}?family=${font}&amp;display=swap">`;
}

export function htmlBlob(page: Markup): Promise<Blob> {
  return textBlob(page.pieces, 'text/html');
}

/** The text to speak for a description. */
export function stripHtmlForTTS(html: string | undefined): string {
  return plainText(html ?? '');
}

/** "en" for "en-GB". */
export function primaryLanguage(locale: string): string {
  return locale.replace(/-.*/s, '');
}
