/** The AI client for journeys and benchmarks, which inject it into the page of a signed-in user. */
import type { AssistantQuestion } from '#model/ai/protocol';
import { getFirebaseAuth } from '../../cloud/client';
import { streamAssistantAnswer } from '../assistant';
import { requireToken } from '../request';
import { type TTSConfig, synthesizeSpeech } from '../speech';

export * from '../availability';
export * from '../generate';
export * from '../guide-texts';
export * from '../writing';

/** This copy of the cloud client has to read the stored session first. */
export function restoreSession(): Promise<void> {
  return getFirebaseAuth().authStateReady();
}

export async function speechDuration(text: string, config: TTSConfig): Promise<number> {
  return (await synthesizeSpeech(text, config, await requireToken())).durationMs;
}

export async function assistantAnswer(question: AssistantQuestion): Promise<string> {
  let answer = '';
  await streamAssistantAnswer(question, (text) => (answer += text));
  return answer;
}
