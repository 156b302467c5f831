/*
 * Checks how entries of the settings lists are merged, compared and validated. An edit is given as
 * the stored list, the entry as the form saw it and the change, so that what others stored
 * meanwhile survives. Further tests cover which entries count as duplicates, in each list by its
 * own rule, and the merging of plain lists of names. The last part builds its cases from the list
 * definitions themselves, so a number field added there is tested without a change here.
 */
import { describe, expect, test } from "vitest";
import type { Fields } from "../documents";
import {
  conEntrada,
  conNombresCambiados,
  entradaRepetida,
  entradasDe,
  esCifra,
  motivoDeEntrada,
} from "./entradas";
import { type CampoDeLista, LISTAS_DE_AJUSTES, type ListaDeAjustes } from "./listas";

describe("an entry is put into the list as it is stored now", () => {
  const vista = { id: "fv", prefijo: "FV", siguienteNum: 10, activa: true };
  // Two invoices were numbered while the form was open.
  const guardada = [
    { ...vista, siguienteNum: 12 },
    { id: "pos", prefijo: "POS" },
  ];

  // The change names only `activa`, so the stored `siguienteNum` of 12 stays and the 10 that the
  // form saw isn't written back.
  test("with nothing but what was typed", () => {
    expect(conEntrada(guardada, vista, { activa: false })).toEqual([
      { ...vista, siguienteNum: 12, activa: false },
      { id: "pos", prefijo: "POS" },
    ]);
  });

  // The id decides: a second sending finds "fa" in the list already and adds no fourth entry.
  test("once, however often it is sent", () => {
    const una = conEntrada(guardada, null, { id: "fa", prefijo: "FA" });
    expect(una).toHaveLength(3);
    expect(conEntrada(una, null, { id: "fa", prefijo: "FA" })).toEqual(una);
  });

  test("or taken from it, also when it has gone already", () => {
    expect(conEntrada(guardada, vista, null)).toEqual([{ id: "pos", prefijo: "POS" }]);
    expect(conEntrada([], vista, null)).toEqual([]);
  });

  // An entry without an id can be found only by its content. While the stored one still equals
  // what was seen it is changed; once it differs, saving fails rather than touching another entry.
  test("unless nobody can tell any more which one is meant", () => {
    const sinId = { label: "Tienda" };
    expect(conEntrada([sinId], sinId, { nombre: "Tiendas" })).toEqual([
      { label: "Tienda", nombre: "Tiendas" },
    ]);
    expect(() => conEntrada([{ label: "Otra" }], sinId, { nombre: "Tiendas" })).toThrow(/mientras tanto/);
  });
});

test("no two entries are taken for each other", () => {
  const { rutas, remuneracion, tiposOfertas } = LISTAS_DE_AJUSTES;
  const norte = { id: "1", nombre: "Norte" };
  expect(entradaRepetida(rutas, [norte], null, { id: "2", nombre: " NORTE" })).toBe(norte);
  const alMar = { id: "3", nombre: "Vía al  Mar" };
  // Accents, capitals and repeated spaces make no difference between names.
  expect(entradaRepetida(rutas, [alMar], null, { id: "2", nombre: "via al mar" })).toBe(alMar);
  // The third argument is the entry being edited, which must not count as its own duplicate, or
  // saving it unchanged would be refused.
  expect(entradaRepetida(rutas, [norte], norte, norte)).toBeUndefined();
  // A product's price in one would be its price in the other.
  const mayorista = { id: "m", nombre: "Mayorista" };
  const { listasDePrecios } = LISTAS_DE_AJUSTES;
  expect(entradaRepetida(listasDePrecios, [mayorista], null, { id: "n", nombre: "Mayorista +" })).toBe(
    mayorista,
  );
  // The same two names are different routes: ignoring the "+" is a rule of the price lists alone.
  expect(entradaRepetida(rutas, [mayorista], null, { id: "n", nombre: "Mayorista +" })).toBeUndefined();
  const reglas = [
    { roleId: "vendedor", userId: "" },
    { roleId: "vendedor", userId: "ana" },
  ];
  expect(entradaRepetida(remuneracion, reglas, null, { roleId: "vendedor", userId: "luis" })).toBeUndefined();
  // A rule without `userId` is the same as one with an empty one, so it collides with the rule for
  // the whole role and not with that of "ana".
  expect(entradaRepetida(remuneracion, reglas, null, { roleId: "vendedor" })).toBe(reglas[0]);
  const reto = { title: "Reto del mes", assignedUserId: "ALL", startDate: "2026-01-01" };
  const { incentivos } = LISTAS_DE_AJUSTES;
  // A challenge may return under the same title when it starts on another day; with the same
  // start, the spelling of the title doesn't help.
  expect(entradaRepetida(incentivos, [reto], null, { ...reto, startDate: "2026-02-01" })).toBeUndefined();
  expect(entradaRepetida(incentivos, [reto], null, { ...reto, title: "RETO DEL MES" })).toBe(reto);
  const combo = { id: "COMBO", nombre: "Combo" };
  // Here the id alone is enough, though the names differ.
  expect(entradaRepetida(tiposOfertas, [combo], null, { id: "COMBO", nombre: "Otro" })).toBe(combo);
});

test("what holds without a list of one's own is there to be changed", () => {
  const { remuneracion, rutas } = LISTAS_DE_AJUSTES;
  // An empty stored list of rules yields default entries, whereas empty routes stay empty.
  expect(entradasDe(remuneracion, { rules: [] }).length).toBeGreaterThan(0);
  expect(entradasDe(rutas, { items: [] })).toEqual([]);
});

test("two people who add one name, each in his spelling, have added it once", () => {
  // The stored list already has the name, but the list that the second person saw was still empty,
  // so both count as additions of one name.
  expect(conNombresCambiados(["Aseo Hogar"], [], ["ASEO  hogar"])).toHaveLength(1);
});

test("a name that an older list holds twice can be taken out once", () => {
  const vista = ["Aseo", { nombre: "ASEO" }, "Granos"];
  expect(conNombresCambiados(vista, vista, ["Aseo", "Granos"])).toEqual(["Aseo", "Granos"]);
  // Whichever of the two spellings is taken out, the other stays as it was stored, be it a text or
  // a record.
  expect(conNombresCambiados(vista, vista, [{ nombre: "ASEO" }, "Granos"])).toEqual([
    { nombre: "ASEO" },
    "Granos",
  ]);
});

/** Somebody who answers everything that he is asked. */
function llena({ campos, inicial }: ListaDeAjustes): Fields {
  const respuesta = (campo: CampoDeLista) => {
    if (esCifra(campo)) return 10;
    return campo.tipo === "dia" ? "2026-03-01" : "algo";
  };
  const respuestas = campos.map((campo) => [campo.campo, respuesta(campo)]);
  return { ...Object.fromEntries(respuestas), commissionTiers: [], ...inicial };
}

/**
 * One case for each number field of each list, with the list's title beside it for the name of the
 * test.
 */
const CIFRAS = Object.values<ListaDeAjustes>(LISTAS_DE_AJUSTES).flatMap((lista) =>
  lista.campos.filter(esCifra).map((campo) => ({ lista, titulo: lista.titulo, campo })),
);

test.each(CIFRAS)("«$titulo» takes no emptied «$campo.etiqueta» for 0", ({ lista, campo }) => {
  // The message names the field in lower case and without the " *" at the end of some labels.
  const nombre = campo.etiqueta.replace(" *", "").toLowerCase();
  const vaciada = { ...llena(lista), [campo.campo]: null };
  expect(motivoDeEntrada(lista, vaciada)).toContain(`Falta: ${nombre}`);
  // A typed 0 is an answer. Other complaints may still come up, so only the one about a missing
  // field is ruled out.
  expect(motivoDeEntrada(lista, { ...vaciada, [campo.campo]: 0 })).not.toContain("Falta");
});
