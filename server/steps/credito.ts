import { creditoDeCliente } from "#domain/cartera/configuracionCredito";
import {
  type BaseFacturaCredito,
  calcularFacturaCredito,
  cambioDeCredito,
  cancelarFacturaCredito,
  exigirCupo,
  terminosDePedido,
} from "#domain/cartera/facturaCredito";
import type { FacturaCredito, MovimientoCartera } from "#domain/cartera/registros";
import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import { enCentavos, getNetOrderTotal, sumarPesos } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTextoIso } from "#domain/tiempo";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { seguirGestiones } from "./gestiones";
import { anotarEnHistorial } from "./historialCredito";
import { seguirRecordatorios } from "./recordatorios";

type PedidoGuardado = Pedido & { id: string };

/** What a movement of the credit history tells besides its amounts. */
type Suceso = Pick<MovimientoCartera, "tipo" | "importe"> &
  Partial<Pick<MovimientoCartera, "abonoId" | "motivo" | "plazo">>;

/** The fields of an order that follow its credit invoice. */
export type CopiaDeCredito = Pick<Pedido, "creditoDias" | "creditoVencimiento" | "creditoSaldoPendiente">;
type CreditoDePedido = CopiaDeCredito & Pick<Pedido, "creditoModalidad" | "creditoPlazoDias">;

export async function leerFacturaCredito(reader: Reader, pedidoId: string): Promise<FacturaCredito | null> {
  const guardada = await reader.get("cartera_facturas", pedidoId);
  return guardada && comoRegistro<FacturaCredito>(pedidoId, guardada);
}

/**
 * The one way in which the debt of a credit invoice changes: with its movement in the client's credit history, with the
 * credit that he has in use and with all that somebody was given to do to collect it.
 */
export async function cambiarFacturaCredito(
  call: Call,
  antes: FacturaCredito | null,
  despues: FacturaCredito,
  suceso: Suceso,
): Promise<FacturaCredito> {
  const { clienteId, pedidoId, facturaNum } = despues;
  const cliente = (await call.get("clientes", clienteId)) ?? {};
  // A paid invoice that is owed again may be under a name that he had before.
  const clienteNombre = nombreALaVista(cliente, despues.clienteNombre);
  const { createdAt: _creada, updatedAt: _cambiada, ...factura } = { ...despues, clienteNombre };
  const cambio = cambioDeCredito(antes, despues);
  call.set("cartera_facturas", pedidoId, factura);
  anotarEnHistorial(call, { ...suceso, ...cambio, clienteId, pedidoId, facturaNum });
  call.update("clientes", clienteId, {
    creditoComprometido: sumarPesos([aNumero(cliente.creditoComprometido), cambio.deltaCupo]),
    creditoUpdatedAt: aTextoIso(call.moment),
  });
  await seguirCobranza(call, antes, despues);
  return { ...despues, clienteNombre };
}

/**
 * Sets reported money aside on its invoice, or no longer, and tells the screens that show what can be paid. A report that is
 * new, or rejected, is stored before: who is still called about a promise depends on the reports that wait.
 */
export async function apartarReportado(
  call: Call,
  factura: FacturaCredito,
  importe: number,
): Promise<FacturaCredito> {
  const reportadoPendiente = sumarPesos([factura.reportadoPendiente, importe]);
  call.update("cartera_facturas", factura.pedidoId, { reportadoPendiente });
  call.update("clientes", factura.clienteId, { creditoUpdatedAt: aTextoIso(call.moment) });
  const apartada = { ...factura, reportadoPendiente };
  await seguirCobranza(call, factura, apartada);
  return apartada;
}

/** What people were given to do to collect an invoice follows it: whoever asks for money that was paid loses a client. */
async function seguirCobranza(
  call: Call,
  antes: FacturaCredito | null,
  despues: FacturaCredito,
): Promise<void> {
  await seguirRecordatorios(call, antes, despues);
  await seguirGestiones(call, antes, despues);
}

/** An invoice with another amount, payment or delivery day, and the balances that follow. */
export function conSaldos(factura: FacturaCredito, cambios: Partial<BaseFacturaCredito>): FacturaCredito {
  const base = { ...factura, ...cambios };
  return { ...base, ...calcularFacturaCredito(base) };
}

/**
 * Holds the credit that an order needs, or frees what it no longer does. `antes` is the order as it was: its terms were
 * agreed with the client. `sinLimite` is for goods that come back from a client who owed for them: he isn't sold
 * anything new.
 */
export async function reservarCredito(
  call: Call,
  pedido: PedidoGuardado,
  { antes = null, sinLimite = false }: { antes?: Pedido | null; sinLimite?: boolean } = {},
): Promise<CreditoDePedido> {
  if (pedido.creditoUsar !== true && antes?.creditoUsar !== true) return SIN_PLAZO;
  const clienteId = pedido.clienteId ?? "";
  let factura = await leerFacturaCredito(call, pedido.id);
  if (factura && (factura.clienteId !== clienteId || pedido.creditoUsar !== true)) {
    await liberarCredito(call, pedido.id);
    factura = null;
  }
  if (pedido.creditoUsar !== true) return SIN_CREDITO;

  const cliente = comoRegistro<Cliente>(clienteId, (await call.get("clientes", clienteId)) ?? {});
  const creditoConfiguracion = creditoDeCliente(cliente);
  const importe = Math.max(0, getNetOrderTotal(pedido));
  const reservado = factura?.comprometido ?? 0;
  if (!sinLimite) {
    const creditoComprometido = aNumero(cliente.creditoComprometido);
    exigirCupo({ creditoConfiguracion, creditoComprometido }, importe, reservado);
  }
  const acordados = factura && antes && mismoPlazo(antes, pedido) ? terminosDeFactura(factura) : null;
  if (acordados && factura?.estado === "RESERVADO" && importe === reservado) return copiaDeCredito(factura);

  const terminos = acordados ?? terminosDePedido(pedido, creditoConfiguracion);
  const base = { ...terminos, importe, abonado: 0, fechaEntrega: "" as const };
  const diferencia = (enCentavos(importe) - enCentavos(reservado)) / 100;
  const nueva: FacturaCredito = {
    pedidoId: pedido.id,
    clienteId,
    clienteNombre: pedido.clienteNombre ?? "",
    facturaNum: pedido.facturaNum ?? "",
    reportadoPendiente: 0,
    ...base,
    ...calcularFacturaCredito(base),
  };
  const tipo = diferencia < 0 ? "LIBERACION" : "RESERVA";
  await cambiarFacturaCredito(call, factura, nueva, { tipo, importe: Math.abs(diferencia) });
  return copiaDeCredito(nueva);
}

function mismoPlazo(antes: Pedido, pedido: Pedido): boolean {
  return (
    antes.creditoUsar === true &&
    antes.creditoModalidad === pedido.creditoModalidad &&
    antes.creditoPlazoDias === pedido.creditoPlazoDias
  );
}

function terminosDeFactura({ modalidad, dias, planPagos }: FacturaCredito) {
  return { modalidad, dias, ...(planPagos ? { planPagos } : {}) };
}

/** Frees all that an order holds. Refused while the client has paid for it, or says that he has. */
export async function liberarCredito(call: Call, pedidoId: string): Promise<CopiaDeCredito> {
  const factura = await leerFacturaCredito(call, pedidoId);
  if (!factura || factura.estado === "CANCELADO") return {};
  exigirSinCobros(factura, factura.abonado > 0);
  const cancelada = { ...factura, ...cancelarFacturaCredito(terminosDeFactura(factura)) };
  const importe = factura.comprometido;
  return copiaDeCredito(
    await cambiarFacturaCredito(call, factura, cancelada, { tipo: "LIBERACION", importe }),
  );
}

/** A delivered order costs more or less than it did: whatever has lowered its invoice since stays in force. */
export async function cambiarImporte(
  call: Call,
  factura: FacturaCredito,
  cambio: number,
): Promise<FacturaCredito> {
  const nueva = conSaldos(factura, { importe: sumarPesos([factura.importe, cambio]) });
  const tipo = cambio < 0 ? "LIBERACION" : "RESERVA";
  return cambiarFacturaCredito(call, factura, nueva, { tipo, importe: Math.abs(cambio) });
}

export async function exigirSinAbonos(call: Call, pedidoId: string): Promise<void> {
  const factura = await leerFacturaCredito(call, pedidoId);
  if (factura) exigirSinCobros(factura, factura.abonado > 0);
}

export function exigirSinCobros({ reportadoPendiente }: FacturaCredito, tieneAbonos: boolean): void {
  if (tieneAbonos) {
    throw new RuleFailure("La factura tiene abonos registrados. Anúlalos antes de continuar.");
  }
  if (reportadoPendiente > 0) {
    throw new RuleFailure(
      "La factura tiene dinero por confirmar. Confírmalo o recházalo en Cartera antes de continuar.",
    );
  }
}

/** Days that were agreed for one order alone are gone with its credit: whoever sells it on credit again agrees anew. */
export const SIN_PLAZO: CreditoDePedido = { creditoModalidad: undefined, creditoPlazoDias: undefined };
const SIN_CREDITO: CreditoDePedido = {
  ...SIN_PLAZO,
  creditoDias: 0,
  creditoVencimiento: "",
  creditoSaldoPendiente: 0,
};

export function copiaDeCredito({ dias, vencimiento, saldoPendiente }: FacturaCredito): CopiaDeCredito {
  return { creditoDias: dias, creditoVencimiento: vencimiento, creditoSaldoPendiente: saldoPendiente };
}
