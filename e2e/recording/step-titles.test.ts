import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import type { Rect } from '#model/geometry';
import { spawnBound } from '#scripts/display.mjs';
import type { Program } from '../support/driver';
import { startSignedIn } from '../support/fixture';
import { clickAsPerson, finishRecording, startRecording, waitForSteps } from '../support/recorder';

/** Starts LibreOffice Writer, and returns the place of its window's content. */
async function openWriter(program: Program): Promise<Rect> {
  const profile = mkdtempSync(join(tmpdir(), 'writer-'));
  const writer = spawnBound(
    'lowriter',
    [`-env:UserInstallation=file://${profile}`, '--norestore', '--nologo'],
    {
      stdio: 'ignore',
      // The clicks are made for LibreOffice's own look. Most desktops give it another one.
      env: { ...process.env, DISPLAY: program.display, SAL_USE_VCLPLUGIN: 'gen' },
    },
  );
  onTestFinished(async () => {
    const ended = once(writer, 'exit');
    writer.kill();
    await ended;
    await rm(profile, { recursive: true, force: true, maxRetries: 10 });
  });
  await program.waitForWindow(' LibreOffice Writer$');
  // It fills its toolbars after its window has appeared.
  await sleep(3000);
  return areaOf(program, ' LibreOffice Writer$');
}

/** The content of a window, without its frame. */
async function areaOf(program: Program, title: string): Promise<Rect> {
  const search = ['search', '--sync', '--onlyvisible', '--name', title];
  const id = (await program.run('xdotool', ...search)).trim();
  const place = await program.run('xwininfo', '-id', id);
  const valueOf = (name: string) => Number(new RegExp(`${name}: +(-?\\d+)`).exec(place)?.[1]);
  return {
    x: valueOf('Absolute upper-left X'),
    y: valueOf('Absolute upper-left Y'),
    width: valueOf('Width'),
    height: valueOf('Height'),
  };
}

/** Places on the letters, from the corner of the window's content. */
const clicks = [
  ['Insert', 123, 12],
  ['Horizontal Line', 175, 404],
  ['Tools', 342, 12],
  ['Automatic Spell Checking', 410, 52],
  ['View', 82, 12],
  ['Text Boundaries', 140, 214],
] as const;

test('office program: steps are named after the menus and entries under the pointer, and text is no name', async () => {
  const { program } = await startSignedIn();
  const corner = await openWriter(program);
  await program.type('Liberation Serif');
  const recorder = await startRecording(program, 'screen:', ['Artificial Intelligence']);
  await program.run('wmctrl', '-a', 'LibreOffice Writer');
  await sleep(1000);
  const places = [...clicks, ['the typed text', 640, 212] as const];
  for (const [index, [, x, y]] of places.entries()) {
    // A person reads the menu first. Until then, the circle on the last click covers the entries under it.
    await sleep(800);
    await clickAsPerson(program, { x: corner.x + x, y: corner.y + y });
    await waitForSteps(recorder, index + 1);
  }
  const guide = await finishRecording(program);
  expect(guide.steps.map(({ title }) => title)).toEqual([
    ...clicks.map(([name]) => `Click “${name}”`),
    'Click here',
  ]);
});

test('office program: a dialog and its button "OK" are named', async () => {
  const { program } = await startSignedIn();
  await openWriter(program);
  const maximize = ['-b', 'add,maximized_vert,maximized_horz'];
  await program.run('wmctrl', '-r', 'LibreOffice Writer', ...maximize);
  const recorder = await startRecording(program, 'screen:', ['Artificial Intelligence']);
  await program.run('wmctrl', '-a', 'LibreOffice Writer');
  await sleep(1000);
  const { x, y } = await areaOf(program, ' LibreOffice Writer$');
  const way = [
    { x: x + 123, y: y + 12 },
    { x: x + 210, y: y + 446 },
    { x: x + 450, y: y + 443 },
  ];
  for (const [index, place] of way.entries()) {
    await clickAsPerson(program, place);
    await waitForSteps(recorder, index + 1);
    await sleep(800);
  }
  const dialog = await areaOf(program, '^Table of Contents, Index or Bibliography$');
  await sleep(1000);
  const button = { x: dialog.x + dialog.width - 55, y: dialog.y + dialog.height - 28 };
  await clickAsPerson(program, button);
  await waitForSteps(recorder, way.length + 1);
  const guide = await finishRecording(program);
  expect(guide.steps.map(({ title }) => title)).toEqual([
    'Click “Insert”',
    'Click “Table of Contents and Index”',
    'Click “Table of Contents, Index or Bibliography…”',
    'Click “OK”',
  ]);
});
