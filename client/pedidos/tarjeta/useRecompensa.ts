/*
 * Keeps one reward code per invoice and finds its discount from the best source at hand: the
 * stored amount on a locked order, then the server's check, then a calculation made here. A check
 * is tied to a fingerprint of client, code, total and lines, so any change to these makes it
 * lapse. Applying asks the server and drops the answer if the invoice has moved on meanwhile;
 * applying and taking off both tell the host. What was taken off is remembered, so that it can be
 * offered again.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { conCategoria, type LineaFidelizable } from "#domain/fidelizacion/lineas";
import { calcularDescuentoRecompensa } from "#domain/fidelizacion/recompensa";
import type { LineaDeFactura } from "#domain/pedidos/filasFactura";
import { unlessForbidden } from "#domain/ruleFailure";
import { usePermissions } from "../../auth";
import { failureCode } from "../../services";
import { verificarCuponFidelizacion } from "../../services/fidelizacion";
import { showWarning } from "../../ui/notifier";
import type { PropsPedidoFactura, RecompensaElegida } from "./propiedades";

interface Verificacion {
  /** The invoice that was asked about: with any other it says nothing. */
  huella: string;
  descuento: number;
}

/** The reward that the client uses on this invoice: chosen, checked by the server, and dropped when the invoice changes. */
export function useRecompensa(
  props: PropsPedidoFactura,
  { claveFactura, guardando }: { claveFactura: string; guardando: boolean },
) {
  const { detalleFinal, totalFinal, selected, isOrdenLocked = false, saldoFavorPedidoId = "" } = props;
  const { fidelizacionCupon = "", fidelizacionRecompensa, recompensaGuardada } = props;
  const puedeCanjear = usePermissions().has("fidelizacion:canjear");
  // Carries the key of its invoice, so a choice left over from another one is ignored. An empty
  // code is a choice too: no reward, whatever the props still hold.
  const [elegido, setElegido] = useState<{ clave: string; codigo: string } | null>(null);
  /** Whoever takes a reward off the invoice may want it back: it is paid for, and must not cost points again. */
  const [quitada, setQuitada] = useState<(RecompensaElegida & { clave: string }) | null>(null);
  const [rechazado, setRechazado] = useState("");
  const [verificacion, setVerificacion] = useState<Verificacion | null>(null);
  const [verificando, setVerificando] = useState(false);
  // Set from outside through setOperacion. It counts as busy, which keeps useFactura from saving.
  const [operacion, setOperacion] = useState(false);
  const enVuelo = useRef(false);

  const codigo = elegido?.clave === claveFactura ? elegido.codigo : fidelizacionCupon;
  const huellaDe = (delCodigo: string) => JSON.stringify([claveFactura, delCodigo, totalFinal, detalleFinal]);
  // Going from 3 units to 4 makes the check lapse; going back to 3 makes it count again, since the
  // fingerprint is compared and nothing is erased.
  const vigente = codigo !== "" && verificacion?.huella === huellaDe(codigo) ? verificacion : null;
  // Only for the code that the host itself holds, because the reward in the props belongs to that
  // one and not to a code chosen since.
  const local =
    codigo !== "" && codigo === fidelizacionCupon && fidelizacionRecompensa
      ? unlessForbidden(() =>
          calcularDescuentoRecompensa(
            fidelizacionRecompensa,
            conCategoria(detalleFinal, props.catalogo),
            totalFinal,
          ),
        )
      : null;
  // With ?? a checked discount of 0 stands and isn't replaced by the local one.
  const descuento = isOrdenLocked ? (props.descuentoFidelizacion ?? 0) : (vigente?.descuento ?? local ?? 0);

  /** Whatever an answer on its way must not be mixed up with. */
  const momento = JSON.stringify([claveFactura, totalFinal, detalleFinal, isOrdenLocked, guardando]);
  const ultimoMomento = useRef(momento);
  // Brought up to date as the render is committed, so that an answer arriving later is compared
  // with the invoice then on screen.
  useLayoutEffect(() => {
    ultimoMomento.current = momento;
  }, [momento]);

  /** Answers whether the reward is on the invoice now. */
  async function aplicar(nuevo: string, clienteId: string): Promise<boolean> {
    // The ref stops a second request before verificando has had a render to show itself.
    if (enVuelo.current || isOrdenLocked || guardando || !puedeCanjear) return false;
    if (clienteId !== (selected?.id || selected?.codigo || "")) {
      showWarning("Selecciona una recompensa del cliente de esta factura.");
      return false;
    }
    enVuelo.current = true;
    setVerificando(true);
    try {
      const items = lineasParaCanje(detalleFinal);
      const respuesta = await verificarCuponFidelizacion(
        clienteId,
        nuevo,
        items,
        totalFinal,
        saldoFavorPedidoId,
      );
      // Here momento is the one from the render in which the request began. If a line changed or a
      // save started since then, the discount was worked out for something else.
      if (ultimoMomento.current !== momento) {
        showWarning("La factura cambió. Vuelve a aplicar la recompensa con los productos actuales.");
        return false;
      }
      // Clears the refusal only if it was for this code; one for another code stays.
      setRechazado((codigo) => (codigo === nuevo ? "" : codigo));
      setElegido({ clave: claveFactura, codigo: nuevo });
      props.onRecompensaChange?.({ fidelizacionCupon: nuevo, fidelizacionRecompensa: respuesta.recompensa });
      setVerificacion({ huella: huellaDe(nuevo), descuento: respuesta.descuento });
      return true;
    } catch (fallo) {
      // Only a refusal by the rules marks the code. After a lost connection it stays unmarked and
      // may be tried again.
      if (failureCode(fallo) === "functions/failed-precondition") setRechazado(nuevo);
      const sinRespuesta = "No se pudo verificar la recompensa. Revisa la conexión y vuelve a intentarlo.";
      showWarning((fallo instanceof Error && fallo.message) || sinRespuesta);
      return false;
    } finally {
      enVuelo.current = false;
      setVerificando(false);
    }
  }

  function quitar() {
    if (isOrdenLocked || guardando || enVuelo.current || !puedeCanjear) return;
    setElegido({ clave: claveFactura, codigo: "" });
    // Takes the code of this render, from before the empty choice above takes effect.
    setQuitada({
      clave: claveFactura,
      fidelizacionCupon: codigo,
      fidelizacionRecompensa: fidelizacionRecompensa ?? null,
    });
    props.onRecompensaChange?.({ fidelizacionCupon: "", fidelizacionRecompensa: null });
    setVerificacion(null);
  }

  const guardada = recompensaGuardada?.fidelizacionCupon ? recompensaGuardada : null;
  return {
    codigo,
    descuento,
    verificando,
    aplicar,
    quitar,
    ocupada: verificando || operacion,
    setOperacion,
    rechazado,
    quitada: codigo === "" && quitada?.clave === claveFactura ? quitada : null,
    /** Stored with the invoice, and not on it any more: its client has paid for it. */
    guardada:
      guardada && ![codigo, rechazado].includes(guardada.fidelizacionCupon) && !isOrdenLocked
        ? guardada
        : null,
    /** A code whose discount nobody knows for the invoice as it stands. */
    sinVerificar: codigo !== "" && !vigente && local === null,
  };
}

/**
 * A line without an offer is sent with null, since an undefined field would be lost in JSON.
 */
export function lineasParaCanje(lineas: readonly LineaDeFactura[]): LineaFidelizable[] {
  return lineas.map(({ sku, unidades, subtotal, oferta_aplicada_id = null }) => ({
    sku,
    qty: unidades,
    subtotal,
    oferta_aplicada_id,
  }));
}
