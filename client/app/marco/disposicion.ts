import type { Raiz } from "../estado/raiz";
import { categoriaRol, entradaOperativa, esSesionAdministrativa } from "../estado/sesion";

/** How the frame stands around a module, by role, view and window. */
export interface Disposicion {
  /**
   * Sellers have a header of their own, and so has the office's first view on a wide window. Who came in for one module
   * has neither of them there, and needs his name and the way out.
   */
  conEncabezado: boolean;
  /** A first view on a phone scrolls by itself below the header, so that the header never moves. */
  portadaMovil: boolean;
  vistaMovilVendedor: boolean;
}

export function disposicionDe(raiz: Raiz, { estrecha }: { estrecha: boolean }): Disposicion {
  const categoria = categoriaRol(raiz);
  const enUnModulo = entradaOperativa(raiz) !== null;
  const oficina = esSesionAdministrativa(raiz);
  const enInicio = raiz.vistas.vistaAdministrativa === "DASHBOARD";
  const deVendedor = categoria === "vendedor" && !enUnModulo;
  const enPortada = (oficina && enInicio) || (categoria === "entregador" && !enUnModulo);
  const conEncabezado = categoria !== undefined && !deVendedor && !(oficina && enInicio && !estrecha);
  return {
    conEncabezado,
    portadaMovil: estrecha && conEncabezado && enPortada,
    vistaMovilVendedor: estrecha && deVendedor,
  };
}

/** Under which key the header and the login screen know the role. */
export function claveRol(raiz: Raiz, idRol: string): string {
  const { sesion } = raiz.sesion;
  const clave = entradaOperativa(raiz) ?? (idRol || categoriaRol(raiz) || sesion?.role || "");
  return clave.trim().toLowerCase();
}
