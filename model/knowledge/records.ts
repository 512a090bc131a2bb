/** What a tenant's knowledge base stores. A web portal outside this program reads the same records. */

/** A published guide. Its id is that of the local guide. */
export interface KbGuideEntry {
  readonly id: string;
  readonly title: string;
  /** An HTML fragment whose pictures are public download URLs. */
  readonly htmlContent: string;
  readonly categoryId: string | null;
  readonly subcategoryId: string | null;
  /** When the guide was created, not when it was published. */
  readonly createdAt: string;
  /** The time of the last publication. */
  readonly modifiedAt: string;
  readonly language?: string;
  /** The uid of the last publisher. */
  readonly uploadedBy?: string;
  readonly uploadedByName?: string;
  /** Left out of the portal's lists, but reachable by its link. */
  readonly isUnlisted?: boolean;
  readonly kbExcludeFromAI?: boolean;
  /** As the AI service returned it; only the portal's assistant interprets it. */
  readonly embedding?: unknown;
  /** What it counts against the quota: its pictures and its HTML. */
  readonly sizeInBytes?: number;
  /** These three start at 0; after that only the portal writes them. */
  readonly views?: number;
  readonly helpfulVotes?: number;
  readonly totalVotes?: number;
}

/** Where an entry is filed. An entry in a subcategory also names the main category. */
export type KbPlacement = Pick<KbGuideEntry, 'categoryId' | 'subcategoryId'>;

/** There are two levels: a subcategory's parent is always a main category. */
export interface KbCategory {
  readonly id: string;
  readonly name: string;
  readonly parentId?: string | null;
}

/** The tenant's quota, in bytes. */
export interface KbMeta {
  readonly storageUsed?: number;
  readonly storageLimit?: number;
  readonly updatedAt?: string;
}

/** A visitor's question to the portal's assistant. Its texts are untrusted. */
export interface KbQuery {
  readonly id: string;
  readonly query: string;
  readonly response?: string;
  /** "helpful" or "unhelpful"; another value is only exported. */
  readonly feedback?: string;
  readonly resolved: boolean;
  /** ISO 8601. */
  readonly timestamp: string;
}

export type KbLayoutMode = 'portal' | 'manual';
export type KbTheme = 'light' | 'dark';

/** The portal's logo and colour, and the name shown beside the logo. */
export interface KbLook {
  readonly logo?: string | null;
  readonly primaryColor?: string;
  readonly name?: string;
}

export interface AssistantButtonConfig {
  readonly icon?: 'robot' | 'chat';
  readonly shape?: 'circle' | 'rectangle';
  /** The label of the rectangle. */
  readonly text?: string;
}

/** The settings of the portal and its assistant. Each writer merges only its own fields. */
export interface KbBranding extends KbLook {
  readonly kbTitle?: string;
  /** A download URL. */
  readonly kbFavicon?: string | null;
  /** Whether visitors must sign in. */
  readonly isPrivate?: boolean;
  readonly hideAiAssistant?: boolean;
  readonly layoutMode?: KbLayoutMode;
  readonly defaultTheme?: KbTheme;
  /** The export template that gave the look. Without one the look follows the owner's design. */
  readonly kbTemplateId?: string | null;

  readonly noResultContactUrl?: string;
  readonly noAnswerText?: string;
  readonly noAnswerButtonText?: string;
  readonly welcomeMessage?: string;
  readonly chatWindowTitle?: string;
  readonly assistantButtonConfig?: AssistantButtonConfig;
  /** Absent until it is chosen. */
  readonly assistantTheme?: KbTheme;
}
