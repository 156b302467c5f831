import { useSyncExternalStore } from "react";
import { tryNetworkNow } from "../../base/network";
import { notify } from "../../base/notify";
import { isFinalRefusal } from "../failures";
import { sendKept } from "../pendingRequest";
import { reportarCobroCliente } from "./llamadas";
import { leerReporteDineroPendiente, type ReporteDinero, reporteDineroPendiente } from "./solicitudes";

const oyentes = new Set<() => void>();

/** Tells the office of money that a seller was given. It stays on his device until there is an answer. */
export async function enviarReporteDinero(request: ReporteDinero): Promise<string> {
  const { estado } = await sendKept({
    request,
    keeper: reporteDineroPendiente,
    send: reportarCobroCliente,
    isFinal: (error) => isFinalRefusal("reportarCobroCliente", error),
    busyText: "Verifica primero el envío del reporte pendiente.",
  }).finally(() => {
    for (const oyente of oyentes) notify(oyente);
  });
  return estado === "PENDIENTE"
    ? "Dinero reportado. Pendiente de confirmación administrativa."
    : `Reporte verificado: ${estado.toLowerCase()}.`;
}

let aLaVista = 0;

/** Whoever has his report before him sends it himself. Once he has left it, it goes by itself. */
export function mirarReportes(): () => void {
  aLaVista += 1;
  return () => {
    aLaVista -= 1;
    if (reporteEnEspera()) tryNetworkNow();
  };
}

/** The report whose answer hasn't come, and that nobody is looking at. */
export function reporteEnEspera(): ReporteDinero | null {
  return aLaVista > 0 ? null : leerReporteDineroPendiente();
}

/** The same for a screen that says what waits. */
export function useReporteEnEspera(): ReporteDinero | null {
  const requestId = useSyncExternalStore(
    (oyente) => {
      oyentes.add(oyente);
      return () => oyentes.delete(oyente);
    },
    () => reporteEnEspera()?.requestId,
  );
  return requestId === undefined ? null : reporteEnEspera();
}
