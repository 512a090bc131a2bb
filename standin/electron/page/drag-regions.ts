/**
 * Whether a point moves the window. Electron adds and subtracts the rectangles of `app-region` elements in
 * layout order, whatever is painted above them: a menu over the title bar is dead unless it is `no-drag`.
 */
export function isInDragRegion(x: number, y: number): boolean {
  const selectors = [...document.styleSheets].flatMap(selectorsOfSheet);
  const elements = [...document.querySelectorAll(['[style*="app-region"]', ...selectors].join())];
  const regions = elements
    .filter((element) => covers(element, x, y))
    .toSorted((a, b) => layerOf(a) - layerOf(b))
    .map((element) => getComputedStyle(element).getPropertyValue('app-region'));
  return regions.findLast((region) => region === 'drag' || region === 'no-drag') === 'drag';
}

/** The top layer is laid out after everything else. */
const layerOf = (element: Element) => (element.closest(':popover-open, :modal') ? 1 : 0);

function covers(element: Element, x: number, y: number): boolean {
  if (!element.checkVisibility({ visibilityProperty: true })) return false;
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return x >= left && x < right && y >= top && y < bottom;
}

/** Reading the style of every element on each click would be slow, so the style sheets name the candidates. */
const selectorCache = new WeakMap<CSSStyleSheet, string[]>();

function selectorsOfSheet(sheet: CSSStyleSheet): string[] {
  // The rules of another origin's sheet cannot be read.
  if (sheet.href && !sheet.href.startsWith(`${location.origin}/`)) return [];
  const selectors = selectorCache.get(sheet) ?? selectorsOfRules(sheet.cssRules, ':root');
  selectorCache.set(sheet, selectors);
  return selectors;
}

function selectorsOfRules(rules: CSSRuleList, parent: string): string[] {
  return [...rules].flatMap((rule) => {
    if (!(rule instanceof CSSStyleRule))
      return rule instanceof CSSGroupingRule ? selectorsOfRules(rule.cssRules, parent) : [];
    // An escaped ampersand is part of a class name.
    const selector = rule.selectorText.replaceAll(/(?<!\\)&/g, `:is(${parent})`);
    const nested = selectorsOfRules(rule.cssRules, selector);
    return rule.style.getPropertyValue('app-region') ? [selector, ...nested] : nested;
  });
}
