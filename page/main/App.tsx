import { messageOf } from '#model/errors';
import { handleBackToLibrary } from '#page/guides/library';
import { ErrorBoundary } from '#page/ui/ErrorBoundary';
import { Loader } from '#page/ui/Loader';
import { ModalHost } from '#page/ui/ModalHost';
import { useTranslation } from '#page/ui/translation';
import { DialogHost } from './DialogHost';
import { dialogs } from './dialogs';
import { MainArea } from './MainArea';
import { TitleBar } from './TitleBar';
import { TopMessage } from './TopMessage';

export function App() {
  return (
    <>
      <TitleBar title="VELDO" />
      <ErrorBoundary fallback={(error, retry) => <Broken error={error} onBack={retry} />}>
        <MainArea />
      </ErrorBoundary>
      <DialogHost table={dialogs} />
      <ModalHost />
      <TopMessage />
    </>
  );
}

/** Replaces a view that failed to render. The open guide is saved on the way back. */
function Broken({ error, onBack }: { readonly error: unknown; onBack(): void }) {
  const { t } = useTranslation();
  return (
    <main className="grid min-h-screen place-items-center p-6">
      <Loader
        status={{ title: t('app.error.unknown'), details: messageOf(error) }}
        onBackToLibrary={() => void handleBackToLibrary().then(onBack)}
      />
    </main>
  );
}
