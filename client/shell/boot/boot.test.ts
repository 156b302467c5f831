// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import "../contract";
import { createInterruptionTest, isEditable } from "./interruption";
import { isLocalDevelopment } from "./localDevelopment";
import { confirmOpenedVersion } from "./openedVersion";
import { installSplash } from "./splash";

describe("may the session be interrupted?", () => {
  const idle = { editing: false, hidden: false };

  // The window of 2000 ms is open at its end: started at 0, the session still counts as active at
  // 1999 and no longer at 2000. The third argument waives recent activity alone, so a focused
  // field or a hidden page refuses even with it.
  test("not while somebody types, has just pressed, or the page is out of sight", () => {
    const session = createInterruptionTest(0);
    expect(session.canInterrupt(1999, idle)).toBe(false);
    expect(session.canInterrupt(1999, idle, true)).toBe(true);
    expect(session.canInterrupt(2000, idle)).toBe(true);
    expect(session.canInterrupt(9000, { ...idle, editing: true }, true)).toBe(false);
    expect(session.canInterrupt(9000, { ...idle, hidden: true }, true)).toBe(false);
  });

  // What isn't a positive finite number falls back to one minute: "mucho" and undefined both
  // become NaN. The hour in the last row is cut to the ten minutes a mark may last at most.
  test.each([
    [0, 60_000],
    [-5, 60_000],
    ["mucho", 60_000],
    [undefined, 60_000],
    [5000, 5000],
    [3_600_000, 600_000],
  ])("a busy mark of %s lasts %i ms", (duration, lasts) => {
    const session = createInterruptionTest(0);
    session.markBusy(10_000, duration);
    // The shorter mark would end at 10_010. The later of the two ends is kept, so with 60_000 the
    // session is refused at 69_999 and free at 70_000.
    session.markBusy(10_000, 10);
    expect(session.canInterrupt(10_000 + lasts - 1, idle)).toBe(false);
    expect(session.canInterrupt(10_000 + lasts, idle)).toBe(true);
  });

  // Giving way doesn't set the count back, so the 121st answer is true as well. An idle answer
  // does, and the next refusal counts as the first again.
  test("the 120th refusal in a row gives way, until the session is found idle", () => {
    const session = createInterruptionTest(0);
    const typing = { ...idle, editing: true };
    const answers = Array.from({ length: 121 }, () => session.canInterrupt(9000, typing));
    expect(answers.indexOf(true)).toBe(119);
    expect(answers[120]).toBe(true);
    expect(session.canInterrupt(9000, idle)).toBe(true);
    expect(session.canInterrupt(9000, typing)).toBe(false);
  });
});

test.each([
  ["localhost", "8080", true],
  ["192.168.1.20", "", true],
  ["10.0.0.5", "", true],
  ["talvo.localhost", "8080", false],
  ["talvo.co", "3000", true],
  ["100.20.3.4", "", false],
])("%s:%s is a development host: %s", (hostname, port, local) => {
  expect(isLocalDevelopment({ hostname, port })).toBe(local);
});

// A resting field counts as edited once it holds text: with "pan" in it the early exit is skipped
// and the ordinary test for inputs answers.
test.each([
  ["<input>", true],
  ["<textarea></textarea>", true],
  ["<button></button>", false],
  ["<input data-resting>", false],
  ['<input data-resting value="pan">', true],
])("%s is being edited: %s", (html, editing) => {
  document.body.innerHTML = html;
  expect(isEditable(document.body.firstElementChild)).toBe(editing);
});

describe("the opened version", () => {
  // As it stands, this record meets each condition for ending the update: right stage, source "1",
  // target "2", one second old. Each row changes one of them, so a failing row points to its
  // condition.
  const transaction = (changes = {}) =>
    JSON.stringify({
      userInitiated: true,
      stage: "activation-requested",
      sourceVersion: "1",
      targetVersion: "2",
      startedAt: Date.now() - 1000,
      ...changes,
    });
  beforeEach(() => {
    localStorage.clear();
    sessionStorage.clear();
    vi.spyOn(console, "info").mockImplementation(() => {});
  });

  test.each([
    ["the awaited one ends its update", transaction(), true],
    ["one on its way to reload stays", transaction({ stage: "reloading" }), false],
    ["one for another version stays", transaction({ targetVersion: "3" }), false],
    ["an old one stays", transaction({ startedAt: Date.now() - 130_000 }), false],
    ["an unreadable one stays", "{", false],
  ])("%s", (_, stored, ended) => {
    // The stored version has to differ from the opened one, or the function returns before it
    // looks at the transaction. The new version is noted whether or not the update ended.
    localStorage.setItem("app_version", "1");
    sessionStorage.setItem("talvo_update_transaction_v5", stored);
    confirmOpenedVersion("2");
    expect(sessionStorage.getItem("talvo_update_transaction_v5")).toBe(ended ? null : stored);
    expect(localStorage.getItem("app_version")).toBe("2");
  });
});

describe("the splash", () => {
  let visibility: DocumentVisibilityState = "visible";
  const frames: FrameRequestCallback[] = [];
  // One call stands for one frame. `splice(0)` empties the queue before the callbacks run, so a
  // frame requested by a callback waits for the next call.
  const paint = () => {
    for (const frame of frames.splice(0)) frame(0);
  };
  const turn = (state: DocumentVisibilityState) => {
    visibility = state;
    document.dispatchEvent(new Event("visibilitychange"));
  };
  // Gives undefined when the surface is missing, so expecting false also proves that it is there.
  const isHidden = () => document.getElementById("app-resume-surface")?.classList.contains("is-hidden");

  beforeEach(() => {
    frames.length = 0;
    visibility = "visible";
    vi.spyOn(document, "visibilityState", "get").mockImplementation(() => visibility);
    // `push` returns the new length, which serves as a frame id that is never zero. The cancelling
    // stub ignores the id and drops whatever is queued.
    vi.stubGlobal("requestAnimationFrame", (frame: FrameRequestCallback) => frames.push(frame));
    vi.stubGlobal("cancelAnimationFrame", () => frames.splice(0));
    document.body.innerHTML = '<div id="app-resume-surface"></div>';
    window._appLoaded = false;
    installSplash();
  });

  test("goes two frames after the application shows", () => {
    window.hideSplash?.();
    paint();
    expect(isHidden()).toBe(false);
    paint();
    expect(isHidden()).toBe(true);
  });

  // The second paint would have finished the count, but it comes while the page is hidden and must
  // not take the splash away. Two frames after the return are enough.
  test("stays when the page is left in between, and goes when it is seen again", () => {
    window.hideSplash?.();
    paint();
    turn("hidden");
    paint();
    expect(isHidden()).toBe(false);
    turn("visible");
    paint();
    paint();
    expect(isHidden()).toBe(true);
  });

  test("goes when a page that has started out of sight is seen", () => {
    // Set without an event, since a page opened in the background has not changed its visibility
    // yet. The event comes with `turn`.
    visibility = "hidden";
    window.hideSplash?.();
    turn("visible");
    paint();
    paint();
    expect(isHidden()).toBe(true);
  });

  // `hideSplash` is never called here: coming back to the page must not by itself remove the
  // splash from an unfinished start.
  test("covers a start that was left and seen again before it was ready", () => {
    turn("hidden");
    turn("visible");
    paint();
    paint();
    expect(isHidden()).toBe(false);
  });
});
