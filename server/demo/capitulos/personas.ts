/*
 * Founds the roles and the people of the company in a single transaction, so neither is stored
 * without the other.
 */
import { createUser } from "../../identity/accounts";
import { campos } from "../campos";
import type { CrearCapitulo } from "../capitulo";
import { puedeEntrar } from "../datos/personas";
import { ROLES } from "../datos/roles";

/** Who works here and may do what. Passwords come at the end: hashing them takes longer than everything else. */
export const personas: CrearCapitulo = ({ store, datos, settings }) => ({
  async fundar() {
    const { loginDomain } = settings.page;
    await store.commit(async (tx) => {
      for (const [id, rol] of Object.entries(ROLES)) tx.set("roles", id, campos(rol));
      for (const [username, { nombre, rol, perfil }] of Object.entries(datos.personas)) {
        const profile = { displayName: nombre, ...perfil };
        // People who can't sign in get a plain user document; the rest go through createUser,
        // which also receives the login domain.
        if (!puedeEntrar({ perfil })) {
          // The profile may override the active flag, but not the username or the role, which come
          // after it.
          tx.create("usuarios", username, { activo: true, ...profile, username, roleId: rol });
          continue;
        }
        const account = { userId: username, username, roleId: rol, passwordHash: "" };
        await createUser(tx, loginDomain, { ...account, profile });
      }
    });
  },
});
