import { type Dia, diasEntre, type Hora } from "../tiempo";
import { calcularLotesPuntos } from "./lotes";
import { type CuentaFidelizacion, type ProgramaFidelizacion, SIN_VENCIMIENTO } from "./registros";

type ClaseAviso = "VENCIMIENTO" | "INACTIVIDAD" | "NIVEL";

/** A call that somebody should make to a client. */
export interface AvisoFidelizacion {
  /** One a client, kind and day, so that a second run adds nothing. */
  id: string;
  clienteId: string;
  titulo: string;
  descripcion: string;
}

/** Outside its days a programme gives nothing for points: nobody is called about them. */
export function tocaAvisar(
  programa: Pick<ProgramaFidelizacion, "estado" | "fechaInicio" | "fechaFin" | "automatizacion">,
  hoy: Dia,
  hora: Hora,
): boolean {
  const { estado, fechaInicio, fechaFin, automatizacion } = programa;
  if (estado !== "ACTIVO" || hoy < fechaInicio || hoy > fechaFin) return false;
  return automatizacion?.activa === true && hora >= automatizacion.hora;
}

/** The calls due today: points about to expire, and clients who have stopped buying. */
export function avisosDelDia(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre" | "automatizacion">,
  cuentas: readonly CuentaFidelizacion[],
  hoy: Dia,
): AvisoFidelizacion[] {
  const { diasVencimiento = 0, diasInactividad = 0 } = programa.automatizacion ?? {};
  return cuentas.flatMap((cuenta) => {
    const { ultimaCompra } = cuenta;
    const avisos: AvisoFidelizacion[] = [];
    const lote = calcularLotesPuntos(cuenta, 0, hoy, hoy).lotes[0];
    const porVencer =
      lote && lote.vence !== SIN_VENCIMIENTO && diasEntre(hoy, lote.vence) === diasVencimiento;
    if (diasVencimiento > 0 && porVencer) {
      const descripcion = `${lote.puntos} puntos vencen el ${lote.vence}.`;
      avisos.push(aviso(programa, cuenta, "VENCIMIENTO", hoy, "Puntos por vencer", descripcion));
    }
    if (diasInactividad > 0 && ultimaCompra && diasEntre(ultimaCompra, hoy) === diasInactividad) {
      const descripcion = `Lleva ${diasInactividad} días sin compras que sumen puntos.`;
      avisos.push(aviso(programa, cuenta, "INACTIVIDAD", hoy, "Cliente sin compras recientes", descripcion));
    }
    return avisos;
  });
}

export function avisoDeNivel(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre">,
  cuenta: CuentaFidelizacion,
  nivel: string,
  hoy: Dia,
): AvisoFidelizacion {
  return aviso(programa, cuenta, "NIVEL", hoy, "Nuevo nivel", `Alcanzó el nivel ${nivel}.`);
}

function aviso(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre">,
  { clienteId, clienteNombre }: CuentaFidelizacion,
  clase: ClaseAviso,
  hoy: Dia,
  titulo: string,
  detalle: string,
): AvisoFidelizacion {
  return {
    id: [programa.id, clienteId, clase, hoy].join("_"),
    clienteId,
    titulo: `${titulo}: ${clienteNombre || clienteId}`,
    descripcion: `${programa.nombre}. ${detalle}`,
  };
}
