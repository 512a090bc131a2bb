/*
 * Times three tabs of the administration screen, from a click until an element that shows the tab
 * is filled becomes visible, and reports the figures beside raw queries for the same collections.
 * The person has to become super administrator and the cloud has to be filled before the menu is
 * opened. The bare queries run last, against the same running cloud, so that they cannot disturb
 * the measured clicks.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { writeAsOwner } from '../../e2e/support/owner';
import { makeSuperadmin } from '../../e2e/support/person';
import { launchSignedIn } from '../../e2e/support/signed-in';
import { accountButton } from '../../e2e/support/views';
import { timeOf } from '../support/bare-work';
import { report, type Yardstick } from '../support/report';
import { timeUntilVisible } from '../support/time-until-visible';

const ACCOUNTS = 100;
const USAGE_ENTRIES = 20_000;
const ACCESSES = 10_000;
const MINUTE = 60_000;

/** The super administrator's console on a full cloud. Every fourth usage entry is a creation. */
export default async function administration(): Promise<void> {
  const { program, page, person, stop } = await launchSignedIn({ user: { role: 'admin' } });
  async function timeClick(target: Locator, selector: string): Promise<number> {
    // Not awaited here, because the click it is to time follows on the next line; awaiting it
    // first would block the click.
    const took = timeUntilVisible(page, 'click', selector);
    await target.click();
    return took;
  }
  const tab = (name: string) => page.getByRole('tab', { name });
  try {
    await makeSuperadmin(person.email, program.userData);
    const cloud = join(program.userData, 'cloud');
    await fillCloud(cloud);
    await accountButton(page).click();
    await page.getByRole('menuitem', { name: 'Account Management' }).hover();
    await page.getByRole('menuitem', { name: 'Users' }).click();
    const accounts = await timeClick(tab('Registered Accounts'), '[title="Ver usuarios"]');
    const chart = await timeClick(tab('General Stats'), 'circle[r="4"]');
    const firstRows = await timeClick(tab('Accesos'), '[aria-rowindex="10"]');
    // The complete log is timed from here and added to the time of its first paint. With a first
    // paint of 300 ms and another 450 ms until the row count appears, allRows becomes 750 ms.
    const painted = performance.now();
    // The header and this run's own sign-in are rows too.
    await page.locator(`[aria-rowcount="${ACCESSES + 2}"]`).waitFor();
    const allRows = firstRows + performance.now() - painted;

    const usage = { yardstick: await bareQuery(cloud, 'usageLogs') };
    const accesses = { yardstick: await bareQuery(cloud, 'access_logs') };
    report('100 accounts with their figures', accounts, usage);
    report('chart of 20,000 usage entries', chart, usage);
    report('access log of 10,000, first paint', firstRows, accesses);
    report('access log of 10,000, complete', allRows, accesses);
  } finally {
    await stop();
  }
}

/** Reads a whole collection in one request, with no client library and no access rules. */
async function bareQuery(folder: string, collectionId: string): Promise<Yardstick> {
  // The running cloud keeps its port, project and owner token in this file, so the query can be
  // made only while the program is up.
  const { project, firestore, token } = JSON.parse(
    readFileSync(join(folder, 'owner.json'), 'utf8'),
  );
  const url = `http://127.0.0.1:${firestore}/v1/projects/${project}/databases/veldo/documents:runQuery`;
  // The clock covers receiving and parsing the whole body too, not just the response headers,
  // because a client has to do that work as well.
  const value = await timeOf(async () => {
    const response = await fetch(url, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}` },
      body: JSON.stringify({ structuredQuery: { from: [{ collectionId }] } }),
    });
    if (!response.ok) throw new Error(`The cloud refused the query: ${await response.text()}`);
    await response.json();
  });
  return { name: `one plain query for all ${collectionId}`, value };
}

async function fillCloud(folder: string): Promise<void> {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE);
  // Wraps around, so entries are dealt out evenly: index 250 belongs to admin50. With these
  // counts, each account gets 200 usage entries and 100 accesses.
  const adminId = (index: number) => `admin${index % ACCOUNTS}`;
  const email = (index: number) => `${adminId(index)}@firm.example`;
  // The return type is one element of the list that writeAsOwner takes as its second argument,
  // here a pair of a document path and its fields.
  const fill = (count: number, create: (index: number) => Parameters<typeof writeAsOwner>[1][0]) =>
    writeAsOwner(
      folder,
      Array.from({ length: count }, (_, index) => create(index)),
    );

  await fill(ACCOUNTS, (index) => [
    `users/${adminId(index)}`,
    { role: 'admin', email: email(index) },
  ]);
  // The action changes after each round of all accounts: indexes 0 to 99 are creations, 100 to 399
  // are views, 400 is a creation again. Each account thus gets 50 creations and 150 views. A plain
  // index % 4 would give some accounts nothing but creations, as 100 is divisible by 4.
  await fill(USAGE_ENTRIES, (index) => [
    `usageLogs/${index}`,
    {
      userId: adminId(index),
      adminId: adminId(index),
      action: Math.floor(index / ACCOUNTS) % 4 ? 'guide_viewed' : 'guide_created',
      guideId: `guide_${index}`,
      guideTitle: 'Print a page',
      timestamp: minutesAgo(index),
    },
  ]);
  // These times are ISO strings, while the usage entries hold Date values. One access a minute
  // reaches back almost seven days.
  await fill(ACCESSES, (index) => [
    `access_logs/${index}`,
    {
      userId: adminId(index),
      email: email(index),
      username: 'Ann',
      role: 'admin',
      version: '1.0.0',
      timestamp: minutesAgo(index).toISOString(),
    },
  ]);
}
