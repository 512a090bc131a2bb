import { Component, type ReactNode } from 'react';

interface ErrorBoundaryProps {
  readonly children: ReactNode;
  /** Takes their place when they cannot be drawn; `retry` draws them again. */
  fallback(error: unknown, retry: () => void): ReactNode;
}

interface State {
  readonly fault?: { readonly error: unknown };
}

/** Keeps a part of the page that cannot be drawn from taking the rest with it, title bar and questions included. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, State> {
  override state: State = {};

  static getDerivedStateFromError(error: unknown): State {
    return { fault: { error } };
  }

  override render() {
    const { fault } = this.state;
    if (!fault) return this.props.children;
    return this.props.fallback(fault.error, () => this.setState({ fault: undefined }));
  }
}
