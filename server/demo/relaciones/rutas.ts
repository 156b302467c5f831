import type { ManifiestoEntrega } from "#domain/entregas/registros";
import type { Pedido } from "#domain/pedidos/pedido";
import type { Relacion } from "./libros";

/** An open route holds exactly the orders that name it, for its own delivery person, who drives one route at a time. */
export const rutas: Relacion = async (libros) => {
  const pedidos = await libros.todos<Pedido>("pedidos");
  const manifiestos = await libros.todos<ManifiestoEntrega>("manifiestos_entrega");
  const rotas: string[] = [];
  const enCurso = new Set<string>();
  for (const manifiesto of manifiestos.filter(({ estado }) => estado !== "FINALIZADO")) {
    const { id, pedidosIds = [], entregadorId = "" } = manifiesto;
    const suyos = pedidos.filter(({ manifiestoId }) => manifiestoId === id);
    if (
      suyos
        .map((pedido) => pedido.id)
        .sort()
        .join() !== [...pedidosIds].sort().join()
    ) {
      rotas.push(`El manifiesto ${id} no tiene los pedidos que lo nombran.`);
    }
    for (const pedido of suyos) {
      if (pedido.entregadorAsignadoId !== entregadorId) {
        rotas.push(`El pedido ${pedido.id} no es del entregador de su manifiesto.`);
      }
    }
    if (manifiesto.estado !== "EN_CURSO") continue;
    if (enCurso.has(entregadorId)) rotas.push(`El entregador ${entregadorId} tiene dos rutas en curso.`);
    enCurso.add(entregadorId);
  }
  return rotas;
};
