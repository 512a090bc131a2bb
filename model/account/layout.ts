import { mergeWithDefaults, type Change } from './fields';

/** The page layout of exported documents. */
export interface LayoutSettings {
  readonly fontFamily: string;
  readonly header: LayoutSlots;
  readonly footer: LayoutSlots;
  readonly coverPage: CoverPage;
  /** Alignment of step images on content pages. Defaults to left. */
  readonly contentImageAlignment?: 'left' | 'center';
}

export interface LayoutSlots {
  readonly left: LayoutContentSlot;
  readonly right: LayoutContentSlot;
}

export interface LayoutContentSlot {
  readonly type: 'logo' | 'guideTitle' | 'currentDate' | 'pageNumber' | 'text' | 'empty';
  /** What a "text" slot shows. */
  readonly value?: string;
  /** Points. */
  readonly fontSize: number;
  readonly color: string;
}

export type Alignment = 'left' | 'center' | 'right';

/** The cover, and the background of the content pages. */
export interface CoverPage {
  readonly titleAlignment: Alignment;
  readonly descriptionAlignment: Alignment;
  /** Defaults to center. */
  readonly logoAlignment?: Alignment;
  /** Percent of the page's content width. */
  readonly logoMaxWidth: number;
  readonly hideLogo?: boolean;
  /** A data URL. Takes precedence over a generated background. */
  readonly backgroundImage: string | null;
  readonly backgroundTemplateConfig?: BackgroundTemplateConfig | null;
  readonly contentBackgroundImage: string | null;
  readonly contentBackgroundTemplateConfig?: BackgroundTemplateConfig | null;
}

/** A generated background. */
export interface BackgroundTemplateConfig {
  readonly templateId: number;
  readonly color: string;
  /** Percent, over white. */
  readonly opacity: number;
}

export const defaultLayoutContentStyle = { fontSize: 10, color: '#333333' } as const;

export const DEFAULT_LAYOUT_SETTINGS: LayoutSettings = {
  fontFamily: 'Arial',
  header: {
    left: { type: 'logo', ...defaultLayoutContentStyle },
    right: { type: 'guideTitle', ...defaultLayoutContentStyle },
  },
  footer: {
    left: { type: 'currentDate', ...defaultLayoutContentStyle },
    right: { type: 'pageNumber', ...defaultLayoutContentStyle },
  },
  coverPage: {
    titleAlignment: 'center',
    descriptionAlignment: 'center',
    logoMaxWidth: 35,
    hideLogo: false,
    logoAlignment: 'center',
    backgroundImage: null,
    contentBackgroundImage: null,
  },
};

const slotSample: LayoutContentSlot = { type: 'text', value: '', fontSize: 0, color: '' };
const backgroundSample: BackgroundTemplateConfig = { templateId: 0, color: '', opacity: 0 };

/** The type of each member, for `likeSample`. */
export const layoutSample: Change<LayoutSettings> = {
  fontFamily: '',
  header: { left: slotSample, right: slotSample },
  footer: { left: slotSample, right: slotSample },
  contentImageAlignment: 'left',
  coverPage: {
    titleAlignment: 'left',
    descriptionAlignment: 'left',
    logoAlignment: 'left',
    logoMaxWidth: 0,
    backgroundImage: '',
    backgroundTemplateConfig: backgroundSample,
    contentBackgroundImage: '',
    contentBackgroundTemplateConfig: backgroundSample,
  },
};

/**
 * Merges a user document's layout with the defaults. Image alignment is dropped: it applies only to
 * templates, which are used as stored.
 */
export function mergeLayoutSettings(
  saved: Change<LayoutSettings> | null | undefined,
  defaults: LayoutSettings,
): LayoutSettings {
  if (!saved) return defaults;
  const { fontFamily, header, footer, coverPage } = mergeWithDefaults(defaults, saved);
  return { fontFamily: fontFamily || defaults.fontFamily, header, footer, coverPage };
}
