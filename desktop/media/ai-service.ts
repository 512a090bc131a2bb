/** Sends one operation to the AI service and returns its result. `main.ts` passes in the relay. */
export type CallProxy = (
  action: 'generateTranscriptFromAudio' | 'generateVideoChunk',
  token: string,
  payload: object,
  signal?: AbortSignal,
) => Promise<unknown>;
