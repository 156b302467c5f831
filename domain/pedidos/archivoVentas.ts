import { enCelda } from "../cargue/celdas";
import { escribirTabla } from "../cargue/tabla";
import type { Cliente } from "../clientes/cliente";
import type { OpcionMaestro } from "../configuracion/maestros";
import { importeDeFactura } from "../dinero";
import type { Usuario } from "../identidad/usuario";
import { buscadorDeVendedores } from "../kpi/lectura/personas";
import { aTexto, plegarEstado } from "../texto";
import { formaDePagoDe } from "./formaDePago";
import { clienteDePedido, diaDePedido, type Pedido } from "./pedido";

const COLUMNAS = ["Fecha", "Factura", "Cliente", "NIT", "Vendedor", "Estado", "Total", "Forma de pago"];

interface ListasDeVentas {
  clientes: readonly Cliente[];
  usuarios: readonly Usuario[];
  formasDePago: readonly OpcionMaestro[];
}

/** What was invoiced, for whoever keeps the books: a line of titles, then one line an invoice. */
export function ventasEnCsv(
  pedidos: readonly Pedido[],
  { clientes, usuarios, formasDePago }: ListasDeVentas,
): string {
  const nits = new Map(clientes.map(({ codigo, nit }) => [codigo, nit]));
  const vendedorDe = buscadorDeVendedores(usuarios);
  const filas = pedidos.map((pedido) => {
    const cliente = clienteDePedido(pedido);
    return [
      diaDePedido(pedido),
      { codigo: aTexto(pedido.facturaNum) },
      pedido.clienteNombre || cliente,
      { codigo: aTexto(nits.get(cliente)) },
      vendedorDe(pedido).name,
      plegarEstado(pedido.estado),
      enCelda(importeDeFactura(pedido)),
      formaDePagoDe(pedido, formasDePago),
    ];
  });
  return escribirTabla([COLUMNAS, ...filas]);
}
