/** Runs before each page test file, so that none depends on which file its worker ran before. */
import type { CDPSession } from '@vitest/browser-playwright';
import { cdp } from 'vitest/browser';

const session: CDPSession = cdp();
await session.send('Storage.clearDataForOrigin', {
  origin: location.origin,
  storageTypes: 'local_storage,indexeddb,file_systems,cache_storage',
});
