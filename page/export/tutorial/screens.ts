/** The tutorial's three screens. The page's script fills the slide view. */
import { icon } from '../web/icons';
import { type Markup, markup } from '../web/markup';
import type { TutorialConfig } from './config';
import type { TutorialTexts } from './texts';

export function introScreen(
  title: string,
  description: string,
  logo: string | null,
  texts: TutorialTexts,
): Markup {
  return markup`<section id="intro" class="screen centered shown"><div class="card">
${logo && markup`<img class="logo" src="${logo}" alt="Logo">`}
<h1 dir="auto">${title}</h1>
${description && markup`<p dir="auto">${description}</p>`}
<button type="button" id="start" class="button primary large">${icon('play')}${texts.startTutorial}</button>
</div></section>`;
}

export function slideView(logo: string | null, texts: TutorialTexts): Markup {
  const progressText = markup`<div id="progress-text" aria-live="polite"></div>`;
  const continueButton = markup`<button type="button" class="button primary continue">${texts.continueBtn}${icon('right')}</button>`;
  return markup`<section id="slides" class="screen">
<header class="bar">
${logo ? markup`<img class="logo" src="${logo}" alt="Logo">` : progressText}
<div class="progress"><div id="progress-fill"></div></div>
<div class="toggles">
<button type="button" id="speech" class="button" title="Text-to-Speech" aria-pressed="true">${icon('speaker')}</button>
<button type="button" id="theme" class="button" title="Light/Dark">${icon('moon')}${icon('sun')}</button>
</div>
${logo && progressText}
</header>
<main id="stage"></main>
<footer class="bar">
<button type="button" id="previous" class="button" disabled>${icon('left')}${texts.prevStep}</button>
<button type="button" id="next" class="button primary">${texts.nextStep}${icon('right')}</button>
</footer>
</section>
<template id="slide-template"><article class="card slide">
<div class="image-area">
<div class="picture"><img alt=""><div class="spotlight"></div><button type="button" class="click-indicator" aria-label="${texts.clickHere}"></button></div>
<div class="hint">${texts.clickHere}</div>
${continueButton}
</div>
<div class="text-area"><div class="badge"></div><h2 dir="auto"></h2><div class="rte-content" dir="auto"></div>${continueButton}</div>
</article></template>`;
}

export function completionScreen(config: TutorialConfig | undefined, texts: TutorialTexts): Markup {
  const actions =
    config?.ctaEnabled && config.ctaText
      ? markup`<a class="button primary large" href="${actionAddress(config.ctaUrl)}" target="_blank" rel="noopener noreferrer">${config.ctaText}</a>
<button type="button" id="restart" class="text-button">${texts.restart}</button>`
      : markup`<button type="button" id="restart" class="button primary large">${icon('restart')}${texts.restart}</button>`;
  return markup`<section id="completion" class="screen centered"><div class="card">
<div class="check">${icon('check')}</div>
<h1>${texts.completed}</h1>
<p dir="auto">${config?.completionMessage || texts.completedSub}</p>
${actions}
</div></section>`;
}

/** Putting "https://" before any other scheme also disarms `javascript:`. */
function actionAddress(typed: string): string {
  const address = typed.trim() || '#';
  return /^(#$|https?:|mailto:)/i.test(address) ? address : `https://${address}`;
}
