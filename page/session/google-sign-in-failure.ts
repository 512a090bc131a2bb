import { showAlert } from '#page/ui/overlays/modals';

/** For a sign-in that the user has asked for, to Drive or to YouTube. */
export function showGoogleSignInFailure(cause: unknown): void {
  console.error('The Google sign-in failed:', cause);
  showAlert('Google Sign-In failed. Please check the console for details.');
}
