import type { Cliente } from "#domain/clientes/cliente";
import { ofertaVigente } from "#domain/comercial/vigencia";
import { type Fields, recordsIn } from "#domain/documents";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import { exigirTotal, revisarLineas } from "#domain/pedidos/revisionLineas";
import { isOfficeRole } from "#domain/permisos/roles";
import { aTexto, plegar } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { leerProductos } from "./inventario";

interface LineasEnviadas {
  cliente: Cliente;
  /** The day of the order: its offers must have been in force then. */
  fecha: Dia;
  items: readonly LineaPedido[];
  /** What the person was shown. */
  total: number | undefined;
  anteriores?: readonly LineaPedido[];
}

/** The lines of an order, checked against the catalogue and priced anew. */
export async function revisarLineasEnviadas(
  call: Call,
  { cliente, fecha, items, total, anteriores }: LineasEnviadas,
): Promise<{ items: LineaPedido[]; total: number }> {
  const { actor } = call;
  const maestros = await call.getMany("configuracion", ["listasPrecios", "maestroEmpaques"]);
  const revisadas = revisarLineas(items, {
    productos: await leerProductos(call, items.flatMap(skusDeLinea)),
    listaPrecios: nombreDeLista(recordsIn(maestros.get("listasPrecios")?.items), cliente.lista_precios),
    empaques: empaques(recordsIn(maestros.get("maestroEmpaques")?.items)),
    ofertasVigentes: await ofertasVigentes(call, items, fecha),
    puedeEditarPrecios: actor.holds("pedidos:editar_precios"),
    puedeEditarDescuentos: actor.holds("pedidos:editar_descuentos"),
    esOficina: isOfficeRole({ ...actor.rol, id: actor.roleId }),
    anteriores,
  });
  if (total !== undefined) exigirTotal(total, revisadas);
  return revisadas;
}

/** All products whose stock or price a line touches. */
function skusDeLinea({ sku, cambioRecibido, componentes = [] }: LineaPedido): string[] {
  return [sku, ...(cambioRecibido ? [cambioRecibido.sku] : []), ...componentes.map((uno) => uno.sku)];
}

function empaques(items: readonly Fields[]): ConfiguracionEmpaque[] {
  return items.map(({ nombre, incrementoPrecioPorcentaje }) => ({
    nombre: aTexto(nombre),
    incrementoPrecioPorcentaje: aTexto(incrementoPrecioPorcentaje),
  }));
}

/** Clients name their list by its id or by its name; products hold their prices under the name. */
function nombreDeLista(listas: readonly Fields[], deCliente: unknown): string {
  const buscada = plegar(deCliente);
  if (buscada === "") return "";
  const lista = listas.find(({ id, nombre }) => plegar(id) === buscada || plegar(nombre) === buscada);
  return aTexto(lista?.nombre) || aTexto(deCliente);
}

async function ofertasVigentes(
  call: Call,
  items: readonly LineaPedido[],
  dia: Dia,
): Promise<ReadonlySet<string>> {
  const nombradas = items.flatMap(({ oferta_aplicada_id: oferta }) => (oferta ? [oferta] : []));
  const ofertas = nombradas.length > 0 ? await call.getMany("ofertas", nombradas) : new Map<string, Fields>();
  return new Set([...ofertas].filter(([, oferta]) => ofertaVigente(oferta, dia)).map(([id]) => id));
}
