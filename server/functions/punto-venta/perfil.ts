/*
 * Saves a point-of-sale profile as a record in "roles", new or edited. The schema checks shape and
 * ranges first; then come the checks on the stored profile, on what the actor may grant, on the
 * discount and on the name. The single write stands after all of them, so a refusal leaves the
 * role as it was.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { enCifras } from "#domain/numero";
import { isSellerRoleName } from "#domain/permisos/categoriaRol";
import { limiteDeDescuento } from "#domain/permisos/concesion";
import { holds, isPosOnlyRole, POS_ONLY_PERMISSIONS } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";
import { requireGrantable } from "../../access/guards/roles";
import { orderCopy } from "../../access/readers";
import { Refusal } from "../../refusal";
import type { Call } from "../function";
import { idOpcional } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR } from "./caja";

const NOMBRE = "El nombre del perfil debe tener entre 2 y 80 caracteres.";
const DESCUENTO = "El descuento máximo va de 0 a 100, con dos decimales.";
const ACCIONES = "Selecciona acciones del punto de venta.";

/** What a kind of cashier may do. Nobody gives away what he doesn't have. */
export const guardarPerfil = definirAccion("GUARDAR_PERFIL", {
  permisos: [ADMINISTRAR],
  solicitud: z.object({
    perfilId: idOpcional,
    nombre: z.string(NOMBRE).trim().min(2, NOMBRE).max(80, NOMBRE),
    descripcion: z.string().trim().max(240, "La descripción no puede tener más de 240 caracteres."),
    activo: z.boolean(),
    descuentoMaximo: z.number(DESCUENTO).min(0, DESCUENTO).max(100, DESCUENTO).multipleOf(0.01, DESCUENTO),
    posVersion: z.literal(2),
    permissions: z
      .array(z.enum(POS_ONLY_PERMISSIONS, ACCIONES), ACCIONES)
      .refine((permisos) => permisos.includes("pos:ver"), ACCIONES),
  }),
  async ejecutar(call, { perfilId, ...datos }) {
    // An edit must pass for the role as it is stored as well as for the one sent, which the next
    // two lines check.
    if (perfilId) await exigirEditable(call, perfilId);
    requireGrantable(call.actor, null, datos);
    exigirDescuentoConcedible(call, datos);
    // Whoever is called a seller may hold the orders of the whole company on his device.
    if (isSellerRoleName(datos.nombre) && !orderCopy(call.actor)) {
      throw new Refusal("permission-denied", "Elige un nombre que no sea el de un vendedor.");
    }
    // An empty id counts as none, so it makes a new profile.
    const id = perfilId || randomUUID();
    // Repeated permissions are stored once, and the type is set here, whatever the request holds.
    const perfil = { ...datos, permissions: [...new Set(datos.permissions)], tipo: "POS" as const };
    call.merge("roles", id, perfil);
    return { updatedAtMs: call.moment, repetido: false, cambios: { perfil: { ...perfil, id } } };
  },
});

/** The largest discount means nothing in a profile that gives none, and its maker can't even set it there. */
export function exigirDescuentoConcedible({ actor }: Call, rol: Partial<Rol>): void {
  if (!holds(rol, "pedidos:editar_descuentos")) return;
  const suyo = limiteDeDescuento(actor.rol);
  // A missing maximum counts as 100. For an actor limited to 20, a role with 20 passes, while one
  // with 25 or with none is refused.
  if ((rol.descuentoMaximo ?? 100) <= suyo) return;
  throw new Refusal(
    "permission-denied",
    `No puedes conceder un descuento mayor que el tuyo, que llega al ${enCifras(suyo)} %.`,
  );
}

async function exigirEditable(call: Call, perfilId: string): Promise<void> {
  const antes = await call.get("roles", perfilId);
  if (!antes) throw new Refusal("not-found", "El perfil ya no existe.");
  // Without this, an edit would merge the type "POS" and a short list of permissions into a role
  // of another kind.
  if (!isPosOnlyRole(antes)) {
    throw new Refusal("permission-denied", "Este perfil no es del punto de venta.");
  }
  requireGrantable(call.actor, null, antes);
}
