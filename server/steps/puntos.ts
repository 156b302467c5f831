import { CLIENTE_DE_MOSTRADOR, type Cliente } from "#domain/clientes/cliente";
import { avisoDeNivel, pudoEncargarse } from "#domain/fidelizacion/avisos";
import { cuentaNueva } from "#domain/fidelizacion/cuenta";
import { unidadesDevueltas } from "#domain/fidelizacion/devoluciones";
import {
  anotarPuntosDePedido,
  promesaDePuntos,
  puntosAnotados,
  puntosQueGana,
} from "#domain/fidelizacion/puntosPedido";
import type {
  CuentaFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
  PuntosDePedido,
} from "#domain/fidelizacion/registros";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { avisarEncargos } from "./actividades";
import {
  dejarDeAvisar,
  encargarLlamadas,
  olvidarNivel,
  porEncargar,
  retirarLlamadas,
} from "./avisosFidelizacion";
import { anotarMovimiento, inscribir, leerCuenta } from "./cuentasFidelizacion";
import { devolucionesDe } from "./devoluciones";

type PuntosPorPrograma = { [programaId: string]: PuntosDePedido };

/**
 * Books what an order earns now that it has changed: only the difference to what it had earned. Answers what is to be
 * noted on the order; asking again changes nothing. Who buys without a name collects nothing, at the counter or in the
 * office, also when something of it comes back. `deOtro`: what it had noted while it stood under the name of another client.
 */
export async function anotarPuntos(
  call: Call,
  pedido: Pedido & { id: string },
  recaudado: number,
  deOtro: PuntosPorPrograma = {},
): Promise<PuntosPorPrograma | undefined> {
  const clienteId = pedido.clienteId ?? "";
  const sinNombre = pedido.puntoVenta?.mostrador || clienteId === CLIENTE_DE_MOSTRADOR;
  if (sinNombre && !pedido.fidelizacionPuntos) return undefined;
  const guardado = clienteId ? await call.get("clientes", clienteId) : null;
  if (!guardado) return pedido.fidelizacionPuntos;
  const cliente = comoRegistro<Cliente>(clienteId, guardado);
  const hoy = diaEnBogota(call.now);
  const anotados = { ...pedido.fidelizacionPuntos };
  const programas = await programasDePedido(call, cliente, pedido, deOtro);
  if (programas.length === 0) return pedido.fidelizacionPuntos;
  const devueltas = unidadesDevueltas(await devolucionesDe(call, pedido.id));
  for (const programa of programas) {
    const cuenta = await leerCuenta(call, programa.id, clienteId);
    if (!cuenta && programa.inscripcion !== "AUTOMATICA") continue;
    const gana = puntosQueGana({ programa, cuenta, cliente, pedido, recaudado, devueltas, hoy });
    const suya = cuenta ?? cuentaNueva(programa.id, clienteId, cliente, hoy);
    const cambio = anotarPuntosDePedido(programa, suya, gana, puntosAnotados(pedido, programa.id), hoy);
    // He joins with his first purchase that counts, also where it isn't enough for a point yet.
    if (!cuenta && (cambio || gana.reglaId)) await inscribir(call, suya);
    if (!cambio) {
      if (gana.rige) anotados[programa.id] ??= promesaDePuntos(programa, gana);
      continue;
    }
    call.update("fidelizacion_cuentas", suya.id, cambio.cuenta);
    anotarMovimiento(call, suya, {
      tipo: cambio.puntos > 0 ? "ACUMULACION" : "REVERSION",
      puntos: cambio.puntos,
      detalle: gana.reglaNombre || gana.motivo,
      pedidoId: pedido.id,
      facturaNum: pedido.facturaNum ?? "",
    });
    anotados[programa.id] = cambio.anotado;
    if (cambio.puntos > 0 && pudoEncargarse(programa, suya, hoy)) {
      await retirarLlamadas(call, suya, "INACTIVIDAD");
    }
    if (cambio.nivelAlcanzado) await avisarNivel(call, programa, suya, cambio.nivelAlcanzado.nombre, hoy);
    if (cambio.pierdeNivel) await olvidarNivel(call, suya);
    if (cambio.puntos < 0) await dejarDeAvisar(call, programa, suya, cambio.cuenta, hoy);
  }
  return Object.keys(anotados).length > 0 ? anotados : undefined;
}

/** Those that the client may earn in now, and those that held for him when he bought, each as it was then. */
async function programasDePedido(
  call: Call,
  cliente: Cliente,
  pedido: Pedido,
  deOtro: PuntosPorPrograma,
): Promise<ProgramaFidelizacion[]> {
  const guardados = await call.query({ collection: "fidelizacion_programas" });
  const programas: ProgramaFidelizacion[] = [];
  for (const { id, data } of guardados) {
    const programa = comoRegistro<ProgramaFidelizacion>(id, data);
    const anotado = pedido.fidelizacionPuntos?.[id];
    const participa = programa.inscripcion === "AUTOMATICA" || cliente.fidelizacionProgramas?.includes(id);
    if (!anotado && !participa) continue;
    const { version = programa.version } = anotado ?? deOtro[id] ?? {};
    if (version !== programa.version) programas.push(await programaEnVersion(call, programa, version));
    else if (anotado || programa.estado === "ACTIVO") programas.push(programa);
  }
  return programas;
}

/** What was promised when the order was bought holds, whatever the programme says today; who calls its clients does not. */
async function programaEnVersion(
  call: Call,
  programa: ProgramaFidelizacion,
  version: number,
): Promise<ProgramaFidelizacion> {
  const [guardado] = await call.query({
    collection: "fidelizacion_movimientos",
    filters: [
      { field: "clienteId", operator: "==", value: "" },
      { field: "programaId", operator: "==", value: programa.id },
      { field: "version", operator: "==", value: version },
    ],
    limit: 1,
  });
  const movimiento = guardado && comoRegistro<MovimientoFidelizacion>(guardado.id, guardado.data);
  const { id, automatizacion } = programa;
  return { ...(movimiento?.programaSnapshot ?? programa), id, ...(automatizacion && { automatizacion }) };
}

async function avisarNivel(
  call: Call,
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  nivel: string,
  hoy: Dia,
): Promise<void> {
  const { automatizacion } = programa;
  if (!automatizacion?.activa || !automatizacion.avisarNivel) return;
  const aviso = avisoDeNivel(programa, cuenta, nivel, hoy);
  const guardada = await call.get("crm_actividades", aviso.id);
  // Of two levels on one day he is told the higher one.
  if (guardada?.completada === false) {
    call.update("crm_actividades", aviso.id, { descripcion: aviso.descripcion });
    return;
  }
  const avisos = await porEncargar(call, [aviso]);
  await encargarLlamadas(call, avisos, automatizacion, hoy);
  const { responsable } = automatizacion;
  const titulos = avisos.map(({ titulo }) => titulo);
  if (responsable !== call.actor.userId) await avisarEncargos(call, responsable, titulos);
}
