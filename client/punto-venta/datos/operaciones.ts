import type { ResultadoPuntoVenta, SolicitudPuntoVenta } from "#domain/punto-venta/funciones";
import { leerSesionGuardada } from "../../auth";
import { GUARDADO_AQUI, removeScopedItem, writeScopedJson } from "../../data";
import { failureCode, leavesOutcomeOpen, mirror, type RequestKeeper, sendKept } from "../../services";
import { recordarDirectorioLocal } from "./accesos";
import { historialAdminPos, seguimientoAdminPos } from "./admin";
import { marcarCajaConfirmada } from "./cajasConfirmadas";
import {
  claveFuentePos,
  crearFuenteVacia,
  escribirFuenteConfirmada,
  type FuenteConfirmadaPos,
  leerFuenteConfirmada,
  SIN_ACTUALIZAR,
  type SolicitudPendiente,
} from "./fuente";
import { cajaDeResultado, fusionarResultado } from "./fusion";
import { comprobarConexionPos, enviarPos, llamarPos } from "./llamar";

/** Told to the window when counter products or offers have changed on this device. */
export const COMERCIAL_ACTUALIZADO = "pos-comercial-actualizado";

/** Sends an operation and brings this device up to what the server confirms. */
export async function enviarOperacionPos(solicitud: SolicitudPendiente): Promise<ResultadoPuntoVenta> {
  const clave = claveFuentePos();
  const resultado = await enviarPos(solicitud);
  historialAdminPos.limpiar();
  seguimientoAdminPos.limpiar();
  await aplicarResultadoConfirmado(clave, resultado);
  return resultado;
}

/** The same for a cashier or a profile, which no list of the office shows. */
export async function enviarGuardadoAccesos(solicitud: SolicitudPendiente): Promise<ResultadoPuntoVenta> {
  const clave = claveFuentePos();
  const resultado = await enviarPos(solicitud);
  await aplicarResultadoConfirmado(clave, resultado);
  return resultado;
}

/** What became of an operation whose answer was lost; null while the server knows nothing of it. */
export async function consultarResultadoPos(requestId: string): Promise<ResultadoPuntoVenta | null> {
  const clave = claveFuentePos();
  const { resultado } = await llamarPos("RESULTADO", { requestId });
  if (resultado) await aplicarResultadoConfirmado(clave, resultado);
  return resultado;
}

async function aplicarResultadoConfirmado(clave: string, resultado: ResultadoPuntoVenta): Promise<void> {
  const { cambios, comercial, updatedAtMs } = resultado;
  if (!cambios && !comercial) return;
  await escribirFuenteConfirmada(clave, (fuente) => fusionarResultado(fuente, resultado));
  if (comercial && claveFuentePos() === clave) window.dispatchEvent(new Event(COMERCIAL_ACTUALIZADO));
  if (!cambios) return;
  if (cambios.usuario || cambios.perfil) await recordarDirectorioLocal(clave);
  marcarCajaConfirmada(clave, cajaDeResultado(resultado));
  await mostrarEnElDispositivo(resultado, updatedAtMs);
}

/** Every other copy on the device hears of it at once. An answer given again tells of stock that has moved on since. */
async function mostrarEnElDispositivo(
  { cambios = {}, pedido, productos = [], repetido }: ResultadoPuntoVenta,
  versionMillis: number,
): Promise<void> {
  const { usuario, perfil } = cambios;
  if (usuario) await mirror("usuarios", usuario.id, usuario, { versionMillis });
  if (perfil) await mirror("roles", perfil.id, perfil, { versionMillis });
  if (repetido) return;
  if (pedido) {
    const { createdAt: _creado, updatedAt: _cambiado, syncV2Version: _version, ...datos } = pedido;
    await mirror("pedidos", pedido.id, datos, { versionMillis });
  }
  await Promise.all(productos.map(({ id, data }) => mirror("productos", id, data, { versionMillis })));
}

const SIN_GUARDAR = "No se pudo guardar la operación en este equipo. No se envió nada.";
export const OTRA_PENDIENTE =
  "Hay otra operación pendiente de confirmar. Consulta su resultado antes de continuar.";

type CampoPendiente = "pendiente" | "pendienteComercial";

/** Keeps the one request of its kind that may be open, in the till's own record. */
function guardianPos(
  campo: CampoPendiente,
  sinFuente: () => FuenteConfirmadaPos,
): RequestKeeper<SolicitudPendiente> {
  return {
    read: async () => (await leerFuenteConfirmada(claveFuentePos()))?.[campo] ?? null,
    keep: (solicitud) =>
      escribirFuenteConfirmada(
        claveFuentePos(),
        (fuente) => {
          const otra = fuente?.[campo];
          // Another tab of the same cashier may have sent one since it was looked for.
          if (otra && otra.requestId !== solicitud.requestId) throw new Error(OTRA_PENDIENTE);
          return { ...(fuente ?? sinFuente()), [campo]: solicitud };
        },
        SIN_GUARDAR,
      ),
    forget: ({ requestId }) =>
      escribirFuenteConfirmada(
        claveFuentePos(),
        (fuente) => {
          const actual = fuente ?? sinFuente();
          return actual[campo]?.requestId === requestId ? { ...actual, [campo]: null } : actual;
        },
        SIN_ACTUALIZAR,
      ),
  };
}

const deCaja = guardianPos("pendiente", () => {
  throw new Error("Sincroniza la configuración del POS antes de operar la caja.");
});

/** Whoever takes over this till hears of a sale that waits: its money lies in the drawer that he counts. */
export const pendientePos: RequestKeeper<SolicitudPendiente> = {
  read: deCaja.read,
  async keep(solicitud) {
    await deCaja.keep(solicitud);
    const cajero = leerSesionGuardada()?.displayName ?? "";
    if (solicitud.accion === "VENDER") writeScopedJson(GUARDADO_AQUI.ventaDeCaja, { cajero });
  },
  async forget(solicitud) {
    await deCaja.forget(solicitud);
    // The answer may come after somebody else has signed in, with a sale of his own.
    if (solicitud.accion === "VENDER" && !(await deCaja.read())) removeScopedItem(GUARDADO_AQUI.ventaDeCaja);
  },
};

/**
 * Whether the server has surely refused. It looks for a request that it knows before it checks anything but the
 * session: a sale that was stored must not be let go because the session has ended since.
 */
export function esNegativaFinal(fallo: unknown, seEnvioAntes: boolean): boolean {
  if (leavesOutcomeOpen(fallo)) return false;
  return !(seEnvioAntes && failureCode(fallo) === "functions/unauthenticated");
}

const pendienteComercial = guardianPos("pendienteComercial", crearFuenteVacia);

export async function leerPendienteComercial(): Promise<SolicitudPendiente | null> {
  return pendienteComercial.read();
}

export type GuardadoComercial = SolicitudPuntoVenta<"GUARDAR_PRODUCTO_POS" | "GUARDAR_OFERTA_POS">;

const guardando = new Set<string>();

/** Saves a counter product or an offer. */
export async function guardarComercialPos(solicitud: GuardadoComercial): Promise<void> {
  comprobarConexionPos();
  const clave = claveFuentePos();
  if (guardando.has(clave)) throw new Error("Espera a que termine el guardado comercial.");
  guardando.add(clave);
  try {
    await enviarGuardadoComercial(solicitud, clave);
  } finally {
    guardando.delete(clave);
  }
}

async function enviarGuardadoComercial(solicitud: SolicitudPendiente, clave: string): Promise<void> {
  await sendKept({
    request: solicitud,
    keeper: pendienteComercial,
    send: enviarPos,
    isFinal: esNegativaFinal,
    apply: (resultado) => confirmarGuardadoComercial(resultado, clave),
    busyText: "Recupera primero el guardado comercial pendiente.",
  });
}

async function confirmarGuardadoComercial(resultado: ResultadoPuntoVenta, clave: string): Promise<void> {
  if (!resultado.comercial) {
    throw new Error(
      "El servidor no confirmó el guardado comercial. Consulta el resultado antes de repetirlo.",
    );
  }
  seguimientoAdminPos.limpiar();
  await aplicarResultadoConfirmado(clave, resultado);
}

/** Finds out what became of a save whose answer was lost, and makes it if it never arrived. */
export async function recuperarGuardadoComercial(): Promise<void> {
  comprobarConexionPos();
  const clave = claveFuentePos();
  const pendiente = await pendienteComercial.read();
  if (!pendiente) return;
  const { resultado } = await llamarPos("RESULTADO", { requestId: pendiente.requestId });
  if (!resultado) return enviarGuardadoComercial(pendiente, clave);
  await confirmarGuardadoComercial(resultado, clave);
  await pendienteComercial.forget(pendiente);
}
