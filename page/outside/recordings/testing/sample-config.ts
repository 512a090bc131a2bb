import type { RecorderConfig } from '#model/capture/records';

export const sampleConfig: RecorderConfig = {
  source: { id: 'screen:1:0', name: '', thumbnail: null, display_id: '1', scaleFactor: 1 },
  withAudio: false,
  withCamera: false,
  language: 'en',
  userId: 'anna',
  noAiDescriptions: false,
  autoFocus: true,
  captureWithEnter: false,
  captureActiveWindow: false,
  isTutorialActive: false,
};
