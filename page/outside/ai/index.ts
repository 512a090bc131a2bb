/**
 * The AI client. Each operation refreshes the token and sends one request, without a cache, a retry or a timeout.
 * An aborted signal aborts the request and rejects with the signal's reason.
 */
export type { AiChunkDraft, AiGuideDraft, AiStepDraft, RewrittenGuide } from './answers';
export * from './assistant';
export * from './availability';
export * from './empty-answer';
export * from './generate';
export * from './guide-texts';
export { picturesOf } from './pictures';
export * from './speech';
export * from './transcription';
export * from './voices';
export * from './writing';
export * from './youtube';
