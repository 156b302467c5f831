import { necesitaVerTodos, VE_TODOS_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import type { Rol } from "#domain/permisos/roles";
import { enumerar } from "#domain/texto";
import type { UsuarioBase } from "../../app/estado/registros";
import { saveUserProfile, usePermissions } from "../../auth";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";

/** Whoever doesn't see the orders himself can't open them to others. */
export function usePuedeAbrirPedidos(): boolean {
  const { hasFullAccess } = usePermissions();
  return usePedidosDelDispositivo().estado !== "no-los-ve" || hasFullAccess;
}

/**
 * A role that works with orders opens an empty list for those of its people who don't get them. They will see all orders
 * of the company, so somebody has to say so. Answers whether there was anybody to speak of.
 */
export function ofrecerPedidos(rol: Rol, personas: readonly UsuarioBase[], puedeAbrirlos: boolean): boolean {
  const sinPedidos = personas.filter(
    ({ roleId, activo, puede_ver_todos_pedidos }) =>
      roleId === rol.id && activo !== false && puede_ver_todos_pedidos !== true,
  );
  if (sinPedidos.length === 0 || !necesitaVerTodos(rol)) return false;
  const nombres = enumerar(sinPedidos.map(({ displayName }) => displayName));
  const [reciben, veran] = sinPedidos.length === 1 ? ["recibe", "Verá"] : ["reciben", "Verán"];
  const aviso = `Rol actualizado. ${nombres} todavía no ${reciben} los pedidos de la empresa.`;
  if (puedeAbrirlos) {
    showConfirm(
      `${aviso} ¿Enciendes «${VE_TODOS_LOS_PEDIDOS}»? ${veran} todos.`,
      () => void abrirPedidos(sinPedidos),
      [],
      "¿Abrir los pedidos?",
    );
  } else showWarning(`${aviso} Alguien que los vea puede encender «${VE_TODOS_LOS_PEDIDOS}» en cada ficha.`);
  return true;
}

async function abrirPedidos(personas: readonly UsuarioBase[]): Promise<void> {
  try {
    await Promise.all(personas.map(({ id }) => saveUserProfile(id, { puede_ver_todos_pedidos: true })));
    showSuccess("GENERIC_SUCCESS_GUARDAR", [`«${VE_TODOS_LOS_PEDIDOS}» quedó encendido.`]);
  } catch (fallo) {
    showError(mensajeDeError(fallo));
  }
}
