/**
 * What goes on by itself, or waits for its person, on this device alone. Who leaves the session hears of it: without a
 * network he doesn't come back in.
 */
const cuentas = new Set<() => string>();

/** `contar` says how much there is and of what, such as "2 entregas sin finalizar"; nothing where there is none. */
export function contarEnEspera(contar: () => string): () => void {
  cuentas.add(contar);
  return () => void cuentas.delete(contar);
}

export function loQueEspera(): string {
  return [...cuentas]
    .map((contar) => contar())
    .filter(Boolean)
    .join(" y ");
}
