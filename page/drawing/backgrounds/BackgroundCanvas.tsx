import { useLayoutEffect, useRef } from 'react';
import type { BackgroundTemplateConfig } from '#model/account/layout';
import type { Size } from '#model/geometry';
import { drawTemplateConfig } from './draw';

interface BackgroundCanvasProps extends BackgroundTemplateConfig, Size {
  readonly className?: string;
}

/** A generated background, drawn by the renderer of the exports. */
export function BackgroundCanvas(props: BackgroundCanvasProps) {
  const { templateId, color, opacity, width, height, className } = props;
  const canvas = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    // Resizing clears a canvas, so it belongs with the drawing.
    Object.assign(context.canvas, { width, height });
    drawTemplateConfig(context, { templateId, color, opacity });
  }, [templateId, color, opacity, width, height]);
  return <canvas ref={canvas} className={className} />;
}
