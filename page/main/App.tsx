import { useEffect, useState } from 'react';
import { desktop } from '#page/outside/desktop';
import { TitleBar } from './TitleBar';

export function App() {
  const [version, setVersion] = useState('');
  useEffect(() => void desktop.getVersion().then(setVersion), []);
  return (
    <>
      <TitleBar title="VELDO" />
      <main className="pt-[var(--titlebar-height)]">
        <div className="grid gap-2 p-8">
          <h1 className="text-2xl font-semibold">VELDO</h1>
          {version && <p className="text-muted">Version {version}</p>}
        </div>
      </main>
    </>
  );
}
