import styles from "./doubleTap.module.css";
import { PRESS_INTERVAL_MS } from "./notifier";

/**
 * The second half of a double tap belongs to what the first half pressed. Where that has made room for something else,
 * such as the screen beneath a dialog, nobody has seen yet what lies there now: a finger that only meant to be sure would
 * add a product, or give up what it had just begun. And what is switched on it would switch off again.
 */

const CONTROLS = "button, a, label, summary, input, select, textarea, [role]";
/** Twice pressed, they are as they were. */
const SWITCHES =
  "[aria-pressed], [aria-checked], [type=checkbox], label:has([type=checkbox]), summary, button[aria-expanded]";
const PRESSES = ["pointerdown", "mousedown", "pointerup", "mouseup", "click"] as const;
/** Half of what is covered. */
const REACH_PX = 24;

interface Place {
  clientX: number;
  clientY: number;
}

interface Press extends Place {
  control: Element;
  timeStamp: number;
}

/** For the whole page, as long as it is open. */
export function guardDoubleTaps(): () => void {
  /** As long as nothing covers its place. */
  let last: Press | undefined;
  const cover = (press: Press) => {
    last = undefined;
    coverPlace(press);
  };
  const note = ({ detail, clientX, clientY, timeStamp }: MouseEvent) => {
    // Keys press nothing by accident.
    if (detail === 0) return;
    // Not the target: a press on a label is also told as one on its field, which lies elsewhere.
    const pressed = document.elementFromPoint(clientX, clientY);
    // What a cover has taken was no press. Else whoever goes on tapping, as with "+", would never be heard again.
    if (!pressed || pressed.className === styles.cover) return;
    const press = { control: pressed.closest(CONTROLS) ?? pressed, clientX, clientY, timeStamp };
    last = press;
    setTimeout(() => press === last && actsOtherwise(press) && cover(press));
  };
  // While a slow phone still draws what came of the first half, the second waits, and has its turn before any timer.
  const check = (event: PointerEvent) => {
    if (!last || !isEcho(event, last) || !actsOtherwise(last)) return;
    cover(last);
    event.stopPropagation();
    event.preventDefault();
  };
  window.addEventListener("click", note, { capture: true });
  window.addEventListener("pointerdown", check, { capture: true });
  return () => {
    window.removeEventListener("click", note, { capture: true });
    window.removeEventListener("pointerdown", check, { capture: true });
  };
}

function isEcho(event: PointerEvent, last: Press): boolean {
  const distance = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY);
  return event.timeStamp - last.timeStamp < PRESS_INTERVAL_MS && distance < REACH_PX;
}

/** Whether the same press would do something else now. */
function actsOtherwise({ control, clientX, clientY }: Press): boolean {
  const there = document.elementFromPoint(clientX, clientY);
  return there !== null && (!control.contains(there) || control.matches(SWITCHES));
}

/**
 * Keeps the presses of a moment from everybody. As something that lies there, so that whoever doesn't press by hand sees
 * that the place can't be reached yet, and waits.
 */
export function coverPlace({ clientX, clientY }: Place): void {
  const cover = document.createElement("div");
  cover.className = styles.cover ?? "";
  cover.style.left = `${clientX}px`;
  cover.style.top = `${clientY}px`;
  document.body.append(cover);
  const swallow = (event: Event) => {
    if (event.target !== cover) return;
    event.stopPropagation();
    event.preventDefault();
  };
  for (const press of PRESSES) window.addEventListener(press, swallow, { capture: true });
  setTimeout(() => {
    cover.remove();
    for (const press of PRESSES) window.removeEventListener(press, swallow, { capture: true });
  }, PRESS_INTERVAL_MS);
}
