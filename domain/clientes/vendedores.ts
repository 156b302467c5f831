import { resolveUserDisplayName, type Usuario } from "../identidad/usuario";
import { roleFromName } from "../permisos/categoriaRol";
import { plegar } from "../texto";
import type { OpcionVendedor } from "./formulario";

/** People as everybody calls them: a client's record and log name persons, not accounts. */
export function conNombrePropio<Persona extends Usuario>(personas: readonly Persona[]): Persona[] {
  return personas.map((persona) => ({ ...persona, username: resolveUserDisplayName(persona, persona.id) }));
}

/**
 * Who may look after a client: everybody who works here, the sellers first. He is chosen by his name, so two who are
 * called alike also bear the one by which they sign in.
 */
export function vendedoresPosibles(personas: readonly Usuario[]): OpcionVendedor[] {
  const activas = personas
    .filter(({ activo }) => activo !== false)
    .map((persona) => ({ ...persona, nombre: resolveUserDisplayName(persona, persona.id) }));
  const unicos = new Set<string>();
  const repetidos = new Set<string>();
  for (const nombre of activas.map((persona) => plegar(persona.nombre))) {
    (unicos.has(nombre) ? repetidos : unicos).add(nombre);
  }
  const vende = ({ roleId }: Usuario) => roleFromName(roleId) === "vendedor";
  return [...activas.filter(vende), ...activas.filter((persona) => !vende(persona))].map(
    ({ id, nombre, username }) => {
      const propio = repetidos.has(plegar(nombre)) ? `${nombre} (${username})` : nombre;
      return { id, nombre: propio, username: propio };
    },
  );
}
