/** Guides and pictures for journeys, written as briefly as a test can afford. */
import { PNG } from 'pngjs';
import type { Frame, Guide, GuideStep } from '#model/guide/guide';
import { sampleFrame, sampleGuide, samplePicture } from '#model/guide/testing/sample-guide';

export interface StepDraft extends Partial<GuideStep> {
  readonly title: string;
  /** Becomes the step's frame. */
  readonly picture?: Blob;
}

/** Any fields of a guide; the others get defaults. */
export interface GuideDraft extends Partial<Omit<Guide, 'steps'>> {
  readonly title: string;
  readonly steps?: readonly StepDraft[];
}

const firstCreatedAt = Date.parse('2026-01-01T10:00:00.000Z');
const minuteMs = 60_000;

/** Ids default to `guide_1`, `step_1` and so on. Later drafts are older, so the library keeps their order. */
export function buildGuides(drafts: readonly GuideDraft[], userId: string): Guide[] {
  return drafts.map((draft, index) => {
    const createdAt = new Date(firstCreatedAt - index * minuteMs).toISOString();
    return buildGuide({ id: `guide_${index + 1}`, userId, createdAt, ...draft });
  });
}

function buildGuide({ steps: drafts = [{ title: 'Open the menu' }], ...rest }: GuideDraft): Guide {
  const frames: Frame[] = [...(rest.frames ?? [])];
  const steps = drafts.map(({ picture, ...draft }, index): GuideStep => {
    const step = { id: `step_${index + 1}`, description: '', ...draft };
    if (!picture) return step;
    frames.push(sampleFrame(picture));
    return { ...step, frameIndex: frames.length - 1 };
  });
  const renderedFrames = frames.map(
    (frame, index) => rest.renderedFrames?.[index] ?? frame.sourceImage,
  );
  return sampleGuide({ ...rest, steps, frames, renderedFrames });
}

/** Steps as a recording leaves them: "Step 1", "Step 2" and so on, each with its own picture and a click. */
export function recordedSteps(count: number): StepDraft[] {
  return Array.from({ length: count }, (_, index) => ({
    title: `Step ${index + 1}`,
    description: `<p>Click <b>button ${index + 1}</b>.</p>`,
    picture: pngPicture({ color: [(index * 67) % 200, 115, 232 - ((index * 41) % 200)] }),
    clickPoint: { x: 0.5, y: 0.5 },
  }));
}

type Rgb = readonly [red: number, green: number, blue: number];

/** The PNG filter that compresses flat colours best. By default pngjs tries all five on each row. */
const subFilter = 1;

interface PictureOptions {
  readonly width?: number;
  readonly height?: number;
  readonly color?: Rgb;
}

/** A PNG that resembles a window: a title bar, and a button in the exact centre, both in `color`. */
export function pngPicture(options: PictureOptions = {}): Blob {
  const { width = 1280, height = 720, color = [26, 115, 232] } = options;
  const png = new PNG({ width, height });
  /** Takes fractions of the picture's size. */
  const fill = (rgb: Rgb, left: number, top: number, right: number, bottom: number) => {
    const pixel = Buffer.from([...rgb, 255]);
    const offset = (x: number, row: number) => (row * width + Math.round(x * width)) * pixel.length;
    for (let row = Math.round(top * height); row < Math.round(bottom * height); row++)
      png.data.fill(pixel, offset(left, row), offset(right, row));
  };
  fill([248, 249, 250], 0, 0, 1, 1);
  fill([222, 226, 230], 0, 0, 0.2, 1);
  fill(color, 0, 0, 1, 0.08);
  fill(color, 0.42, 0.45, 0.58, 0.55);
  return samplePicture(new Uint8Array(PNG.sync.write(png, { filterType: subFilter })));
}
