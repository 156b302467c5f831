import { enCentavos, formatCop } from "../dinero";
import { aNumero, sumaDe } from "../numero";
import { aTexto, primerPresente } from "../texto";

/** Amounts by group. */
export type Sumas = Map<string, number>;

export function sumar(sumas: Sumas, grupo: string, valor: number): void {
  sumas.set(grupo, (sumas.get(grupo) ?? 0) + valor);
}

export function sumarPor<Registro>(
  registros: Iterable<Registro>,
  grupo: (registro: Registro) => string,
  valor: (registro: Registro) => number,
): Sumas {
  const sumas: Sumas = new Map();
  for (const registro of registros) sumar(sumas, grupo(registro), valor(registro));
  return sumas;
}

export function agruparPor<Registro>(
  registros: Iterable<Registro>,
  grupo: (registro: Registro) => string,
): Map<string, Registro[]> {
  const grupos = new Map<string, Registro[]>();
  for (const registro of registros) {
    const clave = grupo(registro);
    const conocido = grupos.get(clave);
    if (conocido) conocido.push(registro);
    else grupos.set(clave, [registro]);
  }
  return grupos;
}

/** A field of a record, or what is worked out of it. Of an entry of a `Map`, the key is "0". */
type Lectura<Registro, Valor> =
  | ((registro: Registro) => Valor)
  | keyof { [Campo in keyof Registro as Registro[Campo] extends Valor ? Campo : never]: unknown };

/**
 * The order of every ranking: the largest first, of equal ones the first by its key. Office and phone meet the same records
 * in different orders, and must name the same one as the best. Cents are compared, as sums of decimals drift with that order.
 */
export function deMayor<Registro>(
  valor: Lectura<Registro, number>,
  clave: Lectura<Registro, string>,
): (a: Registro, b: Registro) => number {
  const [valorDe, claveDe] = [lectorDe(valor), lectorDe(clave)];
  return (a, b) => {
    const diferencia = enCentavos(valorDe(b)) - enCentavos(valorDe(a));
    if (diferencia) return diferencia;
    const [claveA, claveB] = [claveDe(a), claveDe(b)];
    return claveA < claveB ? -1 : Number(claveA > claveB);
  };
}

function lectorDe<Registro, Valor>(lectura: Lectura<Registro, Valor>): (registro: Registro) => Valor {
  return typeof lectura === "function" ? lectura : (registro) => registro[lectura] as Valor;
}

const porSuma = deMayor<[grupo: string, suma: number]>("1", "0");

export function deMayorAMenor(sumas: ReadonlyMap<string, number>): [string, number][] {
  return [...sumas].sort(porSuma);
}

/** The group with the largest sum; undefined when there is none. */
export function grupoMayor(sumas: ReadonlyMap<string, number>): string | undefined {
  let mayor: [string, number] | undefined;
  for (const grupo of sumas) if (!mayor || porSuma(grupo, mayor) < 0) mayor = grupo;
  return mayor?.[0];
}

/** How many of the largest groups make four fifths of the total. */
export function contarPareto(importes: readonly number[]): number {
  const enteros = importes.map(enCentavos);
  const total = sumaDe(enteros);
  if (total === 0) return 0;
  let acumulado = 0;
  const posicion = enteros.findIndex((importe) => {
    acumulado += importe;
    return (acumulado * 5) / total >= 4;
  });
  return posicion < 0 ? importes.length : posicion + 1;
}

export type GroupingMode = "BEST_KEY" | "WORST_KEY" | "PARETO_COUNT" | "RANKING_LIST";

const PRIMEROS = 5;

/** Sums a field of records by another and says what one wants to know of the groups. */
export function reduceGroupedValues(
  registros: readonly object[],
  campoGrupo: string,
  campoValor: string,
  modo: GroupingMode,
  campoNombre = "",
): string | number {
  const nombres = new Map<string, string>();
  const sumas: Sumas = new Map();
  for (const registro of registros) {
    const leido = aTexto(primerPresente(registro, [campoGrupo]));
    const grupo = leido === "" || leido === "0" || leido === "false" ? "N/A" : leido;
    sumar(sumas, grupo, aNumero(primerPresente(registro, [campoValor])));
    const nombre = campoNombre && aTexto(primerPresente(registro, [campoNombre]));
    nombres.set(grupo, nombre || nombres.get(grupo) || grupo);
  }
  // Whoever groups records by fields of his choice has put them in order: equal groups keep it.
  const grupos = [...sumas].sort(([, a], [, b]) => b - a);
  const [primero] = grupos;
  const ultimo = grupos.at(-1);
  if (!primero || !ultimo) return "Sin datos";
  const nombreDe = (grupo: string) => nombres.get(grupo) ?? grupo;
  switch (modo) {
    case "BEST_KEY":
      return `${nombreDe(primero[0])} - ${formatCop(primero[1])}`;
    case "WORST_KEY":
      return `${nombreDe(ultimo[0])} - ${formatCop(ultimo[1])}`;
    case "PARETO_COUNT":
      return contarPareto(grupos.map(([, suma]) => suma));
    case "RANKING_LIST":
      return grupos
        .slice(0, PRIMEROS)
        .map(([grupo, suma], posicion) => `${posicion + 1}. ${nombreDe(grupo)} (${formatCop(suma)})`)
        .join("\n");
  }
}
