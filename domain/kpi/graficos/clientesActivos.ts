/*
 * Counts distinct clients from the dated entries behind each point, once per group of days and
 * once for the whole period. Both counts read the same entries within the range and leave out
 * blank ids and the mark for no client. The groups must already exist: they are matched by the
 * start day in their first detail and given back with new values.
 */
import { esRegistro } from "../../registro";
import { aTexto } from "../../texto";
import type { Dia } from "../../tiempo";
import { SIN_CLIENTE } from "../lectura/clientes";
import {
  bucketStartKey,
  diaAlComienzo,
  getChartPeriodRange,
  isDayInRange,
  type PeriodoGrafico,
  resolveBreakdown,
} from "./periodosGrafico";
import { type ChartDataPoint, type DetallePunto, listaDe, primerDetalle, registrosDe } from "./punto";

/**
 * Clients who bought: a client counts once a week and once a month, however many days he bought on. The daily
 * counts of the metric can't be added up, so the groups are counted again from the clients behind them.
 */
export function contarClientesPorCubeta(
  cubetas: readonly ChartDataPoint[],
  puntos: readonly ChartDataPoint[],
  periodo: PeriodoGrafico,
): readonly ChartDataPoint[] {
  // Start day of a group, then client id to name. Setting an id again leaves one entry, which is
  // what makes a client count once.
  const porCubeta = new Map<Dia, Map<string, string>>();
  const agrupacion = resolveBreakdown(periodo);
  for (const entrada of entradasEnPeriodo(puntos, periodo)) {
    const clave = bucketStartKey(diaAlComienzo(entrada.date), agrupacion);
    const clientes = porCubeta.get(clave) ?? new Map<string, string>();
    porCubeta.set(clave, clientes);
    for (const [id, nombre] of clientesDe(entrada)) clientes.set(id, nombre);
  }
  // Without any entry in the period the groups keep their values. Otherwise a group that finds no
  // clients is set to 0.
  if (porCubeta.size === 0) return cubetas;
  return cubetas.map((cubeta) => {
    const [primero, ...otros] = cubeta.details;
    const clients = [...(porCubeta.get(aTexto(primero?.date)) ?? [])].map(([id, name]) => ({ id, name }));
    const numericValue = clients.length;
    const detalle = { ...primero, numericValue, clientesAtendidos: numericValue, clients };
    return { ...cubeta, numericValue, valueStr: String(numericValue), details: [detalle, ...otros] };
  });
}

/** The clients of the whole period, each once; absent where the series doesn't name them. */
export function periodUniqueClients(
  puntos: readonly ChartDataPoint[],
  periodo: PeriodoGrafico,
): number | undefined {
  const ids = new Set<string>();
  // Tells "no entry lists ids", which gives undefined, from "ids are listed but none is a client",
  // which gives 0.
  let nombrados = false;
  for (const { clientIds } of entradasEnPeriodo(puntos, periodo)) {
    if (!Array.isArray(clientIds)) continue;
    nombrados = true;
    for (const id of clientIds) if (esCliente(id)) ids.add(aTexto(id).trim());
  }
  return nombrados ? ids.size : undefined;
}

function* entradasEnPeriodo(
  puntos: readonly ChartDataPoint[],
  periodo: PeriodoGrafico,
): Generator<DetallePunto> {
  const rango = getChartPeriodRange(periodo);
  for (const punto of puntos) {
    for (const entrada of registrosDe(primerDetalle(punto), "seriesByDate")) {
      if (isDayInRange(entrada.date, rango)) yield entrada;
    }
  }
}

function clientesDe(entrada: DetallePunto): [id: string, nombre: string][] {
  // Plain ids are read only where no named record exists; the two lists are not merged. A client
  // without a name is shown by his id.
  const conNombre = listaDe(entrada, "clients").filter(esRegistro);
  const lista =
    conNombre.length > 0 ? conNombre : listaDe(entrada, "clientIds").map((id) => ({ id, name: "" }));
  return lista.flatMap(({ id, name }) => {
    if (!esCliente(id)) return [];
    const clave = aTexto(id).trim();
    return [[clave, aTexto(name).trim() || clave]];
  });
}

function esCliente(id: unknown): boolean {
  const clave = aTexto(id).trim();
  return clave !== "" && clave !== SIN_CLIENTE;
}
