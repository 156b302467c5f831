/*
 * Plays 120 random rounds of buying, editing, delivering, paying, moving clients and changing
 * programmes against a test company, and keeps a simple model of the points owed beside it. Each
 * purchase notes in prometido what a point costs in the programmes that apply to it, and this is
 * looked at again after each step on the order. In the end all orders are delivered and paid, and
 * their stored points must equal the model.
 */
import { randomUUID } from "node:crypto";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { PuntosDePedido } from "#domain/fidelizacion/registros";
import type { Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { ACREDITADOS, conCartera } from "../../testing/cartera";
import { openDistribuidora, unaLinea } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";

const empresa = await conCartera(await forThisFile(openDistribuidora));

interface Programa {
  id: string;
  version: number;
  momento: "CONFIRMACION" | "ENTREGA" | "PAGO";
  estado: "ACTIVO" | "PAUSADO";
  /** So many pesos are a point. */
  cada: number;
}

/** Stores a programme as its editor would: for everybody on one route. */
async function guardar(programa: Programa): Promise<Programa> {
  const { id, version, momento, estado, cada } = programa;
  const guardado = await empresa.call(empresa.admin, "guardarProgramaFidelizacion", {
    ...(id && { id }),
    version,
    requestId: randomUUID(),
    programa: {
      nombre: momento,
      estado,
      fechaInicio: "2020-01-01",
      fechaFin: "2999-12-31",
      acumulacion: { momento, base: "IMPORTE", cada, puntos: 1, caducidadDias: 0 },
      compraMinima: 0,
      skus: [],
      periodoNivel: "HISTORICO",
      niveles: [],
      recompensas: [
        {
          id: "r",
          nombre: "Descuento",
          tipo: "DESCUENTO_FIJO",
          puntos: 5,
          valor: 1,
          tope: 1,
          vigenciaDias: 30,
        },
      ],
      inscripcion: "AUTOMATICA",
      audiencia: { rutas: ["NORTE"] },
    },
  });
  // The new version goes into the copy, because the next save of this programme is refused unless
  // it sends that one.
  return { ...programa, id: String(guardado.id), version: Number(guardado.version) };
}

interface Compra {
  id: string;
  clienteId: string;
  miles: number;
  entregada: boolean;
  debe: number;
  /** How many pesos a point was to cost, by programme. */
  prometido: Map<string, number>;
}

test("each client has the points that he was promised when he bought, whatever became of the programme before he had his goods or paid", {
  timeout: 60_000,
}, async () => {
  const azar = azarCon(Number(process.env.SEED));
  // An empty list gives undefined in spite of the cast; the rounds below count on it when no
  // purchase is open.
  const uno = <Cosa>(cosas: readonly Cosa[]) => cosas[azar(cosas.length)] as Cosa;
  const nuevos = (["CONFIRMACION", "ENTREGA", "PAGO"] as const).map((momento) => {
    return guardar({ id: "", version: 0, momento, estado: "ACTIVO", cada: 1_000 });
  });
  const programas = await Promise.all(nuevos);
  const rutas = new Map<string, string>();
  const mudar = async (clienteId: string, ruta: string) => {
    rutas.set(clienteId, ruta);
    // The route is changed straight in the store, and the map keeps the same route for the model.
    await empresa.store.commit(async (tx) => tx.update("clientes", clienteId, { ruta }));
  };
  for (const clienteId of ACREDITADOS) await mudar(clienteId, "NORTE");

  const compras: Compra[] = [];
  /** What wasn't promised with the purchase may still be, once more happens to the order. */
  const prometer = ({ clienteId, prometido }: Compra) => {
    for (const { id, estado, cada } of programas) {
      const rige = estado === "ACTIVO" && rutas.get(clienteId) === "NORTE";
      // The first promise stands: a programme that asked 1,000 at the purchase and 500 later stays
      // at 1,000. One that was paused then is added when a later step finds it active.
      if (rige && !prometido.has(id)) prometido.set(id, cada);
    }
  };
  const comprar = async () => {
    // An even number of thousands from 2 to 80, so that cambiarCantidad can halve such a number
    // into whole units.
    const [clienteId, miles] = [uno(ACREDITADOS), 2 * (1 + azar(40))];
    const id = await empresa.vender(miles, { clienteId, entregada: false });
    const compra = { id, clienteId, miles, entregada: false, debe: miles, prometido: new Map() };
    compras.push(compra);
    prometer(compra);
  };
  const editar = async (compra: Compra, patch: object) => {
    // Read just before the edit, so that the edit names the latest change of the order.
    const { updatedAt } = await empresa.read("pedidos", compra.id);
    const opciones = { expectedUpdatedAtMs: aMilisegundos(updatedAt) };
    await empresa.call(empresa.admin, "editarPedidoSeguro", { pedidoId: compra.id, patch, opciones });
  };
  const cambiarCantidad = async (compra: Compra) => {
    const miles = 2 * (1 + azar(40));
    // A unit counts for 2,000 pesos: 30 thousand are 15 units and a total of 30,000.
    await editar(compra, { items: [unaLinea("ARROZ", miles / 2)], total: miles * 1_000 });
    // The whole amount is owed again. That holds because the rounds edit only undelivered
    // purchases and take payments only for delivered ones, so nothing has been paid yet.
    Object.assign(compra, { miles, debe: miles });
    prometer(compra);
  };
  /** It was another one who had bought. */
  const corregirCliente = async (compra: Compra) => {
    const clienteId = ACREDITADOS.find((id) => id !== compra.clienteId) ?? "";
    await editar(compra, { clienteId });
    compra.clienteId = clienteId;
    // A client on another route loses what was promised to the first one. On NORTE the promises
    // pass to him with their old prices, and prometer adds only what is missing.
    if (rutas.get(clienteId) !== "NORTE") compra.prometido.clear();
    prometer(compra);
  };
  const entregar = async (compra: Compra) => {
    await empresa.mover(compra.id, "ENTREGADO");
    compra.entregada = true;
    prometer(compra);
  };
  const pagar = async (compra: Compra, miles: number) => {
    await empresa.abonar(compra.id, miles * 1_000);
    compra.debe -= miles;
    prometer(compra);
  };

  // Of ten draws two buy, two change a programme, one moves a client and five work on an open
  // purchase. If none is open, the round buys whatever was drawn. Delivery is listed twice, which
  // makes it half of the steps on undelivered orders.
  for (let ronda = 0; ronda < 120; ronda += 1) {
    const abierta = uno(compras.filter(({ debe, entregada }) => debe > 0 || !entregada));
    const suerte = azar(10);
    if (suerte < 2 || !abierta) await comprar();
    else if (suerte < 4) {
      const lugar = azar(programas.length);
      const cambiado = { estado: uno(["ACTIVO", "PAUSADO"] as const), cada: uno([500, 1_000, 10_000]) };
      programas[lugar] = await guardar({ ...(programas[lugar] as Programa), ...cambiado });
    } else if (suerte < 5) await mudar(uno(ACREDITADOS), uno(["NORTE", "SUR"]));
    else if (abierta.entregada) await pagar(abierta, 1 + azar(abierta.debe));
    else await uno([cambiarCantidad, corregirCliente, entregar, entregar])(abierta);
  }
  // Points may fall due at confirmation, delivery or payment. Finishing each order brings all
  // three about, so that everything promised can be compared.
  for (const compra of compras) {
    if (!compra.entregada) await entregar(compra);
    if (compra.debe > 0) await pagar(compra, compra.debe);
  }

  for (const { id, miles, prometido } of compras) {
    const { fidelizacionPuntos = {} }: Pedido = await empresa.read("pedidos", id);
    const ganados = Object.entries(fidelizacionPuntos).map(
      ([programa, { puntos }]: [string, PuntosDePedido]) => {
        return [programa, puntos];
      },
    );
    // Points are rounded down: 14 thousand at 10,000 a point give 1, and 4 thousand give 0. The
    // zero stays in the comparison, so the order must hold an entry for that programme too.
    const debidos = [...prometido].map(([programa, cada]) => [programa, Math.floor((miles * 1_000) / cada)]);
    expect(Object.fromEntries(ganados)).toEqual(Object.fromEntries(debidos));
  }
  expect(await relacionesRotas(empresa.store)).toEqual([]);
});
