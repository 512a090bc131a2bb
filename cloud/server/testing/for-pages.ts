/*
 * Runs one cloud in a temporary folder for the page tests and hands them its configuration and
 * owner token through Vitest's provided context. The returned teardown closes the cloud before it
 * deletes the folder.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { startCloud, type CloudConfiguration } from '../start';

declare module 'vitest' {
  interface ProvidedContext {
    cloud: CloudConfiguration;
    ownerToken: string;
  }
}

/** Starts a cloud for the tests that run in a page. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
  const cloud = await startCloud({ folder, log: () => undefined });
  project.provide('cloud', cloud.configuration);
  // The file is read only after the cloud has started.
  const { token } = JSON.parse(readFileSync(join(folder, 'owner.json'), 'utf8'));
  project.provide('ownerToken', token);
  return async () => {
    await cloud.close();
    rmSync(folder, { recursive: true, force: true });
  };
}
