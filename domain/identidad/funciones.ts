import type { ServerFunction } from "../funciones";

/** The people of the company: what pages can't write themselves, because passwords stand in no document of theirs. */
export interface FuncionesDeIdentidad {
  /** `anteriores`: the earlier requests of the same form, of which an answer may have been lost. */
  crearUsuario: ServerFunction<
    UsuarioNuevo & { requestId: string; anteriores: readonly string[] },
    { usuarioId: string }
  >;
  /** Ends the person's open sessions. */
  cambiarClaveUsuario: ServerFunction<
    { requestId: string; usuarioId: string; password: string },
    { usuarioId: string }
  >;
}

export interface UsuarioNuevo {
  /** What he signs in with. */
  username: string;
  displayName: string;
  roleId: string;
  /** He gets the orders of the whole company, also where his role doesn't bring them. */
  puede_ver_todos_pedidos?: boolean;
  password: string;
}
