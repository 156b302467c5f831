import type { Dia } from "../tiempo";
import { anio } from "./cuenta";
import type { ProgramaFidelizacion, RecompensaFidelizacion, ReglaAcumulacion } from "./registros";

/** A programme while somebody fills in its form. */

type PorElServidor = "id" | "version" | "presupuestoReservado";
type Limites = "maxCanjesCliente" | "maxCanjesPrograma" | "presupuestoMaximo";

export type BorradorPrograma = Omit<ProgramaFidelizacion, PorElServidor | Limites> &
  Partial<Pick<ProgramaFidelizacion, PorElServidor | Limites>>;

export const MAX_NIVELES = 12;
export const MAX_RECOMPENSAS = 30;

export function borradorProgramaNuevo(hoy: Dia): BorradorPrograma {
  return {
    nombre: "",
    estado: "BORRADOR",
    fechaInicio: hoy,
    fechaFin: `${anio(hoy)}-12-31`,
    acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 0, puntos: 0, caducidadDias: 0 },
    compraMinima: 0,
    skus: [],
    periodoNivel: "HISTORICO",
    niveles: [],
    recompensas: [],
  };
}

/** With rules the general equivalence is hidden: it must stay valid all the same. */
export function agregarRegla(programa: BorradorPrograma, id: string): BorradorPrograma {
  const { acumulacion, reglas = [] } = programa;
  const regla: ReglaAcumulacion = {
    id,
    nombre: "",
    prioridad: 0,
    cada: 10_000,
    puntos: 1,
    minimoImporte: 0,
    minimoUnidades: 0,
    base: "IMPORTE",
    skus: [],
    categorias: [],
  };
  return {
    ...programa,
    reglas: [...reglas, regla],
    acumulacion: {
      ...acumulacion,
      cada: acumulacion.cada || regla.cada,
      puntos: acumulacion.puntos || regla.puntos,
    },
  };
}

export function agregarRecompensa(programa: BorradorPrograma, id: string): BorradorPrograma {
  const nueva: RecompensaFidelizacion = {
    id,
    nombre: "",
    tipo: "DESCUENTO_FIJO",
    puntos: 0,
    valor: 0,
    tope: 0,
    sku: "",
    cantidad: 1,
    vigenciaDias: 30,
    combinarOfertas: false,
  };
  return { ...programa, recompensas: [...programa.recompensas, nueva] };
}

/** A gift is a product of the invoice: it has no lines to choose. */
export function cambiarTipo(
  recompensa: RecompensaFidelizacion,
  tipo: RecompensaFidelizacion["tipo"],
): RecompensaFidelizacion {
  if (tipo !== "PRODUCTO") return { ...recompensa, tipo };
  return { ...recompensa, tipo, alcance: "FACTURA", skus: [], categorias: [] };
}

/** Takes a level away, also from the rewards that name it: they could never be saved again. */
export function quitarNivel(programa: BorradorPrograma, nivelId: string): BorradorPrograma {
  return {
    ...programa,
    niveles: programa.niveles.filter(({ id }) => id !== nivelId),
    recompensas: programa.recompensas.map((recompensa) =>
      recompensa.niveles?.includes(nivelId)
        ? { ...recompensa, niveles: recompensa.niveles.filter((id) => id !== nivelId) }
        : recompensa,
    ),
  };
}

/** The rewards that only this level may redeem. Without it everybody could. */
export function recompensasDelNivel(programa: BorradorPrograma, nivelId: string): RecompensaFidelizacion[] {
  return programa.recompensas.filter(({ niveles = [] }) => niveles.length === 1 && niveles[0] === nivelId);
}
