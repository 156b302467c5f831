import { Alarm } from "../alarm";
import type { WorkerAnswer, WorkerReport } from "../messages";
import { clearTransaction, readTransaction, retargetTransaction } from "../updateTransaction";
import { DOWNLOAD_STALL_MS, readWorkerVersion, send } from "../workerVersion";
import { mayInterrupt, VersionOpening } from "./opening";
import { fetchPublishedVersion } from "./publishedVersion";
import { RegistrationSearch } from "./registration";
import type { VersionCheck } from "./runtimeRequests";

const ACTIVATION_TIMEOUT_MS = 30_000;
const ACTIVATION_POLL_MS = 2000;
const REGISTRATION_WAIT_TIMEOUT_MS = 60_000;
const EXPLANATION_MS = 1000;
const SLOW_START_MS = 10_000;

const NO_NEW_VERSION = "No se encontró una versión nueva válida.";
const STALLED = "La descarga dejó de avanzar. Verifica tu conexión y reintenta.";

/**
 * Brings a new version when its person has asked for it, and opens it when nothing is interrupted by that. The steps of
 * one update: the browser downloads the new service worker with its whole build; the worker takes over; the page reloads.
 * Until the reload the page goes on as it is, with the files of its own version.
 */
export class UpdateCoordinator extends VersionOpening {
  readonly search = new RegistrationSearch((registration) => void this.begin(registration));
  private activatingWorker: ServiceWorker | null = null;
  private readonly observed = new WeakSet<ServiceWorker>();
  private isFetchingWorker = false;
  private readonly activationPoll = new Alarm();
  private readonly slowStart = new Alarm();

  constructor(private readonly ready: () => void) {
    super();
  }

  protected override fail(message: string): void {
    this.search.isUrgent = false;
    super.fail(message);
  }

  protected override stop(): void {
    super.stop();
    this.activationPoll.clear();
    this.slowStart.clear();
    this.activatingWorker = null;
  }

  /** Looks for a newer version and offers it. */
  override async check(): Promise<VersionCheck> {
    const remote = await fetchPublishedVersion();
    if (remote === null) {
      return { checked: false, remote: "", active: this.activeWorkerVersion, updateAvailable: false };
    }
    if (remote === this.ownVersion) await this.refreshActiveWorkerVersion();
    const active = this.activeWorkerVersion;
    // A page can run the published version while its worker would open the one before.
    const updateAvailable =
      remote !== "" && (remote !== this.ownVersion || (active !== "" && active !== remote));
    if (updateAvailable) {
      this.publishedVersion = remote;
      this.banner.offer();
    }
    return { checked: true, remote, active, updateAvailable };
  }

  private async begin(registration: ServiceWorkerRegistration): Promise<void> {
    this.ready();
    registration.addEventListener("updatefound", () => this.observeInstalling(registration.installing));
    this.observeInstalling(registration.installing);
    if (this.search.isUrgent) {
      this.search.isUrgent = false;
      await this.requestUpdate();
      return;
    }
    await this.refreshActiveWorkerVersion();
    await this.resumeTransaction();
    await this.inspectInstalledWorker(registration.waiting);
    await this.check();
  }

  /** The person's own word: nothing is downloaded, activated or reloaded without it. */
  override async requestUpdate(): Promise<void> {
    const target = this.publishedVersion;
    if (!target) return this.fail(NO_NEW_VERSION);
    const { registration } = this.search;
    if (!registration) {
      if (this.search.isUrgent) return;
      this.search.isUrgent = true;
      this.banner.render("connecting");
      this.failAfter(REGISTRATION_WAIT_TIMEOUT_MS, "El actualizador no respondió. Intenta nuevamente.");
      this.search.start();
      return;
    }
    // Before the workers answer, which may take seconds: until then the last failure would pass for a new one.
    this.banner.render("downloading", { percent: 1 });
    await this.refreshActiveWorkerVersion();
    const { waiting } = registration;
    const isActive = this.activeWorkerVersion === target;
    if (isActive && this.ownVersion === target && !waiting) return this.fail(NO_NEW_VERSION);
    clearTransaction();
    this.write("downloading", target);
    this.failAfter(DOWNLOAD_STALL_MS, STALLED);
    // Another tab has brought it already: only this page is left to follow.
    if (isActive) return this.finishAndReload(target);
    const version = await readWorkerVersion(waiting);
    if (waiting && version === target) return this.activate(waiting, target);
    if (waiting && version && version !== this.ownVersion) return this.adoptPublishedWorker(waiting, version);
    return this.fetchWorker(target, "No fue posible iniciar la descarga.");
  }

  /** The download is the installation of the new worker, which reports its progress. */
  private async fetchWorker(target: string, failure: string): Promise<void> {
    const { registration } = this.search;
    if (!registration) return;
    // Browsers may put an update off: some do for three minutes after their own start, while a page in view still loads.
    this.slowStart.set(SLOW_START_MS, () => {
      this.banner.render("downloading", {
        percent: 1,
        status: "El navegador empezará la descarga en un momento…",
      });
    });
    if (this.isFetchingWorker) return;
    const { waiting } = registration;
    this.isFetchingWorker = true;
    try {
      await registration.update();
    } catch {
      return this.fail(failure);
    } finally {
      this.isFetchingWorker = false;
      this.slowStart.clear();
    }
    if (registration.installing || registration.waiting !== waiting) return;
    if (waiting && (await readWorkerVersion(waiting)) === target) return this.activate(waiting, target);
    // The browser has found nothing newer: it is here already, or the server has taken it back.
    if (!(await this.confirmActiveVersion(target))) this.fail(NO_NEW_VERSION);
  }

  private observeInstalling(worker: ServiceWorker | null): void {
    if (!worker || this.observed.has(worker)) return;
    this.observed.add(worker);
    let isInstalled = false;
    worker.addEventListener("statechange", () => {
      if (worker.state === "installed") {
        isInstalled = true;
        void this.inspectInstalledWorker(worker);
      }
      // An installed one ends like this too, when the next takes its place.
      if (worker.state === "redundant" && !isInstalled) this.failUnexplained();
    });
  }

  /** The worker tells why its installation has failed, but its word may come after the browser's. */
  private failUnexplained(): void {
    const id = readTransaction()?.id;
    if (!id) return;
    setTimeout(() => {
      if (readTransaction()?.id === id) this.fail("La descarga fue rechazada; puedes reintentar.");
    }, EXPLANATION_MS);
  }

  /** A version that came without being asked for is offered, not installed. */
  private async inspectInstalledWorker(worker: ServiceWorker | null): Promise<void> {
    if (!worker || worker.state === "redundant") return;
    const version = await readWorkerVersion(worker);
    await this.refreshActiveWorkerVersion();
    const transaction = readTransaction();
    if (transaction && transaction.targetVersion === version) return this.activate(worker, version);
    if (!version) return;
    if (transaction) {
      if (version !== this.ownVersion) await this.adoptPublishedWorker(worker, version);
      return;
    }
    const active = this.activeWorkerVersion;
    if (version === this.ownVersion && (active === "" || active === version)) return;
    this.publishedVersion = version;
    this.banner.offer();
  }

  /** What waits here may itself have been replaced on the server. */
  private async adoptPublishedWorker(worker: ServiceWorker, version: string): Promise<void> {
    const { checked, remote } = await this.check();
    if (!checked || !remote) {
      return this.fail("No fue posible comprobar la versión publicada. Reintenta cuando haya conexión.");
    }
    this.publishedVersion = remote;
    if (version === remote) {
      retargetTransaction("downloaded-newer-release", this.versionsTo(remote));
      return this.activate(worker, remote);
    }
    retargetTransaction("downloading-newer-release", this.versionsTo(remote));
    this.banner.render("downloading", {
      percent: 1,
      status: "Descargando la versión publicada más reciente…",
    });
    this.failAfter(DOWNLOAD_STALL_MS, STALLED);
    return this.fetchWorker(remote, "No fue posible descargar la versión publicada.");
  }

  private async activate(worker: ServiceWorker, target: string): Promise<void> {
    const version = await readWorkerVersion(worker);
    if (this.reloadStarted) return;
    if (version !== target) return this.adoptPublishedWorker(worker, version);
    // By another tab, in the meantime.
    if (worker.state === "activated") return this.hasActivated(target);
    if (!mayInterrupt()) return this.deferActivation(worker, target);
    if (this.activatingWorker === worker && readTransaction()) return;
    this.activationPoll.clear();
    this.activatingWorker = worker;
    this.write("activation-requested", target);
    this.banner.render("installing", { percent: 96, status: "Paquete completo. Activando…" });
    this.failAfter(
      ACTIVATION_TIMEOUT_MS,
      "La activación no respondió. La versión anterior sigue disponible.",
    );
    this.watchActivation(worker, target);
    try {
      send(worker, { type: "SKIP_WAITING", targetVersion: target });
    } catch {
      this.fail("No fue posible verificar el paquete descargado.");
    }
  }

  private deferActivation(worker: ServiceWorker, target: string): void {
    this.operation.clear();
    this.write("activation-deferred", target);
    this.banner.render("installing", {
      percent: 96,
      status: "Actualización lista. Se instalará cuando termines la operación actual…",
    });
    this.tryLater(() => void this.activate(worker, target));
  }

  private watchActivation(worker: ServiceWorker, target: string): void {
    const isWatched = () =>
      this.activatingWorker === worker && !this.reloadStarted && readTransaction() !== null;
    const poll = async (): Promise<void> => {
      if (!isWatched() || (await this.confirmActiveVersion(target)) || !isWatched()) return;
      this.activationPoll.set(ACTIVATION_POLL_MS, () => void poll());
    };
    worker.addEventListener("statechange", () => {
      if (!isWatched()) return;
      if (worker.state === "activated") this.hasActivated(target);
      if (worker.state === "redundant") this.fail("La activación fue rechazada; puedes reintentar.");
    });
    void poll();
  }

  private async confirmActiveVersion(target: string): Promise<boolean> {
    const versions = await Promise.all(this.activeWorkers().map((worker) => readWorkerVersion(worker)));
    if (!versions.includes(target) || readTransaction()?.targetVersion !== target) return false;
    this.hasActivated(target);
    return true;
  }

  /** Goes on where the page before its reload, or this one before its sleep, has stopped. */
  resumeTransaction = async (): Promise<void> => {
    const transaction = readTransaction();
    const { registration } = this.search;
    if (!transaction || !registration) return;
    if (registration.waiting) return this.inspectInstalledWorker(registration.waiting);
    await this.refreshActiveWorkerVersion();
    const { targetVersion } = transaction;
    if (this.activeWorkerVersion === targetVersion) this.finishAndReload(targetVersion);
    else await this.confirmActiveVersion(targetVersion);
  };

  /** Every tab hears the worker; each follows only the update that was asked for in it. */
  heard = (message: WorkerReport | WorkerAnswer | null): void => {
    const transaction = readTransaction();
    if (!message || !transaction) return;
    const target = transaction.targetVersion;
    if (message.type === "UPDATE_ACTIVATION_REJECTED") {
      if (message.targetVersion === target) this.fail("El paquete no coincide con la versión publicada.");
      return;
    }
    if (message.version !== target) return;
    switch (message.type) {
      case "UPDATE_PROGRESS":
        this.write("downloading", target);
        this.failAfter(DOWNLOAD_STALL_MS, STALLED);
        this.banner.render("downloading", {
          percent: message.progress,
          status: `Descargando archivos esenciales ${message.completed} de ${message.total}…`,
        });
        break;
      case "UPDATE_READY":
        this.banner.render("downloading", {
          percent: 94,
          status: "Descarga completa. Preparando instalación…",
        });
        break;
      case "UPDATE_FAILED":
        this.fail(message.message || "No fue posible descargar los archivos esenciales.");
        break;
      case "UPDATE_ACTIVATED":
        this.hasActivated(target);
    }
  };

  controllerChanged = (): void => {
    const transaction = readTransaction();
    if (!transaction) return;
    const { controller } = navigator.serviceWorker;
    if (controller && controller === this.activatingWorker) this.hasActivated(transaction.targetVersion);
    else void this.confirmActiveVersion(transaction.targetVersion);
  };

  private activeWorkers(): ServiceWorker[] {
    const workers = [this.search.registration?.active, navigator.serviceWorker.controller];
    return [...new Set(workers)].filter((worker) => worker != null);
  }

  private async refreshActiveWorkerVersion(): Promise<void> {
    const versions = await Promise.all(this.activeWorkers().map((worker) => readWorkerVersion(worker)));
    this.activeWorkerVersion =
      versions.find((version) => version === this.ownVersion) ?? versions.find(Boolean) ?? "";
  }
}
