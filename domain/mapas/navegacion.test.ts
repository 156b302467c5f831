/*
 * Follows device fixes through live navigation, from the filter that accepts or drops them to the
 * heading, the guide's step and the request for a new route. Most cases feed a single fix into a
 * prepared state and look at the new state and the instructions for the map that come back. The
 * rest cover the position a route starts from, and the limits, totals and straight-line estimate
 * of the route itself.
 */
import { describe, expect, test } from "vitest";
import { pointAhead } from "./geometria";
import { aceptarPosicionPrecisa, type MuestraGps, sirveUltimaPosicion } from "./muestraGps";
import {
  advanceStepIndex,
  applyHeading,
  type EstadoNavegacion,
  headingTowardsStep,
  NAVEGACION_INICIAL,
  processNavigationFix,
} from "./navegacion";
import { paradasPorTrazar, resumirRuta, trazarEnLineaRecta } from "./rutaTrazada";

const AQUI = { lat: 4.4389, lng: -75.2322 };
const AHORA = 1_000_000;

/** A fix so many metres east of here. */
function muestra(metros: number, cambios: Partial<MuestraGps> = {}): MuestraGps {
  const { lat, lng } = pointAhead(AQUI, 90, metros);
  return { latitude: lat, longitude: lng, accuracy: 10, ...cambios };
}

/**
 * The last request is 10 s old, under the 12 s minimum, so no fix taken at AHORA asks for a route
 * unless a case changes this.
 */
const enMarcha: EstadoNavegacion = {
  ...NAVEGACION_INICIAL,
  lastFix: { position: AQUI, ts: AHORA - 1000, accuracy: 10 },
  previousNavigationPosition: AQUI,
  lastRouteRequest: { position: AQUI, ts: AHORA - 10_000 },
};

function tomar(fix: MuestraGps, { estado = enMarcha, ts = AHORA, ahora = AHORA } = {}) {
  return processNavigationFix(estado, fix, ts, { ahora, finesDePaso: [] });
}

describe("a fix", () => {
  // The accuracy limit is 65 m from 1.4 m/s on and 40 m below that. With 20 m of accuracy a move
  // has to reach 0.08 × 20 = 1.6 m, which parts the cases of 1 m and 2 m.
  test.each([
    ["of 50 m is exact enough in motion", muestra(50, { accuracy: 50, speed: 2 }), true],
    ["of 50 m isn't at a walk", muestra(50, { accuracy: 50, speed: 1 }), false],
    ["1 m away is wandering", muestra(1, { accuracy: 20 }), false],
    ["2 m away is a move", muestra(2, { accuracy: 20 }), true],
    ["off the earth", muestra(50, { latitude: 91 }), false],
  ])("%s", (_caso, fix, mueve) => {
    expect(tomar(fix).mostrar !== undefined).toBe(mueve);
  });

  // The last fix is from AHORA - 1000, and an age must lie between -5000 and 15,000 ms. A dropped
  // fix returns the same state and no notice, not even an empty one that would clear the text.
  test.each([
    ["older than the last", { ts: AHORA - 2000 }],
    ["cached", { ts: AHORA, ahora: AHORA + 15_001 }],
    ["from the future", { ts: AHORA + 5001 }],
  ])("%s is ignored", (_caso, tiempo) => {
    expect(tomar(muestra(50), tiempo)).toEqual({ estado: enMarcha });
  });

  // The refreshed time matters because the wait before the poor signal notice counts from the last
  // fix.
  test("standing still keeps the place and refreshes its time", () => {
    const { estado } = tomar(muestra(0.5));
    expect(estado.lastFix).toEqual({ position: AQUI, ts: AHORA, accuracy: 10 });
  });

  test("a poor signal is told only after 15 s without a good one", () => {
    const pobre = muestra(0, { accuracy: 90 });
    expect(tomar(pobre).aviso).toBeUndefined();
    // The last good fix is 16 s old here, against 1 s in the call before.
    expect(tomar(pobre, { ts: AHORA + 15_000, ahora: AHORA + 15_000 }).aviso).toContain("imprecisa");
  });
});

describe("the heading", () => {
  // Without a usable device heading, the way covered must reach a quarter of the accuracy, held
  // between 4 and 10 m. At 40 m of accuracy that is 10 m, so 9 m moves the marker but gives no
  // heading.
  test.each([
    ["the device's own in motion", muestra(1.5, { heading: 45, speed: 1 }), 45],
    ["the way covered when it has none", muestra(5), 90],
    ["none after too short a way", muestra(3), null],
    ["an inexact fix needs a longer way", muestra(9, { accuracy: 40 }), null],
  ])("%s", (_caso, fix, rumbo) => {
    const { heading } = tomar(fix).estado;
    if (rumbo === null) expect(heading).toBeNull();
    else expect(heading).toBeCloseTo(rumbo, 1);
  });

  test("the first counts whole, the next turn gently, none changes nothing", () => {
    expect(applyHeading(null, -10)).toBe(350);
    expect(applyHeading(0, 100, 0.38)).toBeCloseTo(38);
    expect(applyHeading(20, null)).toBe(20);
  });

  // Points nearer than 8 m are skipped. If none is left the step's end is used, and within 2 m of
  // it there is no direction to give.
  test("a step sets out towards its first point that is far enough", () => {
    const cerca = pointAhead(AQUI, 0, 5);
    const lejos = pointAhead(AQUI, 90, 20);
    expect(headingTowardsStep({ trazo: [cerca, lejos], fin: cerca }, AQUI)).toBeCloseTo(90, 1);
    expect(headingTowardsStep({ trazo: [AQUI], fin: AQUI }, AQUI)).toBeNull();
  });
});

test.each([
  ["far, but too soon", 40, 10_000, false],
  ["late, but too near", 30, 60_000, false],
  ["far and late enough", 40, 12_000, true],
])("a new route is asked for: %s", (_caso, metros, despues, esperado) => {
  const estado = { ...enMarcha, lastRouteRequest: { position: AQUI, ts: AHORA - despues } };
  const respuesta = tomar(muestra(metros), { estado });
  expect(respuesta.trazarDesde !== undefined).toBe(esperado);
  // A refused request leaves the old time in place; otherwise frequent fixes would keep pushing
  // the 12 s wait ahead.
  expect(respuesta.estado.lastRouteRequest?.ts).toBe(esperado ? AHORA : AHORA - despues);
});

// The end at 31 m is within the 32 m radius. An index of 9 is first brought back to the last step,
// 1.
test("the guide goes on near the end of a step, never past the last", () => {
  const fines = [pointAhead(AQUI, 0, 31), pointAhead(AQUI, 0, 500)];
  expect(advanceStepIndex(fines, 0, AQUI)).toBe(1);
  expect(advanceStepIndex(fines, 1, pointAhead(AQUI, 0, 500))).toBe(1);
  expect(advanceStepIndex(fines, 9, AQUI)).toBe(1);
  expect(advanceStepIndex([], 0, AQUI)).toBe(0);
});

test("a route starts from an exact position: a fresh one at hand, else the first of 100 m", () => {
  const ultima = { position: AQUI, ts: AHORA - 3000, accuracy: 35 };
  expect(sirveUltimaPosicion(ultima, AHORA)).toBe(true);
  expect(sirveUltimaPosicion({ ...ultima, accuracy: 41 }, AHORA)).toBe(false);
  expect(aceptarPosicionPrecisa(muestra(0, { accuracy: 120 }), AHORA, null, AHORA)).toBeNull();
  expect(aceptarPosicionPrecisa(muestra(0, { accuracy: 60 }), AHORA, null, AHORA)?.accuracy).toBe(60);
  // This sample is recent enough by itself, but 1 s older than the known fix, which is handed back
  // as the same object.
  expect(aceptarPosicionPrecisa(muestra(9), AHORA - 4000, ultima, AHORA)).toBe(ultima);
});

describe("a route of many stops", () => {
  const paradas = Array.from({ length: 30 }, (_, i) => pointAhead(AQUI, 90, i * 1000));

  test("asks for the first 24 and the last", () => {
    expect(paradasPorTrazar(paradas)).toEqual([...paradas.slice(0, 24), paradas[29]]);
    expect(paradasPorTrazar(paradas.slice(0, 2))).toHaveLength(2);
  });

  // 25 stops of 15 minutes make 375 minutes, or 6h 15min, on top of the 3720 s of driving.
  test("adds a quarter of an hour at each", () => {
    const ruta = { trazo: [], tramos: [{ metros: 12_400, segundos: 3720, pasos: [] }] };
    expect(resumirRuta(ruta, 25)).toEqual({
      travelTime: "1h 2min",
      serviceTime: "6h 15min",
      totalTime: "7h 17min",
      distance: "12.4 km",
    });
  });

  // 1000 m straight becomes 1300 m with the street factor of 1.3, and at 25 km/h that takes 187 s.
  // A bearing near 90 divided by 45 rounds to 2, "oriente".
  test("can be estimated without a directions service", () => {
    const { tramos } = trazarEnLineaRecta(paradas.slice(0, 3));
    expect(tramos.map(({ metros, segundos }) => [metros, segundos])).toEqual([
      [1300, 187],
      [1300, 187],
    ]);
    expect(tramos[0]?.pasos.map(({ instruccion }) => instruccion)).toEqual([
      "Sal hacia el oriente",
      "Continúa hacia el oriente hasta tu destino",
    ]);
  });
});
