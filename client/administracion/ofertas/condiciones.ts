/*
 * Holds the table of conditions an offer may set, and the functions that turn it into form fields,
 * into stored rules and into the reasons why an offer can't be given yet. Small builders make the
 * entries that share a shape. campoDeCondiciones joins the permitted entries into one kind of row,
 * while motivosDeOferta goes back to the same table to see which fields a stored rule left empty.
 * A condition added to CONDICIONES therefore gets both its form and its check from one entry, and
 * its field keys must be the paths used in the stored rule.
 */
import { aNumero } from "#domain/numero";
import { comoLista, leerLista, type PorLeer } from "#domain/ofertas/lectura";
import { criteriosMetaCompras, periodosMetaCompras } from "#domain/ofertas/metasCompras";
import type { EstrategiaComercial, ReglaActivacion } from "#domain/ofertas/registros";
import { validarEstrategia } from "#domain/ofertas/validacion";
import { esRegistro } from "#domain/registro";
import { aTexto, enumerar, plegarCodigo } from "#domain/texto";
import { type CampoDeOferta, type ListaDeEmpresa, leerEn, type Opciones, type Registro } from "./campos";

/** What an offer may ask of a client and of his order, each with the fields that say how much. */

const COMPARACIONES: Opciones = [
  [">=", "Al menos"],
  ["<=", "Como máximo"],
  ["=", "Exactamente"],
];

interface Condicion {
  /**
   * Stored as the rule's criterio and used to find the entry again, so changing one cuts existing
   * rules off from their fields and their check.
   */
  id: string;
  nombre: string;
  campos: readonly CampoDeOferta[];
}

/**
 * Without an operador field the rule is checked as "at least", and without `cero` only a figure
 * above 0 counts as an answer.
 */
const cuanto = (etiqueta: string, tipo: "unidades" | "pesos" = "unidades"): CampoDeOferta => ({
  clave: "valor",
  tipo,
  etiqueta,
});

/** A condition that compares a figure. 0 is an answer, too: with "at most 0" invoices it finds who has never bought. */
const comparada = (
  id: string,
  nombre: string,
  [etiqueta, tipo]: readonly [etiqueta: string, tipo: "unidades" | "pesos"],
  opciones = COMPARACIONES,
): Condicion => ({
  id,
  nombre,
  campos: [
    { clave: "operador", tipo: "opcion", etiqueta: "Comparación", opciones },
    { clave: "valor", tipo, etiqueta, cero: true },
  ],
});

/**
 * The name serves as the field's label too, which is why "varios" stands in SOLOS: the message
 * would otherwise say it twice.
 */
const entre = (id: string, nombre: string, de: ListaDeEmpresa): Condicion => ({
  id,
  nombre,
  campos: [{ clave: "valor", tipo: "varios", etiqueta: nombre, de }],
});

/**
 * Here valor is a record that holds the category beside its figure. The field passed in needs a
 * key below "valor." as well; plain "valor" would overwrite the category.
 */
const deCategoria = (id: string, nombre: string, campo: CampoDeOferta): Condicion => ({
  id,
  nombre,
  campos: [{ clave: "valor.categoria", tipo: "categoria", etiqueta: "Categoría" }, campo],
});

/**
 * Follows the domain's list of purchase goals, so a goal added there appears here too. The figure
 * has no `cero`, so a goal of 0 counts as missing whatever the comparison.
 */
const deCompras = criteriosMetaCompras.map(({ id, nombre, metrica }): Condicion => {
  // The two days are asked, and checked for being empty, only while the period is FECHAS.
  const enFechas = (registro: Registro) => leerEn(registro, "valor.periodo") === "FECHAS";
  return {
    id,
    nombre,
    campos: [
      { clave: "operador", tipo: "opcion", etiqueta: "Comparación", opciones: COMPARACIONES },
      { clave: "valor.cantidad", tipo: metrica === "IMPORTE" ? "pesos" : "unidades", etiqueta: "Meta" },
      {
        clave: "valor.periodo",
        tipo: "opcion",
        etiqueta: "Período",
        opciones: periodosMetaCompras.map((periodo) => [periodo.id, periodo.nombre] as const),
      },
      { clave: "valor.inicio", tipo: "dia", etiqueta: "Desde", si: enFechas },
      { clave: "valor.fin", tipo: "dia", etiqueta: "Hasta", si: enFechas },
      {
        clave: "valor.estado",
        tipo: "opcion",
        etiqueta: "Cuentan las compras",
        opciones: [
          ["FACTURADAS", "Facturadas"],
          ["ENTREGADAS", "Entregadas"],
        ],
      },
    ],
  };
});

/**
 * The order is that of the choices on screen, and the first permitted entry is what conIniciales
 * gives a row without a criterio. For CLIENTE_NUEVO the comparisons are reversed and the first
 * dropped: >=, <=, = becomes <=, >=, so it starts with "Como máximo" and offers no "Exactamente".
 */
export const CONDICIONES: readonly Condicion[] = [
  entre("CLIENTE_SEGMENTO", "Segmento del cliente", "segmentos"),
  entre("CLIENTE_CANAL", "Canal del cliente", "canales"),
  entre("CLIENTE_RUTA", "Ruta del cliente", "rutas"),
  entre("CLIENTE_CIUDAD", "Ciudad del cliente", "ciudades"),
  entre("CLIENTE_ZONA", "Zona del cliente", "zonas"),
  entre("CLIENTE_LISTA_PRECIO", "Lista de precios del cliente", "listasDePrecios"),
  entre("CONDICION_PAGO", "Forma de pago del cliente", "formasDePago"),
  entre("DIA_SEMANA", "Día de la semana", "dias"),
  {
    id: "CLIENTE_CODIGO",
    nombre: "Clientes elegidos",
    campos: [{ clave: "valor", tipo: "clientes", etiqueta: "Agregar cliente" }],
  },
  { id: "PEDIDO_MIN_VAL", nombre: "Valor mínimo del pedido", campos: [cuanto("Desde", "pesos")] },
  { id: "PEDIDO_MIN_UNIDADES", nombre: "Unidades mínimas del pedido", campos: [cuanto("Desde")] },
  { id: "PEDIDO_MIN_ITEMS", nombre: "Productos distintos en el pedido", campos: [cuanto("Desde")] },
  { id: "PEDIDO_MIN_CATEGORIAS", nombre: "Categorías distintas en el pedido", campos: [cuanto("Desde")] },
  {
    id: "SKU_MIN_QTY",
    nombre: "Unidades de un producto",
    campos: [
      { clave: "valor.sku", tipo: "producto", etiqueta: "Producto" },
      { clave: "valor.cantidad", tipo: "unidades", etiqueta: "Desde" },
    ],
  },
  deCategoria("CATEGORIA_MIN_QTY", "Unidades de una categoría", {
    clave: "valor.cantidad",
    tipo: "unidades",
    etiqueta: "Desde",
  }),
  deCategoria("CATEGORIA_MIN_MONTO", "Valor de una categoría", {
    clave: "valor.monto",
    tipo: "pesos",
    etiqueta: "Desde",
  }),
  comparada(
    "CLIENTE_NUEVO",
    "Días desde que es cliente",
    ["Días", "unidades"],
    COMPARACIONES.toReversed().slice(1),
  ),
  comparada("CLIENTE_INACTIVO", "Días sin comprar", ["Días", "unidades"]),
  comparada("CLIENTE_NUM_FACTURAS", "Facturas del cliente", ["Facturas", "unidades"]),
  comparada("CLIENTE_TICKET_PROMEDIO", "Compra promedio del cliente", ["Importe", "pesos"]),
  comparada("CLIENTE_ULTIMA_COMPRA_MONTO", "Última compra del cliente", ["Importe", "pesos"]),
  ...deCompras,
];

/** The conditions of an offer as one list of fields; `permitidas`: those that its strategy can ask. */
export function campoDeCondiciones(permitidas: ReadonlySet<string>): CampoDeOferta {
  // Keeps the order of the table whatever the order of the set; a permitted id that has no entry
  // here is simply not offered.
  const posibles = CONDICIONES.filter(({ id }) => permitidas.has(id));
  return {
    clave: "regla_activacion",
    tipo: "filas",
    etiqueta: "Condiciones",
    uno: "condición",
    minimo: 0,
    campos: [
      {
        clave: "criterio",
        tipo: "opcion",
        etiqueta: "Condición",
        borra: ["valor", "operador"],
        opciones: posibles.map(({ id, nombre }) => [id, nombre]),
      },
      ...posibles.flatMap(({ id, campos }) =>
        campos.map((campo) => ({
          ...campo,
          // Many conditions share the key "valor" with values of different shapes: a list, a
          // record or a figure. Tying each field to its criterio keeps the others from being drawn
          // or given initial values in the same rule. The field's own test still applies after
          // that.
          si: (regla: Registro) => regla.criterio === id && (campo.si?.(regla) ?? true),
        })),
      ),
    ],
  };
}

/** The conditions as they are stored. Clients are named, not measured: only then is their rule read as such. */
export function reglasPorGuardar(reglas: unknown): ReglaActivacion[] {
  // Entries that aren't records are dropped. The fixed "=" is spread last so that it wins over any
  // operador left in the rule.
  return comoLista(reglas)
    .filter(esRegistro)
    .map(({ criterio, ...regla }) => ({
      ...regla,
      criterio: aTexto(criterio),
      ...(criterio === "CLIENTE_CODIGO" && { operador: "=" as const }),
    }));
}

/**
 * Why an offer can't be given as it stands, a sentence each. A condition without its figure holds for everybody: whoever
 * added it didn't mean that.
 */
export function motivosDeOferta(oferta: EstrategiaComercial): string[] {
  const { regla_activacion: reglas } = oferta;
  // Only whole conditions go on to validarEstrategia; the others get their sentence from
  // loQueFalta below. With three conditions, one lacking its figure, the validator sees two and
  // the answer begins with one sentence about the third.
  const completas = Array.isArray(reglas) ? reglas.filter((regla) => loQueFalta(regla) === "") : [];
  return [
    ...leerLista<ReglaActivacion>(reglas)
      .map(loQueFalta)
      .filter((falta) => falta !== ""),
    ...validarEstrategia({ ...oferta, regla_activacion: completas }).errores,
  ];
}

/** What was left empty in a condition, as a sentence; empty when it is whole. */
function loQueFalta(regla: PorLeer<ReglaActivacion>): string {
  const condicion = CONDICIONES.find(({ id }) => id === plegarCodigo(regla.criterio));
  // Fields hidden by their own test are not missed: a purchase goal whose period isn't FECHAS is
  // whole without its days.
  const vacios = (condicion?.campos ?? []).filter((campo) => {
    return (campo.si?.(regla) ?? true) && !diceAlgo(campo, regla);
  });
  // A criterio that the table doesn't know counts as whole here, so its rule still reaches
  // validarEstrategia.
  if (!condicion || vacios.length === 0) return "";
  // For a route condition with nothing chosen no label is left, and the sentence is just "Completa
  // la condición «Ruta del cliente».". A product condition without its quantity also names
  // «Desde».
  const nombres = vacios.flatMap(({ tipo, etiqueta }) => (SOLOS.includes(tipo) ? [] : [`«${etiqueta}»`]));
  const falta = nombres.length > 0 ? `: falta ${enumerar(nombres)}` : "";
  return `Completa la condición «${condicion.nombre}»${falta}.`;
}

/** Stands alone in its condition, so that its name adds nothing to that of the condition. */
const SOLOS: readonly CampoDeOferta["tipo"][] = ["varios", "clientes"];

function diceAlgo(campo: CampoDeOferta, regla: Registro): boolean {
  // Gives undefined when a record on the way is absent, so a rule without valor is treated like
  // one with an empty field.
  const valor = leerEn(regla, campo.clave);
  switch (campo.tipo) {
    case "unidades":
    case "pesos": {
      // Older conditions hold their days in a record.
      if (aNumero(valor) > 0 || esRegistro(valor)) return true;
      // A rule without operador is read as "at least", which is also how the conditions without a
      // comparison field get here.
      const esAlMenos = (regla.operador ?? ">=") === ">=";
      // A 0 counts only where the field allows it and the comparison isn't "at least", since at
      // least 0 would hold for everybody. So "<=" with 0 is whole, ">=" with 0 is not, and an
      // empty field never is.
      return campo.cero === true && !esAlMenos && aTexto(valor) !== "";
    }
    // A choice is never reported as missing, even if the rule lacks it.
    case "opcion":
      return true;
    default:
      // A single value is wrapped so that it passes the same test as a list. An empty list, or one
      // with nothing but blanks, says nothing.
      return (Array.isArray(valor) ? valor : [valor]).some((uno) => aTexto(uno).trim() !== "");
  }
}
