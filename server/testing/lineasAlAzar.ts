import type { azarCon } from "#domain/azar";
import { cents } from "#domain/dinero";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { claseDeLinea } from "#domain/pedidos/lineas";
import { aplicarOfertasAlPedido } from "#domain/pedidos/ofertasDePedido";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { lineaDeCambio, lineaDeDevolucion, productosPorDevolver } from "#domain/pedidos/porDevolver";
import { PRECIOS, unaLinea } from "./distribuidora";

type Azar = ReturnType<typeof azarCon>;

/** What the company offers in its random histories. */
export const OFERTAS_DE_PRUEBA = [
  {
    id: "combo",
    nombre: "Combo",
    activo: true,
    estrategia_id: "COMBO_CANDADO",
    beneficio: {
      productos_combo: [
        { sku: "ARROZ", cantidad: 2 },
        { sku: "JABON", cantidad: 1 },
      ],
      precio_combo: 4_999.5,
    },
  },
  {
    id: "docena",
    nombre: "Seis y uno más",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: { sku_lider: "ARROZ", sku_bonificado: "JABON", cada_unidades: 6, bonificacion_cantidad: 1 },
  },
  {
    id: "remate",
    nombre: "Remate",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["ACEITE"], descuento_agresivo: 12.5, motivo_remate: "Rotación" },
  },
  {
    id: "regreso",
    nombre: "De regreso",
    activo: true,
    estrategia_id: "BARRIDO",
    beneficio: { dias_sin_compra: 30, descuento_reactivacion: 6, oferta_reactivacion: "Visita" },
  },
] satisfies EstrategiaComercial[];

/** What each client gets once, with the first order that is large enough. */
export const UNA_SOLA_VEZ = {
  id: "exhibidor",
  nombre: "Exhibidor",
  activo: true,
  estrategia_id: "PLAN_SEMILLA",
  fecha_inicio: "2020-01-01",
  beneficio: {
    tipo_display: "De mesa",
    micro_exhibidor: {
      alcance: "PRODUCTOS",
      productos: [{ sku: "ARROZ", cantidad: 2 }],
      periodo: "FACTURA",
      frecuencia: "UNA_VEZ",
      sku: "JABON",
      cantidad: 1,
      bodegaId: "norte",
    },
  },
} satisfies EstrategiaComercial;

/** What the company sells in its random histories: of the salt there is hardly any. */
export const PRECIOS_DE_PRUEBA = { ...PRECIOS, SAL: 800 } as const;
export const SIN_PRECIO = "QUESO";

const CATALOGO = [...Object.keys(PRECIOS_DE_PRUEBA), SIN_PRECIO].map((sku) => ({ sku, nombre: sku }));
const SKUS = ["ARROZ", "ACEITE", "JABON"] as const;

/** Lines as a page sends them, and now and then as somebody would like to have them. */
export function lineasAlAzar(
  azar: Azar,
  ofertas: readonly EstrategiaComercial[],
  origen?: Pedido,
): LineaPedido[] {
  const lineas = Array.from({ length: 1 + azar(3) }, () => unaVenta(azar));
  const vuelven = origen && azar(3) > 0 ? [unaVuelta(azar, origen)] : [];
  const { id: unaVez } = UNA_SOLA_VEZ;
  const cuales = azar(4);
  const elegidas = cuales > 1 ? [] : ofertas.filter(({ id }) => (cuales ? id === unaVez : azar(2) === 0));
  const { lineas: preciadas } = aplicarOfertasAlPedido(
    [...lineas, ...vuelven],
    elegidas.flatMap(({ id = "" }) => id),
    elegidas,
    // Whoever doesn't ask what his client has bought takes him for a new one.
    { catalogo: CATALOGO, fechaHora: Date.now(), historialComprasCliente: [], cliente: { codigo: "C1" } },
  );
  return azar(12) === 0 ? preciadas.map((linea) => mejorada(azar, linea)) : preciadas;
}

function unaVenta(azar: Azar): LineaPedido {
  const sku = SKUS[azar(3)] ?? "ARROZ";
  const unidades = azar(5) === 0 ? (1 + azar(40)) / 8 : 1 + azar(9);
  const subtotal = cents(PRECIOS[sku] * unidades);
  switch (azar(15)) {
    case 0:
      return unaLinea(sku, unidades, { tag: "Devolución", subtotal: -subtotal });
    case 1: {
      const cambioRecibido = { sku: "JABON", unidades: 1 + azar(3), reintegrarInventario: azar(2) === 0 };
      return unaLinea(sku, unidades, { tag: "Cambio", subtotal: 0, cambioRecibido });
    }
    case 2:
      return unaLinea(sku, unidades, { empaque: "Obsequio", precio: 0, subtotal: 0 });
    case 3:
      return unaLinea(sku, unidades, { descuento: 7, subtotal: cents(subtotal * 0.93) });
    case 4:
      return sinPrecio(azar, unidades);
    case 5:
    case 6: {
      const precio = PRECIOS_DE_PRUEBA.SAL;
      return { sku: "SAL", precio, unidades, subtotal: cents(precio * unidades) };
    }
    default:
      return unaLinea(sku, unidades, { subtotal });
  }
}

/** As the page puts it on an order, with a price that the office has typed, as a gift, or out for something else. */
function sinPrecio(azar: Azar, unidades: number): LineaPedido {
  const linea = { sku: SIN_PRECIO, precio: 0, unidades, subtotal: 0 };
  const deOtro = { sku: azar(2) ? SIN_PRECIO : "JABON", unidades };
  const formas: Partial<LineaPedido>[] = [
    {},
    { precio: 5_000, subtotal: cents(5_000 * unidades) },
    { empaque: "Obsequio" },
    { tag: "Cambio", cambioRecibido: deOtro },
  ];
  return { ...linea, ...formas[azar(formas.length)] };
}

/** Something comes back of an earlier order, mostly what was in it. */
export function unaVuelta(azar: Azar, { items = [] }: Pedido): LineaPedido {
  const vendidas = items.filter((linea) => claseDeLinea(linea) === "venta" && linea.sku in PRECIOS_DE_PRUEBA);
  const vendida = vendidas[azar(vendidas.length)] ?? unaVenta(azar);
  const { sku, descuento = 0, precio } = vendida;
  const mitad = Math.max(1, Math.floor(vendida.unidades / 2));
  const unidades = [vendida.unidades + 1, vendida.unidades, vendida.unidades, mitad][azar(4)] ?? mitad;
  if (azar(4) === 0) {
    const cambioRecibido = { sku, unidades };
    return { sku, unidades, precio: 0, subtotal: 0, tag: "Cambio", cambioRecibido };
  }
  const subtotal = -cents(precio * unidades * (1 - descuento / 100));
  return { sku, unidades, precio: -precio, descuento, subtotal, tag: "Devolución" };
}

/** What the dialog for returns puts on an order: some of what the client still has, at what he paid for it. */
export function vueltaDeLaPagina(azar: Azar, origen: Pedido, documentos: readonly Pedido[]): LineaPedido[] {
  const productos = productosPorDevolver(origen, documentos, [], (sku) =>
    CATALOGO.find((producto) => producto.sku === sku),
  );
  const producto = productos[azar(productos.length)];
  if (!producto) return [];
  const unidades = azar(3) === 0 ? producto.unidades : Math.min(producto.unidades, 1 + azar(4));
  const vuelta = { producto, unidades, motivo: "No rota", reintegrarInventario: azar(4) > 0 };
  return [azar(4) === 0 ? lineaDeCambio(vuelta, { ...producto, unidades }) : lineaDeDevolucion(vuelta)];
}

/** A cheaper line for the same thing. */
function mejorada(azar: Azar, linea: LineaPedido): LineaPedido {
  const trucos: Partial<LineaPedido>[] = [
    { precio: 1, subtotal: linea.unidades },
    { descuento: 90, subtotal: linea.subtotal / 10 },
    { descuento: 90, subtotal: linea.subtotal / 10, oferta_aplicada_id: "remate" },
    { precio: 0, subtotal: 0, descuento: 100, esBonificacion: true, oferta_aplicada_id: "docena" },
    { unidades: linea.unidades * 100 },
  ];
  return { ...linea, ...trucos[azar(trucos.length)] };
}
