/*
 * Pins down what normalizarExtensionPrograma makes of a form: the defaults it fills in, the
 * tidying of names and lists, and the message that each kind of mistake gives. The two fixtures
 * hold a rule and a notice block that pass, and the cases spread them and break one thing, so a
 * refusal can be put down to that change. The table at the end goes through the readers of lists,
 * rules, limits and notices by way of the one public function.
 */
import { describe, expect, test } from "vitest";
import { normalizarExtensionPrograma } from "./extension";

/**
 * The blanks around the name are there to be trimmed, and the priority, minimums and lists are
 * left out so that their defaults show.
 */
const regla = { id: "r1", nombre: " Volumen ", base: "IMPORTE", cada: 1000, puntos: 1 };
/**
 * Switched on, with a responsible and one notice: it passes without an hour, because a missing one
 * becomes 09:00.
 */
const aviso = { activa: true, responsable: "ana", diasVencimiento: 5 };

test("an empty extension becomes one that admits everybody by hand", () => {
  expect(normalizarExtensionPrograma({})).toEqual({
    empresaVersion: 2,
    audiencia: { clientes: [], canales: [], segmentos: [], rutas: [], listasPrecios: [], soloActivos: false },
    inscripcion: "MANUAL",
    reglas: [],
    limitesPeriodo: { periodo: "TOTAL", porCliente: 0, programa: 0 },
    automatizacion: {
      activa: false,
      responsable: "",
      hora: "09:00",
      diasVencimiento: 0,
      diasInactividad: 0,
      avisarNivel: false,
    },
  });
});

test("names are trimmed, repeats dropped, rules completed", () => {
  // " Tienda " only equals "Tienda" once trimmed, so trimming has to come before repeats are
  // dropped; the first appearance keeps its place in the order.
  const extension = normalizarExtensionPrograma({
    audiencia: { canales: [" Tienda ", "TAT", "Tienda"] },
    reglas: [{ ...regla, categorias: ["Aseo "] }],
    automatizacion: { ...aviso, responsable: " ana ", hora: "23:59" },
  });
  expect(extension.audiencia.canales).toEqual(["Tienda", "TAT"]);
  expect(extension.reglas).toEqual([
    {
      ...regla,
      nombre: "Volumen",
      prioridad: 0,
      minimoImporte: 0,
      minimoUnidades: 0,
      skus: [],
      categorias: ["Aseo"],
    },
  ]);
  expect(extension.automatizacion).toMatchObject({ responsable: "ana", hora: "23:59" });
});

const LISTAS = "Revisa las listas de participantes, productos y categorías.";
const REGLA = "Completa el nombre, la base y la equivalencia de cada regla.";
const CRM = "Configura responsable, hora y al menos un aviso para CRM.";
const CANTIDADES = "Indica cantidades y límites válidos.";
const ENTEROS = "Los límites de uso deben ser números enteros.";

describe("what is wrong is named", () => {
  // The 31 rules also share one id, yet they give the general message: the length is tested before
  // any rule is read. In the same way 101 equal entries are refused, though they would shrink to a
  // single one.
  test.each([
    ["31 rules", { reglas: Array(31).fill(regla) }, "Revisa la inscripción y las reglas de acumulación."],
    ["an unknown enrolment", { inscripcion: "OTRA" }, "Revisa la inscripción y las reglas de acumulación."],
    ["101 entries, though they repeat", { audiencia: { canales: Array(101).fill("a") } }, LISTAS],
    ["a blank entry", { audiencia: { rutas: [" "] } }, LISTAS],
    ["a text instead of a list", { audiencia: { rutas: "Centro" } }, LISTAS],
    [
      "a filter that is no truth value",
      { audiencia: { soloActivos: "si" } },
      "Revisa el filtro de clientes activos.",
    ],
    ["a repeated rule id", { reglas: [regla, regla] }, REGLA],
    ["a rule id with a blank", { reglas: [{ ...regla, id: "r 1" }] }, REGLA],
    ["a block of nothing", { reglas: [{ ...regla, cada: 0 }] }, REGLA],
    ["half a point", { reglas: [{ ...regla, puntos: 0.5 }] }, REGLA],
    ["no rule at all in the list", { reglas: [null] }, REGLA],
    ["a negative minimum", { reglas: [{ ...regla, minimoImporte: -1 }] }, CANTIDADES],
    ["a fractional priority", { reglas: [{ ...regla, prioridad: 1.5 }] }, ENTEROS],
    [
      "an unknown period",
      { limitesPeriodo: { periodo: "AÑO" } },
      "Elige el periodo de los límites de canje.",
    ],
    ["a fractional limit", { limitesPeriodo: { porCliente: 1.5 } }, ENTEROS],
    ["an hour of one digit", { automatizacion: { ...aviso, hora: "9:00" } }, CRM],
    ["the hour 24", { automatizacion: { ...aviso, hora: "24:00" } }, CRM],
    ["nobody responsible", { automatizacion: { ...aviso, responsable: " " } }, CRM],
    ["a responsible with a slash", { automatizacion: { ...aviso, responsable: "a/b" } }, CRM],
    ["nothing to tell", { automatizacion: { activa: true, responsable: "ana" } }, CRM],
    ["more days than a year", { automatizacion: { diasVencimiento: 366 } }, CANTIDADES],
  ])("%s", (_caso, programa, mensaje) => {
    // The call sits in a function so that expect can catch what it throws; given a text, toThrow
    // looks for it within the message.
    expect(() => normalizarExtensionPrograma(programa)).toThrow(mensaje);
  });
});
