import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";

/** What a client buys on average stands on him, rounded as somebody would type it, and when he was visited last. */
export const promedios: CrearCapitulo = ({ store, azar, hoy }) => ({
  async cerrar() {
    const compras = new Map<string, { total: number; veces: number }>();
    for (const { id, data } of await store.query({ collection: "pedidos" })) {
      const { clienteId = "", total = 0 } = comoRegistro<Pedido>(id, data);
      const suyas = compras.get(clienteId) ?? { total: 0, veces: 0 };
      compras.set(clienteId, { total: suyas.total + total, veces: suyas.veces + 1 });
    }
    await store.commit(async (tx) => {
      const clientes = await tx.getMany("clientes", compras.keys());
      for (const [id, { total, veces }] of compras) {
        // Older visits are not kept any more.
        const ultimo_visita = clientes.get(id)?.ultimo_visita ?? sumarDias(hoy, -azar.entre(61, 110));
        const ticket_promedio = Math.round(total / veces / 1000) * 1000;
        tx.update("clientes", id, { ticket_promedio, ultimo_visita });
      }
    });
  },
});
