// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { abrirOficina } from "../../testing/oficina";
import { cambiar, raiz } from "../estado/raiz";
import { manejadoresMapa } from "./mapa";

// Vitest moves this above the imports, so the handlers load with the fake session already in
// place.
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

const { handleOpenClientMap, handleOpenMapsRoute, onOpenMap } = manejadoresMapa;

const abierta = vi.fn();
let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  // Clears the calls of the test before; the tests read mock.calls[0] and count calls.
  abierta.mockReset();
  vi.stubGlobal("open", abierta);
});

const clientes = (cuantos: number, gps: (i: number) => object) =>
  Array.from({ length: cuantos }, (_, i) => ({ id: `C${i}`, codigo: `C${i}`, nombre: "Tienda", ...gps(i) }));

test("a route opens with the first ten points, the last of them as its end", () => {
  // Latitudes run from 4 to 4.11 for twelve clients. The tenth, 4 + 9/100 = 4.09, becomes the
  // destination, and the nine before it, 4 to 4.08, the waypoints. The longitude is text on
  // purpose of the check: it has to be read as a number's equal.
  cambiar("bases", { clientes: clientes(12, (i) => ({ gps_lat: 4 + i / 100, gps_lon: "-74.5" })) });
  handleOpenMapsRoute();
  const [direccion, ventana, rasgos] = abierta.mock.calls[0] ?? [];
  const { pathname, searchParams } = new URL(direccion);
  expect(pathname).toMatch(/\/maps\/dir\/$/);
  expect(Object.fromEntries(searchParams)).toMatchObject({
    api: "1",
    travelmode: "driving",
    destination: "4.09,-74.5",
    waypoints: expect.stringMatching(/^4,-74\.5\|4\.01,-74\.5\|(?:[^|]+\|){6}4\.08,-74\.5$/),
  });
  expect([ventana, rasgos]).toEqual(["_blank", "noopener,noreferrer"]);
  expect(avisos).toEqual([
    "warning: Google Maps abre máximo 10 puntos desde aquí. La ruta tiene 12 clientes con GPS.",
  ]);
});

test("one client whose link alone tells the place is a route, clients without a place are none", () => {
  // A latitude without a longitude is no position, so the pair is taken from the link, after its
  // @.
  cambiar("bases", { clientes: clientes(1, () => ({ gps_lat: 0, gps_url: "https://m/@4.71,-74.07,15z" })) });
  handleOpenMapsRoute();
  const { searchParams } = new URL(abierta.mock.calls[0]?.[0]);
  expect([searchParams.get("destination"), searchParams.get("waypoints")]).toEqual(["4.71,-74.07", null]);
  cambiar("bases", { clientes: clientes(3, () => ({})) });
  handleOpenMapsRoute();
  // Still the one call from the first half: the clients without a place opened nothing.
  expect(abierta).toHaveBeenCalledOnce();
  expect(avisos).toEqual(["warning: No hay clientes con GPS válido para trazar la ruta."]);
});

test("a position that is only looked at can't be confirmed", () => {
  const alConfirmar = vi.fn();
  onOpenMap(4.5, -74, "view", alConfirmar);
  expect(raiz().mapa).toMatchObject({ modo: "view", alConfirmar: null, cliente: { gps_lat: 4.5 } });
  onOpenMap(4.5, -74, "edit", alConfirmar);
  expect(raiz().mapa).toMatchObject({ modo: "edit", alConfirmar });
  // The same spy stands in for stopPropagation. One call in all therefore also shows that neither
  // onOpenMap confirmed anything by itself.
  handleOpenClientMap({ stopPropagation: alConfirmar }, "C9");
  expect(alConfirmar).toHaveBeenCalledOnce();
  expect(avisos).toEqual(["warning: Este cliente no tiene una ubicación GPS guardada."]);
});
