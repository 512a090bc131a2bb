/**
 * Reads the guides and folders of a file. A file is rejected only if its structure or one of its texts is of the
 * wrong type. Any other member that cannot be used counts as absent, and unknown members are kept.
 */
import * as v from 'valibot';
import { blurTypes, zoomShapes, type Annotation } from '#model/annotation/annotation';
import { defaultToolOptions as defaults } from '#model/annotation/tool-options';
import {
  historyActions,
  stepTypes,
  type Folder,
  type Frame,
  type GuideStep,
} from '#model/guide/guide';
import { sanitizeGuide, type KeptPicture, type StoredGuide } from '#model/guide/stored-guide';

/** Far more than a guide needs, and far less than the database can read back. */
const maxDepth = 64;
const unknownTime = new Date(0).toISOString();

/** A member that gets a default if it is absent or unusable. */
function or<Schema extends v.GenericSchema>(schema: Schema, value: v.InferOutput<Schema>) {
  return v.fallback(schema, () => value);
}

/** A member that is left out if it is unusable. */
function maybe<Schema extends v.GenericSchema>(schema: Schema) {
  return v.optional(v.fallback(v.optional(schema), undefined));
}

/** A member that may be absent or null, but makes the file invalid if it is anything else. */
function strict<Schema extends v.GenericSchema>(schema: Schema) {
  return v.optional(
    v.pipe(
      v.nullable(schema),
      v.transform((value) => value ?? undefined),
    ),
  );
}

/** An object with these members and any others. Valibot would accept a list as one. */
function record<Entries extends v.ObjectEntries>(entries: Entries) {
  const noList = v.custom<unknown>((value) => !Array.isArray(value));
  return v.pipe(noList, v.looseObject(entries));
}

/** A schema for each member that the type has, so that a new one compiles only once it is checked here. */
type SchemasOf<Type> = Record<keyof Type, v.GenericSchema>;

/** Half a surrogate pair is valid JSON, but `encodeURIComponent` throws on it. */
const text = v.pipe(
  v.string(),
  v.transform((value) => value.replaceAll(/\p{Surrogate}/gu, '\ufffd')),
);
const id = v.union([text, v.pipe(v.number(), v.transform(String))]);
const number = v.pipe(v.number(), v.finite());
const positive = v.pipe(number, v.gtValue(0));
const flag = maybe(v.boolean());
const time = v.pipe(
  text,
  v.check((value) => !Number.isNaN(Date.parse(value))),
);
const locale = v.pipe(text, v.check(isLocale));
const point = record({ x: number, y: number });
/** Its entries belong to the videos by index, so none may be dropped. */
const videoTexts = (entry: v.GenericSchema<string>) => maybe(v.array(or(entry, '')));
const picture = or(v.string(), '');

const drawn = {
  id: or(number, 0),
  x: or(number, 0),
  y: or(number, 0),
  width: or(number, 0),
  height: or(number, 0),
  color: or(text, defaults.shape.color),
  lineWidth: or(number, defaults.shape.lineWidth),
  hasShadow: flag,
};

const shape = v.looseObject({
  ...drawn,
  type: v.picklist(['rectangle', 'circle']),
  fill: or(v.nullable(text), null),
  opacity: or(number, defaults.shape.opacity),
  overlay: or(v.boolean(), false),
});
const straight = v.looseObject({ ...drawn, type: v.picklist(['line', 'arrow']) });

const annotationSchemas: Readonly<
  Record<Annotation['type'], v.GenericSchema<unknown, Annotation<KeptPicture>>>
> = {
  rectangle: shape,
  circle: shape,
  line: straight,
  arrow: straight,
  freehand: v.looseObject({
    ...drawn,
    type: v.literal('freehand'),
    points: or(v.array(point), []),
  }),
  text: v.looseObject({
    ...drawn,
    type: v.literal('text'),
    text: or(text, ''),
    fontSize: or(positive, defaults.text.fontSize),
    fontFamily: or(text, defaults.text.fontFamily),
  }),
  numbering: v.looseObject({
    ...drawn,
    type: v.literal('numbering'),
    number: or(number, 1),
    size: or(positive, defaults.text.fontSize),
  }),
  clickPoint: v.looseObject({ ...drawn, type: v.literal('clickPoint'), size: maybe(positive) }),
  blur: v.looseObject({
    ...drawn,
    type: v.literal('blur'),
    blurType: or(v.picklist(blurTypes), 'gaussian'),
    intensity: maybe(positive),
    pixelSize: maybe(positive),
  }),
  areaZoom: v.looseObject({
    ...drawn,
    type: v.literal('areaZoom'),
    zoomLevel: or(positive, defaults.areaZoom.zoomLevel),
    shape: or(v.picklist(zoomShapes), defaults.areaZoom.shape),
  }),
  image: v.looseObject({ ...drawn, type: v.literal('image'), src: picture }),
};

const annotationTypes = Object.keys(annotationSchemas) as Annotation['type'][];
const typed = v.looseObject({ type: v.picklist(annotationTypes) });
const knownAnnotation = v.lazy((value) =>
  v.is(typed, value) ? annotationSchemas[value.type] : v.never(),
);

/**
 * An annotation of an unknown kind becomes an empty stroke. It draws nothing, yet its frame still counts as
 * annotated: the source picture may show what the annotation was hiding.
 */
const emptyStroke: Annotation<KeptPicture> = {
  type: 'freehand',
  points: [],
  id: 0,
  x: 0,
  y: 0,
  width: 0,
  height: 0,
  color: '',
  lineWidth: 0,
};
const annotations = strict(v.array(or(knownAnnotation, emptyStroke)));

const frame = record({
  sourceImage: picture,
  annotations,
  isFocused: flag,
  originalImage: maybe(v.string()),
  originalClickPoint: maybe(v.nullable(point)),
  originalAnnotations: annotations,
} satisfies SchemasOf<Frame>);

const step = record({
  id: or(id, ''),
  title: strict(text),
  description: strict(text),
  frameIndex: maybe(v.nullable(v.pipe(number, v.integer(), v.minValue(0)))),
  clickPoint: maybe(v.nullable(point)),
  isNumbered: flag,
  isSubStep: flag,
  stepType: maybe(v.picklist(stepTypes)),
  embeddedGuideId: maybe(id),
  hiddenFromExport: flag,
  youtubeVideoId: maybe(text),
} satisfies SchemasOf<GuideStep>);

const historyEntry = record({
  version: or(number, 1),
  user: or(text, ''),
  userName: maybe(text),
  timestamp: or(time, unknownTime),
  action: or(v.picklist(historyActions), 'modified'),
});

const guide: v.GenericSchema<unknown, StoredGuide> = record({
  id: or(id, ''),
  userId: or(text, ''),
  name: maybe(text),
  title: strict(text),
  description: strict(text),
  descriptionVisible: flag,
  createdAt: or(time, unknownTime),
  modifiedAt: maybe(time),
  steps: strict(v.array(step)),
  frames: strict(v.array(v.union([v.string(), frame]))),
  renderedFrames: strict(v.array(or(v.nullable(v.string()), null))),
  videoDimensions: maybe(record({ width: positive, height: positive })),
  folderId: maybe(v.nullable(id)),
  language: maybe(locale),
  includeIndex: flag,
  includeHistoryInExport: flag,
  tags: strict(v.array(text)),
  isFavorite: flag,
  history: strict(v.array(historyEntry)),
  videoFile: v.optional(v.unknown()),
  videoFiles: strict(v.array(v.unknown())),
  _serializedVideoFiles: strict(v.array(v.unknown())),
  videoNames: videoTexts(text),
  videoRecordedAt: videoTexts(time),
  videoAuthors: videoTexts(text),
  videoNotes: videoTexts(text),
  deletedAt: maybe(time),
  driveFileId: maybe(text),
  driveVideoFileId: maybe(text),
  lastSynced: maybe(time),
  isPublishedToKB: flag,
  publishedCategoryId: maybe(v.nullable(id)),
  publishedSubcategoryId: maybe(v.nullable(id)),
  kbIsUnlisted: flag,
  kbExcludeFromAI: flag,
  sizeInBytes: maybe(number),
  views: maybe(number),
  helpfulVotes: maybe(number),
  totalVotes: maybe(number),
} satisfies SchemasOf<StoredGuide>);

const folder: v.GenericSchema<unknown, Folder> = record({
  id: text,
  name: text,
  userId: or(text, ''),
  createdAt: or(time, unknownTime),
  color: maybe(text),
});

/** Returns the guide in a parsed value, or undefined if it is none: a guide has at least steps or an id. */
export function parseGuide(value: unknown): StoredGuide | undefined {
  const parsed = parse(guide, value);
  return parsed?.steps || parsed?.id ? withoutDanglingFrames(parsed) : undefined;
}

export function parseFolder(value: unknown): Folder | undefined {
  return parse(folder, value);
}

function parse<T>(schema: v.GenericSchema<unknown, T>, value: unknown): T | undefined {
  if (isDeeperThan(maxDepth, value)) return undefined;
  const result = v.safeParse(schema, value);
  return result.success ? result.output : undefined;
}

function isDeeperThan(depth: number, value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false;
  const members: unknown[] = Array.isArray(value) ? value : Object.values(value);
  return depth === 0 || members.some((member) => isDeeperThan(depth - 1, member));
}

/** A step that points past the last frame would show whichever picture is added next. */
function withoutDanglingFrames(parsed: StoredGuide): StoredGuide {
  const { steps, frames } = sanitizeGuide(parsed);
  return {
    ...parsed,
    steps: steps.map((entry) =>
      (entry.frameIndex ?? -1) < frames.length ? entry : { ...entry, frameIndex: null },
    ),
  };
}

function isLocale(value: string): boolean {
  try {
    return Intl.getCanonicalLocales(value).length === 1;
  } catch {
    return false;
  }
}
