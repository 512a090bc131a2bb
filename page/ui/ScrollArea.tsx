import { type ComponentProps, createContext, use, useState } from 'react';

const AreaContext = createContext<HTMLElement | null>(null);

/** The area in which a view scrolls; the window itself never does. The view chooses its own width. */
export function ScrollArea({
  className = '',
  children,
  ...rest
}: Omit<ComponentProps<'main'>, 'ref'>) {
  const [area, setArea] = useState<HTMLElement | null>(null);
  return (
    <main {...rest} ref={setArea} className={`min-h-0 flex-1 overflow-auto ${className}`}>
      <AreaContext value={area}>{children}</AreaContext>
    </main>
  );
}

/** The element in which the calling view scrolls. It is null during the first render. */
export function useScrollArea(): HTMLElement | null {
  return use(AreaContext);
}
