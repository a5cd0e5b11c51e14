import { Component, type ReactNode } from 'react';
import { CrashScreen } from './CrashScreen';
import { reportRuntimeError } from './report';
import { lastTraceId } from './traceLog';

interface Crash {
  /** Of the latest failed request when the view failed. */
  traceId: string;
}

/** Around the whole client. What has failed to render stays replaced by the crash screen until the page is reloaded. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { crash?: Crash }> {
  override state: { crash?: Crash } = {};

  static getDerivedStateFromError() {
    return { crash: { traceId: lastTraceId() } };
  }

  override componentDidCatch(failure: unknown) {
    reportRuntimeError(failure, 'fatal');
  }

  override render() {
    const { crash } = this.state;
    return crash ? <CrashScreen traceId={crash.traceId} /> : this.props.children;
  }
}
