import { cambiar, raiz } from "../estado/raiz";

declare global {
  interface WindowEventMap {
    /** The office's first view shows its content. */
    "talvo:admin-home-ready": Event;
  }
}

/**
 * Everything loads anew for another person. The office says only once that it shows, so this listens before any module
 * is drawn. Until the answer is called.
 */
export function empezarCarga(): () => void {
  const { generacionSesion } = raiz().carga;
  cambiar("carga", {
    generacionSesion: generacionSesion + 1,
    interfazLista: false,
    heavyDataEnabled: false,
    inicioAdminListo: false,
    solicitudesCore: { clientes: false, productos: false },
    usuarioPrecargaKpi: "",
  });
  const alEstarListo = () => cambiar("carga", { inicioAdminListo: true });
  window.addEventListener("talvo:admin-home-ready", alEstarListo);
  return () => window.removeEventListener("talvo:admin-home-ready", alEstarListo);
}
