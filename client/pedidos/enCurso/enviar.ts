import { encodeFields, sameValue } from "#domain/documents";
import type { OpcionesCreacion } from "#domain/pedidos/funciones";
import type { Numeracion } from "#domain/pedidos/numeracion";
import type { Pedido } from "#domain/pedidos/pedido";
import { RuleFailure } from "#domain/ruleFailure";
import type { Dia } from "#domain/tiempo";
import { serverNow } from "../../data";
import {
  actualizarPedido,
  enviarPedido,
  isFinalRefusal,
  leavesOutcomeOpen,
  newClientRequestId,
} from "../../services";

/**
 * The one road of an order to the server, for all who make one. An order has its name from its beginning: whatever
 * becomes of an answer, a page or a second window, it is one invoice.
 */

/** An order in the making, as whoever makes it keeps it on the device. */
export interface EnCurso {
  leer(): PedidoEnCurso;
  cambiar(cambios: Partial<Envio>): void;
  /** Whether the device has kept the order as it stands, with its name. What isn't kept isn't sent. */
  guardado(): boolean;
  olvidar(): void;
  /** Hears the invoice numbers as they stand after this one. */
  alNumerar(numeraciones: Numeracion[]): void;
}

interface Envio {
  /** Names the order, or the correction of an invoice. */
  requestId: string;
  /** It has left the device at least once: it may have arrived. */
  enviado: boolean;
  /** How often the invoice had been edited when it was opened. */
  numEdiciones: number;
  /** How a new order is paid, from its sending until the server has answered: with that it can go on by itself. */
  porEnviar?: Pago | null;
  /** When the client was told what this order costs; 0 while it is being made. */
  cerradoEn?: number;
}

export interface PedidoEnCurso extends Envio {
  pedido: Pedido;
  opciones?: OpcionesCreacion;
}

/** What the card adds when the order is sent: how it is paid. */
export type Pago = Partial<
  Pick<Pedido, "fidelizacionCupon" | "saldoFavorUsar" | "saldoFavorMaximo" | "creditoUsar" | "notas">
> &
  Pick<Pedido, "creditoModalidad" | "creditoPlazoDias" | "fecha" | "hora" | "estado" | "facturaNum">;

/** An order that an earlier sending had stored, as it was before its last changes. */
export interface Hallado {
  pedidoId: string;
  numero: string;
  updatedAtMs: number;
  pago: Pago;
}

export type Resultado =
  /**
   * `cambiado`: something was changed while it was on its way, and isn't on the invoice. `fecha`: the day for which a new
   * one counts.
   */
  | { tipo: "confirmado"; numero: string; ediciones: number; cambiado: boolean; fecha?: Dia | undefined }
  | { tipo: "yaExistia"; hallado: Hallado }
  | { tipo: "sinRespuesta" }
  | { tipo: "sinGuardar" }
  /** `llego`: it had been stored, and the office voided it. */
  | { tipo: "rechazado"; error: unknown; llego?: true };

/** `vigente`: the stored order as the device has it now; null for a new one. */
export async function enviar(
  enCurso: EnCurso,
  pago: Pago,
  vigente: (Pedido & { id: string }) | null,
): Promise<Resultado> {
  if (vigente) return intentar(enCurso, null, () => corregir(enCurso, pago, vigente));
  return intentar(enCurso, pago, () => crear(enCurso, pago));
}

/** The person says that the order which had arrived is this one: it becomes what stands on the screen. */
export async function aplicarAlHallado(
  enCurso: EnCurso,
  { pedidoId, numero, updatedAtMs, pago }: Hallado,
): Promise<Resultado> {
  return intentar(enCurso, null, () =>
    editar(enCurso, pago, pedidoId, { updatedAtMs, numEdiciones: 0, numero }),
  );
}

/** He says that it is another one: that gets a name of its own. */
export async function crearOtro(enCurso: EnCurso, { pago }: Hallado): Promise<Resultado> {
  enCurso.cambiar({ requestId: newClientRequestId(), enviado: false });
  return enviar(enCurso, pago, null);
}

async function intentar(
  enCurso: EnCurso,
  porEnviar: Pago | null,
  hacer: () => Promise<Resultado>,
): Promise<Resultado> {
  const { enviado, porEnviar: antes = null, cerradoEn = 0 } = enCurso.leer();
  enCurso.cambiar({ enviado: true, porEnviar, ...(porEnviar && { cerradoEn: cerradoEn || serverNow() }) });
  if (!enCurso.guardado()) {
    enCurso.cambiar({ enviado, porEnviar: antes, cerradoEn });
    return { tipo: "sinGuardar" };
  }
  try {
    const resultado = await hacer();
    // What was answered otherwise than wished is for its person to decide.
    if (resultado.tipo !== "confirmado" || resultado.cambiado) enCurso.cambiar({ porEnviar: null });
    return resultado;
  } catch (error) {
    if (leavesOutcomeOpen(error)) return { tipo: "sinRespuesta" };
    // What is refused was never stored, however often it was sent: it goes on as one that nobody has sent. Had it waited,
    // its client was told the price long ago, and may be far away. Refused once more, only another price can help.
    if (isFinalRefusal("crearPedidoSeguro", error)) {
      enCurso.cambiar({ enviado: false, porEnviar: null, ...(!enviado && { cerradoEn: 0 }) });
    }
    return { tipo: "rechazado", error };
  }
}

async function crear(enCurso: EnCurso, pago: Pago): Promise<Resultado> {
  const { pedido, requestId, opciones, cerradoEn } = enCurso.leer();
  const deEste = { ...opciones, requestId, ...(cerradoEn && { cerradoEn }) };
  const creado = await enviarPedido({ ...pedido, ...pago }, deEste, enCurso.alNumerar);
  const { pedidoId, numeroFactura, updatedAtMs, fecha, conOtrosDatos, anulado } = creado;
  const numero = numeroFactura || pedidoId;
  if (anulado) {
    // Whoever still wants it sends another one: the first has been answered for.
    enCurso.cambiar({ requestId: newClientRequestId(), enviado: false });
    return { tipo: "rechazado", error: new RuleFailure(seAnulo(numero)), llego: true };
  }
  if (conOtrosDatos) return { tipo: "yaExistia", hallado: { pedidoId, numero, updatedAtMs, pago } };
  return confirmar(enCurso, pedido, { numero, ediciones: 0, fecha });
}

const seAnulo = (numero: string) =>
  `Este pedido había llegado con el número ${numero}, y la oficina lo anuló. Si el cliente todavía lo quiere, envíalo otra vez.`;

async function corregir(enCurso: EnCurso, pago: Pago, vigente: Pedido & { id: string }): Promise<Resultado> {
  const { numEdiciones } = enCurso.leer();
  const numero = vigente.facturaNum || vigente.id;
  return editar(enCurso, pago, vigente.id, { vigente, numEdiciones, numero });
}

async function editar(
  enCurso: EnCurso,
  pago: Pago,
  pedidoId: string,
  { vigente, updatedAtMs, numEdiciones, numero }: Vista,
): Promise<Resultado> {
  const { pedido, requestId } = enCurso.leer();
  const editado = await actualizarPedido(
    pedidoId,
    { ...pedido, ...pago },
    {
      requestId,
      expectedNumEdiciones: numEdiciones,
      ...(vigente && { currentPedido: vigente }),
      ...(updatedAtMs && { expectedUpdatedAtMs: updatedAtMs }),
    },
  );
  if (editado.anulado) {
    return { tipo: "rechazado", error: new RuleFailure(`La oficina anuló el pedido ${numero}.`) };
  }
  if (!editado.conOtrosDatos) {
    return confirmar(enCurso, pedido, { numero, ediciones: editado.num_ediciones ?? numEdiciones + 1 });
  }
  // A correction whose answer was lost has been stored: what was changed since goes on top, as one of its own.
  const vista = { updatedAtMs: editado.updatedAtMs, numEdiciones: editado.num_ediciones ?? 0, numero };
  enCurso.cambiar({ requestId: newClientRequestId(), numEdiciones: vista.numEdiciones });
  if (!enCurso.guardado()) return { tipo: "sinGuardar" };
  return editar(enCurso, pago, pedidoId, vista);
}

/** What the person has seen of the invoice that he corrects. */
interface Vista {
  vigente?: Pedido;
  updatedAtMs?: number;
  numEdiciones: number;
  numero: string;
}

function confirmar(
  enCurso: EnCurso,
  enviado: Pedido,
  datos: { numero: string; ediciones: number; fecha?: Dia | undefined },
): Resultado {
  const cambiado = !sameValue(encodeFields(enviado), encodeFields(enCurso.leer().pedido));
  if (!cambiado) enCurso.olvidar();
  return { tipo: "confirmado", ...datos, cambiado };
}
