import { randomUUID } from "node:crypto";
import type { Cliente } from "#domain/clientes/cliente";
import { Timestamp } from "#domain/documents";
import { avisoDeNivel } from "#domain/fidelizacion/avisos";
import { cuentaNueva, idDeCuenta } from "#domain/fidelizacion/cuenta";
import { anotarPuntosDePedido, puntosQueGana } from "#domain/fidelizacion/puntosPedido";
import type {
  CuentaFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
  PuntosDePedido,
} from "#domain/fidelizacion/registros";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { type Dia, diaEnBogota, horaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";

type PuntosPorPrograma = { [programaId: string]: PuntosDePedido };

/**
 * Books what an order earns now that it has changed: only the difference to what it had earned. Answers what is to be
 * noted on the order; asking again changes nothing.
 */
export async function anotarPuntos(
  call: Call,
  pedido: Pedido & { id: string },
  recaudado: number,
): Promise<PuntosPorPrograma | undefined> {
  const clienteId = pedido.clienteId ?? "";
  const guardado = clienteId ? await call.get("clientes", clienteId) : null;
  if (!guardado) return pedido.fidelizacionPuntos;
  const cliente = comoRegistro<Cliente>(clienteId, guardado);
  const hoy = diaEnBogota(call.moment);
  const anotados = { ...pedido.fidelizacionPuntos };
  for (const programa of await programasDePedido(call, cliente, pedido)) {
    const cuenta = await leerCuenta(call, programa.id, clienteId);
    if (!cuenta && programa.inscripcion !== "AUTOMATICA") continue;
    const suya = cuenta ?? { ...cuentaNueva(programa.id, clienteId, cliente, hoy), createdAt: ahora(call) };
    const gana = puntosQueGana({ programa, cuenta: suya, cliente, pedido, recaudado, hoy });
    const cambio = anotarPuntosDePedido(programa, suya, gana, anotados[programa.id], hoy);
    if (!cambio) continue;
    if (!cuenta) await inscribir(call, suya);
    call.update("fidelizacion_cuentas", suya.id, cambio.cuenta);
    anotarMovimiento(call, suya, {
      tipo: cambio.puntos > 0 ? "ACUMULACION" : "REVERSION",
      puntos: cambio.puntos,
      detalle: gana.reglaNombre || gana.motivo,
      pedidoId: pedido.id,
    });
    anotados[programa.id] = cambio.anotado;
    if (cambio.nivelAlcanzado) avisarNivel(call, programa, suya, cambio.nivelAlcanzado.nombre, hoy);
  }
  return Object.keys(anotados).length > 0 ? anotados : undefined;
}

/** Those that the client may earn in now, and those that the order has earned in, each as it was then. */
async function programasDePedido(
  call: Call,
  cliente: Cliente,
  pedido: Pedido,
): Promise<ProgramaFidelizacion[]> {
  const guardados = await call.query({ collection: "fidelizacion_programas" });
  const programas: ProgramaFidelizacion[] = [];
  for (const { id, data } of guardados) {
    const programa = comoRegistro<ProgramaFidelizacion>(id, data);
    const anotado = pedido.fidelizacionPuntos?.[id];
    if (anotado && anotado.version !== programa.version) {
      programas.push(await programaEnVersion(call, programa, anotado.version));
      continue;
    }
    const participa = programa.inscripcion === "AUTOMATICA" || cliente.fidelizacionProgramas?.includes(id);
    if (anotado || (participa && programa.estado === "ACTIVO")) programas.push(programa);
  }
  return programas;
}

/** What was promised when the order was bought holds, whatever the programme says today. */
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
  return { ...(movimiento?.programaSnapshot ?? programa), id: programa.id };
}

async function leerCuenta(
  call: Call,
  programaId: string,
  clienteId: string,
): Promise<CuentaFidelizacion | null> {
  const id = idDeCuenta(programaId, clienteId);
  const guardada = await call.get("fidelizacion_cuentas", id);
  return guardada && comoRegistro<CuentaFidelizacion>(id, guardada);
}

/** Lets a client take part in a programme, under an account that has been checked. */
export async function inscribir(
  call: Call,
  { createdAt: _ahora, ...cuenta }: CuentaFidelizacion,
): Promise<void> {
  call.create("fidelizacion_cuentas", cuenta.id, cuenta);
  anotarMovimiento(call, cuenta, { tipo: "INSCRIPCION", puntos: 0, detalle: "" });
  const cliente = comoRegistro<Cliente>(
    cuenta.clienteId,
    (await call.get("clientes", cuenta.clienteId)) ?? {},
  );
  const programas = new Set([...(cliente.fidelizacionProgramas ?? []), cuenta.programaId]);
  call.update("clientes", cuenta.clienteId, { fidelizacionProgramas: [...programas] });
}

type DatosMovimiento = Pick<MovimientoFidelizacion, "tipo" | "puntos" | "detalle"> &
  Partial<Pick<MovimientoFidelizacion, "pedidoId" | "codigo">>;

/** Enters a movement in the history of an account. */
export function anotarMovimiento(
  call: Call,
  { clienteId, programaId }: Pick<CuentaFidelizacion, "clienteId" | "programaId">,
  datos: DatosMovimiento,
): void {
  const id = randomUUID();
  call.create("fidelizacion_movimientos", id, {
    id,
    clienteId,
    programaId,
    pedidoId: "",
    codigo: "",
    ...datos,
    createdBy: call.actor.userId,
    createdByName: call.actor.nombre,
  } satisfies MovimientoFidelizacion);
}

function avisarNivel(
  call: Call,
  programa: ProgramaFidelizacion,
  cuenta: CuentaFidelizacion,
  nivel: string,
  hoy: Dia,
): void {
  const { automatizacion } = programa;
  if (!automatizacion?.activa || !automatizacion.avisarNivel) return;
  const { id, clienteId, titulo, descripcion } = avisoDeNivel(programa, cuenta, nivel, hoy);
  call.merge("crm_actividades", id, {
    tipo: "LLAMADA",
    titulo,
    descripcion,
    cliente_id: clienteId,
    fecha: ahora(call),
    horario: horaEnBogota(call.moment),
    completada: false,
    owner_id: automatizacion.responsable,
  });
}

function ahora(call: Call): Timestamp {
  return Timestamp.fromMillis(call.moment);
}
