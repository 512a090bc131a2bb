/*
 * Lays out a settings tab as a title, a subtitle and the panels passed as children, stacked in a
 * single column of limited width.
 */
import type { ReactNode } from 'react';

interface TabPageProps {
  readonly title: string;
  readonly subtitle: string;
  readonly children: ReactNode;
}

/** The heading and column of an ordinary settings tab. */
export function TabPage({ title, subtitle, children }: TabPageProps) {
  return (
    <section className="grid max-w-3xl grid-cols-1 gap-6">
      <header className="grid gap-1">
        <h2 className="text-xl font-semibold">{title}</h2>
        <p className="text-muted">{subtitle}</p>
      </header>
      {children}
    </section>
  );
}
