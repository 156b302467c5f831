import { FULL_ACCESS, permissionsOfRole } from "#domain/permisos/permisos";
import { aTexto } from "#domain/texto";
import type { Reader, Transaction } from "../documents/transaction";
import { Refusal } from "../refusal";

/** Whether somebody who can sign in may do everything. */
export async function hasAdministrator(reader: Pick<Reader, "query">): Promise<boolean> {
  const [roles, profiles] = await Promise.all([
    reader.query({ collection: "roles" }),
    reader.query({ collection: "usuarios" }),
  ]);
  const full = new Set(
    roles.filter(({ data }) => permissionsOfRole(data).includes(FULL_ACCESS)).map(({ id }) => id),
  );
  for (const { id, data } of profiles) {
    if (data.activo === false || !full.has(aTexto(data.roleId))) continue;
    const linked = { field: "userId", operator: "==", value: id } as const;
    if ((await reader.query({ collection: "auth_users", filters: [linked], limit: 1 })).length > 0)
      return true;
  }
  return false;
}

/** Refuses what would leave a company in which nobody may do everything: no page could mend that. */
export async function keepingAnAdministrator(tx: Transaction, work: () => Promise<void>): Promise<void> {
  const had = await hasAdministrator(tx);
  await work();
  if (had && !(await hasAdministrator(tx))) {
    throw new Refusal(
      "failed-precondition",
      "Debe quedar al menos una persona activa con acceso total. Dáselo antes a otra.",
    );
  }
}
