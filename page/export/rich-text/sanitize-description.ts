import { withoutInvalidXml } from '#model/markup';
import { type SafeHtml, sanitizeHtml } from '#page/ui/text/sanitize';

/** A description without scripts, and without the control characters that would break an XML file. */
export function sanitizeDescription(html: string): SafeHtml {
  // Sanitizing comes first, since it decodes references such as "&#1;"; and last, since removing can join text.
  const safe = sanitizeHtml(html);
  const cleaned = withoutInvalidXml(safe);
  return cleaned === safe ? safe : sanitizeHtml(cleaned);
}
