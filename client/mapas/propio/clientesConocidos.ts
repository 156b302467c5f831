import { buscarClientes, opcionesDeClientes } from "#domain/clientes/busqueda";
import { resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import { comoRegistro } from "#domain/registro";
import { reconstruirBaseDesdeCache } from "../../data";
import type { Lugar } from "../adaptador";
import type { ClienteEnMapa } from "../MapModal";

const MAXIMO = 6;

/** The clients with a position that this device knows, by name, code or identification. */
export async function sugerirClientes(texto: string): Promise<Lugar[]> {
  if (texto.trim() === "") return [];
  const clientes = await leerClientes();
  const porId = new Map(clientes.map((cliente) => [cliente.id, cliente]));
  const lugares: Lugar[] = [];
  for (const { id, name, detail } of buscarClientes(opcionesDeClientes(clientes), texto, {
    incluirTodos: false,
  })) {
    const posicion = resolveClientCoordinates(porId.get(id) ?? {});
    if (posicion) lugares.push({ nombre: name, detalle: detail, posicion });
    if (lugares.length === MAXIMO) break;
  }
  return lugares;
}

let clientes: Promise<(ClienteEnMapa & { id: string })[]> | null = null;

/** Read once while maps are in use: a place looked for by its name doesn't move meanwhile. */
function leerClientes() {
  clientes ??= reconstruirBaseDesdeCache(
    "clientes",
    "app_cached_clientes_v1",
    ({ id, ...datos }) => comoRegistro<ClienteEnMapa>(id, datos),
    ({ id }) => id,
  );
  return clientes;
}
