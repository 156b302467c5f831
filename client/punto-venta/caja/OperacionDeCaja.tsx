/*
 * Picks the one dialog that belongs to the operation open in the till's state and hands it the
 * register, shift or movement it works on. It keeps nothing itself: operation, register and shift
 * come from the shared store, so clearing `operacion` there takes the dialog off the screen.
 */
import { CobrarVenta } from "../cobro/CobrarVenta";
import { cajaElegida, turnoActual } from "./estado";
import { useMostrador } from "./mostrador";
import { AbrirCaja } from "./operaciones/AbrirCaja";
import { CancelarRelevo } from "./operaciones/CancelarRelevo";
import { CerrarCaja, TurnoTerminado } from "./operaciones/CerrarCaja";
import { ContarDeNuevo } from "./operaciones/ContarDeNuevo";
import { CorregirMovimiento } from "./operaciones/CorregirMovimiento";
import { DevolverVenta } from "./operaciones/DevolverVenta";
import { MovimientoEfectivo } from "./operaciones/MovimientoEfectivo";
import { RevisarCierre } from "./operaciones/RevisarCierre";

/** The dialog of the operation that was begun. Each begins with empty fields whenever it is opened. */
export function OperacionDeCaja() {
  const operacion = useMostrador((estado) => estado.operacion);
  const caja = useMostrador(cajaElegida);
  const turno = useMostrador(turnoActual);
  if (!operacion || !caja) return null;
  switch (operacion.tipo) {
    case "ABRIR":
      return <AbrirCaja caja={caja} />;
    case "MOVIMIENTO":
      return <MovimientoEfectivo caja={caja} />;
    case "CERRAR":
      // Presence of a shift isn't enough. If A was being counted and B has begun since, `turno` is
      // B, and A's count must not be entered against it. Without any shift `turno?.id` is
      // undefined, which leads to the same notice.
      return turno?.id === operacion.turnoId ? <CerrarCaja turno={turno} /> : <TurnoTerminado />;
    case "REVISAR_CIERRE":
      return <RevisarCierre caja={caja} />;
    case "CANCELAR_RELEVO":
      return <CancelarRelevo caja={caja} />;
    case "CONTAR_DE_NUEVO":
      return <ContarDeNuevo cierre={operacion.cierre} />;
    case "CORREGIR":
      return <CorregirMovimiento movimiento={operacion.movimiento} />;
    case "DEVOLVER":
      return <DevolverVenta venta={operacion.venta} />;
    case "PAGAR":
      return <CobrarVenta caja={caja} />;
    case "CONFIGURAR":
      return null;
  }
}
