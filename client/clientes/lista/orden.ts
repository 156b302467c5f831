/*
 * Sorts clients by the name shown, following Spanish rules, and returns a new array.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";

/**
 * Case and accents don't count, and numbers go by value: "Tienda 2" comes before "Tienda 10".
 */
const alfabeto = new Intl.Collator("es", { sensitivity: "base", numeric: true });

/** As one looks for them: by what one reads. */
export function porNombreALaVista(clientes: readonly ClienteConId[]): ClienteConId[] {
  // Each name is worked out once, not at every comparison, and sorting the mapped copy leaves the
  // caller's array alone.
  return clientes
    .map((cliente) => ({ cliente, nombre: nombreALaVista(cliente).trim() }))
    .sort((a, b) => alfabeto.compare(a.nombre, b.nombre))
    .map(({ cliente }) => cliente);
}
