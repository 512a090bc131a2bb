/** The tutorial's fixed texts. They follow the document's language, not the UI's. */

const es = {
  startTutorial: 'Comenzar Tutorial',
  prevStep: 'Anterior',
  nextStep: 'Siguiente',
  step: 'Paso',
  of: 'de',
  clickHere: 'Haz clic en el puntero para continuar',
  continueBtn: 'Continuar',
  completed: '¡Tutorial Completado!',
  completedSub: 'Has completado todos los pasos de esta guía.',
  restart: 'Reiniciar Tutorial',
};

export type TutorialTexts = Readonly<typeof es>;

const en: TutorialTexts = {
  startTutorial: 'Start Tutorial',
  prevStep: 'Previous',
  nextStep: 'Next',
  step: 'Step',
  of: 'of',
  clickHere: 'Click on the pointer to continue',
  continueBtn: 'Continue',
  completed: 'Tutorial Completed!',
  completedSub: 'You have completed all the steps in this guide.',
  restart: 'Restart Tutorial',
};

const ca: TutorialTexts = {
  startTutorial: 'Començar Tutorial',
  prevStep: 'Anterior',
  nextStep: 'Següent',
  step: 'Pas',
  of: 'de',
  clickHere: 'Fes clic al punter per continuar',
  continueBtn: 'Continuar',
  completed: 'Tutorial Completat!',
  completedSub: "Has completat tots els passos d'aquesta guia.",
  restart: 'Reiniciar Tutorial',
};

const gl: TutorialTexts = {
  startTutorial: 'Comezar Tutorial',
  prevStep: 'Anterior',
  nextStep: 'Seguinte',
  step: 'Paso',
  of: 'de',
  clickHere: 'Fai clic no punteiro para continuar',
  continueBtn: 'Continuar',
  completed: 'Tutorial Completado!',
  completedSub: 'Completaches todos os pasos desta guía.',
  restart: 'Reiniciar Tutorial',
};

const eu: TutorialTexts = {
  startTutorial: 'Tutoriala Hasi',
  prevStep: 'Aurrekoa',
  nextStep: 'Hurrengoa',
  step: 'Urratsa',
  of: '/',
  clickHere: 'Egin klik erakuslean jarraitzeko',
  continueBtn: 'Jarraitu',
  completed: 'Tutoriala Osatuta!',
  completedSub: 'Gida honetako urrats guztiak osatu dituzu.',
  restart: 'Tutoriala Berrabiarazi',
};

const textsByLanguage = new Map(Object.entries({ es, en, ca, gl, eu }));

export function tutorialTexts(language: string): TutorialTexts {
  return textsByLanguage.get(language) ?? es;
}
