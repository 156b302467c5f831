/** What can be switched off: a product, and what the counter has decided of it. */
export interface Retirable {
  activo?: boolean;
  /** When it was switched off last: a sale that was paid before may still be on its way. */
  retiradoMs?: number;
}

/** The note that a record keeps of it, whoever writes the record. `antes` is null for a new one. */
export function notaDeRetiro(
  antes: Retirable | null,
  despues: Retirable,
  ahora: number,
): Pick<Retirable, "retiradoMs"> {
  const seRetira = antes !== null && antes.activo !== false && despues.activo === false;
  const retiradoMs = seRetira ? ahora : antes?.retiradoMs;
  return retiradoMs === undefined ? {} : { retiradoMs };
}

/** The record as it stood at that moment, where it has been switched off since. */
export function siSeVendia<Uno extends Retirable>(uno: Uno, momento: number): Uno {
  const desdeEntonces = uno.activo === false && (uno.retiradoMs ?? 0) > momento;
  return desdeEntonces ? { ...uno, activo: true } : uno;
}
