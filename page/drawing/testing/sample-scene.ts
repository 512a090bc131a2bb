/*
 * Builds one fixed scene for drawing tests: a painted PNG and a list of annotations placed to suit
 * it. The picture has detail just where the blurs and the zoom lie, so a change to either part may
 * call for a change to the other.
 */
import type { Annotation } from '#model/annotation/annotation';
import { sampleAnnotation as make } from '#model/annotation/testing/sample-annotations';
import { fill, paint } from './pixels';

/** A white frame with a black square at (640, 240) to magnify, stripes to blur, and every type of annotation. */
export async function sampleScene(): Promise<{ sourceImage: Blob; annotations: Annotation[] }> {
  const sourceImage = await paint(800, 500, 'white', (context) => {
    fill(context, 'black', { x: 640, y: 240, width: 20, height: 20 });
    // Black and white columns of 1 px alternate from x = 180 to 560 and y = 170 to 330. Both blurs
    // lie well inside, so they have fine detail to hide up to their edges.
    for (let x = 180; x < 560; x += 2) fill(context, 'black', { x, y: 170, width: 1, height: 160 });
  });
  // The points span x 20 to 120 and y 380 to 460, the same box that the freehand annotation is
  // given.
  const points = [
    { x: 20, y: 380 },
    { x: 120, y: 380 },
    { x: 120, y: 460 },
  ];
  const annotations = [
    make('rectangle', [20, 20, 100, 80], { fill: '#000000' }),
    make('circle', [260, 100, -100, -80], { fill: '#0000ff', opacity: 1 }),
    make('line', [400, 60, -100, 0]),
    make('arrow', [440, 60, 120, 0]),
    make('numbering', [600, 28, 64, 64], { number: 7 }),
    make('clickPoint', [690, 15, 90, 90]),
    make('image', [20, 200, 100, 80], { src: await paint(4, 4, '#00ff00') }),
    make('blur', [220, 210, 120, 80]),
    make('blur', [400, 210, 120, 80], { blurType: 'pixelate' }),
    make('areaZoom', [600, 200, 100, 100], { shape: 'circle' }),
    make('freehand', [20, 380, 100, 80], { points }),
    make('text', [200, 360, 120, 116], { text: 'III III III', color: '#008000' }),
  ];
  return { sourceImage, annotations };
}
