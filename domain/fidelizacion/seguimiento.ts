/*
 * Builds the rows that show how each participant stands towards a programme's rewards. Clients and
 * products are indexed once, then every participant is paired with each reward, and two helpers
 * supply the prize's label and the state. The state depends on the day passed in, not on the
 * clock.
 */
import { nombreALaVista } from "../clientes/cliente";
import type { ClienteConId } from "../clientes/kardex/indice";
import { aNumero } from "../numero";
import type { Producto } from "../productos/producto";
import { aTexto } from "../texto";
import type { Dia } from "../tiempo";
import type { FilaParticipante } from "./consultas";
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "./registros";

/** How far a client is from a reward. */
export interface FilaSeguimiento {
  /**
   * Participant and reward joined by a colon, as in `p_C1:r`; without a reward nothing follows the
   * colon.
   */
  id: string;
  nombre: string;
  programa: string;
  /** The points that he has. */
  avance: number;
  /** The points that it takes; null where there is no reward. */
  meta: number | null;
  premio: string;
  estado: string;
}

interface Nombres {
  clientes: readonly ClienteConId[];
  catalogo: readonly Producto[];
}

/** Every participant against every reward of a programme. */
export function filasDeSeguimiento(
  programa: ProgramaFidelizacion,
  participantes: readonly FilaParticipante[],
  { clientes, catalogo }: Nombres,
  hoy: Dia,
): FilaSeguimiento[] {
  const porId = new Map(clientes.map((cliente) => [aTexto(cliente.id || cliente.codigo), cliente]));
  const productos = new Map(catalogo.map((producto) => [producto.sku ?? "", producto]));
  // The single null keeps participants visible in a programme without rewards; an empty list would
  // yield no rows at all.
  const recompensas = programa.recompensas.length > 0 ? programa.recompensas : [null];
  return participantes.flatMap((participante) => {
    const { id, clienteId, clienteNombre } = participante;
    const cliente = porId.get(clienteId);
    return recompensas.map((recompensa) => ({
      id: `${id}:${recompensa?.id ?? ""}`,
      nombre: nombreALaVista(cliente, clienteNombre || clienteId || "Cliente"),
      programa: programa.nombre,
      avance: aNumero(participante.puntosDisponibles),
      meta: recompensa?.puntos ?? null,
      premio: premioDe(recompensa, productos),
      estado: estadoDeSeguimiento(programa, participante, recompensa, hoy),
    }));
  });
}

function premioDe(
  recompensa: RecompensaFidelizacion | null,
  productos: ReadonlyMap<string, Producto>,
): string {
  const producto = recompensa?.tipo === "PRODUCTO" ? productos.get(recompensa.sku ?? "") : undefined;
  // Discounts end here, and so do gifts whose product has left the catalogue: both show the
  // reward's own name.
  if (!producto) return recompensa?.nombre || "—";
  const { nombre = "", presentacion = "" } = producto;
  return `${recompensa?.cantidad ?? 1} × ${nombre} ${presentacion}`.trim();
}

/** What stands in the way first, or that nothing does. */
function estadoDeSeguimiento(
  programa: ProgramaFidelizacion,
  { requiereRevision, ajustePendiente, nivel, puntosDisponibles }: FilaParticipante,
  recompensa: RecompensaFidelizacion | null,
  hoy: Dia,
): string {
  // Comes before the programme's own state, so points still owed show as a review even while it is
  // paused.
  if (requiereRevision || ajustePendiente > 0) return "En revisión";
  if (!recompensa) return "Sin premio configurado";
  if (programa.estado === "BORRADOR") return "Borrador";
  if (programa.estado === "PAUSADO") return "Pausado";
  // Days compare as text, which works because they are written year first. Both comparisons are
  // strict, so the first and last days count as running.
  if (programa.fechaInicio > hoy) return "Próximamente";
  if (programa.fechaFin < hoy) return "Vencido";
  const { niveles = [] } = recompensa;
  // The reward lists level ids but the participant carries a level name, so the programme's levels
  // link the two.
  const loTiene = programa.niveles.some(({ id, nombre }) => niveles.includes(id) && nombre === nivel);
  if (niveles.length > 0 && !loTiene) return "Nivel pendiente";
  return aNumero(puntosDisponibles) >= recompensa.puntos ? "Meta alcanzada" : "En progreso";
}
