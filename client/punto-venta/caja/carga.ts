import { serverNow } from "../../data";
import { consultarEstadoCaja, consultarMovimientosAnteriores } from "../datos/estadoCaja";
import { textoErrorPos } from "../datos/llamar";
import { leerProyeccionLocal } from "../datos/proyeccion";
import type { Mostrador } from "./mostrador";

/** Shows the chosen register as this device knows it, then as the server does. */
export async function cargarEstadoCaja(
  mostrador: Mostrador,
  { forzar = false }: { forzar?: boolean } = {},
): Promise<void> {
  const { despachar } = mostrador;
  mostrador.carga += 1;
  const { carga } = mostrador;
  const vigente = () => carga === mostrador.carga;
  despachar({ tipo: "cargaIniciada" });
  const { cajaId } = mostrador.estado();
  try {
    const local = await leerProyeccionLocal(cajaId);
    if (local && vigente()) {
      despachar({ tipo: "registroRecibido", registro: local, confirmado: false });
    }
    const registro = await consultarEstadoCaja(cajaId, { forzar, esVisita: mostrador.esDeOficina });
    if (!vigente()) return;
    despachar({ tipo: "registroRecibido", registro, confirmado: true });
    // The answer has set this device's clock right, and the page may have slept over an offer's hour.
    despachar({ tipo: "horaLlegada", ahora: serverNow() });
  } catch (error) {
    if (vigente()) despachar({ tipo: "cargaFallida", error: textoErrorPos(error) });
  }
}

/** Goes further back in the history of the register. */
export async function cargarMovimientosAnteriores({ estado, despachar }: Mostrador): Promise<void> {
  const { historial } = estado();
  if (!historial?.siguiente) return;
  const { cajaId, siguiente: cursor } = historial;
  const pagina = await consultarMovimientosAnteriores(cajaId, cursor);
  despachar({ tipo: "anterioresRecibidos", pagina: { ...pagina, cursor } });
}

/** After a failure: everything that the till shows is asked for again. */
export function reintentarCarga(mostrador: Mostrador): void {
  mostrador.despachar({ tipo: "reintentoPedido" });
  void cargarEstadoCaja(mostrador);
}

/** For a till that goes away or to another register: what is still on its way comes too late. */
export function abandonarCarga(mostrador: Mostrador): void {
  mostrador.carga += 1;
}
