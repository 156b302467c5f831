import { formatCopExacto } from "#domain/dinero";
import { removeField, serverTime } from "#domain/documents";
import { calcularCierreManifiesto, seCerroVacia } from "#domain/entregas/cierreManifiesto";
import { pedidoGestionado, recaudoDelEntregador } from "#domain/entregas/pedidoRuta";
import type { ManifiestoEntrega, TarifaManifiesto } from "#domain/entregas/registros";
import {
  CATEGORIA_PAGO_ENTREGADOR,
  CUENTA_PAGO_ENTREGADOR,
  calcularTarifaManifiesto,
  type OpcionesTarifa,
  textoObservacionManifiesto,
} from "#domain/entregas/tarifa";
import { esPagoEntregador, type GastoGeneral } from "#domain/gastos/gasto";
import { puedeRecibir } from "#domain/identidad/encargos";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { aNumero, contar } from "#domain/numero";
import { esMismaCarga } from "#domain/pedidos/cambios";
import { comoPedido, type Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEscrito } from "#domain/tiempo";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { notificar, retirarAvisos } from "./notificar";
import { tomarSecuencia } from "./numeracion";
import { avisarPorRevisar } from "./porRevisar";

export type Manifiesto = ManifiestoEntrega & { id: string };

export async function leerManifiesto(call: Call, id: string | undefined): Promise<Manifiesto | null> {
  const guardado = id ? await call.get("manifiestos_entrega", id) : null;
  return guardado && id ? comoRegistro<ManifiestoEntrega>(id, guardado) : null;
}

/** A route that can still change: orders join and leave it. */
export function estaAbierto(manifiesto: ManifiestoEntrega | null): manifiesto is Manifiesto {
  return manifiesto !== null && manifiesto.estado !== "FINALIZADO";
}

const YA_FINALIZADA = "La ruta ya está finalizada.";

/** The route that somebody wants to change, while it can still change. */
export async function exigirRutaAbierta(call: Call, id: string): Promise<Manifiesto> {
  const manifiesto = await leerManifiesto(call, id);
  if (!manifiesto) throw new RuleFailure("No encontramos este manifiesto.", "not-found");
  if (!estaAbierto(manifiesto)) throw new RuleFailure(YA_FINALIZADA);
  return manifiesto;
}

/** The name of somebody who can be given a route. */
export async function nombreDeEntregador(call: Call, entregadorId: string): Promise<string> {
  const guardado = entregadorId ? await call.get("usuarios", entregadorId) : null;
  const usuario = guardado && comoRegistro<Usuario>(entregadorId, guardado);
  if (!usuario || !puedeRecibir(usuario, "RUTAS")) {
    throw new RuleFailure("Esta persona no puede llevar rutas. Elige a otra.");
  }
  return resolveUserDisplayName(usuario);
}

export async function pedidosDeRuta(
  call: Call,
  { pedidosIds = [] }: ManifiestoEntrega,
): Promise<(Pedido & { id: string })[]> {
  const guardados = await call.getMany("pedidos", pedidosIds);
  return pedidosIds.flatMap((id) => {
    const pedido = guardados.get(id);
    return pedido ? [comoPedido(id, pedido)] : [];
  });
}

/** Stores a new route with its number and its pay, and tells its delivery person. Answers the number. */
export async function asignarRuta(
  call: Call,
  id: string,
  ruta: ManifiestoEntrega & { entregadorId: string },
  pedidos: readonly Pedido[],
): Promise<string> {
  const numeroManifiesto = `MAN-${String(await tomarSecuencia(call, "manifiesto")).padStart(6, "0")}`;
  const manifiesto: ManifiestoEntrega = { ...ruta, numeroManifiesto, estado: "ASIGNADO" };
  call.create("manifiestos_entrega", id, { ...manifiesto, ...pagoDeRuta(manifiesto, pedidos) });
  avisarDeRuta(call, ruta.entregadorId, { ...manifiesto, id });
  return numeroManifiesto;
}

export function avisarDeRuta(call: Call, entregadorId: string, ruta: Manifiesto): void {
  const pedidos = contar(ruta.pedidosIds?.length ?? 0, "pedido");
  notificar(call, [entregadorId], {
    titulo: "Nueva ruta asignada",
    mensaje: `${ruta.numeroManifiesto}: ${pedidos} para el ${diaEscrito(ruta.fecha ?? "")}.`,
    tipo: "MANIFIESTO",
    refId: ruta.id,
  });
}

/** Tells a delivery person what the office did to his route: his phone merely shows it as it is now. */
export function avisarCambioDeRuta(
  call: Call,
  { id, entregadorId = "", ...ruta }: Manifiesto,
  mensaje: string,
): void {
  notificar(call, [entregadorId], {
    titulo: "La oficina cambió tu ruta",
    mensaje: `${ruta.numeroManifiesto}: ${mensaje}`,
    tipo: "MANIFIESTO",
    refId: id,
  });
}

/** The card is simply in his queue again, and the money that he took gone from his figures. */
export async function avisarVisitaPorHacer(call: Call, pedido: Pedido): Promise<void> {
  const manifiesto = await leerManifiesto(call, pedido.manifiestoId);
  if (!estaAbierto(manifiesto)) return;
  avisarCambioDeRuta(call, manifiesto, `la visita a ${nombreDeCliente(pedido)} queda otra vez por hacer.`);
}

/** Trucks are loaded before their route begins, and until then an order may still change. */
export async function avisarOtraCarga(call: Call, antes: Pedido, despues: Pedido): Promise<void> {
  const manifiesto = await leerManifiesto(call, antes.manifiestoId);
  if (manifiesto?.estado !== "ASIGNADO" || esMismaCarga(antes, despues)) return;
  const cambio = antes.clienteId === despues.clienteId ? "cambió" : `es ahora de ${nombreDeCliente(despues)}`;
  const mensaje = `el pedido de ${nombreDeCliente(antes)} ${cambio}. Revisa lo que cargaste.`;
  avisarCambioDeRuta(call, manifiesto, mensaje);
}

/** What he has in his hand doesn't change by itself: he must know why his figures do. */
export async function avisarEfectivoCorregido(call: Call, antes: Pedido, despues: Pedido): Promise<void> {
  const manifiesto = await leerManifiesto(call, antes.manifiestoId);
  if (manifiesto?.estado !== "EN_CURSO") return;
  const [tenia, tiene] = [antes, despues].map((uno) => aNumero(recaudoDelEntregador(uno)?.montoEfectivo));
  if (tenia === tiene) return;
  const [decia, dice] = [tenia, tiene].map((pesos) => formatCopExacto(pesos ?? 0));
  const mensaje = `la oficina corrigió la entrega a ${nombreDeCliente(antes)}. Tu efectivo de ese pedido es ${dice}, no ${decia}.`;
  avisarCambioDeRuta(call, manifiesto, mensaje);
}

function nombreDeCliente({ clienteNombre }: Pedido): string {
  return clienteNombre || "un cliente";
}

/** For somebody whose route has ended: his phone doesn't show any more what he has in his hand. */
export function efectivoEnMano(pedidos: readonly Pedido[]): string {
  const { recaudoEfectivoTotal } = calcularCierreManifiesto(pedidos);
  return recaudoEfectivoTotal > 0 ? ` Recaudaste ${formatCopExacto(recaudoEfectivoTotal)} en efectivo.` : "";
}

/** Where an order is on its way. The order itself is stored by the caller, together with all else that changed. */
export type LugarEnRuta = Required<Pick<Pedido, "manifiestoId" | "entregadorAsignadoId">>;

export const SIN_RUTA: LugarEnRuta = { manifiestoId: "", entregadorAsignadoId: "" };

/** Takes an order off its route, unless that is closed: then it stays as it was driven. Null: nothing changed. */
export async function dejarRuta(call: Call, pedido: Pedido & { id: string }): Promise<LugarEnRuta | null> {
  const manifiesto = await leerManifiesto(call, pedido.manifiestoId);
  if (!estaAbierto(manifiesto)) return null;
  const pedidosIds = (manifiesto.pedidosIds ?? []).filter((id) => id !== pedido.id);
  call.update("manifiestos_entrega", manifiesto.id, { pedidosIds });
  const sale = pedidoGestionado(pedido) ? "ya no cuenta la visita a" : "ya no llevas el pedido de";
  avisarCambioDeRuta(call, manifiesto, `${sale} ${nombreDeCliente(pedido)}.`);
  return SIN_RUTA;
}

/** Whoever has been at the door of an order is paid for it when his route closes: until then it has to be there. */
export async function exigirVisitaPagada(call: Call, pedido: Pedido): Promise<void> {
  const manifiesto = await leerManifiesto(call, pedido.manifiestoId);
  if (!estaAbierto(manifiesto) || !pedidoGestionado(pedido)) return;
  const { entregadorNombre = "El entregador", numeroManifiesto = "" } = manifiesto;
  throw new RuleFailure(
    `${entregadorNombre} ya visitó a ${nombreDeCliente(pedido)}. Elimina el pedido cuando se cierre la ruta ${numeroManifiesto}.`,
  );
}

/** Puts an order on another open route, or on none (an empty id). What a closed one had brought back goes out again. */
export async function cambiarDeRuta(
  call: Call,
  pedido: Pedido & { id: string },
  manifiestoId: string,
): Promise<LugarEnRuta> {
  const nuevo = manifiestoId === "" ? null : await exigirRutaAbierta(call, manifiestoId);
  const dejada = await dejarRuta(call, pedido);
  if (!nuevo) {
    if (!dejada && pedido.manifiestoId) throw new RuleFailure(YA_FINALIZADA);
    return SIN_RUTA;
  }
  call.update("manifiestos_entrega", nuevo.id, { pedidosIds: [...(nuevo.pedidosIds ?? []), pedido.id] });
  avisarCambioDeRuta(call, nuevo, `ahora llevas también el pedido de ${nombreDeCliente(pedido)}.`);
  return { manifiestoId, entregadorAsignadoId: nuevo.entregadorId ?? "" };
}

/**
 * Gives an order back to the route on which it was delivered after all, unless somebody else drives that by now. One that has
 * closed keeps its figures and its pay: of its orders some have gone out again since, and their money would count twice.
 */
export async function volverARuta(
  call: Call,
  pedido: Pedido & { id: string },
  visita: { manifiestoId: string; entregadorId: string },
): Promise<LugarEnRuta> {
  const ruta = await leerManifiesto(call, visita.manifiestoId);
  if (!ruta || ruta.entregadorId !== visita.entregadorId) return SIN_RUTA;
  const { id, pedidosIds = [], entregadorId = "" } = ruta;
  const seguiaEnElla = pedidosIds.includes(pedido.id);
  const reabre = seCerroVacia(ruta) && !(await rutaEnCurso(call, entregadorId));
  if (reabre) call.update("manifiestos_entrega", id, { estado: "EN_CURSO", fechaFinalizacion: removeField });
  if (reabre || estaAbierto(ruta)) {
    if (!seguiaEnElla) {
      call.update("manifiestos_entrega", id, { pedidosIds: [...pedidosIds, pedido.id] });
    }
    // Where the visit had counted all the time, there is no news for him.
    if (!seguiaEnElla || !pedidoGestionado(pedido)) {
      avisarCambioDeRuta(call, ruta, `la visita a ${nombreDeCliente(pedido)} cuenta otra vez.`);
    }
  }
  return { manifiestoId: id, entregadorAsignadoId: entregadorId };
}

/** The route that somebody drives now: only one of his runs at a time. */
export async function rutaEnCurso(reader: Reader, entregadorId: string): Promise<Manifiesto | undefined> {
  const filters = [
    { field: "entregadorId", operator: "==", value: entregadorId } as const,
    { field: "estado", operator: "==", value: "EN_CURSO" } as const,
  ];
  const [ruta] = await reader.query({ collection: "manifiestos_entrega", filters, limit: 1 });
  return ruta && comoRegistro<ManifiestoEntrega>(ruta.id, ruta.data);
}

/** Works out the pay of an open route anew, after its orders are stored, and the expenses that booked it already. */
export async function recalcularPago(call: Call, manifiestoId: string | undefined): Promise<void> {
  const manifiesto = await leerManifiesto(call, manifiestoId);
  if (!estaAbierto(manifiesto)) return;
  if (manifiesto.pedidosIds?.length === 0) return cerrarRutaVacia(call, manifiesto);
  const tarifa = pagoDeRuta(manifiesto, await pedidosDeRuta(call, manifiesto));
  // Every write of a running route disturbs its delivery person.
  if (Object.entries(tarifa).every(([campo, valor]) => Reflect.get(manifiesto, campo) === valor)) return;
  call.update("manifiestos_entrega", manifiesto.id, tarifa);
  if (manifiesto.gastosPagados) await corregirGastos(call, manifiesto, tarifa);
}

/** A route that was never driven earns nothing. */
export const SIN_SALIR = {
  pagoBase: 0,
  tarifaCantidad: 0,
  tarifaKm: 0,
  kmRuta: 0,
  bonoDispersionAplicado: 0,
  sinPagoBase: true,
};

/** Nobody could end a route without a door, and its delivery person starts no other before. */
function cerrarRutaVacia(call: Call, manifiesto: Manifiesto): Promise<void> {
  return cerrarRuta(
    call,
    manifiesto.estado === "EN_CURSO" ? manifiesto : { ...manifiesto, ...SIN_SALIR },
    [],
  );
}

/** What the office is told of a route whose delivery person can't end it: until somebody else has it, or nobody. */
export function rutaSinEntregador(manifiestoId: string): string {
  return `${manifiestoId}_sin_entregador`;
}

/** Ends a route with its final figures and the pay that follows from the money really collected. */
export async function cerrarRuta(
  call: Call,
  manifiesto: Manifiesto,
  pedidos: readonly Pedido[],
): Promise<void> {
  await retirarAvisos(call, rutaSinEntregador(manifiesto.id));
  const cierre = calcularCierreManifiesto(pedidos);
  const pago = pagoDeRuta(manifiesto, pedidos, { baseValorRecaudo: cierre.recaudoTotal });
  call.update("manifiestos_entrega", manifiesto.id, {
    ...pago,
    ...cierre,
    ...(manifiesto.sinPagoBase && { sinPagoBase: true }),
    estado: "FINALIZADO",
    fechaFinalizacion: serverTime,
  });
  if (manifiesto.gastosPagados) await corregirGastos(call, manifiesto, pago);
  await avisarPorRevisar(call, manifiesto, pedidos);
}

/** The fields of a manifest that tell its pay. The kind of route is its own, in the spelling in which it was stored. */
export function pagoDeRuta(
  manifiesto: ManifiestoEntrega,
  pedidos: readonly Pedido[],
  opciones?: OpcionesTarifa,
): Omit<TarifaManifiesto, "tipoDespacho"> {
  const { tipoDespacho: _tipo, ...pago } = calcularTarifaManifiesto(manifiesto, pedidos, opciones);
  return pago;
}

export async function corregirGastos(
  call: Call,
  manifiesto: Manifiesto,
  pago: Omit<TarifaManifiesto, "tipoDespacho">,
): Promise<void> {
  const tarifa = { ...pago, tipoDespacho: calcularTarifaManifiesto(manifiesto, []).tipoDespacho };
  const gastos = await call.query({
    collection: "gastos_generales",
    filters: [{ field: "manifiestoId", operator: "==", value: manifiesto.id }],
  });
  for (const { id, data } of gastos) {
    const gasto = comoRegistro<GastoGeneral>(id, data);
    if (!esPagoEntregador(gasto)) continue;
    call.update("gastos_generales", id, {
      ...CUENTA_PAGO_ENTREGADOR,
      monto: tarifa.tarifaBase,
      categoriaGastoOriginal: gasto.categoriaGastoOriginal || CATEGORIA_PAGO_ENTREGADOR,
      observacion: textoObservacionManifiesto(manifiesto.id, tarifa, manifiesto.numeroManifiesto, "es-CO"),
    });
  }
}
