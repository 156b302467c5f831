import type { AccionesPuntoVenta } from "#domain/punto-venta/funciones";
import { diaEnBogota } from "#domain/tiempo";
import { BoundedMap } from "../../base/boundedMap";
import { InFlight } from "../../base/inFlight";
import { serverNow } from "../../data";
import { claveFuentePos } from "./fuente";
import { llamarPos } from "./llamar";

type AccionAdmin = "CONSULTAR_HISTORIAL_ADMIN" | "CONSULTAR_SEGUIMIENTO_ADMIN";
type Filtros<Accion extends AccionAdmin> = Omit<AccionesPuntoVenta[Accion]["request"], "cursor">;

export interface ConsultaAdminPos<Accion extends AccionAdmin> {
  /** What was answered last, however long ago. */
  leer(filtros: Filtros<Accion>, cursor?: string): AccionesPuntoVenta[Accion]["answer"] | null;
  consultar(
    filtros: Filtros<Accion>,
    cursor?: string,
    forzar?: boolean,
  ): Promise<AccionesPuntoVenta[Accion]["answer"]>;
  /** An operation has changed what was answered. */
  limpiar(): void;
}

const VIGENCIA_MS = 15_000;
const PAGINAS_GUARDADAS = 48;

/** The pages of one of the office's lists: going back and forth between them asks nothing twice. */
function crearConsultaAdminPos<Accion extends AccionAdmin>(accion: Accion): ConsultaAdminPos<Accion> {
  type Pagina = AccionesPuntoVenta[Accion]["answer"];
  const respuestas = new BoundedMap<string, { pagina: Pagina; confirmadaAt: number }>(PAGINAS_GUARDADAS);
  let enCurso = new InFlight<Pagina>();

  async function pedir(clave: string, filtros: Filtros<Accion>, cursor: string): Promise<Pagina> {
    const generacion = enCurso;
    const pagina = await llamarPos(accion, { ...filtros, ...(cursor && { cursor }) } as never);
    // Whoever emptied the list meanwhile has changed what this answer tells.
    if (generacion === enCurso) {
      respuestas.set(clave, { pagina: structuredClone(pagina), confirmadaAt: Date.now() });
    }
    return pagina;
  }

  return {
    leer(filtros, cursor = "") {
      const guardada = respuestas.get(claveDeConsulta(accion, filtros, cursor));
      return guardada ? structuredClone(guardada.pagina) : null;
    },
    async consultar(filtros, cursor = "", forzar = false) {
      const clave = claveDeConsulta(accion, filtros, cursor);
      const guardada = respuestas.get(clave);
      const edad = guardada ? Date.now() - guardada.confirmadaAt : Number.NaN;
      // A clock that was set back makes an answer neither older nor fresher than it is.
      if (guardada && !forzar && edad >= 0 && edad < VIGENCIA_MS) return structuredClone(guardada.pagina);
      return enCurso.share(clave, () => pedir(clave, filtros, cursor));
    },
    limpiar() {
      enCurso = new InFlight();
      respuestas.clear();
    },
  };
}

/** Without days, "now" is meant: yesterday's answer is another one. */
function claveDeConsulta(accion: AccionAdmin, filtros: Filtros<AccionAdmin>, cursor: string): string {
  const ordenados = Object.entries(filtros).sort(([a], [b]) => (a < b ? -1 : 1));
  const hoy = filtros.desde || filtros.hasta ? "" : diaEnBogota(serverNow());
  return JSON.stringify([claveFuentePos(), accion, ordenados, cursor, hoy]);
}

export const historialAdminPos = crearConsultaAdminPos("CONSULTAR_HISTORIAL_ADMIN");
export const seguimientoAdminPos = crearConsultaAdminPos("CONSULTAR_SEGUIMIENTO_ADMIN");
