import type { DashboardCartera, PeriodoCartera, ResumenCartera } from "#domain/cartera/consultas";
import { esRegistro } from "#domain/registro";
import { type Dia, diaEnBogota } from "#domain/tiempo";
import { InFlight } from "../../base/inFlight";
import { serverNow } from "../../data";
import { sessionScope } from "../sessionScope";
import { ListaConfirmada } from "./listaConfirmada";
import { consultarDashboardCartera, consultarResumenCartera } from "./llamadas";
import { vigenciaDeConsulta } from "./revision";
import { validarResumenConfirmado } from "./validez";

/** What a summary is asked by: whose debts, the period of the payments and the cut-off day. */
export type PreguntaResumen = PeriodoCartera & { corte: Dia };

export interface ResumenYDashboard {
  /** Absent while the server has none for that day. */
  resumen?: ResumenCartera | undefined;
  dashboard: DashboardCartera;
}

type Entrada = PreguntaResumen & ResumenYDashboard & { roleId: string; savedAt: number };

const guardados = new ListaConfirmada<Entrada>("cartera_resumen_confirmado_v2", 8);
const enCamino = new InFlight<ResumenYDashboard>();

/** The last complete summary of this question on the device, and when the server confirmed it. */
export function leerResumenConfirmado(
  roleId: string,
  pregunta: PreguntaResumen,
): (ResumenYDashboard & { savedAt: number }) | undefined {
  if (roleId === "") return undefined;
  const ahora = serverNow();
  const hoy = diaEnBogota(ahora);
  const es = responde(roleId, pregunta);
  const esValida = (una: unknown): una is Entrada => es(una) && validarResumenConfirmado(una, { ahora, hoy });
  return guardados.leer(sessionScope()).find(esValida);
}

/** Asks once however many want the same. Only a complete pair is kept on the device. */
export function consultarResumenYDashboard(
  roleId: string,
  pregunta: PreguntaResumen,
): Promise<ResumenYDashboard> {
  const { sesion, revision, exigir } = vigenciaDeConsulta();
  return enCamino.share(JSON.stringify([sesion, roleId, revision, pregunta]), async () => {
    const respuesta = await preguntar(pregunta);
    exigir();
    const ahora = serverNow();
    const entrada = { ...pregunta, ...respuesta, roleId, savedAt: ahora };
    if (roleId && validarResumenConfirmado(entrada, { ahora, hoy: diaEnBogota(ahora) })) {
      guardados.guardar(sesion, entrada, responde(roleId, pregunta));
    }
    return respuesta;
  });
}

export function olvidarResumenes(sesion: string): void {
  guardados.vaciar(sesion);
}

/** The dashboard of a past day brings its summary with it. */
async function preguntar({ clienteId, desde, hasta, corte }: PreguntaResumen): Promise<ResumenYDashboard> {
  if (corte < diaEnBogota(serverNow())) {
    const dashboard = await consultarDashboardCartera(clienteId, desde, hasta, corte);
    if (dashboard.estado !== "LISTO") return { dashboard };
    if (dashboard.resumen) return { dashboard, resumen: dashboard.resumen };
    throw new Error("La respuesta de cartera no contiene el resumen solicitado.");
  }
  const [resumen, dashboard] = await Promise.all([
    consultarResumenCartera(clienteId, desde, hasta),
    consultarDashboardCartera(clienteId, desde, hasta, corte),
  ]);
  return { resumen, dashboard };
}

function responde(roleId: string, { clienteId, desde, hasta, corte }: PreguntaResumen) {
  return (otra: unknown) =>
    esRegistro(otra) &&
    otra.roleId === roleId &&
    otra.clienteId === clienteId &&
    otra.desde === desde &&
    otra.hasta === hasta &&
    otra.corte === corte;
}
