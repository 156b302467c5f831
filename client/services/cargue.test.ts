// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { ResultadoDeCargue } from "#domain/cargue/funciones";
import { leerTabla, type Tabla } from "#domain/cargue/tabla";
import { failure, fake, resetFake } from "../testing/fakeSession";
import { cargarLista, revisarLista } from "./cargue";

// Vitest hoists this above the imports, so the code under test gets the same fake module whose
// answers and calls are used here.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

/** By request, what it has stored. */
const guardadas = new Map<unknown, string[]>();

// The second test swaps fake.answer, so it is set anew before each test, along with an empty
// store.
beforeEach(() => {
  resetFake();
  guardadas.clear();
  fake.answer = (_nombre, { tabla, soloRevisar, requestId }) => {
    const { filas } = tabla as Tabla;
    const cambian = filas.filter(({ celdas }) => celdas[1] !== "igual");
    // Keyed by request: the same id sent again overwrites its entry, while a new id for the same
    // rows would show up as a second one.
    if (!soloRevisar)
      guardadas.set(
        requestId,
        filas.map(({ celdas: [codigo = ""] }) => codigo),
      );
    // habia gives each line its own number as value, so a test can tell which lines a later
    // request carries.
    return {
      nuevos: 0,
      cambiados: cambian.length,
      iguales: filas.length - cambian.length,
      errores: [],
      ignoradas: ["Color"],
      avisos: [{ sobre: "EXISTENCIAS", cuantos: cambian.length }],
      cambian: cambian.map(({ linea }) => linea),
      habia: Object.fromEntries(filas.map(({ linea }) => [linea, linea])),
      revisadaEn: 1,
      repetido: false,
    } satisfies ResultadoDeCargue;
  };
});

const unaLista = (filas: readonly string[]) =>
  leerTabla(["Código;Nombre;Existencias;Color", ...filas].join("\n"));
const muchas = (cuantas: number, nombre: string) =>
  Array.from({ length: cuantas }, (_, i) => `P${i};${nombre};7;rojo`);

test("of a list that is longer than the server takes, only what it changes is sent, whole", async () => {
  const revisada = await revisarLista(
    "PRODUCTOS",
    unaLista([...muchas(12_000, "igual"), "A;Otro;7", "B;Otro;7"]),
  );
  expect(revisada.resultado).toMatchObject({
    cambiados: 2,
    iguales: 12_000,
    ignoradas: ["Color"],
    avisos: [{ sobre: "EXISTENCIAS", cuantos: 2 }],
  });
  // Drops the calls of the review, so that the check below sees those of the load alone.
  fake.calls.length = 0;
  const resultado = await cargarLista(revisada, () => undefined);
  expect(resultado).toEqual({ nuevos: 0, cambiados: 2, iguales: 12_000, errores: [] });
  expect(fake.calls).toMatchObject([{ request: { habia: { 12002: 12_002, 12003: 12_003 } } }]);
  expect([...guardadas.values()]).toEqual([["A", "B"]]);
});

test("a long list of changes goes on where its answer was lost, and stores nothing twice", async () => {
  const revisada = await revisarLista("PRODUCTOS", unaLista(muchas(6_001, "Otro")));
  const { answer } = fake;
  const cuantas: number[] = [];
  fake.answer = (nombre, solicitud) => {
    const respuesta = answer(nombre, solicitud);
    // Thrown after the answer was worked out: the third part is stored already, but the caller
    // never hears of it. That is why progress stops at 2,000 below.
    if (guardadas.size === 3) throw failure("functions/unavailable");
    return respuesta;
  };
  await expect(cargarLista(revisada, (filas) => cuantas.push(filas))).rejects.toThrow();
  expect(cuantas).toEqual([1_000, 2_000]);
  fake.answer = answer;
  expect(await cargarLista(revisada, (filas) => cuantas.push(filas))).toMatchObject({ cambiados: 6_001 });
  expect(cuantas.at(-1)).toBe(6_001);
  // Flattened without removing duplicates: had the third part gone out again under another id, its
  // codes would stand here twice.
  expect([...guardadas.values()].flat().toSorted()).toEqual(
    muchas(6_001, "")
      .map((fila) => fila.split(";")[0])
      .toSorted(),
  );
});

test("a code that stands in two parts of a long list is told as in one", async () => {
  const { resultado } = await revisarLista("PRODUCTOS", unaLista([...muchas(6_000, "Otro"), " p3 ;Otro;7"]));
  expect(resultado.errores).toEqual([{ linea: 6_002, motivo: "El código P3 ya está en la línea 5." }]);
});
