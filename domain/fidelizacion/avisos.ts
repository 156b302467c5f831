import { enCifras } from "../numero";
import { type Dia, diaEscrito, diasEntre, type Hora, sumarDias } from "../tiempo";
import { estaVigente } from "./cuenta";
import { calcularLotesPuntos } from "./lotes";
import { type CuentaFidelizacion, type ProgramaFidelizacion, SIN_VENCIMIENTO } from "./registros";

export type ClaseAviso = "VENCIMIENTO" | "INACTIVIDAD" | "NIVEL";

/** A call that somebody should make to a client. */
export interface AvisoFidelizacion {
  /** One a client, kind and day on which it was due, whenever it is made: a second run adds nothing. */
  id: string;
  clienteId: string;
  titulo: string;
  descripcion: string;
}

/** Up to which day a programme's clients were called, and by which rule. Runs of older versions lack the rule. */
export type AvisosHechos = {
  dia: Dia;
  diasVencimiento?: number;
  diasInactividad?: number;
};

/** Outside its days a programme gives nothing for points: nobody is called about them. */
export function tocaAvisar(
  programa: Pick<ProgramaFidelizacion, "estado" | "fechaInicio" | "fechaFin" | "automatizacion">,
  hoy: Dia,
  hora: Hora,
): boolean {
  const { automatizacion } = programa;
  return estaVigente(programa, hoy) && automatizacion?.activa === true && hora >= automatizacion.hora;
}

/**
 * The calls due by today that weren't made before: points about to expire, and clients who have stopped buying. Days on
 * which nothing ran are made up for, and so is the time before a rule was switched on.
 */
export function avisosPendientes(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre" | "automatizacion" | "acumulacion">,
  cuentas: readonly CuentaFidelizacion[],
  hoy: Dia,
  hechos: AvisosHechos | null,
): AvisoFidelizacion[] {
  const { diasVencimiento = 0, diasInactividad = 0 } = programa.automatizacion ?? {};
  const { caducidadDias } = programa.acumulacion;
  return cuentas.flatMap((cuenta) => {
    const avisos: AvisoFidelizacion[] = [];
    const lotes = diasVencimiento > 0 ? calcularLotesPuntos(cuenta, 0, hoy, hoy).lotes : [];
    for (const { vence, puntos } of lotes) {
      const toca = sumarDias(vence, -diasVencimiento);
      if (vence === SIN_VENCIMIENTO || toca > hoy) continue;
      // Points that live shorter than the warning goes ahead may have come after the last run.
      const estaba = hechos !== null && sumarDias(vence, -caducidadDias) < hechos.dia;
      if (estaba && seLlamo(hechos, hechos.diasVencimiento, (dias) => sumarDias(vence, -dias))) continue;
      const descripcion = `${enCifras(puntos)} puntos vencen el ${diaEscrito(vence)}.`;
      avisos.push(aviso(programa, cuenta, "VENCIMIENTO", toca, "Puntos por vencer", descripcion));
    }
    const { ultimaCompra } = cuenta;
    if (diasInactividad === 0 || !ultimaCompra) return avisos;
    const toca = sumarDias(ultimaCompra, diasInactividad);
    if (toca > hoy || seLlamo(hechos, hechos?.diasInactividad, (dias) => sumarDias(ultimaCompra, dias))) {
      return avisos;
    }
    const descripcion = `Lleva ${diasEntre(ultimaCompra, hoy)} días sin compras que sumen puntos.`;
    avisos.push(aviso(programa, cuenta, "INACTIVIDAD", toca, "Cliente sin compras recientes", descripcion));
    return avisos;
  });
}

/** Whether the rule of the last run had its day for this before: another number of days doesn't call twice. */
function seLlamo(hechos: AvisosHechos | null, dias = 0, tocaba: (dias: number) => Dia): boolean {
  return hechos !== null && dias > 0 && tocaba(dias) <= hechos.dia;
}

export function avisoDeNivel(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre">,
  cuenta: CuentaFidelizacion,
  nivel: string,
  hoy: Dia,
): AvisoFidelizacion {
  return aviso(programa, cuenta, "NIVEL", hoy, "Nuevo nivel", `Alcanzó el nivel ${nivel}.`);
}

/** How the ids of all calls of a kind begin that a client was due for, by whatever rule of the programme. */
export function llamadasDe({ programaId, clienteId }: Cuenta, clase: ClaseAviso): string {
  return idDeAviso(programaId, clienteId, clase);
}

/**
 * Whether somebody may have been told to call a client because he had stopped buying, by whatever rule of the programme:
 * hardly any sale has to look for such a call. `cuenta` is his as it was before he bought.
 */
export function pudoEncargarse(
  { automatizacion }: Pick<ProgramaFidelizacion, "automatizacion">,
  { ultimaCompra }: Pick<CuentaFidelizacion, "ultimaCompra">,
  hoy: Dia,
): boolean {
  return Boolean(automatizacion?.responsable && ultimaCompra && ultimaCompra < hoy);
}

/** Whether a client still has points to be warned about. */
export function tienePorVencer(
  { automatizacion }: Pick<ProgramaFidelizacion, "automatizacion">,
  cuenta: Pick<CuentaFidelizacion, "lotes" | "ajustePendiente">,
  hoy: Dia,
): boolean {
  const { diasVencimiento = 0 } = automatizacion ?? {};
  return calcularLotesPuntos(cuenta, 0, hoy, hoy).lotes.some(
    ({ vence }) => vence !== SIN_VENCIMIENTO && sumarDias(vence, -diasVencimiento) <= hoy,
  );
}

type Cuenta = Pick<CuentaFidelizacion, "programaId" | "clienteId">;

function idDeAviso(programaId: string, clienteId: string, clase: ClaseAviso, toca: Dia | "" = ""): string {
  return [programaId, clienteId, clase, toca].join("_");
}

function aviso(
  programa: Pick<ProgramaFidelizacion, "id" | "nombre">,
  { clienteId, clienteNombre }: CuentaFidelizacion,
  clase: ClaseAviso,
  toca: Dia,
  titulo: string,
  detalle: string,
): AvisoFidelizacion {
  return {
    id: idDeAviso(programa.id, clienteId, clase, toca),
    clienteId,
    titulo: `${titulo}: ${clienteNombre || clienteId}`,
    descripcion: `${programa.nombre}. ${detalle}`,
  };
}
