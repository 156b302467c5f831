/** Something that must not be torn in two: from where to where it reaches, in pixels. */
export interface Bloque {
  desde: number;
  hasta: number;
}

/** Where the pages of a document of this height end. What is taller than a page is cut where the page ends. */
export function cortarEnPaginas(alto: number, altoDePagina: number, bloques: readonly Bloque[]): number[] {
  const enteros = bloques.filter(({ desde, hasta }) => hasta - desde <= altoDePagina);
  const cortes: number[] = [];
  let inicio = 0;
  while (inicio + altoDePagina < alto) {
    const corte = corteEntero(inicio, inicio + altoDePagina, enteros);
    cortes.push(corte);
    inicio = corte;
  }
  return [...cortes, alto];
}

function corteEntero(inicio: number, corte: number, bloques: readonly Bloque[]): number {
  const partido = bloques.find(({ desde, hasta }) => desde > inicio && desde < corte && hasta > corte);
  return partido ? corteEntero(inicio, partido.desde, bloques) : corte;
}
