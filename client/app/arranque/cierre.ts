import { type RoleCategory, roleFromName } from "#domain/permisos/categoriaRol";
import {
  deviceStorages,
  forgetOwner,
  purgeRuntimeCaches,
  STORED_SESSION_KEY,
  signOutBackend,
} from "../../data";
import { loQueEspera } from "../../services/enEspera";
import { olvidarRuta } from "../../services/rutaGuardada";
import { showConfirm, showError, showWarning } from "../../ui/notifier";
import { leave } from "../../ui/unsavedWork";
import { MAPA_CERRADO } from "../estado/oficina";
import { cambiar, raiz } from "../estado/raiz";

/**
 * The ends of a session: somebody leaves, here or elsewhere, or his account no longer counts. None of them stops half
 * way.
 */
let revocada = false;
let saliendo = false;

/** A session that opens may be revoked anew. */
export function permitirRevocacion(): void {
  revocada = false;
}

/** Nothing that the account could read stays on the device, only what its person has not finished. */
export function revocarSesion({ avisar }: { avisar: boolean }): void {
  if (revocada) return;
  revocada = true;
  const aviso = conLoQueEspera(
    "La sesión de seguridad no coincide con el usuario activo. Ingresa nuevamente.",
  );
  cerrarPedidos({ purgar: true }).catch((error: unknown) =>
    console.warn("[LocalFirst] No se pudo purgar la sesión revocada:", error),
  );
  forgetOwner().catch((error: unknown) =>
    console.warn("[App] No se pudieron borrar los datos de la sesión revocada:", error),
  );
  cerrarLoDeEncima();
  cambiar("sesion", { sesion: null });
  signOutBackend().catch((error: unknown) =>
    console.warn("[Auth] No se pudo limpiar la identidad del servidor desalineada:", error),
  );
  if (avisar) showError("SESIÓN VENCIDA", [aviso]);
}

/** Who was switched off can't send it any more, and nobody else knows of it. */
function conLoQueEspera(aviso: string): string {
  const espera = loQueEspera();
  return espera
    ? `${aviso} Aún tienes ${espera} en este ${aparato()}: si no puedes entrar, avisa a la oficina.`
    : aviso;
}

/**
 * By the person's own wish: what he has typed is asked for first, then whether he leaves behind what only he can finish,
 * and on the road whether he can come back in.
 */
export function salirDeSesion(): void {
  leave(() => {
    const pregunta = antesDeSalir();
    if (pregunta === "") void cerrarSesion();
    else showConfirm(pregunta, () => void cerrarSesion());
  });
}

const EN_LA_CALLE: readonly RoleCategory[] = ["vendedor", "mercaderista", "entregador"];

function antesDeSalir(): string {
  const { sesion } = raiz().sesion;
  const enLaCalle = sesion && EN_LA_CALLE.includes(roleFromName(sesion.roleId || sesion.role));
  const espera = loQueEspera();
  const pendiente = espera && ` Aún tienes ${espera} en este ${aparato()}.`;
  if (enLaCalle) return `¿Cerrar sesión? Sin señal no podrás volver a entrar.${pendiente}`;
  return pendiente && estaEnCaja() ? `¿Cerrar sesión?${pendiente}` : "";
}

function estaEnCaja(): boolean {
  return raiz().sesion.accesoOperativo?.destino === "POS";
}

function aparato(): string {
  return estaEnCaja() ? "equipo" : "teléfono";
}

/** The orders stay on the device for the next time. */
export async function cerrarSesion(): Promise<void> {
  if (saliendo) return;
  saliendo = true;
  void olvidarRuta();
  purgeRuntimeCaches();
  dejarModulo();
  try {
    await signOutBackend();
  } catch (error) {
    console.warn("[Auth] No se pudo cerrar la sesion del servidor limpiamente:", error);
  } finally {
    saliendo = false;
  }
}

/**
 * The session has ended in another tab, or the server has ended it. What the device keeps stays as it is: it may be
 * somebody else's by now.
 */
export function seguirCierreAjeno(): void {
  const aviso = conLoQueEspera("Tu sesión se cerró. Ingresa nuevamente.");
  deviceStorages()?.session.removeItem(STORED_SESSION_KEY);
  dejarModulo();
  showWarning(aviso);
}

function dejarModulo(): void {
  cerrarPedidos({ purgar: false }).catch((error: unknown) =>
    console.warn("[LocalFirst] No se pudo cerrar el feed al salir:", error),
  );
  cambiar("editorPedido", { editingPedidoOriginal: null, editingPedidoId: null });
  cerrarLoDeEncima();
  cambiar("sesion", { sesion: null, accesoOperativo: null });
  cambiar("vistas", { vistaAdministrativa: "DASHBOARD", clienteSeleccionadoId: "" });
}

/** What lay over the module would lie over that of whoever signs in next. */
function cerrarLoDeEncima(): void {
  cambiar("menu", { abierto: false, avisos: false });
  cambiar("mapa", MAPA_CERRADO);
}

/** Loaded only when needed: the login screen has nothing to do with orders. */
async function cerrarPedidos(opciones: { purgar: boolean }): Promise<void> {
  const { cerrarFeedPedidos } = await import("../datos/feedPedidos");
  await cerrarFeedPedidos(opciones);
}
