import { type CSSProperties, useState } from 'react';
import { urlOf } from '#page/drawing/blob-url';
import { useTranslation } from '#page/ui/text/translation';

interface LazyPictureProps {
  readonly picture: Blob;
  readonly className?: string;
  readonly style?: CSSProperties;
}

/**
 * A screenshot that loads when it nears the view. Until then it holds the room of a typical one, unpainted: Chromium
 * would decode a picture that it has painted in part together with the page, which holds up scrolling.
 */
export function LazyPicture({ picture, className = '', style }: LazyPictureProps) {
  const { t } = useTranslation();
  const [isLoading, setLoading] = useState(true);
  return (
    <img
      src={urlOf(picture)}
      alt={t('stepGuide.imageAlt')}
      loading="lazy"
      decoding="async"
      draggable={false}
      className={`max-h-[60vh] ${isLoading ? 'aspect-video w-screen opacity-0' : ''} ${className}`}
      style={style}
      onLoad={() => setLoading(false)}
      onError={() => setLoading(false)}
    />
  );
}
