import type { Raiz } from "../estado/raiz";
import { categoriaSesion, entradaOperativa } from "../estado/sesion";
import { necesidadesDeVista, VISTA_INICIAL } from "../vistas";
import { usaProyeccionKpi } from "./datosDeVista";

type Base = "clientes" | "productos";

export interface PlanBase {
  seguir: boolean;
  /** The records that came with the published figures are enough: nothing is loaded or followed for them. */
  soloProyeccion: boolean;
}

/** Whether one of the two large lists is needed now, and how. */
export function planDeBase(raiz: Raiz, base: Base): PlanBase {
  const categoria = categoriaSesion(raiz);
  if (!categoria) return { seguir: false, soloProyeccion: false };
  const { vistas, carga, kpis } = raiz;
  const enInicioDeOficina = categoria === "admin" && vistas.vistaAdministrativa === VISTA_INICIAL;
  const pedida = carga.solicitudesCore[base];
  const deLaVista = !enInicioDeOficina && necesidadesDeVista(categoria, vistas).has(base);
  const necesaria =
    pedida ||
    entradaOperativa(raiz) === "POS" ||
    categoria === "vendedor" ||
    (categoria === "entregador" && base === "clientes") ||
    deLaVista;
  return {
    // The office's first view is served by its own figures: they go first.
    seguir: necesaria && (!enInicioDeOficina || kpis.resuelto),
    soloProyeccion:
      !pedida &&
      categoria !== "vendedor" &&
      usaProyeccionKpi({ categoria, movil: false, ...vistas }) &&
      !(base === "productos" && VISTAS_CON_CATALOGO_VIVO.has(vistas.vistaAdministrativa)),
  };
}

const VISTAS_CON_CATALOGO_VIVO: ReadonlySet<string> = new Set([
  "KPI_CONFIG",
  "KPI_VIEW",
  "KPI_CHARTS",
  "VENTAS_LIST",
]);
