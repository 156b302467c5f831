import { type Cliente, seLeVende } from "#domain/clientes/cliente";
import type { ListaPrecios } from "#domain/configuracion/maestros";
import { getWarehouseStock, isProductInWarehouse } from "#domain/inventario/existencias";
import { estaAgotada, type OfertaPos } from "#domain/ofertas/ofertaPos";
import { claveSku, type Producto } from "#domain/productos/producto";
import { ajustesPorSku, type ProductoPos } from "#domain/punto-venta/catalogo";
import { encuentraSusProductos, ofertaDisponible } from "#domain/punto-venta/ofertaDisponible";
import { type ClavesDePrecio, clavesDePrecio, listaDePrecios } from "#domain/punto-venta/precioVenta";
import { compararTextos } from "#domain/texto";
import type { Dia } from "#domain/tiempo";

export type ProductoDeCatalogo = Producto & { id: string; sku: string; nombre: string };
export type ClienteDeLista = Cliente & { id: string };

/** What of a register decides which products it sells. */
export interface ReglasDeSurtido {
  bodegaId: string;
  /** Empty: all. */
  categoriasPermitidas: readonly string[];
}

/** What a register can sell: built anew only when its rules, the catalogue or the counter's settings change. */
export interface Surtido extends ReglasDeSurtido {
  /** All products of the company, also those that this register doesn't sell: their codes are scanned, too. */
  todos: readonly ProductoDeCatalogo[];
  porSku: ReadonlyMap<string, ProductoDeCatalogo>;
  /** What is for sale here, each with its stock in the register's warehouse as the stock at hand. */
  enVenta: readonly ProductoDeCatalogo[];
  skusEnVenta: ReadonlySet<string>;
  categorias: readonly string[];
  /** By the key of the SKU. */
  ajustes: ReadonlyMap<string, ProductoPos>;
}

export function surtirCaja(
  todos: readonly ProductoDeCatalogo[],
  reglas: ReglasDeSurtido,
  ajustesPos: readonly ProductoPos[],
): Surtido {
  const { bodegaId } = reglas;
  const ajustes = ajustesPorSku(ajustesPos);
  const enVenta = todos
    .filter(
      (producto) =>
        producto.activo !== false &&
        ajustes.get(claveSku(producto.sku))?.activo !== false &&
        isProductInWarehouse(producto, bodegaId) &&
        seVendeSuCategoria(producto, reglas),
    )
    .map((producto) => conExistenciasDe(producto, bodegaId));
  const categorias = new Set(enVenta.map(categoriaDe).filter((categoria) => categoria !== ""));
  return {
    ...reglas,
    todos,
    ajustes,
    enVenta,
    porSku: new Map(todos.map((producto) => [producto.sku, producto])),
    skusEnVenta: new Set(enVenta.map(({ sku }) => sku)),
    categorias: [...categorias].sort(compararTextos),
  };
}

/** One copy a product and warehouse: its tile isn't drawn again when another product has changed. */
const copias = new WeakMap<ProductoDeCatalogo, { bodegaId: string; copia: ProductoDeCatalogo }>();

function conExistenciasDe(producto: ProductoDeCatalogo, bodegaId: string): ProductoDeCatalogo {
  const conocida = copias.get(producto);
  if (conocida?.bodegaId === bodegaId) return conocida.copia;
  const copia = { ...producto, stock_disponible: getWarehouseStock(producto, bodegaId) };
  copias.set(producto, { bodegaId, copia });
  return copia;
}

export function categoriaDe({ categoria = "" }: Producto): string {
  return categoria.trim();
}

export function seVendeSuCategoria(producto: Producto, { categoriasPermitidas }: ReglasDeSurtido): boolean {
  return categoriasPermitidas.length === 0 || categoriasPermitidas.includes(categoriaDe(producto));
}

/** The least units of a product in one sale. */
export function minimoDe(sku: string, { ajustes }: Pick<Surtido, "ajustes">): number {
  return ajustes.get(claveSku(sku))?.minimo || 1;
}

/** The address of the counter's picture of a product; empty for none. */
export function fotoDe(sku: string, { ajustes }: Pick<Surtido, "ajustes">): string {
  return ajustes.get(claveSku(sku))?.imagenUrl ?? "";
}

/** What there is of a product in the register's warehouse; none of one that nobody knows. */
export function existenciasDe(
  sku: string,
  { porSku, bodegaId }: Pick<Surtido, "porSku" | "bodegaId">,
): number {
  const producto = porSku.get(sku);
  return producto ? getWarehouseStock(producto, bodegaId) : 0;
}

/** Who buys, and at which prices. */
export interface Comprador {
  registrado: ClienteDeLista | null;
  /** The chosen client was switched off, or deleted, since he was chosen. Nobody else takes his place by himself. */
  seRetiro: boolean;
  /** Whom the register bills counter sales to. */
  mostrador: ClienteDeLista | null;
  /** The company's list in force; a client may name one that there is no more. */
  lista: ListaPrecios | undefined;
  precios: ClavesDePrecio;
}

export function compradorDeVenta(
  { clienteId, listaId, mostradorId }: { clienteId: string; listaId: string; mostradorId: string },
  clientes: readonly ClienteDeLista[],
  listas: readonly ListaPrecios[],
): Comprador {
  const elegibles = clientes.filter(seLeVende);
  const vigente = buscarCliente(elegibles, clienteId);
  const registrado = vigente ?? buscarCliente(clientes, clienteId);
  const mostrador = buscarCliente(elegibles, mostradorId);
  const referencia = registrado ? (registrado.lista_precios ?? "") : listaId;
  return {
    registrado: registrado ?? null,
    seRetiro: clienteId !== "" && !vigente,
    mostrador: mostrador ?? null,
    lista: registrado ? listaDePrecios(referencia, listas) : listas.find(({ id }) => id === listaId),
    precios: clavesDePrecio(referencia, listas),
  };
}

function buscarCliente(clientes: readonly ClienteDeLista[], referencia: string): ClienteDeLista | undefined {
  if (referencia === "") return undefined;
  return clientes.find(({ id }) => id === referencia) ?? clientes.find(({ codigo }) => codigo === referencia);
}

export function ofertasDisponiblesPos(
  ofertas: readonly OfertaPos[],
  { registrado, lista }: Comprador,
  /** `skusEnVenta` is null while the products are on their way to this device. */
  { cajaId, hoy, skusEnVenta }: { cajaId: string; hoy: Dia; skusEnVenta: ReadonlySet<string> | null },
): OfertaPos[] {
  const lugar = { hoy, cajaId, listaId: lista?.id ?? "", registrado: registrado !== null };
  const seVende = (sku: string) => skusEnVenta?.has(sku) !== false;
  return ofertas.filter(
    (oferta) =>
      ofertaDisponible(oferta, lugar) && !estaAgotada(oferta, hoy) && encuentraSusProductos(oferta, seVende),
  );
}
