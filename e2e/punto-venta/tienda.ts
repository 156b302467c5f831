/*
 * Sets up a shop on top of the company that `fundarEmpresa` makes, for tests of the counter.
 * `fundarTienda` adds three people, then writes the walk-in client and the goods straight into the
 * store, and only afterwards configures the till, the smallest quantities and the offers through
 * `operarPuntoVenta`. That order matters, since those requests name the client, price list and
 * goods written before. The `Tienda` it returns reads stock and balances when asked, so a test can
 * compare them before and after a sale.
 */
import { randomUUID } from "node:crypto";
import { type OfertaPosEditada, ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { DIA_MS } from "#domain/tiempo";
import { DERECHOS_DE_CAJERO, unaCaja } from "../../server/testing/mostrador";
import { saldoDeCuenta } from "../../server/testing/saldoDeCuenta";
import type { Person } from "../../server/testing/testCompany";
import type { TestServer } from "../../server/testing/testServer";
import { clienteId, type Empresa, fundarEmpresa } from "../entregas/empresa";
import { ponerClave } from "../ingresar";

/** The shop at the front of the distributor: what it sells over the counter, and who stands behind it. */
export const ARTICULOS = {
  "QUE-KG": { nombre: "Queso costeño por kilo", presentacion: "Kilo", precio: 28_990, barras: "2000001" },
  "PAN-MOL": { nombre: "Pan de molde", presentacion: "500 g", precio: 7_450, barras: "7702001" },
  "JAB-REY": { nombre: "Jabón de barra", presentacion: "300 g", precio: 3_333.33, barras: "7702002" },
  "HUE-AA": { nombre: "Huevo AA", presentacion: "Unidad", precio: 650, barras: "7702003" },
  "CHO-CO": { nombre: "Chocolate de mesa", presentacion: "250 g", precio: 5_900, barras: "7702004" },
  "LEC-1L": { nombre: "Leche entera", presentacion: "1 litro", precio: 4_200, barras: "7702005" },
} as const;

/**
 * Narrows `existencias` to the goods listed above: a misspelt one fails to compile.
 */
export type Articulo = keyof typeof ARTICULOS;

/** Cents as well: this shop weighs its cheese. */
export const DENOMINACIONES = [50_000, 10_000, 50, 0.01];

/**
 * Every article starts with this many, in its own unit: 200 kilos of cheese, 200 single eggs.
 */
export const EXISTENCIAS_MOSTRADOR = 200;
const CAJERO = [...DERECHOS_DE_CAJERO, "pedidos:editar_descuentos", "clientes:crear"];

export const CLAVE = "mostrador del centro";

/**
 * Rounds to two decimals: 5 % off 3,333.33 gives 3,166.6635, which becomes 3,166.66. A negative
 * half goes towards zero, as `Math.round` has it: -0.125 becomes -0.12.
 */
export const aCentavos = (valor: number) => Math.round(valor * 100) / 100;

export interface Tienda extends Empresa {
  cajaId: string;
  cajera: Person;
  otroCajero: Person;
  supervisora: Person;
  existencias(sku: Articulo): Promise<number>;
  /** What the books say of an account. */
  saldoDe(cuenta: string): Promise<number>;
}

export async function fundarTienda(server: TestServer): Promise<Tienda> {
  const empresa = await fundarEmpresa(server);
  const { store } = server.host();
  // All three share this, the supervisor too: what sets her apart is her `roleId` and the extra
  // permission.
  const rol = { tipo: "POS", posVersion: 2, descuentoMaximo: 15 };
  const persona = (userId: string, displayName: string, roleId: string, extra: readonly string[] = []) =>
    server.addPerson({
      userId,
      roleId,
      rol,
      permissions: [...CAJERO, ...extra],
      profile: { displayName },
    });
  const cajera = await persona("caro", "Carolina Mesa", "cajero");
  const otroCajero = await persona("tomas", "Tomás Lara", "cajero");
  const supervisora = await persona("sara", "Sara Pinto", "jefe-caja", ["pos:administrar"]);
  await ponerClave(server, CLAVE, cajera, otroCajero, supervisora);
  await store.commit(async (tx) => {
    tx.set("clientes", "MOSTRADOR", {
      codigo: "MOSTRADOR",
      nombre: "Consumidor final",
      activo: true,
      ciudad: "Ibagué",
    });
    // Merged, so that the client keeps its other fields. Sixty days without an order lie well
    // beyond the 30 of the offer "Te extrañamos".
    tx.merge("clientes", clienteId(0), { last_order_date: new Date(Date.now() - 60 * DIA_MS).toISOString() });
    // `precio` and `barras` are taken out because the product keeps them under other names; the
    // rest, `nombre` and `presentacion`, goes in as it is. The cost is 70 % in whole pesos:
    // 3,333.33 gives 2,333.
    for (const [sku, { precio, barras, ...producto }] of Object.entries(ARTICULOS)) {
      tx.set("productos", sku, {
        sku,
        ...producto,
        categoria: "Tienda",
        activo: true,
        validar_stock: true,
        codigoBarras: barras,
        precios: { general: { precio_base: precio } },
        costo: Math.round(precio * 0.7),
        stock_disponible: EXISTENCIAS_MOSTRADOR,
      });
      // The history must tell the same stock as `stock_disponible`: one adjustment that brings in
      // all 200 and leaves 200.
      tx.set("historial_cambios_inventario", randomUUID(), {
        sku,
        bodegaId: "principal",
        origen: "AJUSTE",
        documentoId: "",
        unidades: EXISTENCIAS_MOSTRADOR,
        existencia: EXISTENCIAS_MOSTRADOR,
      });
    }
  });

  // Each call gets a `requestId` of its own, so no two are alike, and acts as the administrator,
  // not as a cashier.
  const operar = (solicitud: object) =>
    empresa.llamar(empresa.admin, "operarPuntoVenta", { requestId: randomUUID(), ...solicitud });
  const { cajaId } = await operar({
    accion: "CONFIGURAR",
    cajaId: "",
    ...unaCaja({
      nombre: "Mostrador principal",
      cuentaEfectivo: CUENTAS_DEL_MOSTRADOR.caja,
      configuracion: {
        ventas: { listaPrecioId: "general", clientePredeterminadoId: "MOSTRADOR" },
        controlCaja: {
          conteoApertura: true,
          denominaciones: DENOMINACIONES,
          relevo: true,
          diferenciaMaxima: 1_000,
          aprobarDiferencias: true,
          imprimirCierre: true,
        },
        impresion: { automatica: true, copias: 2 },
      },
    }),
  });
  // Only these two get a record with a smallest quantity: a tenth of a kilo of cheese, 2,899 at
  // its price, and six eggs.
  for (const [sku, minimo] of [
    ["QUE-KG", 0.1],
    ["HUE-AA", 6],
  ] as const) {
    await operar({
      accion: "GUARDAR_PRODUCTO_POS",
      id: encodeURIComponent(sku),
      sku,
      minimo,
      activo: true,
      imagenUrl: "",
      revision: 0,
    });
  }
  for (const oferta of OFERTAS) {
    // What is spread later wins: the offer's own fields replace the defaults of `ofertaPosNueva`.
    await operar({ accion: "GUARDAR_OFERTA_POS", revision: 0, ...ofertaPosNueva(Date.now()), ...oferta });
  }
  return {
    ...empresa,
    cajaId: String(cajaId),
    cajera,
    otroCajero,
    supervisora,
    // Read anew at each call. A product without the field gives `NaN`, not zero.
    existencias: async (sku) => Number((await empresa.leer("productos", sku)).stock_disponible),
    saldoDe: (cuenta) => saldoDeCuenta(store, cuenta),
  };
}

/**
 * Partial: `ofertaPosNueva` fills in the rest. Declared below its use, which works because
 * `fundarTienda` reads it when called, after the module has loaded. Some goods stand in several
 * offers: chocolate has its own 10 % off (5,900 becomes 5,310) and is part of "Desayuno", whose
 * parts cost 5,900 + 2 × 4,200 + 7,450 = 21,750 apart and 15,000 together. A changed price in
 * `ARTICULOS` shifts these sums.
 */
const OFERTAS: readonly Partial<OfertaPosEditada>[] = [
  { nombre: "Chocolate -10 %", clase: "DESCUENTO", skus: ["CHO-CO"], porcentaje: 10 },
  {
    nombre: "Más pan, menos precio",
    clase: "VOLUMEN",
    sku: "PAN-MOL",
    niveles: [
      { cantidad: 3, descuento: 5 },
      { cantidad: 6, descuento: 12 },
    ],
  },
  {
    nombre: "12 jabones y uno más",
    clase: "BONIFICACION",
    sku: "JAB-REY",
    skuRegalo: "JAB-REY",
    cadaUnidades: 12,
    unidadesRegalo: 1,
  },
  {
    nombre: "Desayuno",
    clase: "COMBO",
    precioCombo: 15_000,
    componentes: [
      { sku: "CHO-CO", cantidad: 1 },
      { sku: "LEC-1L", cantidad: 2 },
      { sku: "PAN-MOL", cantidad: 1 },
    ],
  },
  {
    nombre: "Kit de aseo",
    clase: "KIT",
    precioCombo: 6_000,
    temporada: "Enero",
    componentes: [
      { sku: "JAB-REY", cantidad: 1 },
      { sku: "PAN-1K", cantidad: 1 },
    ],
  },
  { nombre: "Todo el día -5 %", clase: "MADRUGON", porcentaje: 5, horaLimite: "23:59" },
  { nombre: "Te extrañamos", clase: "REACTIVACION", porcentaje: 20, diasSinCompra: 30 },
];
