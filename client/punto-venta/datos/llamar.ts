import type {
  AccionesPuntoVenta,
  LecturaPuntoVenta,
  ResultadoPuntoVenta,
  SolicitudPuntoVenta,
} from "#domain/punto-venta/funciones";
import { callServer } from "../../services";
import type { SolicitudPendiente } from "./fuente";

/** The counter sells by the server's word only: what other tills sell meanwhile isn't known here. */
export function comprobarConexionPos(): void {
  if (!navigator.onLine) throw new Error("Se necesita conexión para operar el punto de venta.");
}

/** Asks the counter's one server function for something that changes nothing. */
export async function llamarPos<Accion extends LecturaPuntoVenta>(
  accion: Accion,
  datos: AccionesPuntoVenta[Accion]["request"],
): Promise<AccionesPuntoVenta[Accion]["answer"]> {
  comprobarConexionPos();
  const solicitud = { accion, ...datos } as SolicitudPuntoVenta;
  // One function answers all actions; which record belongs to which, the table says.
  return (await callServer("operarPuntoVenta", solicitud)) as AccionesPuntoVenta[Accion]["answer"];
}

/** Sends an operation, as it was kept on the device. */
export async function enviarPos(solicitud: SolicitudPendiente): Promise<ResultadoPuntoVenta> {
  comprobarConexionPos();
  return (await callServer("operarPuntoVenta", solicitud)) as ResultadoPuntoVenta;
}

/** What to tell the cashier of a failure. */
export function textoErrorPos(error: unknown, siNoDice = "No se pudo completar la operación."): string {
  const texto = error instanceof Error ? error.message.replace(/^Backend:\s*/, "") : "";
  return texto || siNoDice;
}
