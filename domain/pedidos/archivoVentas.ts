import { enCelda } from "../cargue/celdas";
import { escribirTabla } from "../cargue/tabla";
import type { Cliente } from "../clientes/cliente";
import type { OpcionMaestro } from "../configuracion/maestros";
import type { Usuario } from "../identidad/usuario";
import { esVendido } from "../kpi/lectura/estados";
import { buscadorDeVendedores } from "../kpi/lectura/personas";
import { aNumero } from "../numero";
import { aTexto, plegarEstado } from "../texto";
import { comoSePago } from "./formaDePago";
import { enOrdenDeFactura, type Numeracion } from "./numeracion";
import { clienteDePedido, diaDePedido, type Pedido } from "./pedido";

const COLUMNAS = [
  ...["Fecha", "Factura", "Cliente", "NIT", "Vendedor", "Estado"],
  ...["Total", "Recompensa", "Saldo a favor", "Forma de pago"],
];

interface ListasDeVentas {
  clientes: readonly Cliente[];
  usuarios: readonly Usuario[];
  formasDePago: readonly OpcionMaestro[];
  numeraciones: readonly Numeracion[];
}

/**
 * What was invoiced, for whoever keeps the books: a line of titles, then one line an invoice. The totals add up to the
 * sales. An invoice that was voided is worth nothing, and stays: its number must not be missing. What the client paid it
 * with besides money stands beside its total, not in it: that would take a return off twice.
 */
export function ventasEnCsv(
  pedidos: readonly Pedido[],
  { clientes, usuarios, formasDePago, numeraciones }: ListasDeVentas,
): string {
  const nits = new Map(clientes.map(({ codigo, nit }) => [codigo, nit]));
  const vendedorDe = buscadorDeVendedores(usuarios);
  const filas = enOrdenDeFactura(pedidos, numeraciones).map((pedido) => {
    const cliente = clienteDePedido(pedido);
    return [
      diaDePedido(pedido),
      { texto: aTexto(pedido.facturaNum) },
      pedido.clienteNombre || cliente,
      { texto: aTexto(nits.get(cliente)) },
      vendedorDe(pedido).name,
      plegarEstado(pedido.estado),
      enCelda(esVendido(pedido) ? aNumero(pedido.total) : 0),
      enCelda(aNumero(pedido.descuentoFidelizacion)),
      enCelda(aNumero(pedido.saldoFavorAplicado)),
      comoSePago(pedido, formasDePago),
    ];
  });
  return escribirTabla([COLUMNAS, ...filas]);
}
