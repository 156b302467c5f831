/*
 * Collects the opening cash of a register and sends it as an ABRIR operation. The register's
 * settings decide whether the cash is typed as one amount or counted by denomination, and a base
 * kept from the last close is shown for comparison. Confirming either sends at once or first asks
 * about a difference; from there flujo handles the sending, the messages and the reload.
 */
import { useState } from "react";
import { cents, IMPORTE_MAXIMO } from "#domain/dinero";
import type { Caja } from "#domain/punto-venta/caja";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { sumarConteo } from "#domain/punto-venta/turno";
import { usePermissions } from "../../../auth";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { showConfirm } from "../../../ui/notifier";
import { configuracionDe } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { usePos } from "../mostrador";
import { ConteoDenominaciones, conteoVacio } from "./ConteoDenominaciones";
import { CasillaRequerida } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** Opens a shift, or receives one that another cashier has handed over. */
export function AbrirCaja({ caja }: { caja: Caja }) {
  const pos = usePos();
  const { has } = usePermissions();
  const { baseSugerida, conteoApertura, denominaciones } = configuracionDe(caja).controlCaja;
  // An absent base becomes null here, so the checks below need only compare with null. A kept base
  // of 0 is a real amount and still gets compared.
  const { basePendiente = null, relevoPendiente } = caja;
  // Only null falls through to the suggested base; a kept base of 0 is proposed as 0.
  const [base, setBase] = useState(basePendiente ?? baseSugerida);
  const [conteo, setConteo] = useState<readonly { valor: number; cantidad: number }[]>(() =>
    conteoVacio(denominaciones),
  );
  // Stays false when there is no handover, since the box that sets it isn't drawn then.
  const [recibido, setRecibido] = useState(false);
  const titulo = relevoPendiente ? "Recibir turno" : "Abrir caja";

  function confirmar() {
    const contado = conteoApertura ? sumarConteo(conteo) : base;
    // No register is named, so flujo fills in the chosen one, and caja has to be that same
    // register. The denominations are sent only when the settings ask for them.
    const abrir = () =>
      void ejecutarOperacionCaja(pos, {
        accion: "ABRIR",
        base: contado,
        aceptarRelevo: recibido,
        ...(conteoApertura && { conteo: [...conteo] }),
      });
    // A cashier is refused. A supervisor's word is taken, and the difference entered as missing or left over.
    const diferencia = has("pos:administrar") && basePendiente !== null ? cents(contado - basePendiente) : 0;
    // Also 0 for whoever lacks the permission, whose amount goes to the server without a question.
    // For a supervisor, 100,000 kept and 95,000 counted gives -5,000, and the question says that
    // 5,000 are missing.
    if (diferencia === 0) return abrir();
    showConfirm(
      `El último cierre dejó ${formatoDineroPos(basePendiente)} en la caja y contaste ${formatoDineroPos(contado)}: ${
        diferencia < 0 ? "faltan" : "sobran"
      } ${formatoDineroPos(Math.abs(diferencia))}. ¿Abrir con lo contado?`,
      abrir,
    );
  }

  return (
    <MarcoOperacion titulo={titulo} confirmar={titulo} onConfirmar={confirmar}>
      {basePendiente !== null && (
        <p className={styles.nota}>
          Base conservada: {formatoDineroPos(basePendiente)}
          {relevoPendiente && ` · Entregada por ${relevoPendiente.entregadoPorNombre}`}.
        </p>
      )}
      {conteoApertura ? (
        <ConteoDenominaciones conteo={conteo} onChange={setConteo} />
      ) : (
        <CampoImporte
          etiqueta="Base contada"
          data-control-size="large"
          required
          propuesto
          value={base}
          onValueChange={setBase}
          min={0}
          max={IMPORTE_MAXIMO}
        />
      )}
      {relevoPendiente && (
        <CasillaRequerida
          texto="Confirmo que recibí y conté el efectivo de este turno."
          marcada={recibido}
          onChange={setRecibido}
        />
      )}
    </MarcoOperacion>
  );
}
