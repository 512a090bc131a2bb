/** URLs of the knowledge-base portal. The order of their query keys is part of the format. */
import type { KbBranding } from './records';

export interface Portal {
  /** The origin, without a trailing slash. */
  readonly baseUrl: string;
  readonly tenantId: string;
}

/** The saved layout and theme, or those of a form. What is absent stays out of the link. */
export type PortalAppearance = Pick<KbBranding, 'layoutMode' | 'defaultTheme'>;

type Query = Readonly<Record<string, string>>;

const ROOT_PAGE = '';
const GUIDE_PAGE = 'guide.html';
/** Shows the manual layout, and single categories. */
const INDEX_PAGE = 'index.html';

/** Any page of the portal; `tenantId` is the first key. */
export function portalLink({ baseUrl, tenantId }: Portal, page: string, query: Query = {}): string {
  return `${baseUrl}/${page}?${new URLSearchParams({ tenantId, ...query })}`;
}

function appearanceQuery({ layoutMode, defaultTheme }: PortalAppearance): Query {
  return {
    ...(layoutMode && { mode: layoutMode === 'manual' ? '1' : '0' }),
    ...(defaultTheme && { dark: String(defaultTheme === 'dark') }),
  };
}

export function guideLink(portal: Portal, guideId: string, saved: PortalAppearance = {}): string {
  const page = saved.layoutMode === 'manual' ? INDEX_PAGE : GUIDE_PAGE;
  return portalLink(portal, page, { guideId, ...appearanceQuery(saved) });
}

/** The home page in the given layout. Also previews a layout or theme that is not saved yet. */
export function homeLink(portal: Portal, appearance: PortalAppearance): string {
  const page = appearance.layoutMode === 'manual' ? INDEX_PAGE : ROOT_PAGE;
  return portalLink(portal, page, appearanceQuery(appearance));
}

/** What the account menu opens: the root page, whatever the layout. */
export function rootLink(portal: Portal, saved: PortalAppearance = {}): string {
  return portalLink(portal, ROOT_PAGE, appearanceQuery(saved));
}

/** Shows one main category and hides the others. */
export function categoryLink(
  portal: Portal,
  categoryId: string,
  appearance: PortalAppearance,
): string {
  const query = { ...appearanceQuery(appearance), categoryId, hoc: 'true' };
  return portalLink(portal, INDEX_PAGE, query);
}

/** What the administration console opens for an account. */
export function consoleLink(portal: Portal): string {
  return portalLink(portal, INDEX_PAGE);
}

/** Markup that shows a guide inside another site, always in the portal layout. */
export function embedCode(portal: Portal, guideId: string, saved: PortalAppearance = {}): string {
  const query = { guideId, ...appearanceQuery(saved), mode: '0', embed: 'true' };
  const link = portalLink(portal, GUIDE_PAGE, query);
  return `<iframe src="${link}" width="400" height="600" frameborder="0" allowfullscreen></iframe>`;
}
