import type { Cliente, CompraDeCliente } from "../clientes/cliente";
import { parseAmountValue } from "../dinero";
import { sumaDe } from "../numero";
import { loQueVende, valorDevuelto } from "../pedidos/devoluciones";
import { claseDeLinea } from "../pedidos/lineas";
import type { LineaPedido, Pedido } from "../pedidos/pedido";
import { comoRegistro } from "../registro";
import { plegarCodigo } from "../texto";
import type { Dia } from "../tiempo";
import { esEstrategiaBlindaje } from "./blindaje";
import { type Compra, compraDeOrigen, idDeCompra } from "./compras";
import { agregarHistorialCompras } from "./historialCompras";
import { leerLista, leerTextos } from "./lectura";
import { esCriterioMetaCompras } from "./metasCompras";
import { esEstrategiaPasaporte } from "./pasaporte";
import { partesDe } from "./patronesCompra";
import { esEstrategiaPlanSemilla } from "./planSemilla";
import type { EstrategiaComercial, ReglaActivacion } from "./registros";

/** What a client has bought, as far as offers ask for it. The server has all of it, and no device has. */
export interface ComprasDeCliente {
  compras: Compra[];
  ticketPromedio: number;
  numeroFacturas: number;
  /** Null: he has never bought. */
  ultimaCompra: CompraDeCliente | null;
}

/**
 * A client as offers see him: by what he had bought before this order. His record already counts the order, once that is
 * stored.
 */
export function clienteConCompras<Uno extends Cliente>(
  cliente: Uno,
  { ticketPromedio, numeroFacturas, ultimaCompra }: ComprasDeCliente,
): Uno {
  return {
    ...cliente,
    ticket_promedio: ticketPromedio,
    numeroFacturas,
    last_order_date: ultimaCompra?.fecha,
    last_order_total: ultimaCompra?.total,
  };
}

/** Whether an offer is earned by a pattern of purchases. */
export function seGanaComprando(oferta: EstrategiaComercial): boolean {
  return esEstrategiaBlindaje(oferta) || esEstrategiaPasaporte(oferta) || esEstrategiaPlanSemilla(oferta);
}

/** Whether nobody can tell who gets an offer without knowing what he has bought. */
export function dependeDeCompras(oferta: EstrategiaComercial): boolean {
  return (
    seGanaComprando(oferta) ||
    leerLista<ReglaActivacion>(oferta.regla_activacion).some(
      ({ criterio }) =>
        esCriterioMetaCompras(criterio) || plegarCodigo(criterio) === "CLIENTE_TICKET_PROMEDIO",
    )
  );
}

/** Whether these offers need the client's purchases. For a stored order they always do: his record already counts it. */
export function preguntanPorCompras(ofertas: readonly EstrategiaComercial[], pedidoId = ""): boolean {
  return pedidoId === "" ? ofertas.some(dependeDeCompras) : ofertas.length > 0;
}

/**
 * The products whose category decides who has earned these offers: those that they name, and what the client has bought.
 * A device knows all products; whoever reads them for one order must not forget these.
 */
export function productosQueDeciden(
  ofertas: readonly EstrategiaComercial[],
  compras: readonly Compra[] = [],
): string[] {
  const ganadas = ofertas.filter(seGanaComprando);
  if (ganadas.length === 0) return [];
  const compradas = compras.flatMap(({ items = [] }) => items).flatMap(partesDe);
  return [
    ...ganadas.flatMap(({ beneficio }) => leerTextos(beneficio?.blindaje?.skus)),
    ...new Set(compradas.map(({ sku }) => sku)),
  ];
}

export function comprasDeCliente(
  pedidos: readonly Compra[],
  hoy: Dia,
): Pick<ComprasDeCliente, "compras" | "ticketPromedio"> {
  const ids = new Set(pedidos.map(idDeCompra));
  const compras = pedidos.map(sinLoAjeno).flatMap((compra) => separarVueltas(compra, ids));
  const { filas } = agregarHistorialCompras(compras, "FACTURADAS", hoy);
  // A purchase that was given back is none. What came back without naming its purchase still lowers the rest.
  const quedan = filas.filter(({ importe }) => importe > 0).length;
  const total = sumaDe(filas.map(({ importe, origen }) => (origen === "" ? importe : Math.max(0, importe))));
  return { compras, ticketPromedio: quedan > 0 ? Math.max(0, Math.round(total / quedan)) : 0 };
}

const DE_COMPRA = [
  "fecha",
  "fechaPedido",
  "hora",
  "estado",
  "status",
  "total",
  "totalAntesSaldo",
  "totalFinal",
  "valorTotal",
  "saldoFavorAplicado",
  "novedadGestionada",
  "entregaInfo",
  "pedidoOrigenId",
  "pedidoOriginalId",
  "facturaOriginalId",
  "facturaOrigenId",
  "categoriasMicro",
  "fidelizacionCategorias",
] as const;

/** Who sold and delivered it, what it had cost and what was said of it is nothing to whoever only offers something. */
function sinLoAjeno(pedido: Compra): Compra {
  const { registroEntrega: registro, items = [], id = "" } = pedido;
  const soloDevuelve = parseAmountValue(pedido.total) < 0;
  const campos = DE_COMPRA.flatMap((campo) => {
    // Nothing is due for an order that only brings goods back. What they are worth stands in its total alone.
    if (soloDevuelve && campo === "totalAntesSaldo") return [];
    const valor: unknown = Reflect.get(pedido, campo);
    return valor === undefined ? [] : [[campo, valor]];
  });
  return {
    ...comoRegistro<Pedido>(id, Object.fromEntries(campos)),
    ...(registro && {
      registroEntrega: { ...registro, entregadorId: "", entregadorNombre: "", observaciones: "" },
    }),
    items: items.map(sinAdornos),
  };
}

/**
 * What comes back or is exchanged with new goods was bought another day: it is taken off that purchase, as if it had come by
 * itself, and the new one is worth what it sells. Of a purchase that nobody knows nothing can be taken.
 */
function separarVueltas(compra: Compra, conocidas: ReadonlySet<string>): Compra[] {
  const { items = [], registroEntrega: registro } = compra;
  const vendido = loQueVende(compra);
  if (vendido === compra || vendido.items?.length === 0) return [compra];
  const nueva = { ...vendido, id: idDeCompra(compra), pedidoOrigenId: "" };
  const vuelve = items.map((linea) => claseDeLinea(linea) === "devolucion");
  if (!vuelve.includes(true)) return [nueva];
  if (!conocidas.has(compraDeOrigen(compra))) return [compra];
  const { totalAntesSaldo: _neto, saldoFavorAplicado: _saldo, ...resto } = compra;
  const devuelta = {
    ...resto,
    id: `${idDeCompra(compra)}:devuelto`,
    items: items.filter((_, i) => vuelve[i]),
    total: -valorDevuelto(items),
    ...(registro && {
      registroEntrega: { ...registro, items: registro.items.filter((_, i) => vuelve[i]) },
    }),
  };
  return [nueva, devuelta];
}

/** Years of purchases go to a phone: without what people read on a line they are half as long. */
function sinAdornos(linea: LineaPedido): LineaPedido {
  const {
    costoContableSnapshot: _costo,
    comoSeVendio: _entera,
    nombre: _nombre,
    presentacion: _presentacion,
    oferta_nombre: _oferta,
    oferta_detalle: _detalle,
    precio_unitario_final: _unitario,
    renglon: _renglon,
    ...contada
  } = linea;
  return contada;
}
