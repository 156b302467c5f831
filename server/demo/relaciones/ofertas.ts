import { agruparPor } from "#domain/kpi/sumas";
import { sumaDe } from "#domain/numero";
import { ofertasDeUnaVez } from "#domain/ofertas/unaVez";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import { ofertasEn, totalDeLineas } from "#domain/pedidos/composicion";
import { aplicarOfertasAlPedido } from "#domain/pedidos/ofertasDePedido";
import type { Pedido } from "#domain/pedidos/pedido";
import { aMilisegundos } from "#domain/tiempo";
import { iguales, type Relacion } from "./libros";

/**
 * An order keeps all that its offers gave when nobody can find them any more: it holds by itself what was agreed. Where
 * less of it stayed with the client, he may have kept a gift without what had earned it.
 */
export const ofertasDePedidos: Relacion = async (libros) => {
  const clientes = await libros.porId("clientes");
  const catalogo = (await libros.todos("productos")).map(({ id, ...producto }) => ({
    ...producto,
    sku: id,
  }));
  const visitas = agruparPor(await libros.todos("registros_entregas"), ({ pedidoId }) => pedidoId);
  const quedoMenos = ({ id, items = [] }: Pedido & { id: string }) => {
    const quedan = sumaDe(items.map(({ unidades }) => unidades));
    const llevadas = (visitas.get(id) ?? []).map((visita) =>
      sumaDe(visita.items.map(({ cantidadSolicitada }) => cantidadSolicitada)),
    );
    return llevadas.some((unidades) => unidades !== quedan);
  };
  return (await libros.todos("pedidos")).flatMap((pedido) => {
    const { id, items = [], ofertasAcordadas, clienteId = "", puntoVenta, createdAt } = pedido;
    const suyas = ofertasEn(items);
    if (!ofertasAcordadas || puntoVenta || suyas.length === 0 || quedoMenos(pedido)) return [];
    const { lineas } = aplicarOfertasAlPedido(items, suyas, [], {
      acuerdo: acuerdoDe(pedido, []),
      catalogo,
      cliente: clientes.get(clienteId),
      fechaHora: aMilisegundos(createdAt),
    });
    const [antes, despues] = [totalDeLineas(items), totalDeLineas(lineas)];
    if (iguales(antes, despues) && suyas.length === ofertasEn(lineas).length) return [];
    return [
      `El pedido ${id} pierde lo acordado cuando sus ofertas ya no existen: valía ${antes}, y valdría ${despues}.`,
    ];
  });
};

/** Of an offer that gives something once, each client has it with one order, delivered or on its way to him. */
export const premiosDeUnaVez: Relacion = async (libros) => {
  const dados = new Map<string, string[]>();
  for (const { id, estado = "", clienteId, ofertasAcordadas = [], ...pedido } of await libros.todos(
    "pedidos",
  )) {
    if (estado === "ANULADO" || estado === "RECHAZADO") continue;
    const ofertas = ofertasAcordadas.map(({ oferta }) => oferta);
    for (const oferta of ofertasDeUnaVez(pedido, ofertas)) {
      const clave = `${clienteId} con ${oferta.id}`;
      dados.set(clave, [...(dados.get(clave) ?? []), id]);
    }
  }
  return [...dados].flatMap(([clave, pedidos]) =>
    pedidos.length > 1 ? [`Lo que se da una sola vez lo tiene ${clave} en ${pedidos.join(" y ")}.`] : [],
  );
};
