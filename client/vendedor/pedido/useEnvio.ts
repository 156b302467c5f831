import { useState } from "react";
import type { Numeracion } from "#domain/pedidos/numeracion";
import type { LocalOrder } from "../../data/pedidos";
import type { OpcionesGuardado } from "../../pedidos/tarjeta/propiedades";
import { isFinalRefusal, leavesOutcomeOpen, newClientRequestId } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { corregirPedido, crearPedido, type Enviado, pedidoDe } from "./enviar";
import type { useBorrador } from "./useBorrador";

interface Opciones {
  mesa: ReturnType<typeof useBorrador>;
  original: LocalOrder | null;
  vendedorId: string;
  alNumerar: (numeraciones: Numeracion[]) => void;
  /** Answers whether the order may go as it stands, and says why not. */
  revisar: () => boolean;
  /** Answers whether the order costs something else by now, and shows it. */
  cambioDePrecio: () => boolean;
  alTerminar: () => void;
}

/** "verifying": it was sent before, and nobody knows yet what became of it. */
type Estado = "idle" | "saving" | "verifying";

const SIN_ESPACIO =
  "El teléfono no pudo guardar el pedido, así que no se envió. Libera espacio e inténtalo de nuevo.";
const SIN_RESPUESTA =
  "No llegó la respuesta del servidor. El pedido sigue en tu teléfono: vuelve a enviarlo cuando tengas señal, no se duplicará.";
const sinUltimosCambios = (numero: unknown) =>
  `El pedido ${numero} se guardó sin lo que cambiaste mientras se enviaba. Envíalo otra vez para aplicarlo.`;

/** Sends an order under one name until the server has confirmed it. */
export function useEnvio({ mesa, original, vendedorId, alNumerar, alTerminar, ...opciones }: Opciones) {
  const [estado, setEstado] = useState<Estado>("idle");
  const [hallado, setHallado] = useState<{ enviado: Enviado; opciones: OpcionesGuardado } | null>(null);
  const { borrador, cambiar, fijar, cambioDesde, olvidar } = mesa;

  /** `alRechazar` answers whether it has told the person why. */
  async function intentar(hacer: () => Promise<void>, alRechazar = () => false): Promise<void> {
    setEstado(borrador.requestId === "" ? "saving" : "verifying");
    try {
      await hacer();
    } catch (error) {
      if (leavesOutcomeOpen(error)) showWarning(SIN_RESPUESTA);
      else if (!isFinalRefusal("crearPedidoSeguro", error) || !alRechazar()) showError(mensajeDeError(error));
    } finally {
      setEstado("idle");
    }
  }

  /** What is refused was never stored, however often it was sent: it goes on as one that nobody has sent. */
  function soltar(): boolean {
    cambiar({ requestId: "" });
    return opciones.cambioDePrecio();
  }

  function listo(enviadoEn: number, mensaje: string, datos: readonly unknown[]) {
    if (cambioDesde(enviadoEn)) return showWarning(sinUltimosCambios(datos[0]));
    olvidar();
    setHallado(null);
    showSuccess(mensaje, datos);
    alTerminar();
  }

  async function crear(opciones: OpcionesGuardado, requestId: string): Promise<void> {
    const enviadoEn = fijar(requestId);
    if (!enviadoEn) return showError(SIN_ESPACIO);
    await intentar(async () => {
      const enviado = await crearPedido(pedidoDe(borrador, opciones), { requestId, vendedorId }, alNumerar);
      if (enviado.conOtrosDatos) setHallado({ enviado, opciones });
      else listo(enviadoEn, "VENDEDOR_PEDIDO_NUEVO_EXITO", [enviado.numero]);
    }, soltar);
  }

  async function corregir(vigente: LocalOrder, opciones: OpcionesGuardado): Promise<void> {
    const requestId = borrador.requestId || newClientRequestId();
    let enviadoEn = fijar(requestId);
    if (!enviadoEn) return showError(SIN_ESPACIO);
    await intentar(async () => {
      const { numEdiciones } = borrador;
      const vista = { requestId, currentPedido: vigente, expectedNumEdiciones: numEdiciones };
      await corregirPedido(vigente.id, pedidoDe(borrador, opciones), vista, () => {
        const otro = newClientRequestId();
        enviadoEn = fijar(otro);
        return otro;
      });
      listo(enviadoEn, "VENDEDOR_PEDIDO_ACTUALIZADO_EXITO", [vigente.facturaNum, numEdiciones + 1]);
    }, soltar);
  }

  /** The order was stored as it had been: the person says whether what stands here now belongs to it. */
  async function aplicarAlHallado({ enviado, opciones }: NonNullable<typeof hallado>): Promise<void> {
    await intentar(async () => {
      const vista = {
        // Pressed again after a lost answer, it is the same correction.
        requestId: borrador.requestId,
        expectedUpdatedAtMs: enviado.updatedAtMs,
        expectedNumEdiciones: 0,
      };
      await corregirPedido(enviado.pedidoId, pedidoDe(borrador, opciones), vista, newClientRequestId);
      listo(borrador.guardadoEn, "VENDEDOR_PEDIDO_ACTUALIZADO_EXITO", [enviado.numero, 1]);
    });
  }

  return {
    estado,
    async enviar(pago: OpcionesGuardado): Promise<void> {
      if (!opciones.revisar()) return;
      if (original) await corregir(original, pago);
      else await crear(pago, borrador.requestId || newClientRequestId());
    },
    yaExistia: hallado && {
      numero: hallado.enviado.numero,
      enviando: estado !== "idle",
      alCorregir: () => void aplicarAlHallado(hallado),
      alCrearOtro() {
        setHallado(null);
        void crear(hallado.opciones, newClientRequestId());
      },
      alCerrar: () => setHallado(null),
    },
  };
}
