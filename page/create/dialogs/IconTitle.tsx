import type { ReactNode } from 'react';

interface IconTitleProps {
  readonly icon: ReactNode;
  readonly children: ReactNode;
}

/** The title of a dialog, after an icon of the same size. */
export function IconTitle({ icon, children }: IconTitleProps) {
  return (
    <span className="flex items-center gap-2">
      <span aria-hidden className="grid text-[24px] text-primary">
        {icon}
      </span>
      {children}
    </span>
  );
}
