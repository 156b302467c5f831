/*
 * Holds the field lists of `MECANICAS` and `CONDICIONES` against the engine's validation.
 * `elecciones` gives starting records for the choices on offer, `llenar` answers the fields that
 * such a record asks, and the result must pass `validarEstrategia` or `motivosDeOferta`. `sinUno`
 * goes the other way: it empties one answer at a time, and the offer must then be refused. A
 * strategy or condition is covered as soon as it is in its list.
 */
import { expect, test } from "vitest";
import { condicionesCliente, condicionesPedido, politicasComerciales } from "#domain/ofertas/politicas";
import { validarEstrategia } from "#domain/ofertas/validacion";
import { type CampoDeOferta, conIniciales, leerEn, ponerEn, type Registro, sinOcultos } from "./campos";
import { CONDICIONES, campoDeCondiciones, motivosDeOferta, reglasPorGuardar } from "./condiciones";
import { MECANICAS } from "./mecanicas";

/** Somebody who fills in all that he is asked. Each product and each number is another one. */
function llenar(registro: Registro, campos: readonly CampoDeOferta[], siguiente = contador()): Registro {
  let lleno = conIniciales(registro, campos);
  for (const campo of campos) {
    // Judged by the record as filled so far, so an earlier answer can open or close a later field;
    // a field without `si` is asked in any case.
    if (!(campo.si?.(lleno) ?? true)) continue;
    lleno = conIniciales(
      ponerEn(lleno, campo.clave, respuesta(campo, leerEn(lleno, campo.clave), siguiente)),
      campos,
    );
  }
  return lleno;
}

/**
 * Adds before it returns, so the first answer is 2, then 3, then 4. Of two fields filled in turn
 * the later one has the greater number, as `lleve` has after `pague`.
 */
const contador = () => {
  let numero = 1;
  return () => ++numero;
};

function respuesta(campo: CampoDeOferta, actual: unknown, siguiente: () => number): unknown {
  // Choices and yes/no keep the value that `elecciones` set, since another answer here would undo
  // the case under test. With 2 as the next number an amount becomes 2000 and a product `P2`.
  switch (campo.tipo) {
    case "opcion":
    case "bodega":
    case "siNo":
      return actual;
    case "porcentaje":
    case "unidades":
      return siguiente();
    case "pesos":
      return siguiente() * 1_000;
    case "precioPorLista":
      return { General: 900_000 };
    case "producto":
      return `P${siguiente()}`;
    case "productos":
    case "varios":
    case "clientes":
      return [`P${siguiente()}`];
    case "dia":
      return "2026-03-01";
    case "hora":
      return "09:00";
    case "filas":
      // Fills the rows that are there and adds none. The counter is passed on, so that no row
      // repeats the products of another.
      return (Array.isArray(actual) ? actual : []).map((fila) => llenar(fila, campo.campos, siguiente));
    default:
      return `Texto ${siguiente()}`;
  }
}

/** The record as it begins, once for each choice that a field of it offers. */
function elecciones(campos: readonly CampoDeOferta[], registro: Registro = {}): Registro[] {
  // Only fields open in this starting record are gone through. One that is no choice gives the
  // same start once more, so the two plain fields of MADRUGON give two equal records.
  const inicial = conIniciales(registro, campos);
  return campos
    .filter(({ si }) => si?.(inicial) ?? true)
    .flatMap((campo) => {
      if (campo.tipo === "siNo") return [true, false].map((valor) => ponerEn(inicial, campo.clave, valor));
      if (campo.tipo !== "opcion") return [inicial];
      return campo.opciones.map(([valor]) => ponerEn(inicial, campo.clave, valor));
    });
}

test.each(MECANICAS)("whoever answers everything of «$id» has an offer that works", ({ id, campos }) => {
  // The second round reaches fields that only a first choice opens: once the extra benefit of a
  // combo is switched on, it goes through the four types of it.
  for (const eleccion of elecciones(campos).flatMap((una) => elecciones(campos, una))) {
    const beneficio = llenar(eleccion, campos);
    const oferta = { estrategia_id: id, beneficio, fecha_inicio: "2026-01-01", prioridad: 100 };
    expect(validarEstrategia(oferta).errores, JSON.stringify(beneficio)).toEqual([]);
  }
});

test.each(MECANICAS)("an offer of «$id» keeps nothing of a choice that was changed", ({ id, campos }) => {
  for (const antes of elecciones(campos).map((una) => llenar(una, campos))) {
    // Starts from a fully answered record and changes one choice, so answers to the old one are
    // still there until `sinOcultos` runs.
    for (const eleccion of elecciones(campos, antes)) {
      const beneficio = sinOcultos(llenar(eleccion, campos), campos);
      // Compared with `false` because a field without `si` gives undefined here and is never
      // hidden.
      const ocultos = campos.filter(({ si }) => si?.(beneficio) === false);
      expect(ocultos.filter(({ clave }) => leerEn(beneficio, clave) !== undefined)).toEqual([]);
      const oferta = { estrategia_id: id, beneficio, fecha_inicio: "2026-01-01", prioridad: 100 };
      expect(validarEstrategia(oferta).errores, JSON.stringify(beneficio)).toEqual([]);
    }
  }
});

test("every strategy and every condition that the engine knows can be chosen, and is stored as it reads it", () => {
  expect(MECANICAS.map(({ id }) => id).sort()).toEqual(Object.keys(politicasComerciales).sort());
  const criterios = [...condicionesPedido, ...condicionesCliente];
  // Sorted and compared whole, a missing, an extra and a repeated id all show.
  expect(CONDICIONES.map(({ id }) => id).sort()).toEqual(criterios.toSorted());
  const condiciones = campoDeCondiciones(new Set(criterios));
  if (condiciones.tipo !== "filas") throw new Error("Conditions are a list.");
  const oferta = { estrategia_id: "MADRUGON", beneficio: { hora_limite: "09:00", beneficio_porcentaje: 4 } };
  for (const criterio of criterios) {
    const regla = llenar({ criterio }, condiciones.campos);
    const conRegla = { ...oferta, regla_activacion: reglasPorGuardar([regla]) };
    expect(motivosDeOferta(conRegla), JSON.stringify(regla)).toEqual([]);
  }
});

/** Each way to leave one field of a record empty: never filled in, or emptied again. */
function sinUno(registro: Registro, campos: readonly CampoDeOferta[]): [etiqueta: string, Registro][] {
  const preguntados = campos.filter(
    ({ si, tipo }) => tipo !== "opcion" && tipo !== "siNo" && (si?.(registro) ?? true),
  );
  return preguntados.flatMap(({ clave, etiqueta, tipo, ...campo }): [string, Registro][] => {
    const valor = leerEn(registro, clave);
    if (tipo !== "filas") {
      // The empty form follows the type of the value: a quantity of 5 is tried as null and as 0, a
      // text as null and as an empty string. Where the field has `cero`, 0 is an answer, so null
      // is tried twice.
      const vacio = Array.isArray(valor) ? [] : typeof valor === "number" ? 0 : "";
      return [null, "cero" in campo ? null : vacio].map((nada) => [etiqueta, ponerEn(registro, clave, nada)]);
    }
    const filas = valor as readonly Registro[];
    // One row at a time loses one answer, under the label of the inner field. `with` copies the
    // list, so the other cases keep theirs whole; a list without rows gives no case.
    return filas.flatMap((fila, lugar) =>
      sinUno(fila, "campos" in campo ? campo.campos : []).map(([suya, vaciada]): [string, Registro] => [
        suya,
        ponerEn(registro, clave, filas.with(lugar, vaciada)),
      ]),
    );
  });
}

test.each(CONDICIONES)(
  "a condition «$nombre» without its answer is refused by its name",
  ({ id, nombre, campos }) => {
    const entera = llenar({ criterio: id }, campos);
    const oferta = {
      estrategia_id: "MADRUGON",
      beneficio: { hora_limite: "09:00", beneficio_porcentaje: 4 },
    };
    for (const [etiqueta, regla] of sinUno(entera, campos)) {
      const [motivo = ""] = motivosDeOferta({ ...oferta, regla_activacion: reglasPorGuardar([regla]) });
      expect(motivo, `${etiqueta}: ${JSON.stringify(regla)}`).toContain(`«${nombre}»`);
    }
  },
);

test("none at all is an answer where it says something: who has never bought", () => {
  const oferta = { estrategia_id: "MADRUGON", beneficio: { hora_limite: "09:00", beneficio_porcentaje: 4 } };
  const con = (operador: string) => {
    const regla = { criterio: "CLIENTE_NUM_FACTURAS", operador, valor: 0 };
    return motivosDeOferta({ ...oferta, regla_activacion: reglasPorGuardar([regla]) });
  };
  // Exactly zero invoices picks out some clients, whereas at least zero would hold for everybody
  // and counts as unanswered.
  expect(con("=")).toEqual([]);
  expect(con(">=")).toEqual(["Completa la condición «Facturas del cliente»: falta «Facturas»."]);
});

test.each(MECANICAS)("nothing that «$id» asks can be left empty", ({ id, campos }) => {
  for (const eleccion of elecciones(campos).flatMap((una) => elecciones(campos, una))) {
    for (const [etiqueta, beneficio] of sinUno(llenar(eleccion, campos), campos)) {
      // The main warehouse where none is said, and a part of a campaign that costs nothing.
      if (etiqueta === "Bodega del premio" || etiqueta === "Valor") continue;
      const oferta = { estrategia_id: id, beneficio, fecha_inicio: "2026-01-01" };
      expect(motivosDeOferta(oferta), `${etiqueta}: ${JSON.stringify(beneficio)}`).not.toEqual([]);
    }
  }
});
