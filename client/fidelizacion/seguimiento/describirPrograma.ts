/*
 * Turns a programme's configuration into pairs of title and text for a list of data. Small helpers
 * word the audience, a rule, a level and a reward, and the main function joins their texts with
 * its own. Absent limits are written as 0 and an absent period as TOTAL, so a limit that was never
 * stored reads the same as a stored 0.
 */
import type {
  NivelFidelizacion,
  ProgramaFidelizacion,
  RecompensaFidelizacion,
  ReglaAcumulacion,
} from "#domain/fidelizacion/registros";

/** A saved version in words, with its numbers as they are stored. */
export function describirPrograma(
  programa: ProgramaFidelizacion,
): readonly (readonly [titulo: string, valor: string])[] {
  const { estado, fechaInicio, fechaFin, inscripcion = "MANUAL", acumulacion, limitesPeriodo } = programa;
  const { niveles, recompensas, reglas = [] } = programa;
  const { periodo = "TOTAL", porCliente = 0, programa: total = 0 } = limitesPeriodo ?? {};
  const { maxCanjesCliente = 0, maxCanjesPrograma = 0, presupuestoMaximo = 0 } = programa;
  return [
    ["Estado / Vigencia", `${estado} · ${fechaInicio} — ${fechaFin}`],
    ["Inscripción", inscripcion],
    ["Participantes", describirAudiencia(programa)],
    ["Acumulación", `${acumulacion.puntos} puntos por ${acumulacion.cada} · ${acumulacion.momento}`],
    ["Reglas", reglas.map(describirRegla).join("; ") || "General"],
    ["Niveles", niveles.map(describirNivel).join("; ") || "Sin niveles"],
    ["Recompensas", recompensas.map(describirRecompensa).join("; ")],
    [
      "Límites / Presupuesto",
      `${maxCanjesCliente} por cliente · ${maxCanjesPrograma} totales · $${presupuestoMaximo} · ` +
        `${periodo}: ${porCliente} cliente / ${total} programa`,
    ],
  ];
}

function describirAudiencia({ audiencia }: ProgramaFidelizacion): string {
  return Object.entries(audiencia ?? {})
    .map(([campo, valor]) => {
      if (Array.isArray(valor)) return `${campo}: ${valor.join(", ") || "Todos"}`;
      return `${campo}: ${valor === true ? "Sí" : "No"}`;
    })
    .join(" · ");
}

function describirRegla(regla: ReglaAcumulacion): string {
  const { nombre, prioridad, puntos, cada, base, minimoImporte, minimoUnidades, skus, categorias } = regla;
  return (
    `${nombre}: prioridad ${prioridad}, ${puntos} por ${cada} ${base}, mínimo $${minimoImporte}, ` +
    `${minimoUnidades} uds, SKU ${skus.join(", ") || "todos"}, categorías ${categorias.join(", ") || "todas"}`
  );
}

/**
 * A level "Oro" with threshold 500 and multiplier 2 reads "Oro: 500, ×2".
 */
function describirNivel({ nombre, umbral, multiplicador }: NivelFidelizacion): string {
  return `${nombre}: ${umbral}, ×${multiplicador}`;
}

/**
 * A reward stored without `alcance` reads as FACTURA.
 */
function describirRecompensa(recompensa: RecompensaFidelizacion): string {
  const { nombre, puntos, tipo, valor, tope, alcance = "FACTURA" } = recompensa;
  return `${nombre}: ${puntos} puntos, ${tipo}, valor ${valor}, tope ${tope}, ${alcance}`;
}
