// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DocumentRecord, Fields } from "#domain/documents";
import { useRutaDiariaVendedor } from "./useRutaDiariaVendedor";

/**
 * The two callbacks that the hook hands to subscribeLocalRoutes; through them a test plays the
 * part of the feed.
 */
interface Feed {
  traer: (rutas: DocumentRecord[], cierta: boolean) => void;
  fallar: (error: unknown) => void;
}
/**
 * Vitest lifts vi.mock above the imports, so the map that its factory uses has to be hoisted as
 * well.
 */
const feeds = vi.hoisted(() => ({ abiertos: new Map<string, unknown>() }));
// Scoped storage stays real, so that copies of routes truly pass through localStorage from one
// opening to the next.
vi.mock("../../data", async () => ({
  ...(await vi.importActual("../../data/dispositivo/scopedStorage")),
  subscribeLocalRoutes(coleccion: string, traer: Feed["traer"], fallar: Feed["fallar"]) {
    const feed = { traer, fallar };
    feeds.abiertos.set(coleccion, feed);
    // Takes out its own feed only. When a second hook has subscribed to the same collection
    // meanwhile, the late end of the first must not remove the newer entry.
    return () => feeds.abiertos.get(coleccion) === feed && feeds.abiertos.delete(coleccion);
  },
}));

const DIA = "2026-03-10";
const feed = (coleccion: string) => feeds.abiertos.get(coleccion) as Feed;
/**
 * With cierta false the list counts as the device's own, with true as the server's word.
 */
const traerComo = (cierta: boolean, coleccion: string, rutas: Fields[]) =>
  act(() =>
    feed(coleccion).traer(
      rutas.map((data, i) => ({ id: `r${i}`, data })),
      cierta,
    ),
  );
const traer = (coleccion: string, ...rutas: Fields[]) => traerComo(true, coleccion, rutas);
const ruta = { fecha: DIA, activa: true, vendedor_id: "ana", clientes_ordenados: [{ codigo: "C1" }] };

const abrir = (cambios: object = {}) =>
  renderHook((props) => useRutaDiariaVendedor(props), {
    initialProps: {
      habilitado: true,
      usuarioId: "ana",
      nombreSesion: "Ana Ruiz",
      fecha: DIA,
      usuarios: [],
      cargandoUsuarios: false,
      clientes: [{ id: "C1", codigo: "C1", nombre_negocio: "La Esquina" }],
      ...cambios,
    },
  });

beforeEach(() => {
  localStorage.clear();
  feeds.abiertos.clear();
  // The hook logs each failure of a feed, and these tests cause some on purpose.
  vi.spyOn(console, "error").mockReturnValue();
});

test("yesterday's phone shows today's route before the network does, and keeps it when that fails", () => {
  const primera = abrir();
  expect(primera.result.current).toMatchObject({ cargandoRuta: true, estadoRutaActual: "loading" });
  // One collection is enough to make the route ready and to store it, though the other hasn't
  // answered yet.
  traer("rutas_optimizadas", ruta);
  expect(primera.result.current).toMatchObject({
    estadoRutaActual: "ready",
    rutaMostrada: [{ cliente: "La Esquina" }],
  });
  primera.unmount();

  // No feed has brought anything here: the route comes from the copy that the first opening left.
  const sinRed = abrir().result;
  expect(sinRed.current).toMatchObject({ cargandoRuta: false, estadoRutaActual: "ready" });
  // "failed" and a route on the screen go together; the state tells of the feeds, not of what is
  // shown.
  act(() => feed("rutas").fallar(new Error("Sin conexión.")));
  expect(sinRed.current).toMatchObject({ estadoRutaActual: "failed", errorRuta: "Sin conexión." });
  expect(sinRed.current.rutaMostrada).toHaveLength(1);
  // The retry subscribes anew, so the answers below go to new feeds. Only when both collections
  // have answered for certain may the remembered route go.
  act(() => sinRed.current.reintentarRuta());
  traer("rutas");
  traer("rutas_optimizadas");
  // Both have answered: there is none today.
  expect(sinRed.current).toMatchObject({ estadoRutaActual: "ready", rutaActiva: null, errorRuta: null });
  // The empty answers above were stored as null for this day. That alone isn't enough for
  // yaSinRuta: a feed must have failed too.
  const otraVez = abrir().result;
  // He isn't sent elsewhere while his route may still come.
  expect(otraVez.current).toMatchObject({ rutaMostrada: [], yaSinRuta: false });
  act(() => feed("rutas").fallar(new Error("Sin conexión.")));
  expect(otraVez.current).toMatchObject({ errorRuta: "Sin conexión.", yaSinRuta: true });
});

test("a list that the device stored before the route was planned takes neither the route nor its notice away", () => {
  const primera = abrir();
  traer("rutas", ruta);
  primera.unmount();

  const { result } = abrir();
  const abrirCopias = () => {
    for (const coleccion of ["rutas", "rutas_optimizadas"]) traerComo(false, coleccion, []);
  };
  // Empty lists with cierta false don't complete the answer, so the copy stays on the screen.
  abrirCopias();
  expect(result.current.rutaMostrada).toHaveLength(1);
  act(() => feed("rutas").fallar(new Error("Sin conexión.")));
  // The same lists once more, now after a failure: they must not clear its message either.
  abrirCopias();
  expect(result.current).toMatchObject({
    errorRuta: "Sin conexión.",
    rutaMostrada: [{ cliente: "La Esquina" }],
  });
  // The copy in storage has survived as well, not only the one in memory.
  expect(abrir().result.current.rutaMostrada).toHaveLength(1);
});

test("another day and another seller begin anew, and the device forgets the days before", () => {
  const { result, rerender } = abrir();
  traer("rutas", ruta);
  const props = {
    habilitado: true,
    usuarioId: "ana",
    nombreSesion: "Ana Ruiz",
    fecha: "2026-03-11",
    usuarios: [],
  };
  rerender({ ...props, cargandoUsuarios: false, clientes: [] });
  // The route of the 10th is gone at the first render with the new date, before any feed has
  // answered for it.
  expect(result.current).toMatchObject({ rutaActiva: null, cargandoRuta: true });
  traer("rutas", { ...ruta, fecha: "2026-03-11" });
  // Storing the route of the 11th removes the copies of other days under the same prefix.
  expect(Object.keys(localStorage).filter((clave) => clave.includes(DIA))).toEqual([]);
  rerender({ ...props, habilitado: false, cargandoUsuarios: false, clientes: [] });
  expect(result.current).toMatchObject({ estadoRutaActual: "idle", historialRutas: [] });
  // Switching the hook off ends both subscriptions.
  expect(feeds.abiertos.size).toBe(0);
});
