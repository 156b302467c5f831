// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import "../contract";
import { retryAppBoot, showAppBootRecovery } from "./recovery";
import { followRuntimeFailures } from "./runtimeFailures";
import { installSplash } from "./splash";
import { BootWatchdog } from "./watchdog";

/**
 * Three of these make up the minute that a phase may last.
 */
const SLICE = 20_000;
let visibility: DocumentVisibilityState;
const turn = (state: DocumentVisibilityState) => {
  visibility = state;
  document.dispatchEvent(new Event("visibilitychange"));
};
const message = () => document.getElementById("app-resume-recovery-message")?.textContent;
const isShown = () => document.getElementById("app-resume-surface")?.classList.contains("is-stalled");

beforeEach(() => {
  // The clocks are replaced together with the timers, so that time measured and time waited
  // advance in step. Promises still settle by themselves.
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date", "performance"],
  });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  visibility = "visible";
  vi.spyOn(document, "visibilityState", "get").mockImplementation(() => visibility);
  document.body.innerHTML = `<div id="app-resume-surface"><p id="app-resume-recovery-message"></p>
    <button id="app-resume-retry">Volver a abrir</button></div>`;
  window._appLoaded = false;
  window.APP_VERSION = "1";
  // The table below installs a check of its own in some rows. Left on the window, it would answer
  // in the tests that follow.
  delete window.requestTalvoUpdateCheck;
  installSplash();
});

describe("a start that doesn't go on", () => {
  let stuck: ReturnType<typeof vi.fn<() => void>>;
  let watchdog: BootWatchdog;
  const enter = (phase: string) =>
    window.dispatchEvent(new CustomEvent("talvo:startup-phase", { detail: { phase } }));
  beforeEach(() => {
    stuck = vi.fn<() => void>();
    watchdog = new BootWatchdog(stuck);
    watchdog.start();
  });
  afterEach(() => watchdog.stop());

  // Entering "modules" at 59_999 ms doesn't start a new minute, unlike the phases in the next
  // test: one millisecond later the start counts as stuck.
  test("is noticed after a minute in one phase", () => {
    vi.advanceTimersByTime(3 * SLICE - 1);
    enter("modules");
    expect(stuck).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(stuck).toHaveBeenCalledOnce();
  });

  // 250 seconds pass in all, but no phase lasts longer than 50, so the limit applies to the single
  // phase and not to the whole start.
  test("isn't one that reaches a new phase every fifty seconds", () => {
    for (const phase of ["auth", "identity", "permissions", "interface"]) {
      vi.advanceTimersByTime(50_000);
      enter(phase);
    }
    vi.advanceTimersByTime(50_000);
    expect(stuck).not.toHaveBeenCalled();
  });

  // The ten minutes out of sight don't count: 15_000 before and 44_999 after make 59_999 ms, and
  // one more completes the minute.
  test("is measured while somebody looks", () => {
    vi.advanceTimersByTime(15_000);
    turn("hidden");
    vi.advanceTimersByTime(600_000);
    turn("visible");
    vi.advanceTimersByTime(44_999);
    expect(stuck).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(stuck).toHaveBeenCalledOnce();
  });
});

// The third column is the time in milliseconds until the way out appears. In the last row it is
// how long the test watches that it doesn't.
test.each([
  ["nobody can check", undefined, 3000, true],
  ["the check never ends", () => new Promise(() => undefined), 5000, true],
  ["it is the published version", async () => ({ remote: "1", updateAvailable: false }), 0, true],
  ["a newer version is published", async () => ({ remote: "2", updateAvailable: true }), 60_000, false],
])("where %s, the way out is shown: %4$s", async (_, check, after, shown) => {
  if (check) window.requestTalvoUpdateCheck = check;
  // Not awaited: the call may be waiting for a timer, and the fake clock stands still until the
  // lines below advance it.
  void showAppBootRecovery(true);
  if (after > 0 && shown) {
    await vi.advanceTimersByTimeAsync(after - 1);
    expect(isShown()).toBe(false);
  }
  // Where the screen is due, this adds the last millisecond, so 2999 becomes 3000. With 0 it
  // merely lets the promises settle. Otherwise 60_001 ms go by without it.
  await vi.advanceTimersByTimeAsync(1 + (shown ? 0 : after));
  expect(isShown()).toBe(shown);
});

describe("a failure outside of any view", () => {
  const MISSING = "Failed to fetch dynamically imported module: https://talvo.co/a.js";
  // Sends a rejection as the browser would and tells whether a listener claimed it. The event must
  // be cancelable, or `defaultPrevented` would stay false whatever the listener did.
  const fail = (text: string) => {
    const event = Object.assign(new Event("unhandledrejection", { cancelable: true }), {
      reason: new Error(text),
    });
    window.dispatchEvent(event);
    return event.defaultPrevented;
  };
  // Called once while the tests are collected, not before each one, so that the listeners aren't
  // added twice.
  followRuntimeFailures();

  test("of the local data ends the session at once, any other is left alone", () => {
    expect(fail("sin datos")).toBe(false);
    expect(isShown()).toBe(false);
    expect(fail("DOCSTORE (4.2) INTERNAL ASSERTION FAILED: Unexpected state")).toBe(true);
    expect(message()).toContain("Código: DATOS-INTERRUMPIDOS");
  });

  // News of a newer version holds the recovery back: 20 seconds pass, twice the usual wait, and
  // even the later "unavailable" doesn't bring it up.
  test("of a module waits to hear of a newer version", () => {
    fail(MISSING);
    window.dispatchEvent(new CustomEvent("talvo:runtime-update-available"));
    vi.advanceTimersByTime(20_000);
    window.dispatchEvent(new CustomEvent("talvo:runtime-update-unavailable"));
    expect(isShown()).toBe(false);

    // Without any answer the second failure is waited out for 10_000 ms, and then the recovery
    // shows its code.
    fail(MISSING);
    vi.advanceTimersByTime(9999);
    expect(isShown()).toBe(false);
    vi.advanceTimersByTime(1);
    expect(message()).toContain("Código: MODULO-NO-DISPONIBLE");
  });
});

test("the way out opens the application only once the site answers", async () => {
  const reload = vi.spyOn(location, "reload").mockImplementation(() => {});
  const button = document.querySelector("button") as HTMLButtonElement;
  // A 503 still resolves the fetch, so an answer alone doesn't prove that the site is back. The
  // button must be usable again for another try.
  vi.stubGlobal("fetch", async () => new Response("Offline", { status: 503 }));
  await retryAppBoot();
  expect(message()).toBe("No pudimos volver a conectar. Comprueba tu conexión e inténtalo de nuevo.");
  expect([button.disabled, reload.mock.calls.length]).toEqual([false, 0]);
  vi.stubGlobal("fetch", async () => new Response("<p>"));
  await retryAppBoot();
  expect(reload).toHaveBeenCalledOnce();
});

test("the way out doesn't wait for a browser that puts off looking for a newer version", async () => {
  const reload = vi.spyOn(location, "reload").mockImplementation(() => {});
  vi.stubGlobal("fetch", async () => new Response("<p>"));
  // `update` never settles, as in a browser that postpones the check. The attempt has to go on
  // without it.
  const registration = { waiting: null, update: () => new Promise(() => undefined) };
  const container = { getRegistration: async () => registration };
  Object.defineProperty(navigator, "serviceWorker", { value: container, configurable: true });
  // Awaiting it here would hang, because any time limit inside runs on the fake clock. Thirty
  // seconds are let pass first, and then it must have finished with a single reload.
  const opened = retryAppBoot();
  await vi.advanceTimersByTimeAsync(30_000);
  await opened;
  expect(reload).toHaveBeenCalledOnce();
});
