/** How a text is marked. A key that is there without a value takes a mark of the surrounding text off. */
export interface TextMarks {
  readonly isBold?: true | undefined;
  readonly isItalic?: true | undefined;
  readonly isUnderline?: true | undefined;
  readonly isStrike?: true | undefined;
}

const TAGS: Partial<Record<string, TextMarks>> = {
  b: { isBold: true },
  strong: { isBold: true },
  th: { isBold: true },
  i: { isItalic: true },
  em: { isItalic: true },
  u: { isUnderline: true },
  ins: { isUnderline: true },
  s: { isStrike: true },
  strike: { isStrike: true },
  del: { isStrike: true },
};
const SEMI_BOLD = 600;

/** The marks that an element sets by its name or by its inline style, which wins. */
export function marksOf({ localName, style }: HTMLElement): TextMarks {
  const { fontWeight, fontStyle, textDecorationLine: lines } = style;
  const tag = TAGS[localName];
  const hasNoLine = lines === 'none' && (tag?.isUnderline ?? tag?.isStrike);
  return {
    ...(!hasNoLine && tag),
    ...(/^(normal|bold|bolder|lighter|\d+)$/.test(fontWeight) && {
      isBold: fontWeight.startsWith('bold') || Number(fontWeight) >= SEMI_BOLD || undefined,
    }),
    ...(/^(normal|italic|oblique)/.test(fontStyle) && {
      isItalic: fontStyle !== 'normal' || undefined,
    }),
    // A link has a line of its own.
    ...(lines.includes('underline') && localName !== 'a' && { isUnderline: true }),
    ...(lines.includes('line-through') && { isStrike: true }),
  };
}
