import { findUserInList } from "#domain/identidad/usuario";
import { derivar } from "./derivar";
import type { UsuarioBase } from "./registros";
import { idRolSesion } from "./sesion";

/** The person at work as the list of people has him, or as his session names him until then. */
export const usuarioActual = derivar(
  (raiz) => [raiz.sesion.sesion, raiz.personas.usuarios, idRolSesion(raiz)],
  (sesion, usuarios, idRol): UsuarioBase => {
    const displayName = sesion?.displayName || sesion?.user || "";
    const encontrado = findUserInList(usuarios, sesion?.user);
    const conocido = usuarios.find((usuario) => usuario === encontrado);
    const nombre = conocido?.displayName || displayName;
    return {
      id: sesion?.user ?? "",
      ...conocido,
      username: nombre,
      displayName: nombre,
      roleId: conocido?.roleId || idRol,
    };
  },
);

/** Whose notifications the bell counts: nobody's before he may read them. */
export const destinatario = derivar(
  (raiz) => [usuarioActual(raiz).id, raiz.sesion.rolListo],
  (id, listo) => (listo && id !== "" ? { id } : null),
);
