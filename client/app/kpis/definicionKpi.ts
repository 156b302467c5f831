import { sameValue } from "#domain/documents";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";

export function idDeKpi(definicion: DefinicionKpi): string {
  return definicion.id?.trim() ?? "";
}

/** Each card once: at its first place, as it was given last. */
export function deduplicarKpis(lista: readonly DefinicionKpi[]): DefinicionKpi[] {
  const ultimas = new Map(lista.map((definicion) => [idDeKpi(definicion), definicion]));
  const vistos = new Set<string>();
  return lista.flatMap((definicion) => {
    const id = idDeKpi(definicion);
    if (id === "") return [definicion];
    if (vistos.has(id)) return [];
    vistos.add(id);
    return [ultimas.get(id) ?? definicion];
  });
}

/** Where a card stands and when it was stored isn't what it shows. */
const SIN_CONTENIDO: ReadonlySet<string> = new Set([
  "id",
  "createdAt",
  "updatedAt",
  "order",
  "mobileOrder",
  "viewPresentation",
  "_inicioSummarySynthetic",
]);

/** Whether the second card shows all that the first one asks for. */
export function mismaDefinicionKpi(a: DefinicionKpi, b: DefinicionKpi): boolean {
  return Object.keys(a).every((campo) => SIN_CONTENIDO.has(campo) || sameValue(a[campo], b[campo]));
}

/** The record with a field set, or without it when the value is absent. */
export function conCampo<Registro extends object, Campo extends keyof Registro>(
  registro: Registro,
  campo: Campo,
  valor: Registro[Campo] | undefined,
): Registro {
  const copia = { ...registro };
  if (valor === undefined) delete copia[campo];
  else copia[campo] = valor;
  return copia;
}
