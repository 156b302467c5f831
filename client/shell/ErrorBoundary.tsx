import { Component, type ErrorInfo, type ReactNode } from "react";
import styles from "./ErrorBoundary.module.css";
import {
  classifyViewError,
  errorMessageOf,
  isModuleLoadFailure,
  RUNTIME_UPDATE_FALLBACK_MS,
} from "./failures";
import { retryFailedViews } from "./lazyView";
import { reloadPage } from "./reloadPage";

interface Props {
  /** Tells the boundaries apart in the console. Under another one another view stands here, which has not failed. */
  name: string;
  /**
   * Holds the recovery screen, where it must not take the place of the view: a dialog for what lay over a page. That page
   * goes on as it is: nobody asks for a newer version, which would come over all of it.
   */
  frame?: (screen: ReactNode) => ReactNode;
  children?: ReactNode;
}

type State =
  { status: "sound" } | { status: "checking-version" | "version-available" | "failed"; error: unknown };

/**
 * Shows a recovery screen in place of a view that failed while it was drawn. A module that could not be loaded
 * usually belongs to a version that has been replaced, so that is asked first. It never reloads by itself.
 */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { status: "sound" };
  private fallback: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError(error: unknown): State {
    return { status: isModuleLoadFailure(error) ? "checking-version" : "failed", error };
  }

  override componentDidMount(): void {
    window.addEventListener("talvo:runtime-update-available", this.showNewVersion);
    window.addEventListener("talvo:runtime-update-unavailable", this.endCheck);
  }

  override componentDidUpdate({ name }: Props): void {
    if (name !== this.props.name && this.state.status !== "sound") this.retry();
  }

  override componentWillUnmount(): void {
    clearTimeout(this.fallback);
    window.removeEventListener("talvo:runtime-update-available", this.showNewVersion);
    window.removeEventListener("talvo:runtime-update-unavailable", this.endCheck);
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    console.error(`[ErrorBoundary:${this.props.name}]`, error, info);
    // While the page starts it still lies over everything, and the view that would take it away has not come.
    window.hideSplash?.();
    if (!isModuleLoadFailure(error)) return;
    if (this.props.frame) {
      this.endCheck();
      return;
    }
    requestRuntimeUpdate(errorMessageOf(error));
    clearTimeout(this.fallback);
    this.fallback = setTimeout(this.endCheck, RUNTIME_UPDATE_FALLBACK_MS);
  }

  private showNewVersion = (): void => {
    clearTimeout(this.fallback);
    this.setState((state) => (state.status === "sound" ? state : { ...state, status: "version-available" }));
  };

  private endCheck = (): void => {
    clearTimeout(this.fallback);
    this.setState((state) => (state.status === "checking-version" ? { ...state, status: "failed" } : state));
  };

  private retry = (): void => {
    clearTimeout(this.fallback);
    retryFailedViews();
    this.setState({ status: "sound" });
  };

  override render(): ReactNode {
    const { state, props } = this;
    if (state.status === "sound") return props.children;
    const screen = this.recoveryScreen(state);
    return props.frame ? props.frame(<div className={styles.framed}>{screen}</div>) : screen;
  }

  private recoveryScreen(state: Exclude<State, { status: "sound" }>): ReactNode {
    switch (state.status) {
      case "checking-version":
        return <VersionScreen headline="Comprobando nueva versión…" />;
      case "version-available":
        return <VersionScreen headline="Nueva versión lista" />;
      case "failed":
        return <FailureScreen error={state.error} onRetry={this.retry} />;
    }
  }
}

/** The update coordinator may start later than the failure: the request waits for it on the window. */
function requestRuntimeUpdate(message: string): void {
  if (window.requestTalvoRuntimeUpdate) {
    window.requestTalvoRuntimeUpdate(message);
    return;
  }
  const detail = { message, detectedAt: Date.now() };
  window.__TALVO_RUNTIME_UPDATE_REQUEST__ = detail;
  window.dispatchEvent(new CustomEvent("talvo:runtime-update-needed", { detail }));
}

function VersionScreen({ headline }: { headline: string }) {
  return (
    <div className={styles.screen} role="status" aria-live="polite">
      <Brand />
      <h2 className={styles.headline}>{headline}</h2>
      <span className={styles.track} aria-hidden="true" />
    </div>
  );
}

function FailureScreen({ error, onRetry }: { error: unknown; onRetry: () => void }) {
  const { title, detail, code } = classifyViewError(error);
  return (
    <div className={styles.screen} role="alert" aria-live="assertive">
      <Brand />
      <h2 className={styles.headline}>{title}</h2>
      <p className={styles.detail}>{detail}</p>
      <p className={styles.code}>Código: {code}</p>
      <div className={styles.actions}>
        <button type="button" className={styles.primary} data-control-size="large" onClick={onRetry}>
          Reintentar vista
        </button>
        <button type="button" className={styles.secondary} data-control-size="large" onClick={reloadPage}>
          Recargar aplicación
        </button>
      </div>
    </div>
  );
}

function Brand() {
  return (
    <div className={styles.brand} role="img" aria-label="Talvo One ERP y CRM">
      <strong>Talvo One</strong>
      <span>ERP &amp; CRM</span>
    </div>
  );
}
