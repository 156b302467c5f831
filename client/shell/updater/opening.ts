import { Alarm } from "../alarm";
import { clearTransaction, readTransaction, type UpdateStage, writeTransaction } from "../updateTransaction";
import { UpdateBanner } from "./updateBanner";

/** Between two tries, while the person is busy. */
const RETRY_MS = 15_000;
const RELOAD_DELAY_MS = 180;
/** A page that is still there so long after its reload was kept by its person. */
const RELOAD_REFUSED_MS = 5000;
const COMPLETED_SHOWN_MS = 4000;

/** The last step of an update, which every tab takes for itself: the new version is active, and the page opens it. */
export abstract class VersionOpening {
  protected readonly banner = new UpdateBanner(() => void this.requestUpdate());
  protected readonly ownVersion = window.APP_VERSION ?? "";
  /** What the banner offers. */
  protected publishedVersion = "";
  protected activeWorkerVersion = "";
  protected reloadStarted = false;
  /** Its ringing fails the update. */
  protected readonly operation = new Alarm();
  private readonly deferral = new Alarm();

  abstract requestUpdate(): Promise<void>;
  abstract check(): Promise<unknown>;

  /** Whatever the banner says: a part of this version can't be loaded any more. */
  offer = (version: string): void => {
    this.publishedVersion = version;
    this.banner.render("available");
  };

  protected hasActivated(target: string): void {
    this.activeWorkerVersion = target;
    this.finishAndReload(target);
  }

  protected finishAndReload(target: string): void {
    const transaction = readTransaction();
    if (this.reloadStarted || transaction?.targetVersion !== target) return;
    this.stop();
    if (this.ownVersion === target && this.activeWorkerVersion === target) this.completeCurrentVersion();
    // A browser may keep its old version for a while: another reload would only bring that again.
    else if (transaction.reloadAttempts > 0) this.endReloaded(target);
    else if (mayInterrupt()) this.reload(target);
    else this.deferReload(target);
  }

  private endReloaded(target: string): void {
    if (this.ownVersion === target) {
      this.completeCurrentVersion();
      return;
    }
    clearTransaction();
    this.offer(target);
  }

  private deferReload(target: string): void {
    // Renewed each time: the person may take longer than an update is remembered.
    const renew = () => this.write("reload-deferred", target, { startedAt: Date.now() });
    renew();
    this.banner.render("installing", {
      percent: 100,
      status: "Actualización instalada. Se abrirá cuando la sesión esté en reposo…",
    });
    this.tryLater(() => {
      renew();
      this.finishAndReload(target);
    });
  }

  private reload(target: string): void {
    this.reloadStarted = true;
    this.write("reloading", target, { reloadAttempts: 1 });
    this.banner.render("reloading", { percent: 100 });
    this.operation.set(RELOAD_DELAY_MS, () => {
      window.hardReloadApp?.("service-worker-update");
      this.operation.set(RELOAD_REFUSED_MS, () => this.stayHere(target));
    });
  }

  /** The browser asks before it leaves typed work behind, and the person has stayed. */
  private stayHere(target: string): void {
    this.reloadStarted = false;
    clearTransaction();
    this.offer(target);
  }

  private completeCurrentVersion(): void {
    this.stop();
    clearTransaction();
    this.banner.render("completed", { percent: 100 });
    this.operation.set(COMPLETED_SHOWN_MS, () => {
      this.banner.hide();
      void this.check();
    });
  }

  protected fail(message: string): void {
    if (this.reloadStarted) return;
    this.stop();
    clearTransaction();
    this.banner.render("error", { status: message });
  }

  protected failAfter(milliseconds: number, message: string): void {
    this.operation.set(milliseconds, () => this.fail(message));
  }

  protected tryLater(step: () => void): void {
    this.deferral.set(RETRY_MS, step);
  }

  /** Nothing more is waited for. */
  protected stop(): void {
    this.operation.clear();
    this.deferral.clear();
  }

  protected write(stage: UpdateStage, target: string, change = {}): void {
    writeTransaction(stage, this.versionsTo(target), change);
  }

  protected versionsTo(target: string) {
    const active = this.activeWorkerVersion;
    return { target, source: active && active !== target ? active : this.ownVersion };
  }
}

/** Without the page's answer nobody knows what a reload would cost. */
export function mayInterrupt(): boolean {
  try {
    return window.__TALVO_CAN_INTERRUPT_SESSION__?.(true) ?? false;
  } catch {
    return false;
  }
}
