import { readScopedItem } from "../../data";

/** Where a device keeps what its seller has made and the company doesn't have yet. */
export const PEDIDOS_EN_CURSO = "vendedor_pedidos_en_curso_v1";
export const NO_VENTAS_POR_ENVIAR = "vendedor_no_ventas_por_enviar_v1";

/** Whether this person has ever sold from this device. */
export function vendioAqui(usuario: string): boolean {
  return [PEDIDOS_EN_CURSO, NO_VENTAS_POR_ENVIAR].some(
    (clave) => readScopedItem(clave, { scopeUser: usuario }) !== null,
  );
}
