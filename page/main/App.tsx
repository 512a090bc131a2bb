import { useEffect } from 'react';
import { Auth } from '#page/auth/Auth';
import { desktop } from '#page/outside/desktop';
import { isFullyAuthenticated, useSession } from '#page/session/session';
import { CloseQuestion } from './CloseQuestion';
import { Home } from './Home';
import { TitleBar } from './TitleBar';

export function App() {
  const isSignedIn = useSession((session) => Boolean(session.user));
  useEffect(() => desktop.updateUserStatus(isSignedIn), [isSignedIn]);
  return (
    <>
      <TitleBar title="VELDO" />
      <View />
      <CloseQuestion />
    </>
  );
}

function View() {
  const isLoading = useSession((session) => session.isLoading);
  const isAdmitted = useSession(isFullyAuthenticated);
  if (isLoading) return null;
  return isAdmitted ? <Home /> : <Auth />;
}
