import { opcionesDePersonas, resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import type { MesaCartera } from "../mesa";

/** Empty when the list doesn't hold the person. */
export function nombreDeUsuario(usuarios: MesaCartera["adminUsers"], id: string): string {
  const usuario = usuarios.find((uno) => uno.id === id);
  return usuario ? resolveUserDisplayName(usuario, id) : "";
}

/** Who can be made responsible for something. */
export function opcionesDeResponsable(usuarios: readonly Usuario[]) {
  return [
    { valor: "", etiqueta: "Seleccionar" },
    ...opcionesDePersonas(usuarios.filter(({ activo }) => activo !== false)),
  ];
}
