/*
 * Drives a Recorrido by a fake clock, with a device, a map and a directions service made of plain
 * objects, and checks its state, the camera and the requests for routes. unRecorrido builds one
 * such screen per test. Its `trazar` presses the button, waits until a watch is registered and
 * only then delivers a first measurement, since one sent earlier would reach nobody. `medir`
 * stamps samples with the fake time, so a test that needs time to pass has to advance the clock
 * itself.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { distanceMeters, type Posicion, pointAhead } from "#domain/mapas/geometria";
import type { MuestraGps } from "#domain/mapas/muestraGps";
import { type RutaTrazada, trazarEnLineaRecta } from "#domain/mapas/rutaTrazada";
import { type Camara, FalloRuta, type Mapa } from "../adaptador";
import { FalloPosicion, type FuentePosicion } from "../posicion/fuente";
import { duracionDeslizamiento } from "./deslizamiento";
import { Recorrido } from "./Recorrido";

const SALIDA: Posicion = { lat: 4.4389, lng: -75.2322 };
/**
 * 2900 m due east of the start: hence the heading of 90 and the drive's 290 stretches of 10 m.
 */
const TIENDA = pointAhead(SALIDA, 90, 2900);

beforeEach(() => {
  // Advancing these timers moves `Date.now()` too, by which samples and route requests are
  // stamped.
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});

/** A screen with a map that remembers its camera, a device that a test drives, and a directions service. */
function unRecorrido(trazarRuta = async (paradas: readonly Posicion[]) => trazarEnLineaRecta(paradas)) {
  // The watches that are running. Stopping one removes it, so the size of the set tells whether
  // anything still listens to the device.
  const vigilancias = new Set<{
    medir: (muestra: MuestraGps, ts: number) => void;
    fallar: (fallo: FalloPosicion) => void;
  }>();
  const fuente: FuentePosicion = {
    pedirPermiso: async () => undefined,
    vigilar(_, medir, fallar) {
      const vigilancia = { medir, fallar };
      vigilancias.add(vigilancia);
      return () => vigilancias.delete(vigilancia);
    },
  };
  const camara: Partial<Camara> = {};
  // Merges, so that `camara` holds the last value given for each member, whichever call brought
  // it.
  const mover = (cambios: Partial<Camara>) => void Object.assign(camara, cambios);
  // Throws, so that a call to a part of the map these tests don't count on doesn't pass unnoticed.
  const sinUso = () => {
    throw new Error("not needed here");
  };
  const mapa: Mapa = {
    camara: sinUso,
    moverCamara: mover,
    desplazar: (centro) => mover({ centro }),
    encuadrar: () => undefined,
    cambiarGestos: sinUso,
    ajustarTamano: sinUso,
    ponerMarcador: sinUso,
    ponerLinea: sinUso,
    quitar: sinUso,
  };
  // Where and when each route was asked for, noted before the answer, so failed requests count as
  // well.
  const trazos: { desde: Posicion; ts: number }[] = [];
  const recorrido = new Recorrido(TIENDA, fuente);
  recorrido.conectar(mapa, (paradas) => {
    const [desde = SALIDA] = paradas;
    trazos.push({ desde, ts: Date.now() });
    return trazarRuta(paradas);
  });

  const medir = async ({ lat, lng }: Posicion, otros: Partial<MuestraGps> = {}) => {
    for (const vigilancia of vigilancias) {
      vigilancia.medir({ latitude: lat, longitude: lng, accuracy: 10, ...otros }, Date.now());
    }
    // Zero milliseconds: the clock stands still, but promises that are ready get their turn.
    await vi.advanceTimersByTimeAsync(0);
  };
  const trazar = async () => {
    // Not awaited: it ends only after the measurement below, so waiting here would hang the test.
    void recorrido.startRouteTrace();
    await vi.advanceTimersByTimeAsync(0);
    await medir(SALIDA);
  };
  return { recorrido, camara, trazos, vigilancias, medir, trazar, estado: () => recorrido.estado.getState() };
}

test("a drive to the client: bounded requests, the guide goes on, the camera looks ahead", async () => {
  const { recorrido, camara, trazos, medir, trazar, estado } = unRecorrido();
  await trazar();
  expect(estado()).toMatchObject({ localizando: false, posicion: SALIDA, paso: 0 });
  recorrido.toggleNavigation();
  expect(camara.zoom).toBe(18);

  const pasos = new Set<number>();
  // 10 m in each second agrees with the speed of 10 that the sample reports.
  for (let metros = 10; metros <= 2900; metros += 10) {
    await vi.advanceTimersByTimeAsync(1000);
    await medir(pointAhead(SALIDA, 90, metros), { speed: 10 });
    pasos.add(estado().paso);
  }
  // A set keeps the order of arrival: step 0 came first, then step 1, and no other was seen.
  expect([...pasos]).toEqual([0, 1]);
  expect(estado().paso).toBe(1);
  expect(estado().rumbo).toBeCloseTo(90, 0);
  expect(distanceMeters(estado().posicion ?? SALIDA, TIENDA)).toBeLessThan(1);
  // The camera's centre lies 20 m past the car along its heading. `ajustarPantalla` is not called
  // here, so the wide lookahead applies.
  expect(distanceMeters(camara.centro ?? SALIDA, pointAhead(TIENDA, 90, 20))).toBeLessThan(1);
  // At 10 m/s the 12 seconds between requests weigh more than the 35 m: they make 120 m, and 2900
  // / 120 gives about 24 requests.
  expect(trazos.length).toBeGreaterThan(20);
  // `slice(1)` shifts the indices by one, so `trazos[indice]` is the request just before `trazo`.
  for (const [indice, trazo] of trazos.slice(1).entries()) {
    const anterior = trazos[indice] ?? trazo;
    expect(trazo.ts - anterior.ts).toBeGreaterThanOrEqual(12_000);
    expect(distanceMeters(trazo.desde, anterior.desde)).toBeGreaterThanOrEqual(35);
  }
});

test("whoever looks elsewhere is left alone until he asks to be brought back", async () => {
  const { recorrido, camara, medir, trazar, estado } = unRecorrido();
  await trazar();
  recorrido.toggleNavigation();
  recorrido.soltarCamara();
  // Stands for the user's drag. The next measurement must leave this centre as it is.
  camara.centro = TIENDA;
  await medir(pointAhead(SALIDA, 90, 50));
  expect([estado().siguiendo, camara.centro]).toEqual([false, TIENDA]);
  recorrido.recenterNavigation();
  expect(estado().siguiendo).toBe(true);
  // 50 m driven and 20 m of lookahead make about 70, whereas the shop, where the camera was left,
  // is 2900 m away.
  expect(distanceMeters(camara.centro, SALIDA)).toBeLessThan(80);
});

test("stopping lets go of everything, and the next route starts afresh", async () => {
  const { recorrido, camara, vigilancias, trazar, estado } = unRecorrido();
  await trazar();
  recorrido.toggleNavigation();
  // The watch that looked for the start has ended; this one belongs to the navigation.
  expect(vigilancias.size).toBe(1);
  recorrido.toggleNavigation();
  expect(vigilancias.size).toBe(0);
  expect(estado()).toMatchObject({ navegando: false, ruta: null, rumbo: null, siguiendo: true });
  expect(camara).toEqual({ centro: TIENDA, zoom: 16, rumbo: 0, inclinacion: 0 });
});

describe("a route", () => {
  test.each([
    [new FalloRuta("ZERO_RESULTS"), "No encontramos una ruta en carro hasta este cliente."],
    [new FalloRuta("MAX_ROUTE_LENGTH_EXCEEDED"), "No se pudo trazar la ruta (MAX_ROUTE_LENGTH_EXCEEDED)."],
  ])("that can't be found says why: %s", async (fallo, aviso) => {
    const { trazar, estado } = unRecorrido(() => Promise.reject(fallo));
    await trazar();
    expect(estado()).toMatchObject({ aviso, ruta: null, localizando: false });
  });

  test("that was asked for before the stop comes too late", async () => {
    // Keeps the resolvers, so that the test decides when the directions service answers.
    const respuestas: ((ruta: RutaTrazada) => void)[] = [];
    const { recorrido, trazar, estado } = unRecorrido(() => new Promise((listo) => respuestas.push(listo)));
    await trazar();
    // Clears the pending request, so the answer below no longer matches it and is dropped.
    recorrido.stopTracking();
    respuestas[0]?.(trazarEnLineaRecta([SALIDA, TIENDA]));
    await vi.advanceTimersByTimeAsync(0);
    expect(estado().ruta).toBeNull();
  });

  test("doesn't outlive a move of the pin: it would lead to the old place", async () => {
    const { recorrido, trazar, estado } = unRecorrido();
    await trazar();
    expect(estado().ruta).not.toBeNull();
    // Without navigation a new destination discards the route at once; during a drive it would
    // stay.
    recorrido.moverDestino(pointAhead(TIENDA, 0, 300));
    expect(estado().ruta).toBeNull();
  });
});

test("two quick presses look for one position, and a failure frees the button", async () => {
  const { recorrido, vigilancias, estado } = unRecorrido();
  void recorrido.startRouteTrace();
  // The first call notes its search before it waits for anything, so this one returns immediately.
  void recorrido.startRouteTrace();
  await vi.advanceTimersByTimeAsync(0);
  expect([vigilancias.size, estado().localizando]).toEqual([1, true]);
  for (const { fallar } of vigilancias) fallar(new FalloPosicion("Activa la ubicación."));
  await vi.advanceTimersByTimeAsync(0);
  expect(estado()).toMatchObject({ localizando: false, aviso: "Activa la ubicación." });
});

// The glide takes 0.7 of the interval, kept between 180 and 600 ms: 1000 gives 700, cut to 600;
// 200 gives 140, raised to 180. The other rows are 0 because they exceed 10 s or 200 m, or stay
// under 0.1 m.
test.each([
  ["a second apart", 1000, 10, 600],
  ["200 ms apart", 200, 3, 180],
  ["15 s apart", 15_000, 100, 0],
  ["250 m away", 1000, 250, 0],
  ["in the same place", 1000, 0.05, 0],
])("the car glides between fixes %s", (_caso, intervalo, metros, duracion) => {
  expect(duracionDeslizamiento({ desde: SALIDA, hasta: pointAhead(SALIDA, 0, metros), intervalo })).toBe(
    duracion,
  );
});
