import { type INumberingOptions, LevelFormat } from 'docx';
import type { ListItem } from '../../rich-text/blocks';
import { LIST_HANGING, listIndent } from './geometry';

type Definition = INumberingOptions['config'][number];

/**
 * The numbering of a document's lists. Every list is an instance of its own, so that it counts from its own start.
 * Every nesting level has a definition of its own, since Word shares one counter among a definition's instances.
 */
export class Lists {
  readonly #definitions = new Map<string, Definition>();
  /** By nesting level. */
  readonly #open: {
    readonly instance: number;
    readonly item: ListItem;
    readonly start: number;
  }[] = [];
  #instanceCount = 0;

  get definitions(): Definition[] {
    return [...this.#definitions.values()];
  }

  numberingOf(item: ListItem, stepIndent: number) {
    const previous = this.#open[item.level];
    const isSameList =
      previous?.item.type === item.type && previous.item.counter + 1 === item.counter;
    const instance = isSameList ? previous.instance : ++this.#instanceCount;
    const start = isSameList ? previous.start : item.counter;
    this.#open.length = item.level;
    this.#open.push({ instance, item, start });
    return { reference: this.#define(item, stepIndent, start), level: 0, instance };
  }

  #define({ type, level }: ListItem, stepIndent: number, start: number): string {
    const reference = `${type}-${stepIndent}-${level}-${type === 'ol' ? start : 1}`;
    const marker =
      type === 'ol'
        ? { format: LevelFormat.DECIMAL, text: '%1.' }
        : { format: LevelFormat.BULLET, text: '•' };
    const indent = { left: stepIndent + listIndent(level), hanging: LIST_HANGING };
    const levels = [{ level: 0, start, ...marker, style: { paragraph: { indent } } }];
    this.#definitions.set(reference, { reference, levels });
    return reference;
  }
}
