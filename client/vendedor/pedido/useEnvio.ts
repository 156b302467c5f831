import { useState } from "react";
import type { Numeracion } from "#domain/pedidos/numeracion";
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
    try {
      contar(await envio());
    } finally {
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
        showWarning(SIN_RESPUESTA);
        break;
      case "sinGuardar":
        showError(SIN_ESPACIO);
        break;
      case "rechazado":
        // A price that has changed since tells why by itself.
        if (enCurso.leer().enviado || !opciones.cambioDePrecio()) showError(mensajeDeError(resultado.error));
    }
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
