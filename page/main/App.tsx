import { messageOf } from '#model/errors';
import { handleBackToLibrary } from '#page/guides/library';
import { closeModal } from '#page/hub/dialogs';
import { useHub } from '#page/hub/store';
import { ConfirmationModal } from '#page/ui/ConfirmationModal';
import { ErrorBoundary } from '#page/ui/ErrorBoundary';
import { Loader } from '#page/ui/Loader';
import { useTranslation } from '#page/ui/translation';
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
      <TopMessage />
      <Question />
    </>
  );
}

function Question() {
  const config = useHub((hub) => hub.modalConfig);
  return config && <ConfirmationModal config={config} onClose={closeModal} />;
}

/** Stands in for a view that cannot be drawn. The open guide is saved on the way back. */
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
