/*
 * Works out what an invoice comes to: the reward's discount comes off the order's total first, and
 * what is left goes to the balance hook, so the two can't swap places. Client and stored order
 * together form a key that ties the chosen reward and the choice of credit to one invoice. Saving
 * hands the choices to the host, one save at a time, and waits until neither the reward nor the
 * balance is still open.
 */
import { useEffect, useRef, useState } from "react";
import { cupoDisponible } from "#domain/cartera/configuracionCredito";
import { cents } from "#domain/dinero";
import { documentoEmitido, importeElectronico } from "#domain/pedidos/documentoElectronico";
import { restarImporte, useSaldoFavorFactura } from "../../cartera";
import { showWarning } from "../../ui/notifier";
import type { OpcionesGuardado, PropsPedidoFactura } from "./propiedades";
import { useRecompensa } from "./useRecompensa";

/** What an invoice costs in the end, how it is paid, and its way to the host that saves it. */
export function useFactura(props: PropsPedidoFactura) {
  const { selected, totalFinal, isOrdenLocked = false, isAdminEditMode = false } = props;
  const { saldoFavorPedidoId = "", saldoFavorAplicado = 0, pedidoSaveStatus = "idle" } = props;
  // An empty id falls through to the code too, which ?? would not do. useRecompensa compares
  // against the same expression, so the two have to change together.
  const clienteId = selected?.id || selected?.codigo || "";
  const claveFactura = JSON.stringify([clienteId, saldoFavorPedidoId]);
  const [enCurso, setEnCurso] = useState(false);
  const guardar = useRef(false);
  const guardando = enCurso || pedidoSaveStatus !== "idle";
  const documento = documentoEmitido(props.documentoElectronico);

  const recompensa = useRecompensa(props, { claveFactura, guardando });
  // A reward can't push the amount below zero: 5 000 less a discount of 8 000 gives 0, not -3 000.
  const trasRecompensa = Math.max(0, cents(totalFinal - recompensa.descuento));

  // What a saved order holds can't be changed while it is only read.
  const ajustable = !isOrdenLocked || saldoFavorPedidoId === "";
  const saldo = useSaldoFavorFactura(
    ajustable ? clienteId : "",
    saldoFavorPedidoId,
    trasRecompensa,
    selected?.saldoFavorDisponible,
    saldoFavorAplicado,
  );
  // A stored order that is only read shows the amount it was saved with, not what the hook would
  // work out today.
  const saldoAplicado = ajustable ? saldo.aplicado : saldoFavorAplicado;

  const credito = useCredito(props, { claveFactura });
  const opciones: OpcionesGuardado = {
    fidelizacionCupon: recompensa.codigo,
    saldoFavorUsar: saldo.usar,
    saldoFavorMaximo: saldo.aplicado,
    ...(credito.ofrecido && { creditoUsar: credito.usar }),
  };

  async function guardarPedido(): Promise<void> {
    if (!selected) return showWarning("No se encontró el cliente de este pedido.");
    if (guardar.current || recompensa.ocupada || !saldo.confirmado) return;
    if (recompensa.sinVerificar) {
      return showWarning("Verifica el cupón con los productos actuales antes de guardar la factura.");
    }
    // The ref holds at once, while enCurso shows only after the next render: a second tap in
    // between would save twice.
    guardar.current = true;
    setEnCurso(true);
    try {
      await props.handleGuardarPedido(opciones);
    } finally {
      // Released after a failed save as well, or no other could start. The failure still reaches
      // the caller.
      guardar.current = false;
      setEnCurso(false);
    }
  }

  // Once a document has been issued, its own amount replaces the total after the reward.
  const base = documento ? importeElectronico(documento, totalFinal) : trasRecompensa;
  return {
    clienteId,
    claveFactura,
    documento,
    recompensa,
    credito,
    guardando,
    guardarPedido,
    bloqueada: isOrdenLocked,
    esOficina: isAdminEditMode,
    saldo: {
      ajustable,
      aplicado: saldoAplicado,
      disponible: saldo.disponible,
      usar: saldo.usar,
      cambiarUso: saldo.cambiarUso,
      visible: ajustable ? saldo.disponible > 0 : saldoAplicado > 0,
    },
    importeFinal: restarImporte(base, saldoAplicado),
    /** More comes back than is sold. */
    aFavor: isOrdenLocked ? (props.quedaAFavor ?? 0) : restarImporte(0, totalFinal),
  };
}

export type Factura = ReturnType<typeof useFactura>;

/** Whether the order is sold on credit. The office says so in its own fields. */
function useCredito(props: PropsPedidoFactura, { claveFactura }: { claveFactura: string }) {
  const { selected, creditoUsar = false, isOrdenLocked = false, isAdminEditMode = false } = props;
  const { habilitado = false, dias = 0 } = selected?.creditoConfiguracion ?? {};
  const [eleccion, setEleccion] = useState<{ clave: string; usar: boolean } | null>(null);
  useEffect(() => {
    if (isOrdenLocked) setEleccion(null);
  }, [isOrdenLocked]);
  return {
    ofrecido: !isAdminEditMode && (habilitado || creditoUsar),
    usar: eleccion?.clave === claveFactura ? eleccion.usar : creditoUsar,
    disponible: cupoDisponible(selected ?? {}),
    dias: creditoUsar ? (props.creditoDias ?? dias) : dias,
    cambiar(usar: boolean) {
      setEleccion({ clave: claveFactura, usar });
      props.onCreditoChange?.(usar);
    },
  };
}
