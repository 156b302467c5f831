/*
 * Founds the company that the browser tests work in and hands back short ways to act in it. One
 * commit writes numbering, price list, rates, products and clients, after an administrator and a
 * driver have been added. The helpers share that server and its store: orders, deliveries and
 * routes go through server calls under the administrator's token, while reading goes straight to
 * the store. The usual path is to invoice an order, then deliver it or put it on a route by the id
 * that came back.
 */
import { randomUUID } from "node:crypto";
import type { Cliente } from "#domain/clientes/cliente";
import type { Fields, Json } from "#domain/documents";
import { calcularTotalACobrar } from "#domain/entregas/recaudo";
import { lineasDeEntrega } from "#domain/entregas/registroEntrega";
import { comoPedido, type LineaPedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import type { Person } from "../../server/testing/testCompany";
import type { TestServer } from "../../server/testing/testServer";
import { ponerClave } from "../ingresar";

/** A small distributor in Ibagué: what it sells, to whom, and who drives. */

export const PRODUCTOS = {
  "ARZ-500": { nombre: "Arroz Diana Vitamor 500 g", presentacion: "Paca x 25", precio: 52_000 },
  "ACE-900": { nombre: "Aceite Premier girasol 900 ml", presentacion: "Caja x 12", precio: 118_500 },
  "PAN-1K": { nombre: "Panela pulverizada 1 kg", presentacion: "Unidad", precio: 6_900 },
  "CAF-250": { nombre: "Café Sello Rojo molido 250 g", presentacion: "Unidad", precio: 13_450 },
} as const;
/** The delivery person's password. */
export const CLAVE = "ruta del centro";

/** Of every product. */
export const EXISTENCIAS = 10_000;
export type Sku = keyof typeof PRODUCTOS;

/**
 * Clients take their shop from here by index, and tests count on the positions: clienteId(0) is
 * Supermercado El Vergel, clienteId(4) is Autoservicio La 37. Another order here would break them,
 * and one more shop adds a client to the default company.
 */
const TIENDAS: readonly [negocio: string, dueno: string, direccion: string, lat: number, lng: number][] = [
  ["Supermercado El Vergel", "María Fernanda Ocampo", "Cra 5 # 60-21, El Vergel", 4.4461, -75.1987],
  ["Tienda Doña Rosa", "Rosa Elvira Castañeda", "Cl 42 # 4-16, Restrepo", 4.4412, -75.2204],
  ["Granero La Esquina", "Jorge Iván Peñuela", "Cl 19 # 3-55, Centro", 4.4389, -75.2361],
  ["Minimercado Los Ángeles", "Luz Dary Quiñones", "Mz 8 Casa 14, Jordán 7ª etapa", 4.4344, -75.1902],
  ["Autoservicio La 37", "Hernán Darío Suárez", "Cra 5 # 37-08, Cádiz", 4.4401, -75.2243],
  ["Cigarrería Punto Frío", "Yesid Andrés Molina", "Cl 60 # 6-44, La Floresta", 4.4488, -75.2019],
  ["Rapitienda San Simón", "Blanca Nubia Torres", "Cra 4C # 33-12, San Simón", 4.4432, -75.2278],
  ["Panadería Trigo y Miel", "Óscar Eduardo Núñez", "Av. Ambalá # 28-90, Ambalá", 4.4527, -75.2265],
];

export interface Empresa {
  server: TestServer;
  admin: Person;
  entregador: Person;
  llamar(persona: Person, name: string, payload: Json | object): Promise<{ [campo: string]: Json }>;
  leer(collection: string, id: string): Promise<Fields>;
  /**
   * Gives the order's id, not its invoice number, which has to be read from the record as
   * facturaNum.
   */
  facturar(clienteId: string, lineas: readonly (readonly [Sku, number])[], campos?: object): Promise<string>;
  /** The client gets all of it and pays what isn't on credit. */
  entregar(pedidoId: string): Promise<void>;
  despachar(pedidosIds: readonly string[]): Promise<string>;
}

/**
 * With more clients than shops the list is used again from the top, under numbered names.
 */
export async function fundarEmpresa(server: TestServer, clientes = TIENDAS.length): Promise<Empresa> {
  const { store } = server.host();
  const admin = await server.addPerson({
    userId: "ana",
    roleId: "admin",
    permissions: ["admin:full_access"],
  });
  const entregador = await server.addPerson({
    userId: "carlos",
    roleId: "entregador",
    permissions: ["entregas:registrar", "entregas:ver"],
    profile: { displayName: "Carlos Ramírez" },
  });
  await ponerClave(server, CLAVE, entregador);
  await store.commit(async (tx) => {
    tx.set("configuracion", "maestroNumeraciones", {
      numeraciones: [{ id: "fv", prefijo: "FV-", siguienteNum: 10481, activa: true }],
    });
    tx.set("configuracion", "listasPrecios", { items: [{ id: "general", nombre: "General", activa: true }] });
    // A route with one stop that collects 13,800 comes to 41,776 by these: 35,000, plus 2% of
    // 13,800 (276), plus 1,500, plus 5,000. A test expects exactly that amount, so a change here
    // has to be carried there.
    tx.set("configuracion", "esquemaTarifasEntrega", {
      pagoBase: 35_000,
      porcentajeRecaudo: 2,
      valorPunto: 1_500,
      bonoDispersion: 5_000,
      puntoPartida: { lat: 4.4389, lng: -75.2322, nombre: "Bodega Mirolindo" },
    });
    // The price is split off because the record keeps it under precios, by the list's name,
    // General, whereas a client points to the list by its id, general. The cost is 80% of the
    // price, so 41,600 for ARZ-500 at 52,000.
    for (const [sku, { precio, ...producto }] of Object.entries(PRODUCTOS)) {
      tx.set("productos", sku, {
        sku,
        ...producto,
        categoria: "Granos",
        activo: true,
        validar_stock: true,
        precios: { General: { precio_base: precio } },
        costo: precio * 0.8,
        stock_disponible: EXISTENCIAS,
      });
      // Accounts for the opening stock: the units and the resulting stock are the same number, so
      // the history starts from zero and agrees with stock_disponible.
      tx.set("historial_cambios_inventario", randomUUID(), {
        sku,
        bodegaId: "principal",
        origen: "AJUSTE",
        documentoId: "",
        unidades: EXISTENCIAS,
        existencia: EXISTENCIAS,
      });
    }
    for (let i = 0; i < clientes; i += 1) tx.set("clientes", clienteId(i), unCliente(i));
  });

  // The answer is cast, not checked, so whoever calls this picks out the fields and converts them,
  // as facturar does with String.
  const llamar: Empresa["llamar"] = async (persona, name, payload) => {
    const { value } = await server.ask("call", { name, payload: payload as Json }, persona.token);
    return value as { [campo: string]: Json };
  };
  return {
    server,
    admin,
    entregador,
    llamar,
    async leer(collection, id) {
      const data = await store.get(collection, id);
      // A missing document fails here by name instead of as an undefined field later in a test.
      if (!data) throw new Error(`There is no ${collection}/${id}.`);
      return data;
    },
    async facturar(cliente, lineas, campos = {}) {
      const items = lineas.map(([sku, unidades]) => unaLinea(sku, unidades));
      const total = items.reduce((suma, { subtotal }) => suma + subtotal, 0);
      // campos is spread last, so it can add creditoUsar or replace the computed total. The
      // requestId is new on each call, which keeps two equal orders from sharing one.
      const { pedidoId } = await llamar(admin, "crearPedidoSeguro", {
        pedido: { clienteId: cliente, items, total, ...campos },
        opciones: { requestId: randomUUID() },
      });
      return String(pedidoId);
    },
    async entregar(pedidoId) {
      // Read again at this moment, because the call sends updatedAt as the version that it expects
      // to change. An order on credit is delivered with nothing collected.
      const data = await store.get("pedidos", pedidoId);
      const pedido = comoPedido(pedidoId, data ?? {});
      const montoEfectivo = pedido.creditoUsar ? 0 : calcularTotalACobrar(pedido, lineasDeEntrega(pedido));
      await llamar(admin, "actualizarEstadoPedidoSeguro", {
        pedidoId,
        nuevoEstado: "ENTREGADO",
        extras: { motivo: "Lo recogió en la bodega", recaudo: { montoEfectivo } },
        opciones: { versionTesoreria: 1, expectedUpdatedAtMs: aMilisegundos(pedido.updatedAt) },
      });
    },
    async despachar(pedidosIds) {
      const { manifiestoId } = await llamar(admin, "crearManifiestoSeguro", {
        requestId: randomUUID(),
        entregadorId: entregador.userId,
        tipoDespacho: "URBANO",
        zona: "Ibagué nororiente",
        pedidosIds: [...pedidosIds],
        fecha: "2026-12-03",
      });
      return String(manifiestoId);
    },
  };
}

/**
 * Counts from one: 0 gives C-001 and 11 gives C-012.
 */
export function clienteId(i: number): string {
  return `C-${String(i + 1).padStart(3, "0")}`;
}

/**
 * The same index gives the same client on each run. Credit goes to index 4 alone, not to its
 * repeats such as 12.
 */
function unCliente(i: number): Cliente {
  // The remainder wraps round the list, so index 8 gets the first shop again. For indexes from
  // zero up the fallbacks aren't reached; they give the type checker a value.
  const [negocio, nombre, direccion, lat, lng] = TIENDAS[i % TIENDAS.length] ??
    TIENDAS[0] ?? ["", "", "", 0, 0];
  // How often the list has been used up. Index 8 is on round 1: its shop is Supermercado El Vergel
  // 2, and its map point moves 0.003 degrees north and 0.002 west, so it doesn't lie on the first.
  const vuelta = Math.floor(i / TIENDAS.length);
  return {
    codigo: clienteId(i),
    nombre,
    nombre_negocio: vuelta > 0 ? `${negocio} ${vuelta + 1}` : negocio,
    direccion,
    ciudad: "Ibagué",
    celular: `31${String(20_455_010 + i * 7919).slice(0, 8)}`,
    horario_recepcion: i % 3 === 0 ? "7:00 a. m. a 12:00 m." : "8:00 a. m. a 5:00 p. m.",
    gps_url: `https://maps.example/@${lat + vuelta * 0.003},${lng - vuelta * 0.002},17z`,
    lista_precios: "general",
    activo: true,
    ...(i === 4 ? { creditoConfiguracion: { habilitado: true, cupo: 2_000_000, dias: 30, version: 1 } } : {}),
  };
}

/**
 * Two PAN-1K at 6,900 make a subtotal of 13,800.
 */
function unaLinea(sku: Sku, unidades: number): LineaPedido {
  const { nombre, presentacion, precio } = PRODUCTOS[sku];
  return { sku, nombre, presentacion, precio, unidades, subtotal: precio * unidades };
}
