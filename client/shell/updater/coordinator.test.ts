// @vitest-environment happy-dom
import { setImmediate as turn } from "node:timers/promises";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { UpdateCoordinator } from "./coordinator";
import { RuntimeRequests } from "./runtimeRequests";

/** A worker as a page sees it: it answers with its version and does as it is told. */
class Worker extends EventTarget {
  state = "installed";
  /**
   * Counts the requests for its version, so a test can tell whether a worker was left in peace.
   */
  questions = 0;
  constructor(
    readonly version: string,
    readonly toldToActivate: (worker: Worker) => void = () => undefined,
  ) {
    super();
  }
  /**
   * The version goes back through the port that was sent along, not as a message to the page.
   */
  postMessage({ type }: { type: string }, [port]: MessagePort[] = []): void {
    if (type === "GET_VERSION") {
      this.questions += 1;
      port?.postMessage({ type: "SW_VERSION", version: this.version });
    }
    if (type === "SKIP_WAITING") this.toldToActivate(this);
  }
  /**
   * The state is set before the event, since a listener reads it from the worker.
   */
  become(state: string): void {
    this.state = state;
    this.dispatchEvent(new Event("statechange"));
  }
}

class Registration extends EventTarget {
  installing: Worker | null = null;
  waiting: Worker | null = null;
  active: Worker | null = null;
  /**
   * Finds nothing by default; a test that wants a download queues its own implementation for one
   * call.
   */
  update = vi.fn(async (): Promise<void> => undefined);
  /** The browser has found another worker and downloads it. */
  found(worker: Worker): void {
    this.installing = worker;
    this.dispatchEvent(new Event("updatefound"));
  }
  /**
   * The worker changes its place before it tells of its state, so a listener already finds it in
   * `waiting`.
   */
  installed(): void {
    this.waiting = this.installing;
    this.installing = null;
    this.waiting?.become("installed");
  }
  /**
   * An arrow function, because it is handed to a `Worker` as a bare callback. It fires no
   * "controllerchange"; a test that needs word of the takeover sends it through
   * `coordinator.heard`.
   */
  activate = (worker: Worker): void => {
    this.waiting = null;
    this.active = worker;
    container.controller = worker;
    worker.become("activated");
  };
}

/**
 * One object for all tests, so `beforeEach` must put back its controller, its registration and the
 * calls of `register`.
 */
const container = Object.assign(new EventTarget(), {
  controller: null as Worker | null,
  known: null as Registration | null,
  getRegistration: async () => container.known,
  register: vi.fn(async () => container.known),
});
let registration: Registration;
/**
 * Null makes the fetch fail as it does without a network.
 */
let published: string | null;
let mayInterrupt: boolean;
let coordinator: UpdateCoordinator;
const reload = vi.fn();

/** Lets everything that is under way come to its rest, then time pass. */
async function pass(milliseconds = 0): Promise<void> {
  // `setImmediate` is left real, and its turns let promises and port messages settle. The clock
  // moves synchronously, so a timer that is set only after an awaited answer needs a further
  // `pass`; long waits are therefore split into several.
  for (let turns = 0; turns < 30; turns += 1) await turn();
  vi.advanceTimersByTime(milliseconds);
  for (let turns = 0; turns < 30; turns += 1) await turn();
}
const title = () => document.querySelector("#app-update-banner strong")?.textContent;
const status = () => document.getElementById("app-update-status")?.textContent;
const press = async () => {
  document.getElementById("app-update-action")?.click();
  // At once, whatever it said before.
  expect(title()).toBe("Descargando actualización");
  await pass();
};

/** The page of a version, with its worker. */
async function open(version: string): Promise<void> {
  // Plays a page load: the document and the coordinator are new, while `sessionStorage` is kept,
  // so an update under way is found again by the next page.
  document.body.innerHTML = "";
  window.APP_VERSION = version;
  coordinator = new UpdateCoordinator(() => undefined);
  coordinator.search.start();
  await pass();
}

beforeEach(() => {
  // Only these are faked. Faking `setImmediate` too would leave `pass` waiting for turns that
  // never come.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  vi.stubGlobal("fetch", async () => {
    if (published === null) throw new TypeError("Failed to fetch");
    return Response.json({ version: published });
  });
  // `configurable` allows the next test to define it again.
  Object.defineProperty(navigator, "serviceWorker", { value: container, configurable: true });
  sessionStorage.clear();
  registration = new Registration();
  registration.active = new Worker("1");
  container.controller = registration.active;
  container.known = registration;
  container.register.mockClear();
  published = "2";
  mayInterrupt = true;
  reload.mockClear();
  window.__TALVO_CAN_INTERRUPT_SESSION__ = () => mayInterrupt;
  window.hardReloadApp = reload;
  window.__TALVO_APP_USABLE__ = false;
});

describe("an update", () => {
  async function download(version = "2"): Promise<void> {
    const worker = new Worker(version, registration.activate);
    // The worker appears only when the coordinator calls `update`, so this must be queued before
    // the press.
    registration.update.mockImplementationOnce(async () => registration.found(worker));
    await press();
    coordinator.heard({ type: "UPDATE_PROGRESS", version, progress: 46, completed: 5, total: 10 });
  }

  test("waits for its person, then for a quiet moment, and ends in the page of the new version", async () => {
    await open("1");
    expect([title(), registration.update.mock.calls.length]).toEqual(["Nueva versión disponible", 0]);
    await download();
    expect(status()).toBe("Descargando archivos esenciales 5 de 10… · 46%");

    mayInterrupt = false;
    registration.installed();
    // Longer than an update is remembered.
    for (let minute = 0; minute < 15 * 4; minute += 1) await pass(15_000);
    expect(status()).toMatch(/^Actualización lista\. Se instalará/);
    mayInterrupt = true;
    await pass(15_000);
    // Once a quiet moment has been found, becoming busy within the last 180 ms no longer holds the
    // reload back.
    mayInterrupt = false;
    await pass(180);
    expect(reload).toHaveBeenCalledOnce();

    // The storage still holds the transaction with target "2", which is how this page can tell
    // that the update is done.
    await open("2");
    expect(title()).toBe("Actualización completada");
    await pass(4000);
    expect(title()).toBeUndefined();
  });

  test("opens once its person has finished, however long that takes after the new version took over", async () => {
    await open("1");
    await download();
    registration.installed();
    mayInterrupt = false;
    // Another tab activates it while this one is busy.
    const waiting = registration.waiting;
    if (waiting) registration.activate(waiting);
    coordinator.heard({ type: "UPDATE_ACTIVATED", version: "2" });
    // Eighty steps of 15 seconds are 20 minutes, again longer than a transaction's age limit.
    for (let quarter = 0; quarter < 80; quarter += 1) await pass(15_000);
    expect(reload).not.toHaveBeenCalled();
    expect(status()).toMatch(/^Actualización instalada/);
    mayInterrupt = true;
    await pass(15_000);
    await pass(180);
    expect(reload).toHaveBeenCalledWith("service-worker-update");
  });

  test("leaves the version before in peace, which gives way only once it rests", async () => {
    await open("1");
    const before = registration.active;
    // This worker ignores SKIP_WAITING, so the activation stays pending for the 20 seconds below,
    // in which the old worker may be asked for its version just once.
    registration.update.mockImplementationOnce(async () => registration.found(new Worker("2")));
    await press();
    registration.installed();
    for (let seconds = 0; seconds < 20; seconds += 2) await pass(2000);
    expect([status(), before?.questions]).toEqual(["Paquete completo. Activando… · 96%", 1]);
  });

  test("that the browser puts off says so, and goes on by itself", async () => {
    let begin = () => {};
    // `update` stays unresolved until `begin` is called, like a browser that hasn't started yet.
    // The notice is due at ten seconds exactly: not at 9999 ms, but one later.
    registration.update.mockImplementationOnce(() => new Promise((resolve) => (begin = resolve)));
    await open("1");
    await press();
    await pass(9999);
    expect(status()).toBe("Preparando archivos esenciales… · 1%");
    await pass(1);
    expect(status()).toMatch(/^El navegador empezará la descarga en un momento/);
    registration.found(new Worker("2", registration.activate));
    begin();
    await pass();
    registration.installed();
    await pass(180);
    expect(reload).toHaveBeenCalledOnce();
  });

  test("that another tab has brought only needs this page to follow", async () => {
    await open("1");
    // Only `active` changes; the page is still controlled by the worker of version "1". No
    // download is needed before the reload.
    registration.active = new Worker("2");
    await press();
    await pass(180);
    expect(reload).toHaveBeenCalledOnce();
  });

  test("never reloads twice for one version", async () => {
    await open("1");
    registration.active = new Worker("2");
    await press();
    await pass(180);
    // The reload has brought the old page back. The stored attempt keeps it from reloading again,
    // and the update is merely offered.
    await open("1");
    await pass(60_000);
    expect(reload).toHaveBeenCalledOnce();
    expect(title()).toBe("Nueva versión disponible");
  });

  test("that was replaced on the server while it waited brings the newest one", async () => {
    // Version "2" already waits, but "3" is published; the progress reported for "3" must be the
    // one shown.
    registration.waiting = new Worker("2");
    published = "3";
    await open("1");
    await download("3");
    expect(status()).toContain("5 de 10");
  });

  test.each([
    ["the download stops", () => pass(180_000), /^La descarga dejó de avanzar/],
    [
      "the worker says why it failed",
      async () => coordinator.heard({ type: "UPDATE_FAILED", version: "2", message: "No hay espacio." }),
      /^No hay espacio\.$/,
    ],
    [
      "the browser gives it up without a word",
      async () => {
        registration.installing?.become("redundant");
        await pass(1000);
      },
      /^La descarga fue rechazada/,
    ],
  ])("that fails because %s can be tried again", async (_, happens, message) => {
    await open("1");
    await download();
    await happens();
    expect([title(), document.getElementById("app-update-action")?.textContent]).toEqual([
      "No se pudo actualizar",
      "Reintentar",
    ]);
    expect(status()).toMatch(message);
    // A second full attempt with a new worker proves that the failure left nothing behind that
    // blocks it.
    await download();
    expect(status()).toContain("5 de 10");
  });
});

test("the first visit installs nothing before the application can be used", async () => {
  container.known = null;
  await open("2");
  expect(container.register).not.toHaveBeenCalled();
  // `known` is null here, so the default implementation would give back no registration.
  container.register.mockImplementationOnce(async () => registration);
  window.__TALVO_APP_USABLE__ = true;
  window.dispatchEvent(new Event("talvo:app-usable"));
  await pass();
  expect(container.register).toHaveBeenCalledOnce();
});

describe("a module that can't be loaded", () => {
  // The listeners are added once and hold this very array, so each case empties it instead of
  // making a new one.
  const answers: string[] = [];
  for (const answer of ["available", "unavailable"]) {
    window.addEventListener(`talvo:runtime-update-${answer}`, () => answers.push(answer));
  }

  // Without a network the answer is due after three seconds: still none at 2999 ms, "unavailable"
  // at 3000.
  test.each([
    ["a newer version is published", "2", 0, ["available"]],
    ["this is the newest", "1", 0, ["unavailable"]],
    ["nobody can be asked", null, 2999, []],
    ["nobody can be asked three times", null, 3000, ["unavailable"]],
  ])("where %s", async (_, version, after, expected) => {
    answers.length = 0;
    published = version;
    await open("1");
    const requests = new RuntimeRequests(
      () => true,
      () => coordinator.check(),
      (offered) => coordinator.offer(offered),
    );
    requests.request("Loading chunk 4 failed");
    // Stops halfway, so that a retry can set its next timer once the failed request has settled; a
    // single jump of 3000 ms would pass it by.
    await pass(Math.min(after, 1500));
    await pass(Math.max(0, after - 1500));
    expect(answers).toEqual(expected);
    // The request stays on `window` until it has been answered and is null from then on.
    expect(window.__TALVO_RUNTIME_UPDATE_REQUEST__ === null).toBe(expected.length > 0);
  });
});
