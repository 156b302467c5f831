/*
 * Adds what supervisors and the office leave behind after the daily work: shelf audits, returns
 * and one record per day of delivery. It runs at closing because it reads clients, delivered
 * orders and manifests that must exist by then. Audits and returns draw from the same source of
 * chance, so swapping them would change both. The sample settings come last and depend on none of
 * it.
 */
import { randomUUID } from "node:crypto";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { MUESTRAS_REGISTRO, PREGUNTAS } from "../datos/supervision";
import type { Empresa } from "../empresa";
import { leerClientes } from "../visita";

const AUDITORIAS = 12;
const DEVOLUCIONES = 10;
const DIAS_DE_RUTA = 30;

/** What is looked at from above: audits at the shelf, returns entered by hand, a record of each day on the road. */
export const supervision: CrearCapitulo = (empresa) => ({
  async cerrar() {
    await auditar(empresa);
    await anotarDevoluciones(empresa);
    await resumirDias(empresa);
    await empresa.store.commit(async (tx) =>
      tx.set("configuracion", "registroMuestras", { items: MUESTRAS_REGISTRO }),
    );
  },
});

async function auditar(empresa: Empresa): Promise<void> {
  const { azar, hoy } = empresa;
  const supervisor = empresa.usuario("supervisor");
  // Clients without a route are not audited.
  const clientes = (await leerClientes(empresa)).filter(({ ruta }) => Boolean(ruta));
  for (const [i, cliente] of azar.varios(clientes, AUDITORIAS).entries()) {
    const checklist = PREGUNTAS.map(([pregunta, peso, deSiONo], n) => ({
      id: `p${n + 1}`,
      pregunta,
      peso,
      tipo: deSiONo ? "BOOLEAN" : "RATING",
      valor: deSiONo ? azar.ocurre(80) : azar.entre(2, 5),
    }));
    // Each answer earns a share of its weight: yes counts 1, no counts 0, and a rating is divided
    // by 5. A 4 on a question of weight 20 adds 16. The sum is rounded when it is stored.
    const puntajeTotal = checklist.reduce((suma, { peso, valor }) => {
      const parte = typeof valor === "number" ? valor / 5 : Number(valor);
      return suma + peso * parte;
    }, 0);
    // Audits come in pairs every four days: the first two yesterday, the next two 5 days ago, the
    // last two of twelve 21 days ago.
    await empresa.escribirDirecto(supervisor, {
      type: "create",
      collection: "registros_auditorias",
      id: randomUUID(),
      data: {
        tipo: "PDV",
        puntajeTotal: Math.round(puntajeTotal),
        checklist,
        clienteId: cliente.id,
        clienteNombre: cliente.nombre_negocio,
        usuarioId: supervisor,
        fecha: sumarDias(hoy, -1 - Math.floor(i / 2) * 4),
      },
    });
  }
}

async function anotarDevoluciones(empresa: Empresa): Promise<void> {
  const { azar, store } = empresa;
  // Looks at the 120 newest delivered orders, so returns stay recent while chance still has a
  // choice.
  const entregados = (
    await store.query({
      collection: "pedidos",
      filters: [{ field: "estado", operator: "==", value: "ENTREGADO" }],
      orderBy: { field: "createdAt", direction: "desc" },
      limit: 120,
    })
  ).map(({ id, data }) => comoRegistro<Pedido>(id, data));
  await store.commit(async (tx) => {
    for (const [i, pedido] of azar.varios(entregados, DEVOLUCIONES).entries()) {
      const { id: pedidoId, clienteId, clienteNombre, fecha = "", items = [] } = pedido;
      // The state goes by position, so ten returns give four approved and two of each other kind.
      // The amount is the price of one unit of the order's first line, or 0 without lines.
      tx.create("devoluciones", randomUUID(), {
        clienteCodigo: clienteId,
        clienteNombre,
        pedidoId,
        fecha: sumarDias(fecha, 2),
        estado: ["APROBADA", "PROCESADA", "APROBADA", "PENDIENTE", "RECHAZADA"][i % 5],
        montoDevuelto: Math.abs(items[0]?.precio ?? 0),
        motivo: "Producto averiado",
      });
    }
  });
}

async function resumirDias({ store, hoy }: Empresa): Promise<void> {
  const manifiestos = await store.query({ collection: "manifiestos_entrega" });
  await store.commit(async (tx) => {
    // Starts at yesterday, since today's routes are still open. Days without manifests get a
    // record of zeros too, which leaves no gaps in the series.
    for (let hace = 1; hace <= DIAS_DE_RUTA; hace += 1) {
      const fecha = sumarDias(hoy, -hace);
      const suyos = manifiestos.filter(({ data }) => data.fecha === fecha);
      // A manifest that lacks the field counts as 0 and doesn't spoil the sum.
      const suma = (campo: "totalPedidosRuta" | "recaudoTotal" | "entregadosTotal" | "noEntregados") =>
        suyos.reduce((total, { data }) => total + (data[campo] ?? 0), 0);
      // The date is the id, so there is one record per day.
      tx.create("kpi_ruta_diaria", fecha, {
        fecha,
        rutas: suyos.length,
        pedidos: suma("totalPedidosRuta"),
        recaudo: suma("recaudoTotal"),
        entregados: suma("entregadosTotal"),
        noEntregados: suma("noEntregados"),
      });
    }
  });
}
