// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { anchoDelBorde, ejeDe, seguirGesto, vaHaciaAtras } from "./gestoDeslizarAtras";

test.each([
  [300, 48],
  [375, 60],
  [768, 64],
])("on a screen %d px wide a swipe starts within %d px", (ancho, borde) => {
  expect(anchoDelBorde(ancho)).toBe(borde);
});

// In order: 60 px is far enough; 40 px in 100 ms is 0.4 px per ms and quick enough, but in 400 ms
// only 0.1; 1100 ms is too long; 90 px of height exceeds the 70 allowed.
test.each([
  [{ dx: 60, dy: 5, ms: 900 }, true],
  [{ dx: 40, dy: 5, ms: 100 }, true],
  [{ dx: 40, dy: 5, ms: 400 }, false],
  [{ dx: 200, dy: 5, ms: 1100 }, false],
  [{ dx: 60, dy: 90, ms: 200 }, false],
])("%o goes back: %s", (trazo, atras) => {
  expect(vaHaciaAtras(trazo)).toBe(atras);
});

test.each([
  [{ dx: 5, dy: 3, ms: 10 }, null],
  [{ dx: 20, dy: 20, ms: 10 }, "atras"],
  [{ dx: 10, dy: 20, ms: 10 }, "otro"],
  [{ dx: -9, dy: 0, ms: 10 }, "otro"],
])("%o tells the direction %s", (trazo, eje) => {
  expect(ejeDe(trazo)).toBe(eje);
});

// Touches come 40 ms apart. The first swipe ends at 1120 and sets a pause until 1640, so the
// second, begun at 1160, is ignored; popstate then ends the pause for the third.
test("a second swipe counts as soon as the first has led back", () => {
  const retroceder = vi.fn();
  const dejar = seguirGesto({ puedeRetroceder: () => true, retroceder });
  let ahora = 1000;
  const tocar = (tipo: string, x: number) => {
    ahora += 40;
    const evento = new Event(tipo);
    Object.defineProperties(evento, {
      touches: { value: [{ clientX: x, clientY: 300 }] },
      timeStamp: { value: ahora },
    });
    window.dispatchEvent(evento);
  };
  const deslizar = () => {
    tocar("touchstart", 5);
    tocar("touchmove", 90);
    tocar("touchend", 90);
  };
  deslizar();
  deslizar();
  expect(retroceder).toHaveBeenCalledTimes(1);
  window.dispatchEvent(new Event("popstate"));
  deslizar();
  expect(retroceder).toHaveBeenCalledTimes(2);
  dejar();
});
