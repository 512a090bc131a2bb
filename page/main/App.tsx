import { useEffect, useState } from 'react';
import { desktop } from '#page/outside/desktop';
import { RecordPanel } from '#page/recorder/RecordPanel';
import { CloseQuestion } from './CloseQuestion';
import { TitleBar } from './TitleBar';

export function App() {
  const [version, setVersion] = useState('');
  const [openedFile, setOpenedFile] = useState('');
  useEffect(() => void desktop.getVersion().then(setVersion), []);
  useEffect(() => desktop.onOpenFile(setOpenedFile), []);
  return (
    <>
      <TitleBar title="VELDO" />
      <main className="pt-[var(--titlebar-height)]">
        <div className="grid gap-2 p-8">
          <h1 className="text-2xl font-semibold">VELDO</h1>
          {version && <p className="text-muted">Version {version}</p>}
          <RecordPanel />
          {openedFile && <p className="wrap-anywhere">{openedFile}</p>}
        </div>
      </main>
      <CloseQuestion />
    </>
  );
}
