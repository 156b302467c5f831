/*
 * Builds the facts of a chart selection from the data that its point carries. Control goes through
 * the sources in a fixed order: visits for "rutas", audit days for "pdv", then the point's own
 * transactions, and last the plain figures in its details. Transactions and audit days are cut to
 * the selection before they are summed. A fact that can't be told is left undefined or absent,
 * which must stay distinct from a zero.
 */
import { aNumero, sumaDe } from "../../numero";
import { esRegistro } from "../../registro";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { diaDeTexto } from "../../tiempo";
import type { ChartSelection, DetallePunto } from "../graficos/punto";
import { presentacionAnotada } from "../lectura/lineas";
import { agruparPor, deMayor, sumarPor } from "../sumas";
import { hechosDeDias } from "./dias";
import { estaEnSeleccion, type SelectionFacts, type SelectionFactsRow } from "./hechos";
import { tituloDeLista } from "./hechosDePedidos";

/**
 * For these categories numericValue may stand in as sales when the other figures of the details
 * can't be used.
 */
const SIEMPRE_EN_PESOS: ReadonlySet<string> = new Set(["ventas", "vendedores", "segmentos"]);

/** What a point of a chart knows of itself, without looking into the orders. */
export function factsFromDetails(
  seleccion: ChartSelection,
  registros: readonly DetallePunto[],
): SelectionFacts {
  const { category, details, numericValue } = seleccion;
  const visitas = numeroDe(details, ["visitas"]);
  if (category === "rutas" && visitas !== undefined) return { visits: visitas };
  if (category === "pdv") return hechosDeAuditorias(seleccion, registros);
  // Where several names are given, the first that holds a number wins: ventasPeriodo is preferred
  // to ventas, and numericValue is the last resort.
  const hechos: SelectionFacts = {
    sales: numeroDe(details, ["ventasPeriodo", "ventas", "numericValue"]),
    orders: numeroDe(details, ["pedidos"]),
    customers: numeroDe(details, ["clientesAtendidos"]),
    units: numeroDe(details, ["unidades", "unidadesVendidas"]),
    delivered: numeroDe(details, ["entregados", "pedidosEntregados"]),
    dispatched: numeroDe(details, ["despachados"]),
    pending: numeroDe(details, ["pendientes"]),
    cancelled: numeroDe(details, ["anulados"]),
  };
  const { transactions } = details;
  if (Array.isArray(transactions)) {
    // The order of the spreads matters: facts counted from transactions replace the ready-made
    // ones, even with undefined. If one transaction lacks its orderId, orders ends undefined
    // although details.pedidos had a number. An empty array takes this path too.
    return { ...hechos, ...hechosDeMovimientos(seleccion, transactions.filter(esRegistro)) };
  }
  // Its sums are then those of a longer history than the reader has chosen.
  if (listaDe(details.seriesByDate).some((dia) => !estaEnSeleccion(diaDe(dia, ["date"]), seleccion))) {
    // One day outside the selection is enough to drop the figures gathered above.
    return SIEMPRE_EN_PESOS.has(category) ? { sales: numericValue } : {};
  }
  return {
    ...hechos,
    note: "El origen disponible no incluye transacciones para completar todos los cruces de esta selección.",
  };
}

/** The first of these fields that holds a number. */
function numeroDe(registro: DetallePunto, campos: readonly string[]): number | undefined {
  for (const campo of campos) {
    // NaN as the fallback tells a field without a number from a real 0, which is returned and ends
    // the search.
    const numero = aNumero(registro[campo], Number.NaN);
    if (!Number.isNaN(numero)) return numero;
  }
  return undefined;
}

function diaDe(registro: DetallePunto, campos: readonly string[]): string {
  return diaDeTexto(primerPresente(registro, campos));
}

function listaDe(valor: unknown): DetallePunto[] {
  return Array.isArray(valor) ? valor.filter(esRegistro) : [];
}

function hechosDeAuditorias(seleccion: ChartSelection, registros: readonly DetallePunto[]): SelectionFacts {
  const { temporal, details, numericValue } = seleccion;
  // A temporal selection takes its days from the chart's records, any other from the hitos of its
  // own point.
  const dias = (temporal ? registros : listaDe(details.hitos)).filter((dia) =>
    estaEnSeleccion(diaDe(dia, ["fecha", "date"]), seleccion),
  );
  const auditorias = (dia: DetallePunto) => aNumero(dia.auditorias);
  const audits = sumaDe(dias.map(auditorias));
  const puntajeDe = (dia: DetallePunto) => numeroDe(dia, ["promedio", "puntaje"]);
  // A customer visited on several days counts once.
  const clientes = new Set(
    dias
      .flatMap(({ clientesVisitados: lista }): unknown[] => (Array.isArray(lista) ? lista : []))
      .map(aTexto),
  );
  const conPuntaje = dias.filter((dia) => puntajeDe(dia) !== undefined);
  // conPuntaje holds only days with promedio or puntaje, and both callers include those two
  // fields, so the 0 isn't reached.
  const extremo = (campos: readonly string[]) => conPuntaje.map((dia) => numeroDe(dia, campos) ?? 0);
  // The score is weighted by audits: 80 from one audit and 95 from two give (80 + 190) / 3 = 90.
  // Without audits the point's own value is used. The extremes need a scored day, since Math.min
  // of nothing is Infinity.
  return {
    score:
      audits > 0 ? sumaDe(dias.map((dia) => (puntajeDe(dia) ?? 0) * auditorias(dia))) / audits : numericValue,
    ...(dias.length > 0 ? { audits } : {}),
    ...(clientes.size > 0 ? { customers: clientes.size } : {}),
    ...(conPuntaje.length > 0
      ? {
          minimum: Math.min(...extremo(["minimo", "puntaje", "promedio"])),
          maximum: Math.max(...extremo(["maximo", "puntaje", "promedio"])),
        }
      : {}),
    criteria: criteriosDe(dias.flatMap(({ aspectos }) => listaDe(aspectos))),
  };
}

function criteriosDe(aspectos: readonly DetallePunto[]): NonNullable<SelectionFacts["criteria"]> {
  // Keeping only aspects with a positive count of audits makes samples positive, so the division
  // below can't be by zero.
  const contables = aspectos.filter(
    (aspecto) => numeroDe(aspecto, ["puntaje"]) !== undefined && aNumero(aspecto.auditorias) > 0,
  );
  const grupos = agruparPor(contables, (aspecto) => primerTexto(aspecto, ["id", "fullLabel", "label"]));
  return [...grupos].map(([clave, suyos]) => {
    const samples = sumaDe(suyos.map(({ auditorias }) => aNumero(auditorias)));
    return {
      name: primerTexto(suyos[0], ["fullLabel", "label"]) || clave,
      score: sumaDe(suyos.map(({ puntaje, auditorias }) => aNumero(puntaje) * aNumero(auditorias))) / samples,
      samples,
    };
  });
}

/** A count of distinct values, unless some record lacks it: then nobody knows. */
function distintos(registros: readonly DetallePunto[], campo: string): number | undefined {
  // Ids "a", "b", "a" give 2, but "a", "" give undefined; no records at all give 0.
  const valores = registros.map((registro) => aTexto(registro[campo]));
  return valores.some((valor) => valor === "" || valor === "unknown") ? undefined : new Set(valores).size;
}

function hechosDeMovimientos(seleccion: ChartSelection, todos: readonly DetallePunto[]): SelectionFacts {
  const { category } = seleccion;
  const movimientos = todos.filter((uno) => estaEnSeleccion(diaDe(uno, ["date"]), seleccion));
  const importe = ({ amount }: DetallePunto) => aNumero(amount);
  const customers = distintos(movimientos, "clientId");
  const skus = new Set(movimientos.map(({ sku }) => aTexto(sku)).filter((sku) => sku !== ""));
  // A product is broken down by its customers, every other category by its products.
  const [campo, nombre] = category === "productos" ? ["clientId", "clientName"] : ["sku", "productName"];
  return {
    sales: sumaDe(movimientos.map(importe)),
    units: sumaDe(movimientos.map(({ units }) => aNumero(units))),
    orders: distintos(movimientos, "orderId"),
    customers,
    ...(category === "vendedores" ? { effectiveCustomers: customers } : {}),
    references: skus.size,
    ...hechosDeDias(sumarPor(movimientos, (uno) => diaDe(uno, ["date"]), importe)),
    rows: filasPor(movimientos, campo, nombre),
    listTitle: tituloDeLista(category),
  };
}

function filasPor(movimientos: readonly DetallePunto[], campo: string, nombre: string): SelectionFactsRow[] {
  const grupos = agruparPor(movimientos, (movimiento) => aTexto(movimiento[campo]));
  // Movements without a usable id get no row but still count in the totals, so the rows may add up
  // to less than sales.
  grupos.delete("");
  grupos.delete("unknown");
  return [...grupos]
    .map(([id, suyos]) => ({
      id,
      name: aTexto(suyos[0]?.[nombre]) || id,
      amount: sumaDe(suyos.map(({ amount }) => aNumero(amount))),
      units: sumaDe(suyos.map(({ units }) => aNumero(units))),
      ...(campo === "sku"
        ? {
            description: suyos.map(presentacionAnotada).find((texto) => texto !== "") ?? "",
          }
        : {}),
    }))
    .sort(deMayor("amount", "id"));
}
