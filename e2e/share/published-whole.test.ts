import { expect, onTestFinished, test } from 'vitest';
import { startConfluence } from '#standin/publishing/confluence';
import { pngPicture, startSignedIn } from '../support/fixture';
import { closeSettings, pressIn } from '../support/google';
import type { GuideDraft } from '../support/guides';
import { chooseTarget, goToCard, signInToSharePoint, startTargets } from '../support/publishing';

const title = 'Für A & B';

async function guideWithPicturesInText(): Promise<GuideDraft> {
  const picture = async (width: number, height: number) => {
    const png = await pngPicture({ width, height }).arrayBuffer();
    return `<img src="data:image/png;base64,${Buffer.from(png).toString('base64')}">`;
  };
  // Made once and used in steps 1 and 6, so thirteen pictures need just twelve files: eight step
  // pictures, this icon, the wide PNG, the GIF and the SVG.
  const icon = await picture(24, 24);
  const drawing =
    '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="60"><path d="M0 0h99v59"/></svg>';
  const descriptions = [
    `<p>Press ${icon} now</p>`,
    `<p>See ${await picture(900, 300)} here</p><p>Then wait</p>`,
    '<table><tbody><tr><th>Paper</th></tr><tr><td>A4 &amp; ä</td></tr></tbody></table>',
    `<ul><li>One<img src="data:image/gif;base64,R0lGODlhMABAAIAAAP8AAAAAACwAAAAAMABAAAACPoSPqcvtD6OctNqLs968+w+G4kiW5omm6sq27gvH8kzX9o3n+s73/g8MCofEovGITCqXzKbzCY1Kp9Sq9YpVFAAAOw=="></li></ul>`,
    `<p><img src="data:image/svg+xml;base64,${btoa(drawing)}"></p>`,
    `<p>${icon} again</p>`,
    '<p>A<br>B</p>',
    '<blockquote>End</blockquote>',
  ];
  // The red channel runs from 0 to 210 in steps of 30, which gives each step picture its own
  // content and keeps the expected number of files at twelve.
  const steps = descriptions.map((description, index) => ({
    title: `Step ${index + 1}`,
    description,
    picture: pngPicture({ color: [index * 30, 115, 232] }),
  }));
  return { title, steps };
}

test('a guide arrives whole on both kinds of Confluence and on SharePoint, and again after a change', async () => {
  const [targets, cloud] = await Promise.all([startTargets(), startConfluence('cloud')]);
  onTestFinished(targets.close);
  onTestFinished(cloud.close);
  const { confluence: server, microsoft } = targets;
  const { program, page, person, openGuide } = await startSignedIn({
    env: targets.env,
    user: { ...targets.user, confluenceSettings: cloud.settings },
    guides: [await guideWithPicturesInText()],
  });
  const press = pressIn(program, page);
  const view = async (button: string) => {
    await press(button);
    await press('Close');
  };
  await openGuide(title);
  await goToCard(program, page, 'SharePoint');
  await signInToSharePoint(program, page);
  await closeSettings(program, page);

  // Both kinds of Confluence sit behind the same target, so the person's stored settings are
  // switched before each one. SharePoint starts publishing as soon as it is chosen and asks
  // nothing in the second round.
  async function publishEverywhere(isAgain: boolean) {
    for (const site of [cloud, server]) {
      await person.change({ confluenceSettings: site.settings });
      await chooseTarget(program, page, 'Confluence');
      await page.getByLabel('1. Select a Space').selectOption('Documentation');
      await press('Publish');
      if (isAgain) await press('Yes, overwrite');
      await view('View Page');
    }
    await chooseTarget(program, page, 'SharePoint');
    await view('View Page');
  }
  await publishEverywhere(false);
  await program.click(page.getByRole('heading', { name: 'Step 8' }));
  await program.type(' and last');
  await program.press('Return');
  await publishEverywhere(true);

  for (const { pages } of [cloud, server]) {
    const { attachments, body = '' } = pages.at(-1) ?? {};
    expect(pages.at(-1)).toMatchObject({ title, version: 3 });
    const names = [...body.matchAll(/ri:filename="([^"]+)"/g)].map(([, name]) => name);
    expect(names).toHaveLength(13);
    // Compared as sets because the icon's name occurs twice in the body. Equality rules out a
    // reference without a file as well as a file without a reference.
    expect(new Set(names)).toEqual(new Set(attachments?.keys()));
    // Two entries for each file after two rounds: the second round added to the attachments of the
    // first and created no others.
    expect([...(attachments?.values() ?? [])].map(({ length }) => length)).toEqual(
      Array.from({ length: 12 }, () => 2),
    );
    expect(names.map((name) => name?.split('.')[1])).toContain('gif');
    expect(body).toContain('<td>A4 &amp; ä</td>');
    expect(body).toContain('8. Step 8 and last</h2>');
    expect(body).not.toContain('data:');
  }

  expect(microsoft.pages).toHaveLength(2);
  // Stringifying escapes the quotes within the HTML, hence the backslashes in the pattern below.
  const published = JSON.stringify(microsoft.pages.at(-1)?.fields);
  const sources = [...published.matchAll(/<img src=\\"[^"]+\/SiteAssets\/([^"]+)\\"/g)];
  expect(sources.map(([, name = '']) => microsoft.files.has(name))).toEqual(
    Array.from({ length: 13 }, () => true),
  );
  expect(published).not.toContain('data:');

  const opened = await program.opened();
  // The first three addresses come from the first round. In the SharePoint name "ü", "&" and
  // spaces turn into underscores, so "Für A & B" becomes "F_r_A___B".
  expect(opened.slice(3)).toEqual([
    `${cloud.origin}/wiki/spaces/DOC/pages/3`,
    `${server.origin}/wiki/display/DOC/3`,
    expect.stringMatching(/^https:\/\/firm\.example\/sites\/docs\/SitePages\/F_r_A___B-.*\.aspx$/),
  ]);
});
