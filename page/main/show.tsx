import { StrictMode, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { startSession } from '#page/session/start';
import { App } from './App';
import { StartupFailure } from './StartupFailure';

export function show(root: HTMLElement): void {
  createRoot(root).render(<StrictMode>{start()}</StrictMode>);
}

function start(): ReactNode {
  try {
    startSession();
    return <App />;
  } catch (error) {
    console.error('Failed to initialize services:', error);
    return <StartupFailure error={error} />;
  }
}
