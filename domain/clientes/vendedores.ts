import { opcionesDePersonas, resolveUserDisplayName, type Usuario } from "../identidad/usuario";
import { roleFromName } from "../permisos/categoriaRol";
import type { OpcionVendedor } from "./formulario";

/** People as everybody calls them: a client's record and log name persons, not accounts. */
export function conNombrePropio<Persona extends Usuario>(personas: readonly Persona[]): Persona[] {
  return personas.map((persona) => ({ ...persona, username: resolveUserDisplayName(persona, persona.id) }));
}

/** Who may look after a client: everybody who works here, the sellers first. He is chosen by his name. */
export function vendedoresPosibles(personas: readonly Usuario[]): OpcionVendedor[] {
  const activas = personas.filter(({ activo }) => activo !== false);
  const vende = ({ roleId }: Usuario) => roleFromName(roleId) === "vendedor";
  return opcionesDePersonas([...activas.filter(vende), ...activas.filter((persona) => !vende(persona))]).map(
    ({ valor: id, etiqueta }) => ({ id, nombre: etiqueta, username: etiqueta }),
  );
}
