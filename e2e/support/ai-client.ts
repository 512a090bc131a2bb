import type { Page } from 'playwright-core';
import type * as Client from '#page/outside/ai/testing/client-access';
import { injectModule } from './inject-module';

/** The page's AI client, called from Node. Pass pictures and files as Base64. */
export async function aiClientIn(page: Page) {
  const client = await injectModule<typeof Client>(
    page,
    'page/outside/ai/testing/client-access.ts',
  );
  await client.restoreSession();
  return client;
}
