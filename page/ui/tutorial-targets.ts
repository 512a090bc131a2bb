/**
 * The element ids by which the tutorial finds controls. Screens and tutorial both take them from here, so a renamed
 * one does not compile. The list is in the kit because the recording window uses it too.
 */
export const tutorialTargets = {
  settingsButton: 'tutorial-settings-btn',
  designTab: 'tutorial-design-tab',
  createTemplate: 'tutorial-create-template-btn',
  colorAndLogo: 'tutorial-template-grid',
  closeSettings: 'tutorial-settings-close-btn',
  newGuide: 'tutorial-create-new-guide',
  recordScreen: 'tutorial-record-screen',
  screenList: 'tutorial-source-picker-list',
  finishRecording: 'tutorial-finish-recording',
  generationCard: 'tutorial-generating-view',
  exportMenu: 'tutorial-export-menu',
  exportPdf: 'tutorial-export-pdf',
  firstStepTexts: 'tutorial-step-description-0',
  firstStepEditBox: 'tutorial-step-editor-0',
  saveStep: 'tutorial-save-description',
  firstSlotButton: 'tutorial-add-step',
  slotBlankStep: 'tutorial-blank-step',
  toolbarAddSteps: 'tutorial-add-steps-global',
  toolbarBlankStep: 'tutorial-add-step-button-top',
} as const;

export type TutorialTarget = (typeof tutorialTargets)[keyof typeof tutorialTargets];
