// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { announceReturn } from "../base/network";
import { useLectura } from "./useLectura";
import { type Pagina, useLecturaPaginada } from "./useLecturaPaginada";

/** Questions that are answered when the test says so, in any order. */
function preguntas<Data>() {
  // The index is the order of asking, from 0, and the tests name questions by it.
  const abiertas: { responder: (data: Data) => Promise<void>; fallar: () => Promise<void> }[] = [];
  const ask = () =>
    new Promise<Data>((resolve, reject) => {
      abiertas.push({
        // The async `act` lets the promise's followers and their renders finish before the test
        // goes on.
        responder: (data) => act(async () => resolve(data)),
        fallar: () => act(async () => reject(new Error("sin red"))),
      });
    });
  // Throws when the question doesn't exist, so a read that was expected but not made fails with
  // its number.
  const pregunta = (numero: number) => {
    const abierta = abiertas[numero];
    if (!abierta) throw new Error(`Question ${numero} was never asked`);
    return abierta;
  };
  return { ask, pregunta, cuantas: () => abiertas.length };
}

test("only the newest question of the present key is heard", async () => {
  const { ask, pregunta } = preguntas<string>();
  const { result, rerender } = renderHook(({ key }) => useLectura({ key, ask }), {
    initialProps: { key: "A" },
  });
  // The question for "A" is number 0 and still open; "B" asks number 1. They are answered in
  // reverse, and the late answer for "A" must not replace the data of "B".
  rerender({ key: "B" });
  await pregunta(1).responder("saldo de B");
  await pregunta(0).responder("saldo de A");
  expect(result.current).toMatchObject({ data: "saldo de B", loading: false });

  // Each retry asks anew without waiting for the one before: these are questions 2 and 3. The data
  // stays on show meanwhile, and only the answer to 3 counts.
  act(result.current.retry);
  act(result.current.retry);
  expect(result.current).toMatchObject({ data: "saldo de B", loading: true });
  await pregunta(3).responder("el último");
  await pregunta(2).responder("uno viejo");
  expect(result.current.data).toBe("el último");

  // Another key drops the data at once, so the balance of "B" is never shown under "A".
  rerender({ key: "A" });
  expect(result.current).toMatchObject({ data: undefined, loading: true });
});

test("a failure keeps what is shown and can be asked again", async () => {
  const { ask, pregunta } = preguntas<string>();
  const { result } = renderHook(() => useLectura({ key: "A", ask }));
  await pregunta(0).responder("saldo");
  act(result.current.retry);
  await pregunta(1).fallar();
  expect(result.current).toMatchObject({ data: "saldo", loading: false, error: new Error("sin red") });
  act(result.current.retry);
  expect(result.current).toMatchObject({ loading: true, error: undefined });
  // The failed question 2 is what makes the announced return ask number 3 by itself, with no call
  // to `retry`.
  await pregunta(2).fallar();
  // The network is back, or the server that was away.
  act(announceReturn);
  expect(result.current).toMatchObject({ loading: true, error: undefined });
  await pregunta(3).responder("saldo de hoy");
  // After a success the same announcement starts nothing: `loading` stays false.
  act(announceReturn);
  expect(result.current).toMatchObject({ data: "saldo de hoy", loading: false });
});

test("pages follow one another once, and end with their list", async () => {
  const { ask, pregunta, cuantas } = preguntas<Pagina<string>>();
  const { result, rerender } = renderHook(
    ({ key }) => useLecturaPaginada({ key, ask, idDe: (fila: string) => fila }),
    { initialProps: { key: "A" } },
  );
  await pregunta(0).responder({ filas: ["a1", "a2"], siguiente: "2" });
  // The second call comes while the first is still open and is ignored, so there are two questions
  // in all: the first page and one more.
  act(result.current.cargarMas);
  act(result.current.cargarMas);
  expect(cuantas()).toBe(2);
  await pregunta(1).fallar();
  expect(result.current).toMatchObject({ filas: ["a1", "a2"], errorAlCargarMas: new Error("sin red") });
  // The failed page left the rows and its place in the list alone, so this call can ask for it
  // again, as question 2.
  act(result.current.cargarMas);
  await pregunta(2).responder({ filas: ["a2", "a3"], siguiente: "3" });
  // "a2" comes in both pages, as when a row shifts between two reads; `idDe` tells that it is the
  // same, so 2 + 2 rows make 3.
  expect(result.current).toMatchObject({ filas: ["a1", "a2", "a3"], hayMas: true });

  // Question 3, for more of "A", is left open while the key changes and "B" asks number 4. Its
  // late answer must neither add "a4" to the rows of "B" nor leave `cargandoMas` set.
  act(result.current.cargarMas);
  rerender({ key: "B" });
  await pregunta(4).responder({ filas: ["b1"], siguiente: "" });
  await pregunta(3).responder({ filas: ["a4"], siguiente: "" });
  expect(result.current).toMatchObject({ filas: ["b1"], hayMas: false, cargandoMas: false });
});

test("a list that is read anew is as long as it was", async () => {
  const { ask, pregunta, cuantas } = preguntas<Pagina<string>>();
  const { result, rerender } = renderHook(
    ({ revision }) => useLecturaPaginada({ key: "A", revision, ask, idDe: (fila: string) => fila }),
    { initialProps: { revision: 1 } },
  );
  await pregunta(0).responder({ filas: ["a1", "a2"], siguiente: "2" });
  act(result.current.cargarMas);
  await pregunta(1).responder({ filas: ["a3", "a4"], siguiente: "3" });

  // A new `revision` under the same key reads the list again from its first page. Four rows were
  // shown and that page brings two, so a second one is asked without a call to `cargarMas`.
  rerender({ revision: 2 });
  await pregunta(2).responder({ filas: ["nueva", "a1"], siguiente: "2b" });
  // The old rows stay until the whole new list is there; showing the first page alone would
  // shorten the list for a moment.
  expect(result.current.filas).toEqual(["a1", "a2", "a3", "a4"]);
  await pregunta(3).responder({ filas: ["a2", "a3"], siguiente: "3b" });
  // The new row at the top pushes "a4" beyond the four that are read, and `hayMas` says that there
  // is more to load.
  expect(result.current).toMatchObject({ filas: ["nueva", "a1", "a2", "a3"], hayMas: true });
  expect(cuantas()).toBe(4);
});
