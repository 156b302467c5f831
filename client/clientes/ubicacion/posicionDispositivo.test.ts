/*
 * Checks the two attempts at finding the device's position against a scripted geolocation. The
 * script is used up one answer per attempt, and the accuracy asked for each time is recorded
 * beside it.
 */
import { expect, test } from "vitest";
import { posicionDispositivo } from "./posicionDispositivo";

/** Answers each attempt with a failure code or a position. */
function dispositivo(...respuestas: (number | [lat: number, lng: number])[]) {
  const precisiones: (boolean | undefined)[] = [];
  const getCurrentPosition: Geolocation["getCurrentPosition"] = (listo, fallo, opciones) => {
    precisiones.push(opciones?.enableHighAccuracy);
    // A script that has run out answers 0, a code without a message of its own.
    const respuesta = respuestas.shift() ?? 0;
    if (typeof respuesta === "number") fallo?.({ code: respuesta } as GeolocationPositionError);
    else listo({ coords: { latitude: respuesta[0], longitude: respuesta[1] } } as GeolocationPosition);
  };
  return { precisiones, getCurrentPosition };
}

test("a refused precise position is asked for once more, roughly", async () => {
  const gps = dispositivo(1, [4.43, -75.23]);
  expect(await posicionDispositivo(gps)).toEqual({ lat: 4.43, lng: -75.23 });
  expect(gps.precisiones).toEqual([true, false]);
});

// Only the second code decides: 3 and then 1 tells of the refusal, not of the timeout. Code 9 has
// no sentence and falls to the general one.
test.each([
  [dispositivo(3, 1), "Permiso de ubicación denegado"],
  [dispositivo(1, 2), "Ubicación no disponible"],
  [dispositivo(1, 3), "Tiempo de espera agotado"],
  [dispositivo(1, 9), "Error desconocido"],
  [undefined, "GPS no disponible en este dispositivo."],
])("what the last attempt failed with is told: %#", async (gps, motivo) => {
  await expect(posicionDispositivo(gps)).rejects.toThrow(motivo);
});
