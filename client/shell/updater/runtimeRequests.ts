import { Alarm } from "../alarm";
import type { VersionChange } from "../contract";

const RETRY_MS = 1500;
const MAX_ATTEMPTS = 3;

export interface VersionCheck {
  /** The published version could be read. */
  checked: boolean;
  remote: string;
  active: string;
  updateAvailable: boolean;
}

/**
 * A part of the application could not be loaded: says whether a newer version explains it. That is offered then, never
 * installed on this account.
 */
export class RuntimeRequests {
  private isWaiting = false;
  private attempts = 0;
  private isChecking = false;
  private readonly retry = new Alarm();

  constructor(
    private readonly isReady: () => boolean,
    private readonly check: () => Promise<VersionCheck>,
    private readonly offer: (version: string) => void,
  ) {}

  request = (message: string): void => {
    this.isWaiting = true;
    window.__TALVO_RUNTIME_UPDATE_REQUEST__ = { message: String(message), detectedAt: Date.now() };
    void this.resolve();
  };

  /** Also answers what was asked before this script was there. */
  async resolve(): Promise<void> {
    if (window.__TALVO_RUNTIME_UPDATE_REQUEST__) this.isWaiting = true;
    if (!this.isWaiting || !this.isReady() || this.isChecking) return;
    this.isChecking = true;
    this.attempts += 1;
    const { checked, remote } = await this.check();
    this.isChecking = false;
    if (checked && remote && remote !== window.APP_VERSION) {
      this.end("talvo:runtime-update-available", remote);
      this.offer(remote);
    } else if (checked || this.attempts >= MAX_ATTEMPTS) {
      this.end("talvo:runtime-update-unavailable", remote);
    } else {
      this.retry.set(RETRY_MS, () => void this.resolve());
    }
  }

  private end(
    answer: "talvo:runtime-update-available" | "talvo:runtime-update-unavailable",
    targetVersion: string,
  ): void {
    this.isWaiting = false;
    this.attempts = 0;
    window.__TALVO_RUNTIME_UPDATE_REQUEST__ = null;
    const detail: VersionChange = { sourceVersion: window.APP_VERSION ?? "", targetVersion };
    window.dispatchEvent(new CustomEvent(answer, { detail }));
  }
}
