/** Helpers for the scripts that run inside exported pages. */

export function find<Found extends Element = HTMLElement>(
  selector: string,
  parent: ParentNode = document,
): Found {
  const element = parent.querySelector<Found>(selector);
  if (!element) throw new Error(`The page has no element "${selector}".`);
  return element;
}

export function onClick(selector: string, listener: () => void): void {
  for (const element of document.querySelectorAll(selector)) {
    element.addEventListener('click', listener);
  }
}

export function readPageData<Data>(): Data {
  return JSON.parse(find('#page-data').textContent) as Data;
}

/** Undefined in a browser that cannot speak. */
export function speechOfBrowser(): SpeechSynthesis | undefined {
  return window.speechSynthesis;
}
