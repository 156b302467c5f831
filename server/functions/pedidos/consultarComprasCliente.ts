import { z } from "zod";
import { comprasParaOfertas } from "../../steps/comprasDeCliente";
import { defineFunction } from "../function";

/** Whoever sells sees by it which offers his client has earned: his device holds no more than his own orders. */
export const consultarComprasCliente = defineFunction({
  name: "consultarComprasCliente",
  readOnly: true,
  permission: ["pedidos:crear", "pedidos:editar"],
  payload: z.object({ clienteId: z.string().min(1), pedidoId: z.string().default("") }),
  run: (call, { clienteId, pedidoId }) => comprasParaOfertas(call, clienteId, pedidoId),
});
