// Puts Electron's archive into Electron's own cache, where its installer finds it. If that fails, prints why.
import { createRequire } from 'node:module';
import { downloadArtifact } from '@electron/get';

const require = createRequire(import.meta.url);
const firstByteTimeoutMs = 10_000;

const controller = new AbortController();
const timer = setTimeout(
  () => controller.abort(new Error(`no answer within ${firstByteTimeoutMs / 1000} seconds`)),
  firstByteTimeoutMs,
);
try {
  await downloadArtifact({
    version: require('electron/package.json').version,
    artifactName: 'electron',
    checksums: require('electron/checksums.json'),
    platform: process.platform,
    arch: process.arch,
    downloadOptions: {
      signal: controller.signal,
      getProgressCallback: async () => clearTimeout(timer),
    },
  });
} catch (error) {
  process.stdout.write(reasonOf(error), () => process.exit(1));
} finally {
  clearTimeout(timer);
}

/** "fetch failed" alone says nothing: the cause names the host or the refusal. @type {(error: unknown) => string} */
function reasonOf(error) {
  if (!(error instanceof Error)) return String(error);
  return error.cause ? `${error.message}: ${reasonOf(error.cause)}` : error.message;
}
