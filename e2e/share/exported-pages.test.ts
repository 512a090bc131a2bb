/** The web page and the tutorial, opened from disk without a network. */
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { colorAt, distance } from '#desktop/media/testing/inspect';
import { FLAT_FRAME, PORTRAIT_FRAME, setUpExports, step } from '../support/exported-files';
import { pdfPictures, pdfWords, poppler } from '../support/pdf';

const { exportFile, folder, newPage } = setUpExports();

/** Records what is spoken. An utterance ends when the test calls `endSpeech`. */
const FAKE_SPEECH = `
  window.spoken = [];
  let current;
  window.endSpeech = () => current.dispatchEvent(new Event('end'));
  Object.defineProperty(window, 'speechSynthesis', { value: {
    speak(utterance) { current = utterance; spoken.push(utterance.lang + ' ' + utterance.text); },
    cancel() {}, pause() {}, resume() {},
  } });`;

async function open(file: string) {
  const page = await newPage();
  onTestFinished(() => page.close());
  await page.setViewportSize({ width: 375, height: 700 });
  await page.route(/^https?:/, (route) => route.abort());
  await page.addInitScript(FAKE_SPEECH);
  await page.goto(pathToFileURL(file).href);
  return { page, spoken: () => page.evaluate<string[]>('spoken') };
}

test('the web page numbers its cards, zooms a picture and reads itself aloud', async () => {
  const { page, spoken } = await open(await exportFile('html'));
  const badges = await page.locator('.step-number-circle').allTextContents();
  expect(badges.join(' ')).toBe('1 1.1 1.2 2 2.1 3 4 5 5.1 5.2 7 8');
  expect(await page.content()).not.toContain('Classified');
  expect(await page.evaluate('document.documentElement.scrollWidth')).toBeLessThanOrEqual(375);

  await page.click('#step-open img');
  expect(await page.locator('#zoom .click-ripple').getAttribute('style')).toContain('left: 40%');
  await page.click('#zoom');
  expect(await page.isVisible('#zoom')).toBe(false);

  await page.click('#play');
  await expect.poll(spoken).toEqual([expect.stringMatching(/^en-GB Open the invoices\. Every/)]);
  await page.evaluate('endSpeech()');
  await expect.poll(async () => (await spoken())[1]).toContain('Before you start Your customer');
  for (let count = 0; count < 8; count++) await page.click('#next');
  // This step has the same id as the guide's first.
  expect(await page.textContent('.playing h2')).toBe('Choose the printer');
  await page.click('#stop');
  expect(await page.locator('.playing').count()).toBe(0);
});

test('on a phone, the web page is as wide as the screen, whatever sizes a text was copied with', async () => {
  const words = 'some words '.repeat(20);
  // With styles as browsers copy them.
  const texts = [
    `<p style="width: 550px">${words}</p>`,
    `<div style="width: calc(100vw + 80px)"><h2 style="white-space: nowrap !important">${words}</h2></div>`,
    `<div style="height: 20px; white-space: pre"><p>${words}</p><p>End</p></div>`,
    `<table style="width: 966px; max-width: none !important"><tr>${`<td>${words}</td>`.repeat(8)}</tr></table>`,
    '<dl><dt style="float: left; width: 210px">Price</dt><dd style="float: left; width: 490px">9</dd></dl>',
    '<canvas width="622" style="width: 622px"></canvas><video width="1920" height="1080"></video>',
  ];
  const steps = texts.map((description) =>
    step('Read', { description: `${description}<p>Below</p>` }),
  );
  const { page } = await open(await exportFile('html', { steps }));
  expect(await page.evaluate('document.documentElement.scrollWidth')).toBe(375);
  const end = await page.getByText('End', { exact: true }).boundingBox();
  const below = await page.getByText('Below').nth(2).boundingBox();
  expect(end?.y).toBeLessThan(below?.y ?? 0);
});

test.each(['html', 'publication'] as const)(
  '%s: pictures and titles stand below columns from a web page, but not below the sidebar of a site',
  async (format) => {
    const column = `<div style="float: left; width: 210px">${'Price<br>'.repeat(9)}<b>End</b></div>`;
    const steps = [
      step('Compare', { description: column.repeat(2), frameIndex: 0 }),
      step('Read', { description: column.repeat(2) }),
      step('Close', { frameIndex: 0 }),
    ];
    const { page } = await open(await exportFile(format, { steps }, { logo: null }));
    await page.setViewportSize({ width: 1280, height: 700 });
    const sidebar = '<div style="float: right; width: 90px; height: 9000px; margin-right: -90px">';
    await page.evaluate(`document.body.style.marginRight = '90px';
      document.body.insertAdjacentHTML('afterbegin', '${sidebar}')`);
    const pictures = page.locator('[alt^=Captura]');
    const picture = await pictures.first().boundingBox();
    expect(picture?.width).toBe((await pictures.last().boundingBox())?.width);
    const end = await page.getByText('End').last().boundingBox();
    const title = await page.getByText('Close', { exact: true }).boundingBox();
    expect(title?.y).toBeGreaterThan(end?.y ?? Infinity);
    expect(title?.y).toBeLessThan(9000);
  },
);

test('text of a post still flows around an advertisement if nothing in it floats', async () => {
  const text = 'Open the settings and choose your account. '.repeat(9);
  const steps = [
    step('Plain', { description: `<p>${text}</p>` }),
    // As browsers copy a part of a paragraph.
    step('Copied', { description: `<p><span style="float: none">${text}</span></p>` }),
    step('Centred', {
      description: `<p>${text}</p><table align="center"><tr><td>9</td></tr></table>`,
    }),
  ];
  const { page } = await open(await exportFile('publication', { steps }, { logo: null }));
  await page.setViewportSize({ width: 1280, height: 700 });
  const advertisement = '<div style="float: right; width: 90px; height: 9000px">';
  await page.evaluate(`document.body.insertAdjacentHTML('afterbegin', '${advertisement}')`);
  const texts = await page.locator('.rte-content').all();
  const widths = await Promise.all(texts.map(async (each) => (await each.boundingBox())?.width));
  expect(widths).toEqual([widths[0], widths[0], widths[0]]);
});

test('the printed web page keeps a portrait picture whole, and shows what was clicked', async () => {
  const clickPoint = { x: 0.5, y: 0.03 };
  const steps = [step('Tap', { frameIndex: PORTRAIT_FRAME, clickPoint })];
  const { page } = await open(await exportFile('html', { steps }, { logo: null }));
  const pdf = join(folder, 'printed.pdf');
  await page.pdf({ path: pdf, format: 'A4' });

  const [picture] = await pdfPictures(pdf);
  if (!picture) throw new Error('The picture is not printed.');
  const { left, right, top, bottom } = picture;
  expect((bottom - top) / (right - left)).toBeCloseTo(1480 / 720, 1);
  const pixelsPerMm = 10;
  const resolution = `${pixelsPerMm * 25.4}`;
  await poppler('pdftoppm', '-png', '-singlefile', '-r', resolution, pdf, join(folder, 'printed'));
  const x = Math.round((left + (right - left) * clickPoint.x) * pixelsPerMm);
  const y = Math.round((top + (bottom - top) * clickPoint.y) * pixelsPerMm);
  // The marker's green, at 20 % over the picture's.
  expect(distance(colorAt(join(folder, 'printed.png'), 0, x, y), [27, 139, 114])).toBeLessThan(12);
});

test('the printed web page keeps the ends of code lines and of a wide table, even from right to left', async () => {
  const amounts = Array.from({ length: 14 }, (_, index) => `${index + 21},493.70`);
  // With styles as browsers copy them.
  const cells = amounts.map(
    (amount) =>
      `<td style="padding: 8px 16px; white-space: nowrap; font-size: 11pt">${amount}</td>`,
  );
  // Code wraps between words there.
  cells[0] = `<td><pre>${amounts[0]}</pre></td>`;
  const table = `<table style="width: 1400px; font-size: 16px"><tr>${cells.join('')}</tr></table>`;
  const line = 'const total = net + tax; '.repeat(8);
  const code = `<pre>${line}last1</pre><div style="white-space: pre">${line}last2</div>`;
  const steps = [step('Open', { description: `<p>افتح</p>${table}${code}` })];
  const { page } = await open(await exportFile('html', { steps }, { logo: null }));
  const pdf = join(folder, 'wide.pdf');
  await page.pdf({ path: pdf, format: 'A4', margin: { left: '1cm', right: '1cm' } });
  const words = (await pdfWords(pdf)).map(({ text }) => text);
  const ends = words.filter((word) => /^last|\.70$/.test(word));
  expect(ends.toSorted()).toEqual([...amounts, 'last1', 'last2']);
});

test('the printed web page keeps the text below a table that is too wide for any page', async () => {
  const table = `<table><tr>${'<td>1,493.70</td>'.repeat(40)}</tr></table>`;
  const steps = [step('Open', { description: `${table}<p>${'word '.repeat(200)}</p>` })];
  const { page } = await open(await exportFile('html', { steps }, { logo: null }));
  const pdf = join(folder, 'too-wide.pdf');
  await page.pdf({ path: pdf, format: 'A4', margin: { left: '1cm', right: '1cm' } });
  expect((await pdfWords(pdf)).filter(({ text }) => text === 'word')).toHaveLength(200);
});

test('the tutorial is clicked through, with its click point on a portrait picture', async () => {
  const clickPoint = { x: 0.2, y: 0.3 };
  const steps = [
    step('Tap', { description: '<p>One</p>', frameIndex: PORTRAIT_FRAME, clickPoint }),
    step('Hidden', { hiddenFromExport: true }),
    step('Embedded', { stepType: 'embedded_guide', embeddedGuideId: 'guide_embedded' }),
    // A click that was cropped away cannot be pressed.
    step('Read', {
      description: '<p>Two</p>',
      frameIndex: PORTRAIT_FRAME,
      clickPoint: { x: 1.1, y: 0.3 },
    }),
  ];
  const tutorialConfig = { ctaEnabled: true, ctaText: 'More', ctaUrl: 'example.org' };
  const changes = { language: 'pt-BR', options: { tutorialConfig } };
  const { page, spoken } = await open(await exportFile('tutorial', { steps }, changes));
  await page.getByText('Comenzar Tutorial').click();
  expect(await page.textContent('#stage .badge')).toBe('Paso 1 de 2');

  await page.waitForSelector('.spotlight.on');
  const box = await page.locator('.picture img').boundingBox();
  if (!box) throw new Error('The picture is not shown.');
  expect(box.width / box.height).toBeCloseTo(720 / 1480);
  await page.mouse.click(box.x + box.width * clickPoint.x, box.y + box.height * clickPoint.y);
  expect(await spoken()).toEqual(['pt One', 'pt Two']);
  await page.getByRole('button', { name: 'Continuar' }).click();
  expect(await page.getByRole('link').getAttribute('href')).toBe('https://example.org');

  await page.click('#restart');
  await page.click('#start');
  expect(await page.textContent('#stage h2')).toBe('Tap');
});

test('the tutorial shows its whole button over a flat picture', async () => {
  const steps = [step('Look', { frameIndex: FLAT_FRAME })];
  const { page } = await open(await exportFile('tutorial', { steps }));
  await page.click('#start');
  const button = await page.getByRole('button', { name: 'Continue' }).boundingBox();
  const area = await page.locator('.image-area').boundingBox();
  expect(button?.y).toBeGreaterThan(area?.y ?? Infinity);
});

test('on a phone held sideways, the tutorial shows a whole picture with its title and text', async () => {
  const steps = [step('Tap', { description: '<p>Text</p>', frameIndex: PORTRAIT_FRAME })];
  const { page } = await open(await exportFile('tutorial', { steps }));
  await page.setViewportSize({ width: 740, height: 304 });
  await page.click('#start');
  const bottomOf = async (selector: string) => {
    const box = await page.locator(`#stage ${selector}`).boundingBox();
    return box ? box.y + box.height : Infinity;
  };
  const parts = await Promise.all(['img', 'h2', 'p'].map(bottomOf));
  expect(Math.max(...parts)).toBeLessThan(await bottomOf('.slide'));
});

test.each(['html', 'tutorial'] as const)('%s: a guide cannot run script', async (format) => {
  const attack = `"'></title></style></script><script>hacked=1</script><img src=x onerror="hacked=1"><!--<script>`;
  const steps = [step(attack, { description: attack, frameIndex: 0 })];
  const guide = { title: attack, description: attack, language: attack, includeIndex: true, steps };
  const tutorialConfig = { ctaEnabled: true, ctaText: attack, ctaUrl: attack };
  const changes = {
    logo: attack,
    primaryColor: attack,
    language: attack,
    options: { tutorialConfig },
  };
  const { page } = await open(await exportFile(format, guide, changes));
  await page.click('#play, #start');
  expect(await page.textContent('.playing h2, #stage h2')).toBe(attack);
  expect(await page.locator('[onerror]').count()).toBe(0);
  expect(await page.evaluate('window.hacked')).toBeUndefined();
});

test.each(['html', 'tutorial'] as const)(
  '%s: the page asks no other host for what its guide names',
  async (format) => {
    const address = 'https://stranger.example/a.png';
    const description = `<img src="${address}"><img src="//stranger.example/share/a.png"><video poster="${address}"></video>
      <table background="${address}"><tr><td>Text</td></tr></table>`;
    const file = await exportFile(format, { description, steps: [step('Look', { description })] });
    const page = await newPage();
    onTestFinished(() => page.close());
    const hosts = new Set<string>();
    await page.route('**', (route) => {
      hosts.add(new URL(route.request().url()).host);
      return /^https?:/.test(route.request().url()) ? route.abort() : route.continue();
    });
    await page.goto(pathToFileURL(file).href);
    await page.click('#play, #start');
    // The content policy also stops what was not left out.
    await page.evaluate(`document.body.append(Object.assign(new Image(), { src: '${address}' }))`);
    await page.getByText('Text').last().waitFor();
    expect([...hosts].filter((host) => host && !host.startsWith('fonts.'))).toEqual([]);
    expect(await page.locator('[src*="stranger"]').count()).toBe(1);
  },
);
