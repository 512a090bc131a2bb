/*
 * Starts the services first, then renders the app, or the failure screen if starting throws.
 */
import { StrictMode, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './App';
import { StartupFailure } from './errors/StartupFailure';
import { start } from './start';

export function show(root: HTMLElement): void {
  createRoot(root).render(<StrictMode>{firstScreen()}</StrictMode>);
}

function firstScreen(): ReactNode {
  try {
    // Runs once, outside any component, so the repeated rendering of StrictMode in development
    // cannot start the services twice.
    start();
    return <App />;
  } catch (error) {
    console.error('Failed to initialize services:', error);
    return <StartupFailure error={error} />;
  }
}
