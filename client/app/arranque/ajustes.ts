/*
 * Brings the company's settings into the app's shared state. At the start the copy on the device
 * is shown, or the server's document when there is none; a listener then shows what arrives later
 * and renews the copy. Both ways complete the settings and resolve their logos before showing
 * them.
 */
import { backendDb, pageClock, recordStartupMetric, waitForAuthReady } from "../../data";
import { type AppSettings, normalizarAjustesApp } from "../ajustes/ajustesApp";
import { guardarAjustesEnCache, leerAjustesCacheados } from "../ajustes/copiaAjustes";
import { resolverMarcaInterfaz } from "../ajustes/logos";
import { cambiar } from "../estado/raiz";

/** Shows the company's settings, its brand and its name: from the device if it has them, else from the server. */
export async function prepararAjustes(): Promise<void> {
  const inicio = pageClock();
  try {
    const guardados = leerAjustesCacheados();
    const ajustes = await resolverMarcaInterfaz(guardados ?? (await leerAjustes()));
    mostrarAjustes(ajustes);
    // A copy read from the device isn't written back; renewing it is left to seguirAjustes.
    if (!guardados) guardarAjustesEnCache(ajustes);
    recordStartupMetric("config:branding", inicio);
  } catch (error) {
    console.warn("[Inicio] La configuración visual continúa pendiente.", error);
  }
}

async function leerAjustes(): Promise<AppSettings> {
  await waitForAuthReady();
  return normalizarAjustesApp(await backendDb.get("configuracion", "ajustesApp"));
}

export function mostrarAjustes(ajustesApp: AppSettings): void {
  cambiar("ajustes", { ajustesApp, ajustesResueltos: true });
}

/** Follows the settings until the answer is called. A failure leaves the last ones in place. */
export function seguirAjustes(): () => void {
  let abierto = true;
  let dejar: () => void = () => undefined;
  const escuchar = async () => {
    await waitForAuthReady();
    // When following was stopped during the wait, dejar was still the empty function, so a
    // listener opened now could never be closed.
    if (!abierto) return;
    dejar = backendDb.listenDocument(
      "configuracion",
      "ajustesApp",
      async ({ data }) => {
        if (!data) return;
        const ajustes = await resolverMarcaInterfaz(normalizarAjustesApp(data));
        // Resolving the logos may take seconds, and whoever stopped following meanwhile must see
        // neither the state nor the copy change.
        if (!abierto) return;
        mostrarAjustes(ajustes);
        guardarAjustesEnCache(ajustes);
      },
      (error) =>
        console.warn("[Branding] No fue posible mantener sincronizada la configuración visual:", error),
    );
  };
  escuchar().catch((error: unknown) =>
    console.warn(
      "[Branding] La autenticación no estuvo lista para sincronizar la configuración visual:",
      error,
    ),
  );
  return () => {
    abierto = false;
    dejar();
  };
}
