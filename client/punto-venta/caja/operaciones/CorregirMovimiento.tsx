import { useState } from "react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { turnoActual } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { useMostrador, usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { CampoEfectivo, CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** Cash came in or left as it should, and only its amount was typed wrongly. */
export function CorregirMovimiento({ movimiento }: { movimiento: MovimientoCaja }) {
  const pos = usePos();
  const [importe, setImporte] = useState<number | null>(null);
  const [motivo, setMotivo] = useState("");
  const { id, tipo, sesionId } = movimiento;
  const contado = useMostrador((estado) => {
    const turno = turnoActual(estado);
    return turno?.id !== sesionId || turno.estado !== "ABIERTA";
  });
  const esIngreso = tipo === "INGRESO";
  return (
    <MarcoOperacion
      titulo={`Corregir ${esIngreso ? "ingreso" : "retiro"}`}
      confirmar="Corregir importe"
      onConfirmar={() => {
        if (importe === null) return;
        void ejecutarOperacionCaja(pos, { accion: "CORREGIR", movimientoId: id, importe, motivo });
      }}
    >
      <Cifra
        etiqueta="Importe anotado"
        detalle={movimiento.motivo}
        valor={formatoDineroPos(movimiento.importeCorregido ?? movimiento.importe)}
      />
      <CampoEfectivo
        etiqueta="Importe correcto"
        nota={`Lo que de verdad ${esIngreso ? "entró a" : "salió de"} la caja. Escribe 0 si no ${esIngreso ? "entró" : "salió"} nada.`}
        value={importe}
        onValueChange={setImporte}
      />
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
      {contado && (
        <p className={styles.nota}>El cierre de ese turno se cuadra de nuevo con el mismo conteo.</p>
      )}
    </MarcoOperacion>
  );
}
