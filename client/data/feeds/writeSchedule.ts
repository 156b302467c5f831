/** When a long list is written to the device: copying it takes the interface for a moment. Answers how to cancel. */
export type WriteSchedule = (write: () => void) => () => void;

const SOON_MS = 250;
const ANDROID_MS = 8000;
const ANDROID_IDLE_MS = 4000;

/** The changes of a moment are written together. */
export const writeSoon: WriteSchedule = (write) => {
  const timer = setTimeout(write, SOON_MS);
  return () => clearTimeout(timer);
};

/** Android phones feel the write: it waits until the user has let go of the screen for a while. */
export const writeWhenIdle: WriteSchedule = (write) => {
  if (!/android/i.test(globalThis.navigator?.userAgent ?? "")) return writeSoon(write);
  let idle: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    clearTimeout(timer);
    if (idle !== undefined) cancelIdleCallback(idle);
    idle = undefined;
  };
  const finish = () => {
    forget();
    write();
  };
  const wait = () => {
    cancel();
    timer = setTimeout(() => {
      if (typeof requestIdleCallback === "function") {
        idle = requestIdleCallback(finish, { timeout: ANDROID_IDLE_MS });
      } else {
        finish();
      }
    }, ANDROID_MS);
  };
  const forget = () => {
    cancel();
    window.removeEventListener("pointerdown", wait);
  };
  window.addEventListener("pointerdown", wait);
  wait();
  return forget;
};
