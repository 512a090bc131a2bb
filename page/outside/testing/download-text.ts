import { downloadBlob } from '../download';

/** For journeys, which cannot pass a Blob into the page. */
export const downloadText = (fileName: string, text: string) =>
  downloadBlob(new Blob([text]), fileName);
