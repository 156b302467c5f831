// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { NativeUpdaterPlugin, NativeUpdateState, UpdateOptions } from "./plugin";
import { NativeReleaseCheck } from "./releaseCheck";

const SITE = "https://talvo.co";
const RELEASE = {
  applicationId: "co.talvo.entregador",
  versionCode: 8,
  versionName: "2.3.0",
  url: "/downloads/talvo-entregador.apk",
  sha256: "ab",
  size: 1000,
};
const INSTALLED = { packageName: "co.talvo.entregador", versionCode: 7, versionName: "2.2.0" };

/**
 * Set when a check subscribes through `addListener`, so a test can speak as the phone only after a
 * check has run.
 */
let tell: (state: NativeUpdateState) => void;
let started: UpdateOptions[];
/**
 * Looked up when `startUpdate` runs, so a test may replace it after `phone()`.
 */
let answer: () => Promise<NativeUpdateState>;
let check: NativeReleaseCheck;
const asked = vi.fn();

/**
 * `changes` are spread last and win over the defaults, as with a `getInfo` that reports an update
 * under way.
 */
function phone(changes: Partial<NativeUpdaterPlugin> = {}): void {
  const NativeUpdater: NativeUpdaterPlugin = {
    getInfo: async () => INSTALLED,
    startUpdate(options) {
      started.push(options);
      return answer();
    },
    addListener(_event: string, heard: (state: NativeUpdateState) => void) {
      tell = heard;
    },
    ...changes,
  };
  window.TalvoNative = { isNativePlatform: () => true, NativeUpdater };
}

/**
 * Builds a new Response for each call, since a body can be read only once; `mockReset` also sets
 * the call count back to zero.
 */
function publish(releases: object): void {
  asked.mockReset().mockImplementation(async () => Response.json({ releases }));
}

const part = (name: string) => document.getElementById(`native-update-${name}`);
const action = () => part("action") as HTMLButtonElement;
/**
 * The click puts "Preparando…" on the button before anything is awaited, so another label means
 * that the phone's answer has been rendered.
 */
const press = async () => {
  action().click();
  await expect.poll(() => action().textContent).not.toBe("Preparando…");
};

beforeEach(() => {
  document.body.innerHTML = "";
  for (const level of ["info", "warn", "error"] as const)
    vi.spyOn(console, level).mockImplementation(() => {});
  vi.stubGlobal("fetch", asked);
  started = [];
  answer = async () => ({ state: "downloading", percent: 40 });
  phone();
  publish({ entregador: RELEASE });
  // A new one for each test, because the time of the last check and the mark that it already
  // listens live in the instance.
  check = new NativeReleaseCheck(SITE);
});
afterEach(() => {
  window.TalvoNative = undefined;
});

test("a newer package is offered, and installed when its person says so", async () => {
  await check.check("initial");
  expect(started).toEqual([]);
  await press();
  expect(started).toEqual([
    { url: `${SITE}/downloads/talvo-entregador.apk`, sha256: "ab", size: 1000, versionCode: 8 },
  ]);
  expect([part("status")?.textContent, action().disabled]).toEqual([
    "Descargando de forma segura · 40%",
    true,
  ]);
  tell({ state: "installed" });
  expect(part("banner")).toBeNull();
});

test.each([
  [{ code: "INSTALL_PERMISSION_REQUIRED" }, "Autorizar"],
  [new Error("Sin espacio"), "Reintentar"],
])("after %s it can be pressed again", async (failure, label) => {
  // Both failures clear `isBusy`; otherwise the second press would return early and `started`
  // would stay at one.
  answer = () => Promise.reject(failure);
  await check.check("initial");
  await press();
  expect([action().textContent, action().disabled]).toEqual([label, false]);
  await press();
  expect(started).toHaveLength(2);
});

test("a download that went on while the application was closed is shown at once", async () => {
  phone({ getInfo: async () => ({ ...INSTALLED, targetVersionCode: 8, state: "paused" }) });
  await check.check("initial");
  expect(part("status")?.textContent).toBe("Esperando conexión para continuar.");
});

// Version 7 isn't above 7; JSON drops the undefined version, which then compares as NaN; the third
// finds no package of this name, and that error ends as a warning.
test.each([
  ["the same package", { entregador: { ...RELEASE, versionCode: 7 } }],
  ["one that doesn't say how new it is", { entregador: { ...RELEASE, versionCode: undefined } }],
  ["none for this role", { vendedor: { ...RELEASE, applicationId: "co.talvo.vendedor" } }],
])("nothing is offered for %s", async (_, releases) => {
  publish(releases);
  await check.check("initial");
  expect(part("banner")).toBeNull();
});

test("the page's events ask once in fifteen seconds, the company's word always", async () => {
  // "focus" asks, "pageshow" is dropped because that check still runs, and "release-event" is
  // remembered and runs after it: two requests. "online" then falls within the fifteen seconds and
  // adds none.
  await Promise.all([check.check("focus"), check.check("pageshow"), check.check("release-event")]);
  await check.check("online");
  expect(asked).toHaveBeenCalledTimes(2);
});

test("a clock that was ahead and is put right doesn't keep the page's events from asking", async () => {
  await check.check("focus");
  // By the page's clock 16 seconds have passed. Measured with `Date` it would be about minus three
  // hours, and the second check would be refused.
  vi.spyOn(performance, "now").mockReturnValue(performance.now() + 16_000);
  vi.spyOn(Date, "now").mockReturnValue(Date.now() - 3 * 3_600_000);
  await check.check("focus");
  expect(asked).toHaveBeenCalledTimes(2);
});
