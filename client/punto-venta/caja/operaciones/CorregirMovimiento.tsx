/*
 * Corrects the amount of a movement already recorded: it shows the amount now in force, takes the
 * right one with a reason, and sends CORREGIR with the movement's id. CORREGIBLES decides which
 * types qualify and supplies their wording, and seCorrigeEnCaja offers that same table as a test.
 * For a closing, the form also previews the handover while the amount is typed.
 */
import { useState } from "react";
import { sumarPesos } from "#domain/dinero";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja, TipoMovimientoCaja } from "#domain/punto-venta/turno";
import { turnoActual } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { useMostrador, usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { CampoEfectivo, CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** The movements whose amount can be corrected, each with its name in the title and the note at the field. */
const CORREGIBLES = {
  INGRESO: ["ingreso", "Lo que de verdad entró a la caja. Escribe 0 si no entró nada."],
  RETIRO: ["retiro", "Lo que de verdad salió de la caja. Escribe 0 si no salió nada."],
  APERTURA: ["base", "El efectivo que de verdad había en la caja al abrir."],
  CIERRE: ["conteo", "El efectivo que de verdad había en la caja al cerrar."],
} satisfies { [Tipo in TipoMovimientoCaja]?: readonly [que: string, nota: string] };

type TipoCorregible = keyof typeof CORREGIBLES;

/**
 * Tests the keys of the table, so a type added there passes here too. As a type guard it lets
 * CORREGIBLES be indexed without a cast.
 */
export function seCorrigeEnCaja(tipo: TipoMovimientoCaja): tipo is TipoCorregible {
  return tipo in CORREGIBLES;
}

/** What was done at the till was right, and only its amount was typed wrongly. */
export function CorregirMovimiento({ movimiento }: { movimiento: MovimientoCaja }) {
  const pos = usePos();
  // null means nothing typed yet. It has to differ from 0, which is a valid correction when no
  // cash moved at all.
  const [importe, setImporte] = useState<number | null>(null);
  const [motivo, setMotivo] = useState("");
  const { id, tipo, sesionId, entrega } = movimiento;
  // True when the movement's shift isn't the register's current one, or no longer has the state
  // ABIERTA. Having no current shift counts as well.
  const contado = useMostrador((estado) => {
    const turno = turnoActual(estado);
    return turno?.id !== sesionId || turno.estado !== "ABIERTA";
  });
  const [que, nota] = seCorrigeEnCaja(tipo) ? CORREGIBLES[tipo] : ["", ""];
  // For a closing the kept base stays fixed, so the whole correction falls on the handover: 500000
  // as the right count with 200000 kept previews 300000. Below the kept base nothing is previewed,
  // since the result would be negative.
  const esConteo = tipo === "CIERRE";
  return (
    <MarcoOperacion
      titulo={`Corregir ${que}`}
      confirmar="Corregir importe"
      onConfirmar={() => {
        // The field is required, but its value can still be null by type, and null must not go out
        // as an amount.
        if (importe === null) return;
        void ejecutarOperacionCaja(pos, { accion: "CORREGIR", movimientoId: id, importe, motivo });
      }}
    >
      <Cifra
        etiqueta="Importe anotado"
        detalle={movimiento.motivo}
        valor={formatoDineroPos(movimiento.importeCorregido ?? movimiento.importe)}
      />
      <CampoEfectivo etiqueta="Importe correcto" nota={nota} value={importe} onValueChange={setImporte} />
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
      {esConteo && entrega && importe !== null && importe >= entrega.baseConservada && (
        <Cifra
          etiqueta={`Entregado a ${entrega.cuentaDestinoNombre || "tesorería"}`}
          detalle={`Se anotaron ${formatoDineroPos(entrega.importe)}. En la caja quedaron ${formatoDineroPos(entrega.baseConservada)}.`}
          valor={formatoDineroPos(sumarPesos([importe, -entrega.baseConservada]))}
        />
      )}
      {contado && !esConteo && (
        <p className={styles.nota}>El cierre de ese turno se cuadra de nuevo con el mismo conteo.</p>
      )}
    </MarcoOperacion>
  );
}
