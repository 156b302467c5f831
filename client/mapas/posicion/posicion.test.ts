/*
 * Runs the search for an exact position against both sources, each built on a fake device. The
 * tests start a search with `buscar`, let pending promises run with `dejarPasar`, make the device
 * report or fail, and then read what became of the search. Time is faked, so limits of many
 * seconds pass at once and can be checked to the millisecond. The fakes also record which watches
 * are open or released, since a search must not leave one running.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { MuestraGps } from "#domain/mapas/muestraGps";
import type { NativeFix, NativeGeolocation } from "../../ui/platform";
import type { FuentePosicion } from "./fuente";
import { posicionNavegador } from "./navegador";
import { getPreciseCurrentPosition } from "./posicionPrecisa";
import { posicionTelefono } from "./telefono";

const AHORA = 1_700_000_000_000;
const AQUI: MuestraGps = { latitude: 4.4389, longitude: -75.2322, accuracy: 12 };
const SIN_PRECISION =
  "No se pudo obtener una ubicación precisa. Comprueba la señal y que la ubicación precisa esté activada.";

beforeEach(() => {
  // The faked clock also sets `Date.now()`, which gives samples their default time; an age such as
  // `AHORA - 20_000` is therefore exact.
  vi.useFakeTimers({ now: AHORA });
});

/** A browser that reports what a test tells it to. */
function navegador() {
  // Holds the open watches by id: `clearWatch` removes its entry, so a size of 0 means that
  // nothing is being watched any more.
  const vigilancias = new Map<number, { medir: PositionCallback; fallar: (codigo: number) => void }>();
  let siguiente = 0;
  const geolocalizacion: Geolocation = {
    getCurrentPosition: () => undefined,
    watchPosition(medir, fallar) {
      const causa = { PERMISSION_DENIED: 1, POSITION_UNAVAILABLE: 2, TIMEOUT: 3, message: "" } as const;
      vigilancias.set(siguiente, { medir, fallar: (code) => fallar?.({ ...causa, code }) });
      return siguiente++;
    },
    clearWatch: (id) => void vigilancias.delete(id),
  };
  const medir = (muestra: MuestraGps, timestamp = Date.now()) => {
    // A browser's coordinates have all these fields, with null for what it can't tell, while a
    // sample here names only some.
    const ausentes = { altitude: null, altitudeAccuracy: null, heading: null, speed: null };
    const coords = { ...ausentes, ...muestra };
    const toJSON = () => ({});
    for (const vigilancia of vigilancias.values()) {
      vigilancia.medir({ coords: { ...coords, heading: null, speed: null, toJSON }, timestamp, toJSON });
    }
  };
  const fallar = (codigo: number) => {
    for (const vigilancia of vigilancias.values()) vigilancia.fallar(codigo);
  };
  return { fuente: posicionNavegador(geolocalizacion), vigilancias, medir, fallar };
}

/** The phone's own positioning: what it answers about its permission, and then reports. */
function telefono(permisos: [comprobado: string, respondido?: string] = ["granted"]) {
  // `avisos` gets one callback for each watch started, `sueltas` the id of each one released. The
  // ids count from "v1" in the order of starting.
  const avisos: ((fix: NativeFix | null, fallo?: unknown) => void)[] = [];
  const sueltas: string[] = [];
  const nativa: NativeGeolocation = {
    checkPermissions: async () => ({ location: permisos[0] }),
    // Without a second answer the question counts as denied.
    requestPermissions: async () => ({ location: permisos[1] ?? "denied" }),
    async watchPosition(_, alMedir) {
      avisos.push(alMedir);
      return `v${avisos.length}`;
    },
    clearWatch: async ({ id }) => void sueltas.push(id),
  };
  const fallar = (code: string) => {
    // The phone reports failures through the same callback as positions, with null in place of the
    // fix.
    for (const avisar of avisos) avisar(null, { code });
  };
  return { nativa, fuente: posicionTelefono(nativa), avisos, sueltas, fallar };
}

/** What became of a search: its position, or the sentence for the user. */
function buscar(fuente: FuentePosicion, signal = new AbortController().signal) {
  // An object, filled in when the promise settles, so a test can look at it several times. It
  // holds "buscando" while the search goes on, then a number for success or a sentence for
  // failure.
  const busqueda: { resultado: unknown } = { resultado: "buscando" };
  getPreciseCurrentPosition({ fuente, ultima: () => null, signal }).then(
    (fix) => {
      busqueda.resultado = fix.accuracy;
    },
    (fallo: Error) => {
      busqueda.resultado = fallo.message;
    },
  );
  return busqueda;
}

/**
 * With 0 no time passes, but promises that are ready get their turn.
 */
const dejarPasar = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

describe("in a browser", () => {
  test("waits for a fresh and exact fix, then stops watching", async () => {
    const { fuente, vigilancias, medir } = navegador();
    const busqueda = buscar(fuente);
    // `pedirPermiso` answers with a promise, so the watch starts only after this; a report made
    // earlier would reach nobody.
    await dejarPasar();
    // Neither sample may end the search: this one is accurate only to 120 metres, and the next is
    // exact to 12 but 20 seconds old. The later one, fresh and within 60 metres, does.
    medir({ ...AQUI, accuracy: 120 });
    medir(AQUI, AHORA - 20_000);
    await dejarPasar();
    expect(busqueda.resultado).toBe("buscando");
    medir({ ...AQUI, accuracy: 60 });
    await dejarPasar();
    expect(busqueda.resultado).toBe(60);
    expect(vigilancias.size).toBe(0);
  });

  test("a refused permission ends the search at once, a lost signal at the limit", async () => {
    const negado = navegador();
    const busqueda = buscar(negado.fuente);
    await dejarPasar();
    negado.fallar(1);
    await dejarPasar();
    expect(busqueda.resultado).toBe("Activa el permiso de ubicación del navegador para trazar la ruta.");

    const sinSenal = navegador();
    const otra = buscar(sinSenal.fuente);
    await dejarPasar();
    sinSenal.fallar(2);
    // One millisecond short of the limit: 19,999 + 1 = 20,000. The lost signal is `pasajero`, so
    // the search has to outlast it.
    await dejarPasar(19_999);
    expect(otra.resultado).toBe("buscando");
    await dejarPasar(1);
    expect(otra.resultado).toBe(SIN_PRECISION);
    expect(sinSenal.vigilancias.size).toBe(0);
  });

  test("without positioning, or with one that refuses to start", async () => {
    const ausente = buscar(posicionNavegador(undefined));
    const { fuente } = navegador();
    // Permission comes from the working source and only `vigilar` is replaced, so the failure can
    // come only from the throwing `watchPosition`.
    const rota = buscar({
      ...fuente,
      vigilar: posicionNavegador({
        getCurrentPosition: () => undefined,
        clearWatch: () => undefined,
        watchPosition: () => {
          throw new Error("blocked by a policy");
        },
      }).vigilar,
    });
    await dejarPasar();
    expect(ausente.resultado).toBe("Este navegador no soporta ubicación en tiempo real.");
    expect(rota.resultado).toBe("No se pudo iniciar la ubicación del navegador.");
  });

  test("a cancelled search asks nobody any more", async () => {
    const { fuente, vigilancias } = navegador();
    const cancelacion = new AbortController();
    buscar(fuente, cancelacion.signal);
    await dejarPasar();
    expect(vigilancias.size).toBe(1);
    // No position or failure was reported, so only the abort can have closed the watch.
    cancelacion.abort();
    await dejarPasar();
    expect(vigilancias.size).toBe(0);
  });
});

describe("inside the Android application", () => {
  test.each([
    ["OS-PLUG-GLOC-0003", "Permite la ubicacion de la app para poder trazar la ruta."],
    ["OS-PLUG-GLOC-0007", "Activa la ubicacion del telefono para poder trazar la ruta."],
    ["OS-PLUG-GLOC-0017", "Activa la ubicacion del telefono para poder trazar la ruta."],
    ["OS-PLUG-GLOC-0008", "El uso de ubicacion esta restringido en este dispositivo."],
    ["OS-PLUG-GLOC-9999", "No se pudo obtener tu ubicacion actual para trazar la ruta."],
  ])("the failure %s says what to do", async (codigo, frase) => {
    const { fuente, fallar, sueltas } = telefono();
    const busqueda = buscar(fuente);
    await dejarPasar();
    fallar(codigo);
    await dejarPasar();
    expect(busqueda.resultado).toBe(frase);
    // The failed search has to release its watch as well, and just once.
    expect(sueltas).toEqual(["v1"]);
  });

  test.each(["OS-PLUG-GLOC-0002", "OS-PLUG-GLOC-0010"])("%s is waited out", async (codigo) => {
    const { fuente, fallar } = telefono();
    const busqueda = buscar(fuente);
    await dejarPasar();
    fallar(codigo);
    await dejarPasar(19_999);
    expect(busqueda.resultado).toBe("buscando");
    await dejarPasar(1);
    expect(busqueda.resultado).toBe(SIN_PRECISION);
  });

  test("a refused permission starts no watch, a granted one does", async () => {
    // "prompt" means that the user hasn't decided yet; the second word is his answer when asked.
    const negado = telefono(["prompt", "denied"]);
    const busqueda = buscar(negado.fuente);
    const concedido = telefono(["prompt", "granted"]);
    buscar(concedido.fuente);
    await dejarPasar();
    expect(busqueda.resultado).toBe("Permite la ubicacion de la app para poder trazar la ruta.");
    expect([negado.avisos.length, concedido.avisos.length]).toEqual([0, 1]);
  });

  test("a watch whose id comes after the end is stopped all the same", async () => {
    const { nativa, sueltas } = telefono();
    const { promise, resolve } = promesaAbierta();
    const fuente = posicionTelefono({ ...nativa, watchPosition: () => promise });
    const dejar = fuente.vigilar(
      "seguir",
      () => undefined,
      () => undefined,
    );
    // Stopped while the id is still pending, so there is nothing to release yet. Once "tardía"
    // arrives, the source has to release it by itself, or the phone would go on positioning.
    dejar();
    resolve("tardía");
    await dejarPasar();
    expect(sueltas).toEqual(["tardía"]);
  });
});

function promesaAbierta() {
  // A placeholder for the type's sake: the promise runs its function at once, so the real
  // `resolve` is in place before the return.
  let resolve: (id: string) => void = () => undefined;
  const promise = new Promise<string>((cumplir) => {
    resolve = cumplir;
  });
  return { promise, resolve };
}
