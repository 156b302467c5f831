/*
 * Fills an empty test company with a fixed cast of people, a list of prices, three products and
 * three clients, and adds short ways to write, read and move orders on. openDistribuidora stores
 * all of it directly, past the operations that the tests call afterwards. unaLinea and unPedido
 * build requests from the same PRECIOS that the products are stored with, so prices in a request
 * and in the store agree unless a test overrides them. mover reads an order before each change and
 * sends along the version it has found.
 */
import { randomUUID } from "node:crypto";
import type { WriteFields } from "#domain/documents";
import { comoPedido, type LineaPedido, type Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import { openTestCompany, type Person, type TestCompany } from "./testCompany";

/** A company small enough to know by heart: what its people do to each other is what the tests are about. */
export interface Distribuidora extends TestCompany {
  admin: Person;
  vendedora: Person;
  otroVendedor: Person;
  entregador: Person;
  /** Takes over the routes of the first. */
  relevo: Person;
  mercaderista: Person;
  otraMercaderista: Person;
  /** Holds no permission at all. */
  nadie: Person;
  write(collection: string, id: string, data: WriteFields): Promise<void>;
  read(collection: string, id: string): Promise<{ [campo: string]: unknown }>;
  /** An order as the company's rules read it. */
  pedido(id: string): Promise<Pedido & { id: string }>;
  /** Moves an order on as it is stored now; the office does it, unless somebody else tries. */
  mover(
    pedidoId: unknown,
    nuevoEstado: string,
    extras?: object,
    quien?: Person,
  ): ReturnType<TestCompany["call"]>;
}

/**
 * Sums in the tests build on these numbers: ten ARROZ make 20,000, for example. A change here has
 * to be followed there.
 */
export const PRECIOS = { ARROZ: 2_000, ACEITE: 10_000, JABON: 1_500 } as const;

/** In a company that is empty so far: one of its own, unless another one is given. */
export async function openDistribuidora(empty?: TestCompany): Promise<Distribuidora> {
  const company = empty ?? (await openTestCompany());
  const { store } = company;
  const write = (collection: string, id: string, data: WriteFields) =>
    store.commit(async (tx) => tx.set(collection, id, data));

  const admin = await company.addPerson({
    userId: "ana",
    roleId: "administrador",
    permissions: ["admin:full_access"],
  });
  const ventas = ["pedidos:crear", "pedidos:editar", "clientes:crear", "clientes:editar"];
  const vendedora = await company.addPerson({ userId: "vera", roleId: "vendedor", permissions: ventas });
  // Where permissions is left out, as here, addPerson decides what the person holds; nadie gets an
  // empty list instead.
  const otroVendedor = await company.addPerson({ userId: "otto", roleId: "vendedor" });
  const entregador = await company.addPerson({
    userId: "ener",
    roleId: "entregador",
    permissions: ["entregas:registrar"],
  });
  const relevo = await company.addPerson({ userId: "rosa", roleId: "entregador" });
  const mercaderista = await company.addPerson({
    userId: "mera",
    roleId: "mercaderista",
    permissions: ["visitas:ver"],
  });
  const otraMercaderista = await company.addPerson({ userId: "mia", roleId: "mercaderista" });
  const nadie = await company.addPerson({ userId: "nadie", roleId: "consulta", permissions: [] });

  await write("configuracion", "maestroNumeraciones", {
    numeraciones: [{ id: "fv", prefijo: "FV", siguienteNum: 1, activa: true }],
  });
  await write("configuracion", "listasPrecios", {
    items: [{ id: "lista-1", nombre: "General", activa: true }],
  });
  await write("inventario_bodegas", "norte", { id: "norte", nombre: "Norte", activa: true, revision: 1 });
  for (const [sku, precio] of Object.entries(PRECIOS)) {
    // 1,000 units of each, and ACEITE is the one product stored with validar_stock.
    await escribirProducto(write, { sku, precio, hay: 1_000, validar_stock: sku === "ACEITE" });
  }
  for (const id of ["C1", "C2", "C3"]) {
    await write("clientes", id, {
      codigo: id,
      nombre: `Tienda ${id}`,
      activo: true,
      lista_precios: "lista-1",
    });
  }
  const read = async (collection: string, id: string) => {
    const data = await store.get(collection, id);
    // A missing document fails here by name, and not later as an undefined field. pedido is more
    // lenient and reads a missing order as an empty record.
    if (!data) throw new Error(`There is no ${collection}/${id}.`);
    return data;
  };
  return {
    ...company,
    admin,
    vendedora,
    otroVendedor,
    entregador,
    relevo,
    mercaderista,
    otraMercaderista,
    nadie,
    write,
    read,
    pedido: async (id) => comoPedido(id, (await store.get("pedidos", id)) ?? {}),
    async mover(pedidoId, nuevoEstado, extras = {}, quien = admin) {
      // The version is read anew at each call, so moves of one order have to be awaited one after
      // another; two at once could send the same version.
      const { updatedAt } = await read("pedidos", String(pedidoId));
      return company.call(quien, "actualizarEstadoPedidoSeguro", {
        pedidoId,
        nuevoEstado,
        extras: { motivo: "Revisado", ...extras },
        opciones: { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(updatedAt) },
      });
    },
  };
}

/** A product with its entry in the journal of stock. */
export async function escribirProducto(
  write: Distribuidora["write"],
  { sku, precio, hay, validar_stock }: { sku: string; precio: number; hay: number; validar_stock: boolean },
): Promise<void> {
  // A price of 0 gives a product without any price in the list. The cost is half the price: ARROZ
  // sells at 2,000 and costs 1,000.
  await write("productos", sku, {
    sku,
    nombre: sku,
    categoria: "Granos",
    activo: true,
    validar_stock,
    precios: precio > 0 ? { General: { precio_base: precio } } : {},
    costo: precio / 2,
    stock_disponible: hay,
  });
  // The journal has to bear the same quantity as stock_disponible above, or the product would
  // start with stock that no entry explains.
  await write("historial_cambios_inventario", randomUUID(), {
    sku,
    bodegaId: "principal",
    unidades: hay,
    existencia: hay,
    origen: "AJUSTE",
    documentoId: "",
  });
}

/** A line at the price of the list. */
export function unaLinea(
  sku: keyof typeof PRECIOS,
  unidades: number,
  campos: Partial<LineaPedido> = {},
): LineaPedido {
  // campos comes last and the subtotal isn't worked out again: ten ARROZ with { precio: 1_800 }
  // keep a subtotal of 20,000 unless campos brings another.
  return { sku, precio: PRECIOS[sku], unidades, subtotal: PRECIOS[sku] * unidades, ...campos };
}

/** What a page sends to make an order. */
export function unPedido(
  items: readonly LineaPedido[],
  pedido: { [campo: string]: unknown } = {},
  opciones: { [campo: string]: unknown } = {},
) {
  // Added up from the subtotals, not from price and units. A test can still send a false total
  // through pedido, which is spread after it, or repeat a request by giving its requestId in
  // opciones.
  const total = items.reduce((suma, linea) => suma + linea.subtotal, 0);
  return {
    pedido: { clienteId: "C1", items, total, ...pedido },
    opciones: { requestId: randomUUID(), ...opciones },
  };
}
