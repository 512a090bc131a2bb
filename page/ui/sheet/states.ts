/**
 * Lets the classes `hover`, `focus-visible`, `focus` and `active` force the matching pseudo-class
 * styles.
 */
export function showStatesByClass(): void {
  for (const sheet of document.styleSheets) each(sheet.cssRules);
}

function each(rules: CSSRuleList) {
  for (const rule of rules) {
    if (rule instanceof CSSStyleRule)
      rule.selectorText = rule.selectorText.replace(
        /(?<!\\):(hover|active|focus-visible|focus)\b/g,
        ':is(:$1, .$1)',
      );
    if (rule instanceof CSSGroupingRule || rule instanceof CSSStyleRule) each(rule.cssRules);
  }
}
