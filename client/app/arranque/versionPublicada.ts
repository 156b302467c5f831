import { aTexto } from "#domain/texto";
import { backendDb, deviceStorages } from "../../data";

const CLAVE = "app_sync_version";

/**
 * The company can ask all open pages to look for a new version, also those that wait at the login screen. Each does so
 * once for every version it names.
 */
export function seguirVersionPublicada(): () => void {
  return backendDb.listenDocument("appConfig", "syncVersion", ({ data }) => {
    if (!data) return;
    const version = aTexto(data.version) || "0";
    if (leerVista() === version) return;
    anotarVista(version);
    if (data.forceUpdate === true) void window.requestTalvoUpdateCheck?.();
  });
}

function leerVista(): string | null {
  try {
    const almacenes = deviceStorages();
    return almacenes?.local.getItem(CLAVE) ?? almacenes?.session.getItem(CLAVE) ?? null;
  } catch {
    return null; // Then the version is new at every start, which costs one question.
  }
}

function anotarVista(version: string): void {
  const almacenes = deviceStorages();
  for (const almacen of almacenes ? [almacenes.local, almacenes.session] : []) {
    try {
      almacen.setItem(CLAVE, version);
    } catch {
      // The other one serves.
    }
  }
}
