/*
 * Runs all the relations of this folder against the records of one company and gathers the
 * sentences they answer. The relations come from their own modules and stand together in one list,
 * and relacionesRotas hands each of them the same Libros. They take nothing from one another: what
 * they share is the collections that Libros has read.
 */
import type { Reader } from "../../documents/transaction";
import { cajones, objetivosDelMostrador, turnos } from "./cajas";
import { cobranza, creditos, entregados, reportados, saldosAFavor } from "./cartera";
import { cifras } from "./cifras";
import { cuentasDeClientes } from "./clientes";
import { agendaDeCobranza, avisosDeReportes, deudasEnPedidos, promesas, recibos } from "./cobros";
import { numeros, referencias } from "./documentos";
import { eventosDePedidos } from "./eventos";
import {
  clientesDeMostrador,
  clientesPorAtender,
  encargosDePersonas,
  lugaresDeClientes,
  nombresDeClientes,
} from "./fichas";
import { puntos } from "./fidelizacion";
import { existencias, inventarioDePedidos } from "./inventario";
import { Libros, type Relacion } from "./libros";
import { ofertasDePedidos, premiosDeUnaVez } from "./ofertas";
import { efectivoDeRutas, pagoDeRutas, rutas } from "./rutas";
import { dinero } from "./tesoreria";
import { costosDeConjuntos, costosDeLoVendido, devoluciones, importesDePedidos } from "./ventas";
import { agendaDeVisitas, informesDeVisitas, ultimasVisitas } from "./visitas";

/**
 * A relation is checked only if it stands in this list, and its place here is the place of its
 * sentences in the answer.
 */
const RELACIONES: readonly Relacion[] = [
  referencias,
  existencias,
  inventarioDePedidos,
  importesDePedidos,
  devoluciones,
  costosDeLoVendido,
  costosDeConjuntos,
  numeros,
  creditos,
  entregados,
  saldosAFavor,
  cobranza,
  reportados,
  promesas,
  agendaDeCobranza,
  avisosDeReportes,
  recibos,
  deudasEnPedidos,
  dinero,
  cuentasDeClientes,
  turnos,
  cajones,
  objetivosDelMostrador,
  rutas,
  efectivoDeRutas,
  pagoDeRutas,
  puntos,
  eventosDePedidos,
  clientesDeMostrador,
  clientesPorAtender,
  lugaresDeClientes,
  nombresDeClientes,
  encargosDePersonas,
  ofertasDePedidos,
  premiosDeUnaVez,
  informesDeVisitas,
  agendaDeVisitas,
  ultimasVisitas,
  cifras,
];

/**
 * What must hold between the records of every company, whatever its people have done: goods, money, debts, points and
 * numbers are written in several places that have to agree. Answers what doesn't; nothing when all is well.
 */
export async function relacionesRotas(reader: Reader): Promise<string[]> {
  // One Libros for the whole run, so relations that ask for the same collection share one query,
  // even while it is still under way. A new one for each call, or a later check would see the old
  // records.
  const libros = new Libros(reader);
  // The relations run side by side, but their results keep the order of the list. If one of them
  // throws, the whole check rejects and the sentences of the others are lost.
  const rotas = await Promise.all(RELACIONES.map((relacion) => relacion(libros)));
  return rotas.flat();
}
