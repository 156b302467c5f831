/*
 * Plays a day of deliveries against a test company: orders are made, put on a route, and visited.
 * Each step calls the same server functions under a person's name, and feeds the next: `facturar`
 * gives ids of orders to `despachar`, `enRuta` does both and starts the route, and `entregar`
 * sends what `unaEntrega` or `unaNovedad` has built. `visitas` reads back what was stored. No
 * state is held between steps but that in the company, which is asked for at each call, so
 * `jornadaDe` can be set up before the company is open.
 */
import { randomUUID } from "node:crypto";
import type { Visita } from "#domain/entregas/visitas";
import { type Distribuidora, openDistribuidora, unaLinea, unPedido } from "./distribuidora";
import type { Person } from "./testCompany";

/** A company with rates of delivery and a client on credit. */
export async function openConRutas(): Promise<Distribuidora> {
  const empresa = await openDistribuidora();
  await empresa.write("configuracion", "esquemaTarifasEntrega", {
    pagoBase: 20_000,
    porcentajeRecaudo: 2,
    valorPunto: 1_500,
    bonoDispersion: 5_000,
    puntoPartida: { lat: 4.4389, lng: -75.2322, nombre: "Bodega" },
  });
  // `facturar` compares with this id to decide whether an order asks for credit. The limit of
  // 100,000 is the value of five of its orders of 20,000.
  await empresa.write("clientes", "CREDITO", {
    codigo: "CREDITO",
    nombre: "Con crédito",
    lista_precios: "General",
    creditoConfiguracion: { habilitado: true, cupo: 100_000, dias: 30, version: 1 },
  });
  return empresa;
}

/** What happens on a day of deliveries, in the company that is open by then. */
export function jornadaDe(empresa: () => Distribuidora) {
  /** An order of ten units of rice, 20,000 pesos, for each client. */
  async function facturar(...clientes: string[]): Promise<string[]> {
    const pedidos: string[] = [];
    // One after the other, so the orders are created in the order of the arguments and their ids
    // come back in it.
    for (const clienteId of clientes) {
      const aCredito = clienteId === "CREDITO" ? { creditoUsar: true } : {};
      const solicitud = unPedido([unaLinea("ARROZ", 10)], { clienteId, ...aCredito });
      pedidos.push(String((await empresa().call(empresa().admin, "crearPedidoSeguro", solicitud)).pedidoId));
    }
    return pedidos;
  }

  // `ruta` is spread last and can replace any field above it, the `requestId` too. The default
  // person is looked up at each call, not when `jornadaDe` runs.
  const despachar = (pedidosIds: string[], ruta: object = {}, quien: Person = empresa().admin) =>
    empresa().call(quien, "crearManifiestoSeguro", {
      requestId: randomUUID(),
      entregadorId: "ener",
      tipoDespacho: "URBANO",
      zona: "Centro",
      pedidosIds,
      fecha: "2026-05-10",
      ...ruta,
    });

  async function enRuta(...clientes: string[]): Promise<{ manifiestoId: string; pedidos: string[] }> {
    const pedidos = await facturar(...clientes);
    const manifiestoId = String((await despachar(pedidos)).manifiestoId);
    // Written straight to the store, not as a person. In one transaction the running routes go
    // back to "ASIGNADO" before the new one starts, so no other reader finds two of them running
    // because of this step.
    await empresa().store.commit(async (tx) => {
      // One route at a time: those of earlier tests wait.
      const filters = [{ field: "estado", operator: "==", value: "EN_CURSO" } as const];
      for (const { id } of await tx.query({ collection: "manifiestos_entrega", filters })) {
        tx.update("manifiestos_entrega", id, { estado: "ASIGNADO" });
      }
      tx.update("manifiestos_entrega", manifiestoId, { estado: "EN_CURSO" });
    });
    return { manifiestoId, pedidos };
  }

  // Each call is a new request; to send the same one twice, a test passes its own `requestId` in
  // `campos`, which wins.
  const entregar = (entrega: unknown, campos: object = {}, quien: Person = empresa().entregador) =>
    empresa().call(quien, "registrarEntregaSeguro", {
      versionTesoreria: 1,
      entrega,
      requestId: randomUUID(),
      ...campos,
    });

  /** To an order, the newest first. */
  async function visitas(pedidoId: string): Promise<Visita[]> {
    const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
    const registros = await empresa().store.query({ collection: "registros_entregas", filters });
    // The document's id is put last, so a field `id` in the data can't hide it.
    return registros
      .map(({ id, data }) => ({ ...data, id }))
      .toSorted((una, otra) => (una.fecha > otra.fecha ? -1 : 1));
  }

  return { facturar, despachar, enRuta, entregar, visitas };
}

/** What the panel sends when so many of the ten units stay with the client. */
export function unaEntrega(pedidoId: string, entregadas: number, { efectivo = 0, transferencia = 0 } = {}) {
  const recibido = { montoEfectivo: efectivo, montoTransferencia: transferencia };
  // With no money at all this falls through to "TRANSFERENCIA", which is why `recaudo` puts
  // "NO_PAGO" in its place when the sum is 0. With 5,000 in cash and 3,000 by transfer it is
  // "MIXTO" and `monto` is 8,000.
  const metodo = efectivo && transferencia ? "MIXTO" : efectivo ? "EFECTIVO" : "TRANSFERENCIA";
  // The number of units decides both reason and state: 10 give "OK" and "ENTREGADO_TOTAL", 4 give
  // "CLIENTE_SIN_DINERO" and "ENTREGADO_PARCIAL", 0 give "RECHAZADO".
  return {
    pedidoId,
    clienteId: "C1",
    clienteNombre: "",
    entregadorId: "ener",
    entregadorNombre: "Ener",
    fecha: new Date().toISOString(),
    items: [
      {
        sku: "ARROZ",
        nombre: "",
        presentacion: "",
        precio: 1,
        cantidadSolicitada: 10,
        cantidadEntregada: entregadas,
        causaNovedad: entregadas < 10 ? "CLIENTE_SIN_DINERO" : "OK",
      },
    ],
    npsScore: 5,
    estadoFinal: entregadas === 10 ? "ENTREGADO_TOTAL" : entregadas ? "ENTREGADO_PARCIAL" : "RECHAZADO",
    observaciones: "",
    recaudo: {
      monto: efectivo + transferencia,
      metodo: efectivo + transferencia > 0 ? metodo : "NO_PAGO",
      ...recibido,
    },
    createdAt: null,
  };
}

/**
 * A visit that leaves nothing and collects nothing. The given state replaces the "RECHAZADO" that
 * 0 units would have, while the line of rice stays with 0 delivered.
 */
export function unaNovedad(pedidoId: string, estadoFinal: string, observaciones: string) {
  return { ...unaEntrega(pedidoId, 0), npsScore: 0, estadoFinal, observaciones };
}
