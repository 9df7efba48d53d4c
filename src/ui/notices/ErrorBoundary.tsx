import { Component, type ErrorInfo, type ReactNode } from 'react';

interface ErrorBoundaryProps {
  children: ReactNode;
  /** Takes the place of the content once drawing it, or loading its code, has failed. */
  errorPage?: ReactNode;
  onError(error: unknown, componentStack?: string | null): void;
}

/** Keeps the failure of one part of the screen from taking the rest along. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    this.props.onError(error, componentStack);
  }

  override render() {
    return this.state.failed ? this.props.errorPage : this.props.children;
  }
}
