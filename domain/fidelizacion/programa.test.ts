/*
 * Checks the review of a whole programme, from the fields that survive it to the message for each
 * mistake, along with three neighbours: the level of an account, the letters of coupon codes and
 * the written dates. The fixture programme passes as it stands, and the refusals replace one field
 * of it at a time. It is active and has a reward, so it also goes through the check made before
 * publishing.
 */
import { expect, test } from "vitest";
import { nivelDeCuenta } from "./cuenta";
import { codigoDeCupon } from "./cupones";
import { revisarPrograma, vigenciaEscrita } from "./programa";

/**
 * Has no scope, lists or levels: the review takes the whole invoice and empty lists for them.
 */
const recompensa = {
  id: "r",
  nombre: "Descuento",
  tipo: "PORCENTAJE",
  puntos: 10,
  valor: 10,
  tope: 5000,
  vigenciaDias: 30,
};
const programa = {
  nombre: " Club ",
  estado: "ACTIVO",
  fechaInicio: "2026-01-01",
  fechaFin: "2026-12-31",
  acumulacion: { momento: "PAGO", base: "IMPORTE", cada: 1000, puntos: 1, caducidadDias: 0 },
  niveles: [{ id: "oro", nombre: "Oro", umbral: 0, multiplicador: 1 }],
  recompensas: [recompensa],
};

test("only known fields are kept", () => {
  const revisado = revisarPrograma({ ...programa, presupuestoReservado: 9, version: 8, otro: 1 });
  expect(revisado).toMatchObject({
    nombre: "Club",
    compraMinima: 0,
    empresaVersion: 2,
    periodoNivel: "HISTORICO",
  });
  // version is dropped as well, as it is not among the fields the review copies.
  expect(Object.keys(revisado)).not.toEqual(expect.arrayContaining(["presupuestoReservado"]));
  expect(revisado).not.toHaveProperty("otro");
});

test("levels count from the lowest on, however they were typed", () => {
  // Typed with the higher level first. 600 points reach both thresholds, 100 and 500, so the right
  // answer hangs on the order that the review gives the levels.
  const oro = { id: "oro", nombre: "Oro", umbral: 500, multiplicador: 2 };
  const plata = { id: "plata", nombre: "Plata", umbral: 100, multiplicador: 1 };
  const revisado = revisarPrograma({ ...programa, niveles: [oro, plata] });
  const cuenta = { puntosCalificacion: 600, periodo: "2026" };
  expect(nivelDeCuenta(revisado, cuenta, "2026-03-10")?.id).toBe("oro");
});

const NIVELES = "Revisa los niveles del programa.";
const RECOMPENSAS = "Revisa las recompensas del programa.";
/**
 * Swaps the rewards for a single one with the given changes, so that nothing else in the programme
 * can be at fault.
 */
const con = (cambios: object) => ({ recompensas: [{ ...recompensa, ...cambios }] });

// The changes replace whole fields, since the spread below is shallow; that is why the case with
// an empty block spreads the accumulation again. The products without a product fail because both
// of their lists are empty, and the unknown level because the programme only has "oro".
test.each([
  ["no name", { nombre: " " }, "Escribe el nombre del programa."],
  ["an unknown state", { estado: "OTRO" }, "Elige el estado del programa."],
  [
    "days the wrong way round",
    { fechaInicio: "2027-01-01" },
    "Revisa las fechas Desde y Hasta del programa.",
  ],
  ["a day that doesn't exist", { fechaFin: "2026-02-30" }, "Revisa las fechas Desde y Hasta del programa."],
  [
    "blocks of nothing",
    { acumulacion: { ...programa.acumulacion, cada: 0 } },
    "Revisa la equivalencia de puntos.",
  ],
  ["half a redemption", { maxCanjesCliente: 0.5 }, "Revisa los límites y el presupuesto."],
  ["a level twice", { niveles: [programa.niveles[0], programa.niveles[0]] }, NIVELES],
  ["levels that are no list", { niveles: 5 }, NIVELES],
  ["more than everything off", con({ valor: 101 }), RECOMPENSAS],
  ["a reward without cap", con({ tope: 0 }), RECOMPENSAS],
  ["a gift of nothing", con({ tipo: "PRODUCTO" }), RECOMPENSAS],
  ["products without a product", con({ alcance: "PRODUCTOS" }), RECOMPENSAS],
  ["an unknown level", con({ niveles: ["plata"] }), RECOMPENSAS],
  ["no reward to publish", { recompensas: [] }, "Agrega al menos una recompensa antes de publicar."],
])("refused: %s", (_caso, cambios, mensaje) => {
  expect(() => revisarPrograma({ ...programa, ...cambios })).toThrow(mensaje);
});

test("coupon codes use letters and digits that can't be mistaken", () => {
  // A counter stands in for chance and walks through the symbols in turn, which makes the codes
  // the same on each run.
  let siguiente = 0;
  const codigos = Array.from({ length: 31 }, () => codigoDeCupon((limite) => siguiente++ % limite)).join("");
  // 31 codes of ten symbols make 310. The pattern leaves out I, L, O, 0 and 1.
  expect(codigos).toMatch(/^[A-HJKMNP-Z2-9]{310}$/);
  // 23 letters and 8 digits are allowed, and all 31 have to turn up.
  expect(new Set(codigos).size).toBe(31);
});

// The last day still counts: on 2 January a programme until the 2nd runs, and one until the 1st is
// over.
test.each([
  ["2027-01-01", "01/12/2026 — 01/01/2027 · terminó"],
  ["2027-01-02", "01/12/2026 — 02/01/2027"],
])("on 2 January a programme until %s reads «%s»", (fechaFin, texto) => {
  expect(vigenciaEscrita({ fechaInicio: "2026-12-01", fechaFin }, "2027-01-02")).toBe(texto);
});
