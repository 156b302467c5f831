import { type FormularioCliente, sinRuta } from "#domain/clientes/formulario";

interface Origen {
  cliente?: FormularioCliente | undefined;
  /** Id or code, for a host that has no record at hand. */
  clientId?: string | undefined;
  clientes: readonly FormularioCliente[];
  isAdminView: boolean;
}

/**
 * The record to edit; null when there is none. A host's record may be an old copy: price list and route are taken
 * from the shared list, but the office decides the route itself.
 */
export function registroDelEditor({
  cliente,
  clientId,
  clientes,
  isAdminView,
}: Origen): FormularioCliente | null {
  if (!cliente) {
    return (clientId && clientes.find(({ id, codigo }) => id === clientId || codigo === clientId)) || null;
  }
  const listado = clientes.find(
    ({ id, codigo }) => (cliente.id && id === cliente.id) || (cliente.codigo && codigo === cliente.codigo),
  );
  if (!listado) return cliente;
  const asignada = listado.ruta && !sinRuta(listado.ruta) ? listado.ruta : "";
  const ruta = (isAdminView && cliente.ruta) || asignada || cliente.ruta || listado.ruta;
  return { ...cliente, lista_precios: listado.lista_precios, ruta };
}

/** Tells one opened record from another. */
export function claveDelEditor(registro: FormularioCliente | null): string {
  return registro ? registro.id || registro.codigo || "UNKNOWN" : "CREATE_MODE_NEW";
}
