import { useEffect, useRef, useState } from 'react';
import { isCancel } from '#model/errors';
import type { Thumbnail as ThumbnailSource } from '#model/guide/library/list-item';
import { Icon } from '#page/ui/Icon';
import { useScrollArea } from '#page/ui/ScrollArea';
import { smallThumbnailUrl } from './small-thumbnail';

/** Pictures this far outside the view are loaded ahead. */
const preloadMargin = '400px';

interface ThumbnailProps {
  readonly source: ThumbnailSource | undefined;
  readonly fit: 'cover' | 'contain';
  readonly className: string;
}

export function Thumbnail({ source, fit, className }: ThumbnailProps) {
  const area = useScrollArea();
  const box = useRef<HTMLDivElement>(null);
  /** Null if the picture cannot be shown. The previous one stays until the next has loaded. */
  const [url, setUrl] = useState<string | null>();

  useEffect(() => {
    // The entry is observed, since the content of one that is out of view has no layout.
    const entry = box.current?.closest('li');
    if (!source || !entry) return undefined;
    let loading: AbortController | undefined;

    async function load(picture: ThumbnailSource, signal: AbortSignal) {
      try {
        const loaded = await smallThumbnailUrl(picture, signal);
        signal.throwIfAborted();
        observer.disconnect();
        setUrl(loaded ?? null);
      } catch (error) {
        if (isCancel(error)) return;
        console.warn('A thumbnail cannot be shown:', error);
        setUrl(null);
      }
    }
    // Scrolling past an entry cancels its work, so that the pictures in view come first.
    const observer = new IntersectionObserver(
      (changes) => {
        loading?.abort();
        if (!changes.at(-1)?.isIntersecting) return;
        loading = new AbortController();
        void load(source, loading.signal);
      },
      { root: area, rootMargin: preloadMargin },
    );
    observer.observe(entry);
    return () => {
      observer.disconnect();
      loading?.abort();
    };
  }, [source, area]);

  return (
    <div
      ref={box}
      className={`flex flex-none items-center justify-center overflow-hidden rounded-md border bg-subtle text-muted ${className}`}
    >
      {source && url && (
        <img
          src={url}
          alt=""
          draggable={false}
          className={`size-full object-top ${fit === 'cover' ? 'object-cover' : 'object-contain'}`}
          onError={() => setUrl(null)}
        />
      )}
      {(!source || url === null) && <Icon name="image_not_supported" className="text-[24px]" />}
    </div>
  );
}
