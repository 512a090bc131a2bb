import { Activity, useEffect, useState, type ReactNode } from 'react';
import { Assistant } from '#page/assistant/Assistant';
import { Auth } from '#page/auth/Auth';
import { UndoBar } from '#page/editor/ai/UndoBar';
import { Editor } from '#page/editor/Editor';
import { handleContinueCloudLoadInBackground, usePreview } from '#page/guides/drive/preview';
import { handleBackToLibrary } from '#page/guides/library';
import type { View } from '#page/hub/state';
import { useHub } from '#page/hub/store';
import { Library } from '#page/library/Library';
import { useSession } from '#page/session/session';
import { Button } from '#page/ui/controls/Button';
import { Loader } from '#page/ui/Loader';
import { useTranslation } from '#page/ui/text/translation';
import { handleLogout } from './account/sign-out';
import { TopErrorsRoom } from './errors/TopMessage';
import { EditorScrollArea } from './header/EditorScrollArea';
import { Header } from './header/Header';
import { JobCard } from './jobs/JobCard';

/** Under the title bar: the current view, covered by a card while something loads. */
export function MainArea() {
  const view = useHub((hub) => hub.view);
  const previousView = useHub((hub) => hub.previousView);
  const isAuthenticated = useHub((hub) => hub.isFullyAuthenticated);
  const isCovered = view === 'loading' || view === 'generating';
  const place = isCovered ? previousView : view;
  // The sign-in screen stays under the card until the library has loaded. A restored session never shows it.
  const [hasShownAuth, setShownAuth] = useState(false);
  if (view === 'auth' && !hasShownAuth) setShownAuth(true);
  return (
    <>
      <div inert={isCovered} data-view={view} className="h-full">
        {place === 'auth' && hasShownAuth && <Auth />}
        {isAuthenticated && place !== 'auth' && <Places place={place} />}
      </div>
      {view === 'loading' && <Waiting />}
      <JobCard />
      {isAuthenticated && place !== 'auth' && <Assistant />}
    </>
  );
}

/** The library stays mounted, with its scroll position, while a guide is open. */
function Places({ place }: { readonly place: View }) {
  return (
    <div className="flex h-full flex-col">
      <Header />
      <UndoBar />
      <TopErrorsRoom />
      <Activity mode={place === 'library' ? 'visible' : 'hidden'}>
        <Library />
      </Activity>
      {place === 'viewer' && <Viewer />}
      {place === 'error' && <Failure />}
    </div>
  );
}

/** The open guide. Without one the list shows, unless another guide is on its way. */
function Viewer() {
  const { t } = useTranslation();
  const id = useHub((hub) => hub.currentGuide?.id);
  const isLost = useHub((hub) => hub.view === 'viewer' && !hub.currentGuide);
  useEffect(() => {
    if (isLost) void handleBackToLibrary();
  }, [isLost]);
  // Back in the library, the focus returns to this guide.
  useEffect(() => () => document.getElementById(id ?? '')?.focus({ preventScroll: true }), [id]);
  if (id)
    return (
      <EditorScrollArea key={id}>
        <Editor />
      </EditorScrollArea>
    );
  return isLost && <Centred card={<Loader status={t('app.loader.loadingGuides')} />} />;
}

function Failure() {
  const { t } = useTranslation();
  const error = useHub((hub) => hub.error);
  const status = error ?? { title: t('app.error.unknown'), details: '' };
  return (
    <Centred
      card={
        <Loader
          status={status}
          {...error?.recovery}
          onBackToLibrary={() => void handleBackToLibrary()}
        />
      }
    />
  );
}

function Centred({ card }: { readonly card: ReactNode }) {
  return <main className="grid flex-1 place-items-center p-6">{card}</main>;
}

/** Fades in after a delay, so that quick loads show no card. */
function Waiting() {
  const { t } = useTranslation();
  const isAccountKnown = useSession(
    ({ user, userDocument }) => !user || userDocument !== undefined,
  );
  const isLoadingFromDrive = usePreview((preview) => preview.foregroundLoad !== undefined);
  return (
    <div className="scrim z-dialog [animation-delay:200ms] [animation-fill-mode:backwards]">
      <div className="grid w-full justify-items-center gap-4">
        <Loader
          status={t('app.loader.loading')}
          onBackToLibrary={
            isLoadingFromDrive ? () => void handleContinueCloudLoadInBackground() : undefined
          }
        />
        {!isAccountKnown && <WayOut />}
      </div>
    </div>
  );
}

/** Offers to sign out: offline, the account's settings may not arrive for a long time. */
function WayOut() {
  const { t } = useTranslation();
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setLate, 5000, true);
    return () => clearTimeout(timer);
  }, []);
  return (
    isLate && (
      <Button icon="logout" onClick={() => void handleLogout()}>
        {t('app.header.logout')}
      </Button>
    )
  );
}
