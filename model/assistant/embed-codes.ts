/** The link and markup that put the portal's assistant on another web site. */
import { type Portal, portalLink } from '../knowledge/portal-links';
import type { KbTheme } from '../knowledge/records';
import { escapeMarkup } from '../markup';

export function assistantLink(portal: Portal, theme: KbTheme | undefined): string {
  return portalLink(portal, 'assistant.html', theme === 'dark' ? { dark: 'true' } : {});
}

export function assistantScriptCode(portal: Portal, theme: KbTheme | undefined): string {
  const attributes = [
    `src="${escapeMarkup(portal.baseUrl)}/assistant-embed.js"`,
    `data-tenant-id="${escapeMarkup(portal.tenantId)}"`,
    ...(theme ? [`data-theme="${escapeMarkup(theme)}"`] : []),
    'defer',
  ];
  return `<script ${attributes.join(' ')}></script>`;
}

/** A button that opens the assistant in a pop-up window. */
export function assistantPopupCode(
  portal: Portal,
  theme: KbTheme | undefined,
  button: { readonly text: string; readonly color: string },
): string {
  const style = [
    `background-color: ${escapeMarkup(button.color)};`,
    'color: white;',
    'border: none;',
    'padding: 12px 24px;',
    'border-radius: 8px;',
    'font-family: sans-serif;',
    'font-size: 16px;',
    'font-weight: bold;',
    'cursor: pointer;',
    'transition: opacity 0.2s;',
  ];
  // The link's query is percent-encoded, so the tenant id can end neither the string nor the attribute.
  const link = assistantLink(portal, theme);
  const attributes = [
    `style=" ${style.join(' ')} "`,
    `onmouseover="this.style.opacity='0.8'"`,
    `onmouseout="this.style.opacity='1'"`,
    `onclick="window.open('${link}', 'AsistenteIA', 'width=450,height=700')"`,
  ];
  return `<button ${attributes.join(' ')}>\n  ${escapeMarkup(button.text)}\n</button>`;
}
