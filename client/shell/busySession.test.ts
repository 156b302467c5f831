// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { createInterruptionTest } from "./boot/interruption";
import { followTypedForms, holdSession } from "./busySession";

const IDLE = { editing: false, hidden: false };
let canInterrupt: () => boolean;

beforeEach(() => {
  // The fake clock drives both Date.now and the renewing interval, so marks and their expiry move
  // together.
  vi.useFakeTimers();
  const session = createInterruptionTest(0);
  window.__TALVO_MARK_SESSION_BUSY__ = (duration) => session.markBusy(Date.now(), duration);
  canInterrupt = () => session.canInterrupt(Date.now(), IDLE, true);
});

test("the session stays busy while anything is under way, and five seconds more at the most", () => {
  const endSale = holdSession();
  const endWrite = holdSession();
  vi.advanceTimersByTime(60_000);
  endSale();
  vi.advanceTimersByTime(60_000);
  expect(canInterrupt()).toBe(false);
  endWrite();
  // Marks are renewed every 4 seconds and last 5. The one made at 120 seconds runs out at 125; the
  // renewal at 124 finds no hold left and stops itself.
  vi.advanceTimersByTime(5000);
  expect(canInterrupt()).toBe(true);
});

test("what is typed in a dialog keeps the session busy until the dialog is closed or sent", () => {
  followTypedForms();
  document.body.innerHTML = '<input id="filter"><div role="dialog"><form><input id="reason"></form></div>';
  const type = (id: string) =>
    document.getElementById(id)?.dispatchEvent(new Event("input", { bubbles: true }));
  // This input has no form or dialog around it, so typing in it marks nothing.
  type("filter");
  expect(canInterrupt()).toBe(true);
  type("reason");
  vi.advanceTimersByTime(60_000);
  expect(canInterrupt()).toBe(false);
  // The nearest match around the input is the form, not the dialog, so the form is what was
  // remembered and what its submit forgets.
  document.querySelector("form")?.dispatchEvent(new Event("submit", { bubbles: true }));
  vi.advanceTimersByTime(5000);
  expect(canInterrupt()).toBe(true);
});
