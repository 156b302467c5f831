/*
 * Prints the demo company's logins to the console as one aligned text table, with inactive users
 * marked.
 */
import type { DatosEmpresa } from "./datos/datos";
import type { Acceso } from "./llenar";

/** The one time that the passwords are shown. */
export function escribirAccesos({ ajustes }: DatosEmpresa, accesos: readonly Acceso[]): void {
  // The longest user name plus two spaces: 8 characters give a column of 10, shared by heading and
  // rows.
  const ancho = Math.max(...accesos.map(({ usuario }) => usuario.length)) + 2;
  const filas = accesos.map(
    ({ usuario, clave, rol, activo }) =>
      `  ${usuario.padEnd(ancho)}${clave.padEnd(15)}${rol}${activo ? "" : " (inactivo)"}`,
  );
  console.log(`
Empresa de demostración: ${ajustes.companyName}
Se entra por "Demo". Las contraseñas se muestran una sola vez.

  ${"Usuario".padEnd(ancho)}${"Contraseña".padEnd(15)}Rol
${filas.join("\n")}
`);
}
