import type { ClienteConId } from "#domain/clientes/kardex/indice";

/** The name that a row of clients shows first. */
export function nombreALaVista({ nombre_negocio, nombre, codigo = "" }: ClienteConId): string {
  return nombre_negocio || nombre || codigo;
}

const alfabeto = new Intl.Collator("es", { sensitivity: "base", numeric: true });

/** As one looks for them: by what one reads. */
export function porNombreALaVista(clientes: readonly ClienteConId[]): ClienteConId[] {
  return clientes
    .map((cliente) => ({ cliente, nombre: nombreALaVista(cliente).trim() }))
    .sort((a, b) => alfabeto.compare(a.nombre, b.nombre))
    .map(({ cliente }) => cliente);
}
