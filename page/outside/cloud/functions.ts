import { FUNCTIONS_REGION, SSO_PORT_TAKEN } from '#model/account/single-sign-on';
import { pageConfiguration } from '../configuration';
import { getFirebaseAuth } from './client';

/** Calls a cloud function as the current user. The caller supplies the type of its result. */
export async function callFunction<Result>(name: string, data: object): Promise<Result> {
  const { connectFunctionsEmulator, getFunctions, httpsCallable } =
    await import('firebase/functions');
  const functions = getFunctions(getFirebaseAuth().app, FUNCTIONS_REGION);
  const { embedded } = pageConfiguration();
  if (embedded) {
    // Without its port the request would go to Google.
    if (!embedded.functions) throw new Error(SSO_PORT_TAKEN);
    connectFunctionsEmulator(functions, '127.0.0.1', embedded.functions);
  }
  try {
    return (await httpsCallable<object, Result>(functions, name)(data)).data;
  } catch (error) {
    // The SDK appends the HTTP status to a message that is meant for the user.
    if (error instanceof Error) error.message = error.message.replace(/ \[\d+\]$/, '');
    throw error;
  }
}
