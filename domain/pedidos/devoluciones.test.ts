import { expect, test } from "vitest";
import { azarCon } from "../azar";
import { cents, enCentavos } from "../dinero";
import { desglosarCobro } from "../entregas/recaudo";
import type { LineaEntrega, RegistroEntrega } from "../entregas/registros";
import type { RecompensaFidelizacion } from "../fidelizacion/registros";
import type { EstrategiaComercial } from "../ofertas/registros";
import { totalDeLineas } from "./composicion";
import { type Lote, lotesDePedido, valorDevuelto, valorPorDevolver } from "./devoluciones";
import { aplicarOfertasAlPedido } from "./ofertasDePedido";
import type { LineaPedido, Pedido } from "./pedido";
import { lineaDeDevolucion, productosPorDevolver } from "./porDevolver";
import { type ContextoLineas, exigirTotal, revisarLineas } from "./revisionLineas";

const PRECIOS = { A: 2_000, B: 1_350.5, C: 799 };
const SKUS = ["A", "B", "C"] as const;
const CATALOGO = SKUS.map((sku) => ({ sku, nombre: sku, categoria: sku === "A" ? "Aseo" : "Granos" }));
const OFERTAS: EstrategiaComercial[] = [
  {
    id: "docena",
    nombre: "Docena",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: { sku_lider: "A", sku_bonificado: "B", cada_unidades: 6, bonificacion_cantidad: 1 },
  },
  {
    id: "remate",
    nombre: "Remate",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["C"], descuento_agresivo: 12.5, motivo_remate: "Rotación" },
  },
];

type Azar = ReturnType<typeof azarCon>;

function recompensaAlAzar(azar: Azar): RecompensaFidelizacion {
  const tipos = ["DESCUENTO_FIJO", "PORCENTAJE", "PRODUCTO"] as const;
  const tipo = tipos[azar(3)] ?? "PRODUCTO";
  const alcance = (["FACTURA", "PRODUCTOS", "MENOR_PRECIO"] as const)[azar(3)] ?? "FACTURA";
  return {
    id: "r",
    nombre: "Premio",
    tipo,
    puntos: 1,
    valor: tipo === "PORCENTAJE" ? 1 + azar(100) : 1 + azar(9_000),
    tope: 1 + azar(12_000),
    vigenciaDias: 1,
    combinarOfertas: azar(4) > 0,
    ...(tipo === "PRODUCTO" ? { sku: SKUS[azar(3)], cantidad: 1 + azar(3) } : { alcance }),
    ...(alcance === "PRODUCTOS" && { skus: ["B"], categorias: azar(2) ? ["Aseo"] : [] }),
  };
}

function pedidoAlAzar(azar: Azar): Pedido & { registroEntrega: RegistroEntrega } {
  const ventas = Array.from({ length: 1 + azar(4) }, (): LineaPedido => {
    const sku = SKUS[azar(3)] ?? "A";
    const unidades = azar(6) === 0 ? (1 + azar(40)) / 8 : 1 + azar(14);
    const descuento = azar(4) === 0 ? azar(40) : 0;
    const subtotal = cents(PRECIOS[sku] * unidades * (1 - descuento / 100));
    const fidelizacionCategoria = sku === "A" ? "Aseo" : "Granos";
    return { sku, precio: PRECIOS[sku], unidades, descuento, subtotal, fidelizacionCategoria };
  });
  const elegidas = OFERTAS.filter(() => azar(3) === 0);
  const ids = elegidas.map(({ id = "" }) => id);
  const { lineas } = aplicarOfertasAlPedido(ventas, ids, elegidas, { catalogo: CATALOGO, fechaHora: 0 });
  const items = lineas.map((linea) => ({ ...linea, subtotal: cents(linea.subtotal) }));
  const entregadas = items.map(({ unidades }) => ({
    cantidadEntregada: azar(2) === 0 ? unidades : azar(Math.floor(unidades) + 1),
  }));
  return {
    estado: "PARCIAL",
    items,
    fidelizacionRecompensa: azar(4) > 0 ? recompensaAlAzar(azar) : null,
    registroEntrega: { items: entregadas as LineaEntrega[] } as RegistroEntrega,
  };
}

const VENDEDOR: ContextoLineas = {
  productos: new Map(CATALOGO.map((producto) => [producto.sku, producto])),
  listaPrecios: "General",
  empaques: [],
  ofertas: [],
  venta: { fechaHora: 0 },
  puedeEditarPrecios: false,
  puedeEditarDescuentos: false,
  puedeAjustarExistencias: false,
  esOficina: false,
};

const valorDe = (lotes: readonly Lote[]) =>
  lotes.reduce((suma, { unidades, precio }) => suma + unidades * (precio ?? 0), 0);

test("what a client holds is worth what the door collected, whatever was offered, rewarded and delivered", () => {
  const azar = azarCon(Number(process.env.SEED));
  for (let n = 0; n < 5_000; n++) {
    const pedido = pedidoAlAzar(azar);
    const { total } = desglosarCobro(pedido, pedido.registroEntrega.items);
    const lotes = lotesDePedido(pedido, []);
    const que = `order ${n}: ${JSON.stringify(pedido)}`;
    expect(enCentavos(cents(valorDe(lotes))) + 0, que).toBe(enCentavos(total));
    expect(Math.min(0, ...lotes.map(({ precio }) => precio ?? 0)), que).toBeGreaterThan(-1e-6);
  }
});

test("what the dialog offers to take back is taken at the price that it shows, until nothing is left", () => {
  const azar = azarCon(Number(process.env.SEED));
  const producto = (sku: string) => CATALOGO.find((uno) => uno.sku === sku);
  for (let n = 0; n < 1_000; n++) {
    const origen = pedidoAlAzar(azar);
    const { total: pagado } = desglosarCobro(origen, origen.registroEntrega.items);
    const documentos: Pedido[] = [];
    for (;;) {
      const que = `order ${n}: ${JSON.stringify([origen, documentos])}`;
      const ofrecidos = productosPorDevolver(origen, documentos, [], producto);
      if (ofrecidos.length === 0) break;
      const vueltas = ofrecidos
        .filter((_, i) => i === 0 || azar(2) === 0)
        .map((suyo) => {
          const unidades = azar(2) === 0 ? suyo.unidades : Math.min(suyo.unidades, 1 + azar(5));
          return lineaDeDevolucion({ producto: suyo, unidades, motivo: "", reintegrarInventario: true });
        });
      const revisadas = revisarLineas(vueltas, {
        ...VENDEDOR,
        origen: { lotes: lotesDePedido(origen, documentos), porLlegar: false },
      });
      expect(() => exigirTotal(totalDeLineas(vueltas), revisadas), que).not.toThrow();
      documentos.push({ estado: "FACTURADO", items: revisadas.items, createdAt: documentos.length + 1 });
    }
    // Of lots whose prices differ by less than a cent one may be taken for the other.
    const devuelto = valorDevuelto(documentos.flatMap(({ items = [] }) => items));
    const diferencia = Math.abs(enCentavos(devuelto) - enCentavos(pagado));
    expect(diferencia, `order ${n}: ${JSON.stringify(origen)}`).toBeLessThanOrEqual(1);
  }
});

const recompensa = (campos: Partial<RecompensaFidelizacion>): RecompensaFidelizacion => ({
  id: "r",
  nombre: "Premio",
  tipo: "PORCENTAJE",
  puntos: 1,
  valor: 100,
  tope: 99_999,
  vigenciaDias: 1,
  ...campos,
});
const linea = (sku: string, precio: number, unidades: number, campos: Partial<LineaPedido> = {}) => ({
  sku,
  precio,
  unidades,
  subtotal: precio * unidades,
  ...campos,
});

test.each<[string, RecompensaFidelizacion, (readonly [string, number, number])[]]>([
  [
    "a gift",
    recompensa({ tipo: "PRODUCTO", sku: "B", cantidad: 2 }),
    [
      ["A", 3, 1_000],
      ["B", 3, 500],
      ["B", 2, 0],
    ],
  ],
  [
    "the cheapest one",
    recompensa({ alcance: "MENOR_PRECIO", valor: 50 }),
    [
      ["A", 3, 1_000],
      ["B", 4, 500],
      ["B", 1, 250],
    ],
  ],
  [
    "a discount on one of the products",
    recompensa({ alcance: "PRODUCTOS", skus: ["A"], valor: 10 }),
    [
      ["A", 3, 900],
      ["B", 5, 500],
    ],
  ],
])("a reward comes off the units that it was for: %s", (_caso, premio, esperados) => {
  const items = [linea("A", 1_000, 3), linea("B", 500, 5)];
  const lotes = lotesDePedido({ estado: "ENTREGADO", items, fidelizacionRecompensa: premio }, []);
  expect(lotes.map(({ sku, unidades, precio }) => [sku, unidades, precio])).toEqual(esperados);
});

test("of a return counts what it wants until its visit, and then what the visit took", () => {
  const origen: Pedido = { estado: "ENTREGADO", items: [linea("A", 1_000, 10)] };
  const vuelve = linea("A", -1_000, 4, { clase: "devolucion", subtotal: -4_000 });
  const quedan = (documento: Pedido) => [
    lotesDePedido(origen, [documento])[0]?.unidades,
    valorPorDevolver(origen, [documento]),
  ];
  const registroEntrega = { items: [{ cantidadEntregada: 2 }] } as RegistroEntrega;
  expect(quedan({ estado: "FACTURADO", items: [vuelve] })).toEqual([6, 6_000]);
  expect(quedan({ estado: "NO ENTREGADO", items: [vuelve], registroEntrega })).toEqual([6, 6_000]);
  expect(quedan({ estado: "PARCIAL", items: [vuelve] })).toEqual([6, 6_000]);
  expect(quedan({ estado: "PARCIAL", items: [vuelve], registroEntrega })).toEqual([8, 8_000]);
  expect(quedan({ estado: "RECHAZADO", items: [vuelve], registroEntrega })).toEqual([10, 10_000]);
});

test.each([
  "PENDIENTE",
  "FACTURADO",
  "EN RUTA",
  "ENVIADO",
  "EN TRANSITO",
  "NO ENTREGADO",
  "PARCIAL",
  "DEVOLUCION",
])("nothing comes back of an order in %s that nobody has handed over", (estado) => {
  expect(lotesDePedido({ estado, items: [linea("A", 1_000, 3)] }, [])).toEqual([]);
});

test("units that the office has taken off an invoice are not the client's; a combo has one price", () => {
  const componentes = [{ sku: "C", qty: 2 }];
  const items = [linea("A", 1_000, 5), linea("A", 1_000, -2), linea("K", 3_000, 1, { componentes })];
  const origen = { estado: "ENTREGADO", items };
  expect(lotesDePedido(origen, [])).toMatchObject([
    { sku: "A", unidades: 3, precio: 1_000 },
    { sku: "C", unidades: 2, precio: null },
  ]);
  expect(valorPorDevolver(origen, [])).toBe(6_000);
});
