import { Component, type ReactNode } from 'react';

interface ErrorBoundaryProps {
  readonly children: ReactNode;
  /** Rendered when the children throw; `retry` renders them again. */
  fallback(error: unknown, retry: () => void): ReactNode;
}

interface State {
  readonly fault?: { readonly error: unknown };
}

/** Stops a render error from unmounting the rest of the page, such as the title bar and dialogs. */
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
