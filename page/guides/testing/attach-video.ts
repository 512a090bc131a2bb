/** For `injectModule`: gives a stored guide a video that is too large to be passed as an argument. */
import { changeStoredGuide } from '../store';

/** Stores the file that was chosen in the input with this id. */
export async function attachVideo(guideId: string, inputId: string): Promise<void> {
  const input = document.querySelector<HTMLInputElement>(`#${inputId}`);
  const videoFiles = [...(input?.files ?? [])];
  await changeStoredGuide(guideId, (guide) => ({ ...guide, videoFiles }));
}
