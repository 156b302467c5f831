import type { ServerFunctions } from "#domain/funciones";
import { esRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { InFlight } from "../../base/inFlight";
import { serverNow } from "../../data";
import { sessionScope } from "../sessionScope";
import { ListaConfirmada } from "./listaConfirmada";
import {
  consultarAutomatizacionCartera,
  consultarCarteraClientes,
  consultarGestionesCartera,
  consultarHistorialCreditoCliente,
  consultarRecibosCartera,
} from "./llamadas";
import { vigenciaDeConsulta } from "./revision";
import { type ClaseConsulta, esConsultaVigente, esRespuestaCompleta } from "./validez";

type Estado = ServerFunctions["consultarCarteraClientes"]["request"]["estado"];

/** What the receivables screens read in pages: what each is asked by, and what it answers. */
interface Consultas {
  facturas: {
    args: [clienteId: string, cursor: string, estado: Estado, pedidoId: string];
    respuesta: ServerFunctions["consultarCarteraClientes"]["answer"];
  };
  historial: {
    args: [clienteId: string, cursor: string, pedidoId: string];
    respuesta: ServerFunctions["consultarHistorialCreditoCliente"]["answer"];
  };
  gestiones: {
    args: [clienteId: string, cursor: string, gestionId: string];
    respuesta: ServerFunctions["consultarGestionesCartera"]["answer"];
  };
  recibos: {
    args: [clienteId: string, cursor: string];
    respuesta: ServerFunctions["consultarRecibosCartera"]["answer"];
  };
  automatizacion: { args: []; respuesta: ServerFunctions["consultarAutomatizacionCartera"]["answer"] };
}

export type ArgumentosConsulta<Clase extends ClaseConsulta> = Consultas[Clase]["args"];
export type RespuestaConsulta<Clase extends ClaseConsulta> = Consultas[Clase]["respuesta"];

const PREGUNTAR: {
  [Clase in ClaseConsulta]: (...args: ArgumentosConsulta<Clase>) => Promise<RespuestaConsulta<Clase>>;
} = {
  facturas: consultarCarteraClientes,
  historial: consultarHistorialCreditoCliente,
  gestiones: (clienteId, cursor, gestionId) => consultarGestionesCartera(clienteId, cursor, false, gestionId),
  recibos: consultarRecibosCartera,
  automatizacion: consultarAutomatizacionCartera,
};

interface Entrada {
  key: string;
  kind: ClaseConsulta;
  data: unknown;
  savedAt: number;
  day: string;
}

const RECIENTE_MS = 300_000;
const guardadas = new ListaConfirmada<Entrada>("cartera_consultas_confirmadas_v1", 32);
const enCamino = new InFlight<unknown>();

function entradaDe(key: string): { savedAt: number; data: unknown } | undefined {
  const ahora = serverNow();
  const momento = { ahora, hoy: diaEnBogota(ahora) };
  const entrada = guardadas
    .leer(sessionScope())
    .find((una) => esRegistro(una) && una.key === key && esConsultaVigente(una, momento));
  return esRegistro(entrada) ? { savedAt: Number(entrada.savedAt), data: entrada.data } : undefined;
}

/** The page that the server confirmed last on this device; nothing when it is too old. */
export function leerConsultaConfirmada<Clase extends ClaseConsulta>(
  roleId: string,
  clase: Clase,
  args: ArgumentosConsulta<Clase>,
): RespuestaConsulta<Clase> | undefined {
  const entrada = roleId && entradaDe(claveDe(roleId, clase, args));
  // Only whole answers of this question are ever stored under its key; what lies there now is looked at again.
  return entrada && esRespuestaCompleta(clase, entrada.data)
    ? (entrada.data as RespuestaConsulta<Clase>)
    : undefined;
}

export function consultaReciente<Clase extends ClaseConsulta>(
  roleId: string,
  clase: Clase,
  args: ArgumentosConsulta<Clase>,
): boolean {
  const entrada = entradaDe(claveDe(roleId, clase, args));
  return entrada !== undefined && serverNow() - entrada.savedAt < RECIENTE_MS;
}

/**
 * Asks the server, once however many screens want the same, and keeps the answer on the device. Fails when something
 * was collected, saved or sold meanwhile: the answer may be from before.
 */
export function consultarCarteraConCache<Clase extends ClaseConsulta>(
  roleId: string,
  clase: Clase,
  args: ArgumentosConsulta<Clase>,
): Promise<RespuestaConsulta<Clase>> {
  const { sesion, revision, exigir } = vigenciaDeConsulta();
  const key = claveDe(roleId, clase, args);
  const consultar = async () => {
    const respuesta = await PREGUNTAR[clase](...args);
    exigir();
    if (roleId && esRespuestaCompleta(clase, respuesta)) {
      const ahora = serverNow();
      const entrada = { key, kind: clase, data: respuesta, savedAt: ahora, day: diaEnBogota(ahora) };
      guardadas.guardar(sesion, entrada, (otra) => esRegistro(otra) && otra.key === key);
    }
    return respuesta;
  };
  // The key names the question, so whoever finds an answer on its way finds one of this kind.
  return enCamino.share(JSON.stringify([sesion, revision, key]), consultar) as Promise<
    RespuestaConsulta<Clase>
  >;
}

export function olvidarConsultas(sesion: string): void {
  guardadas.vaciar(sesion);
}

function claveDe(roleId: string, clase: ClaseConsulta, args: readonly string[]): string {
  return JSON.stringify([roleId, clase, args]);
}
