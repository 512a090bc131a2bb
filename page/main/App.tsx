/*
 * Lays out the window: the title bar, the update banner and the main area, with the hosts for
 * dialogs, tutorial, modals and messages after them. Only the main area sits inside the error
 * boundary, so when a view throws, the title bar and the hosts stay usable.
 */
import { messageOf } from '#model/errors';
import { handleBackToLibrary } from '#page/guides/library';
import { useHub } from '#page/hub/store';
import { Tutorial } from '#page/tutorial/Tutorial';
import { ErrorBoundary } from '#page/ui/ErrorBoundary';
import { Loader } from '#page/ui/Loader';
import { ModalHost } from '#page/ui/overlays/ModalHost';
import { useTranslation } from '#page/ui/text/translation';
import { DialogHost } from './DialogHost';
import { dialogs } from './dialogs';
import { TopMessage } from './errors/TopMessage';
import { MainArea } from './MainArea';
import { TitleBar } from './TitleBar';
import { UpdateBanner } from './UpdateBanner';

export function App() {
  return (
    <>
      <MainTitleBar />
      <div className="flex h-screen flex-col pt-(--titlebar-height)">
        <UpdateBanner />
        <div className="min-h-0 flex-1 overflow-clip">
          <ErrorBoundary fallback={(error, retry) => <Broken error={error} onBack={retry} />}>
            <MainArea />
          </ErrorBoundary>
        </div>
      </div>
      <DialogHost table={dialogs} />
      <Tutorial />
      <ModalHost />
      <TopMessage />
    </>
  );
}

function MainTitleBar() {
  // Selects only the title, and only in the viewer. An untitled guide with an empty string still
  // counts as open, since the test is for undefined.
  const guideTitle = useHub((hub) => (hub.view === 'viewer' ? hub.currentGuide?.title : undefined));
  return <TitleBar title={guideTitle === undefined ? 'VELDO' : `${guideTitle} - VELDO`} />;
}

/** Replaces a view that failed to render. The open guide is saved on the way back. */
function Broken({ error, onBack }: { readonly error: unknown; onBack(): void }) {
  // `onBack` resets the boundary and has to wait for `handleBackToLibrary`: run earlier, it could
  // render the view that has just failed. If that promise rejects, this card stays.
  const { t } = useTranslation();
  return (
    <main className="grid min-h-full place-items-center p-6">
      <Loader
        status={{ title: t('app.error.unknown'), details: messageOf(error) }}
        onBackToLibrary={() => void handleBackToLibrary().then(onBack)}
      />
    </main>
  );
}
