/** The tabs of the settings screen, in the order of its navigation. */
import type { ComponentType } from 'react';
import type { Translate } from '#locales/translate';
import type { EffectiveSettings } from '#model/account/effective-settings';
import { canManageKB } from '#model/knowledge/rights';
import type { Glyph } from '#page/ui/glyphs';
import { type TutorialTarget, tutorialTargets } from '#page/ui/tutorial-targets';
import { AIAssistantSettingsTab } from './assistant/AIAssistantSettingsTab';
import { BackupTab } from './backup/BackupTab';
import { DataTab } from './data/DataTab';
import { DesignTab } from './design/DesignTab';
import { IntegrationsTab } from './integrations/IntegrationsTab';
import { KnowledgeBaseSettingsTab } from './knowledge/KnowledgeBaseSettingsTab';
import { VersionTab } from './VersionTab';

/**
 * The table below is built once, when the module loads, so an entry holds a function for its label
 * instead of finished text. The translator passed at the call decides the language, and a change
 * of language needs no new table.
 */
export interface SettingsTab {
  readonly key: string;
  readonly icon: Glyph;
  label(t: Translate): string;
  /** May be `lazy`. */
  readonly Component: ComponentType;
  /**
   * Without it the entry sets no condition of its own, as with `design` or `backup`. The knowledge
   * base and assistant entries share `canManageKB`, so a change to that right affects both.
   */
  isShown?(user: EffectiveSettings): boolean;
  /** The tab fills the content area and scrolls by itself. */
  readonly fillsHeight?: boolean;
  /** The id of its button, for the tutorial to point at. */
  readonly buttonId?: TutorialTarget;
}

/**
 * `satisfies` checks the entries against `SettingsTab` and gives `t` its type, while `as const`
 * keeps the keys as literals. Annotating the constant as `readonly SettingsTab[]` would widen
 * `key` to `string` and make `SettingsTabKey` accept any text.
 */
export const settingsTabs = [
  {
    key: 'design',
    icon: 'palette',
    label: (t) => t('settings.menu.design'),
    Component: DesignTab,
    fillsHeight: true,
    buttonId: tutorialTargets.designTab,
  },
  {
    key: 'kb',
    icon: 'menu_book',
    label: (t) => t('settings.menu.kb'),
    Component: KnowledgeBaseSettingsTab,
    isShown: canManageKB,
    fillsHeight: true,
  },
  {
    key: 'aiAssistant',
    icon: 'smart_toy',
    label: (t) => t('settings.menu.aiAssistant'),
    Component: AIAssistantSettingsTab,
    isShown: canManageKB,
    fillsHeight: true,
  },
  {
    key: 'integrations',
    icon: 'hub',
    label: (t) => t('settings.menu.integrations'),
    Component: IntegrationsTab,
  },
  { key: 'backup', icon: 'backup', label: (t) => t('settings.menu.backup'), Component: BackupTab },
  { key: 'data', icon: 'delete', label: (t) => t('settings.menu.data'), Component: DataTab },
  { key: 'version', icon: 'info', label: (t) => t('settings.menu.version'), Component: VersionTab },
] as const satisfies readonly SettingsTab[];

/**
 * Derived from the table, so a new entry extends the union by itself and a renamed key breaks the
 * code that still uses the old one. Two entries with the same key would merge here without a
 * compile error.
 */
export type SettingsTabKey = (typeof settingsTabs)[number]['key'];
