/*
 * Turns configured logo addresses into ones that the browser can show now. An address is looked up
 * in memory, then in the device's cache, and only then downloaded; a fresh image is tried out
 * before it is stored. A logo that can't be downloaded and kept falls back to its own address if
 * that shows, else to the built-in one.
 */
import { readCachedValue, writeCachedValue } from "../../data";
import { AJUSTES_APP_PREDETERMINADOS, type AppSettings } from "./ajustesApp";
import { logoConfigurado } from "./marca";

/** The company's logos are kept on the device as images, so that they show without a network too. */
const TAMANO_MAXIMO_LOGO = 3_145_728;
const TIEMPO_LOGO_MS = 8000;

/**
 * Leads from a configured address to its object URL. An entry must stay unrevoked, for later calls
 * hand out the same one.
 */
const direcciones = new Map<string, string>();

const LOGOS_INTERFAZ = ["headerLogoUrl", "menuExpandedLogoUrl", "menuCollapsedLogoUrl"] as const;

export async function resolverMarcaInterfaz(ajustes: AppSettings): Promise<AppSettings> {
  const [headerLogoUrl = "", menuExpandedLogoUrl = "", menuCollapsedLogoUrl = ""] = await Promise.all(
    LOGOS_INTERFAZ.map((logo) => resolverLogoLocal(ajustes[logo], AJUSTES_APP_PREDETERMINADOS[logo])),
  );
  return {
    ...ajustes,
    resolvedInterfaceBranding: { headerLogoUrl, menuExpandedLogoUrl, menuCollapsedLogoUrl },
  };
}

/** An address under which the logo shows now; the built-in one when nothing else does. */
export async function resolverLogoLocal(valor: string, predeterminado: string): Promise<string> {
  const direccion = logoConfigurado(valor, predeterminado);
  if (direccion === predeterminado) return predeterminado;
  const guardado = await leerLogoLocal(direccion);
  if (guardado) return guardado;
  if (!/^https?:/i.test(direccion)) {
    return (await esImagenDecodificable(direccion)) ? direccion : predeterminado;
  }
  // Started before the download so that both run side by side: if the download fails, the verdict
  // is ready or under way. It never rejects, so it may be left unawaited when the download
  // succeeds.
  const seMuestra = esImagenDecodificable(direccion);
  try {
    return await descargarLogo(direccion);
  } catch (error) {
    console.warn("[Branding] No fue posible guardar localmente el logo configurado:", error);
    return (await seMuestra) ? direccion : predeterminado;
  }
}

const claveLogo = (direccion: string) => `app-interface-logo-v1:${direccion}`;

async function leerLogoLocal(direccion: string): Promise<string | null> {
  const conocida = direcciones.get(direccion);
  if (conocida) return conocida;
  const guardado = await readCachedValue(claveLogo(direccion));
  // A stored copy that no longer decodes gives null, and the caller downloads the logo again.
  return guardado instanceof Blob && cabe(guardado) ? mostrar(direccion, guardado) : null;
}

async function descargarLogo(direccion: string): Promise<string> {
  const respuesta = await fetch(direccion, {
    cache: "force-cache",
    credentials: "omit",
    signal: AbortSignal.timeout(TIEMPO_LOGO_MS),
  });
  if (!respuesta.ok) throw new Error(`HTTP ${respuesta.status}`);
  const imagen = await respuesta.blob();
  if (!cabe(imagen)) throw new Error("El logo está vacío o excede el tamaño admitido.");
  // Tried before it is stored, so a web page answered with status 200 never lands in the cache as
  // a logo.
  const local = await mostrar(direccion, imagen);
  if (!local) throw new Error("El archivo descargado no es una imagen válida.");
  await writeCachedValue(claveLogo(direccion), imagen);
  return local;
}

function cabe({ size }: Blob): boolean {
  return size > 0 && size <= TAMANO_MAXIMO_LOGO;
}

async function mostrar(direccion: string, imagen: Blob): Promise<string | null> {
  const local = URL.createObjectURL(imagen);
  if (await esImagenDecodificable(local)) {
    direcciones.set(direccion, local);
    return local;
  }
  URL.revokeObjectURL(local);
  return null;
}

function esImagenDecodificable(direccion: string): Promise<boolean> {
  return new Promise((resolve) => {
    const imagen = new Image();
    // Once the image has settled the promise, this late resolve does nothing; without it, an image
    // that stays silent would hold up the caller for good.
    setTimeout(() => resolve(false), TIEMPO_LOGO_MS);
    imagen.onload = () => {
      imagen.decode().then(
        () => resolve(true),
        () => resolve(imagen.naturalWidth > 0),
      );
    };
    imagen.onerror = () => resolve(false);
    imagen.src = direccion;
  });
}
