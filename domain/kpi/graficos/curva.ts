/** A smooth line through points, as the path of a drawing. */

export interface PuntoDeCurva {
  x: number;
  y: number;
}

/** With a base line the path closes down to it and makes an area. */
export function smoothCurvePath(
  puntos: readonly PuntoDeCurva[],
  { tension, baseline }: { tension: number; baseline?: number },
): string {
  const [primero, ...siguientes] = puntos;
  const ultimo = siguientes.at(-1);
  if (!primero || !ultimo) return "";
  const tramos = siguientes.map((punto, i) => {
    const anterior = puntos[i] ?? primero;
    const salida = control(anterior, puntos[i - 1], punto, tension);
    const llegada = control(punto, puntos[i + 2], anterior, tension);
    return `C ${escribir(salida)} ${escribir(llegada)} ${escribir(punto)}`;
  });
  const linea = [`M ${escribir(primero)}`, ...tramos].join(" ");
  if (baseline === undefined) return linea;
  return `${linea} L ${escribir({ x: ultimo.x, y: baseline })} L ${escribir({ x: primero.x, y: baseline })} Z`;
}

/** From a point towards one neighbour, parallel to the line between both neighbours. */
function control(
  punto: PuntoDeCurva,
  opuesto: PuntoDeCurva = punto,
  hacia: PuntoDeCurva,
  tension: number,
): PuntoDeCurva {
  return {
    x: punto.x + (hacia.x - opuesto.x) * tension,
    y: punto.y + (hacia.y - opuesto.y) * tension,
  };
}

function escribir({ x, y }: PuntoDeCurva): string {
  return `${redondear(x)} ${redondear(y)}`;
}

function redondear(valor: number): number {
  return Math.round(valor * 100) / 100;
}
