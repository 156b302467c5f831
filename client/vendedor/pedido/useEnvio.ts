import { useState } from "react";
import type { Numeracion } from "#domain/pedidos/numeracion";
import { tryNetworkNow } from "../../base/network";
import type { LocalOrder } from "../../data/pedidos";
import {
  aplicarAlHallado,
  crearOtro,
  enviar,
  type Hallado,
  type Resultado,
} from "../../pedidos/enCurso/enviar";
import type { OpcionesGuardado } from "../../pedidos/tarjeta/propiedades";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { usePedidosEnCurso } from "./borradores";
import { enSusManos } from "./enviarListas";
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

/** Sends a seller's order, and tells him what became of it. */
export function useEnvio({ mesa, original, vendedorId, alNumerar, ...opciones }: Opciones) {
  const [estado, setEstado] = useState<Estado>("idle");
  const [hallado, setHallado] = useState<Hallado | null>(null);
  const enCurso = mesa.enCurso({ vendedorId, alNumerar });

  async function hacer(envio: () => Promise<Resultado>): Promise<void> {
    setEstado(mesa.borrador.enviado ? "verifying" : "saving");
    enSusManos.add(mesa.clave);
    try {
      const resultado = await envio();
      enSusManos.delete(mesa.clave);
      contar(resultado);
    } finally {
      enSusManos.delete(mesa.clave);
      setEstado("idle");
    }
  }

  function contar(resultado: Resultado): void {
    switch (resultado.tipo) {
      case "confirmado":
        confirmar(resultado);
        break;
      case "yaExistia":
        setHallado(resultado.hallado);
        break;
      case "sinRespuesta":
        esperarLaRed();
        break;
      case "sinGuardar":
        showError(SIN_ESPACIO);
        break;
      case "rechazado":
        // A price that has changed since tells why by itself.
        if (enCurso.leer().enviado || !opciones.cambioDePrecio()) showError(mensajeDeError(resultado.error));
    }
  }

  /** A new order goes on by itself, unless its seller has opened it again meanwhile. */
  function esperarLaRed(): void {
    const guardado = usePedidosEnCurso.getState().borradores[mesa.clave];
    if (guardado && !guardado.porEnviar) {
      showWarning(SIN_RESPUESTA);
      return;
    }
    // Without it another window has had its answer, and said so.
    if (guardado) {
      // The answer may take so long that he is at the next client's order by now.
      const cliente = guardado.clienteNombre || guardado.clienteId;
      showWarning(`Sin señal: el pedido de ${cliente} queda en tu teléfono y se envía solo.`);
    }
    opciones.alTerminar();
    // Perhaps only the answer was lost.
    tryNetworkNow();
  }

  function confirmar({ numero, ediciones, cambiado }: Resultado & { tipo: "confirmado" }): void {
    setHallado(null);
    if (cambiado) {
      showWarning(
        `El pedido ${numero} se guardó sin lo que cambiaste mientras se enviaba. Envíalo otra vez para aplicarlo.`,
      );
      return;
    }
    if (ediciones === 0) showSuccess("VENDEDOR_PEDIDO_NUEVO_EXITO", [numero]);
    else showSuccess("VENDEDOR_PEDIDO_ACTUALIZADO_EXITO", [numero, ediciones]);
    opciones.alTerminar();
  }

  return {
    estado,
    async enviar(pago: OpcionesGuardado): Promise<void> {
      if (opciones.revisar()) await hacer(() => enviar(enCurso, pago, original));
    },
    yaExistia: hallado && {
      numero: hallado.numero,
      enviando: estado !== "idle",
      alCorregir: () => void hacer(() => aplicarAlHallado(enCurso, hallado)),
      alCrearOtro() {
        setHallado(null);
        void hacer(() => crearOtro(enCurso, hallado));
      },
      alCerrar: () => setHallado(null),
    },
  };
}
