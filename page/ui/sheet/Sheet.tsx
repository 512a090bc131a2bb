/*
 * Draws a sample of every listed piece twice, side by side in the light and the dark theme, below
 * fields for the primary colour and the language. `show` is the entry: it sets the language from
 * the address, mounts `Sheet` and then calls `showStatesByClass`. The pieces are plain data from
 * three lists, and `Sheet` calls their `show` functions while it renders.
 */
import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { languages } from '#locales/languages';
import { Button } from '../controls/Button';
import { Field, Select, TextInput } from '../controls/Field';
import { setLanguage, useTranslation } from '../text/translation';
import { controls } from './controls';
import { dialogs } from './dialogs';
import type { Piece } from './piece';
import { signs } from './signs';
import { showStatesByClass } from './states';

const pieces: readonly Piece[] = [...controls, ...dialogs, ...signs];
/**
 * Read once, when the module loads; a later change of the address counts after a reload.
 */
const query = new URLSearchParams(location.search);

/** `?primary=%23ffd54f&lang=eu` preselects that colour and language. */
function Sheet() {
  const { lang } = useTranslation();
  const [primary, setPrimary] = useState(query.get('primary') ?? '#1a73e8');
  // The colour is set on the root element, above both theme columns, so one change reaches both.
  // The darker shade is mixed from it with 10% black and needs no field of its own.
  useEffect(() => {
    const { style } = document.documentElement;
    style.setProperty('--color-primary', primary);
    style.setProperty('--color-primary-dark', `color-mix(in srgb, ${primary}, black 10%)`);
    style.setProperty('--color-document-primary', primary);
  }, [primary]);
  return (
    <>
      <header className="titlebar">
        <div className="titlebar-draggable">
          <span className="titlebar-title">The kit</span>
        </div>
      </header>
      <div className="flex flex-wrap items-end gap-4 p-6 pt-12">
        <Field label="Primary colour" className="w-40">
          <TextInput value={primary} onChange={setPrimary} />
        </Field>
        {['#1a73e8', '#ffd54f', '#111827', '#e91e63'].map((colour) => (
          <Button key={colour} onClick={() => setPrimary(colour)}>
            {colour}
          </Button>
        ))}
        <Field label="Language" className="w-40">
          <Select value={lang} onChange={setLanguage}>
            {languages.map((code) => (
              <option key={code}>{code}</option>
            ))}
          </Select>
        </Field>
      </div>
      <div className="grid [grid-template-columns:repeat(auto-fit,minmax(700px,1fr))]">
        {['light', 'dark'].map((theme) => (
          <main key={theme} className={`${theme} min-w-0 bg-page p-8`}>
            {pieces.map((piece) => (
              <section key={piece.name} id={`${theme}-${piece.name}`} className="mb-8">
                <h2 className="text-lg font-semibold">{piece.name}</h2>
                <p className="mb-4 text-sm text-muted">{piece.use}</p>
                <div className="flex flex-wrap items-start gap-4">{piece.show()}</div>
              </section>
            ))}
          </main>
        ))}
      </div>
    </>
  );
}

export function show(root: HTMLElement) {
  // Comes before the first render, so that no text appears in another language first.
  setLanguage(query.get('lang') ?? '');
  createRoot(root).render(<Sheet />);
  // `render` merely schedules the drawing, so the pieces are not in the page yet when this runs.
  showStatesByClass();
}
