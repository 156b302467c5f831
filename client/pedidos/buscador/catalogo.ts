import { productsInWarehouse, vigilaExistencias } from "#domain/inventario/existencias";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { aNumero } from "#domain/numero";
import { type Producto, seVende } from "#domain/productos/producto";
import { aTexto, compararTextos, plegar } from "#domain/texto";

/** Finding products among thousands, between two key presses. */

export type ProductoDeCatalogo = Producto & { sku: string };

interface Ofrecido {
  producto: ProductoDeCatalogo;
  /** Name and SKU, folded: nobody types an accent while his client waits. */
  clave: string;
  categoria: string;
}

export interface CatalogoOfrecido {
  ofrecidos: readonly Ofrecido[];
  categorias: readonly { clave: string; etiqueta: string }[];
  /** Every product of the main warehouse, offered or not. */
  porSku: ReadonlyMap<string, ProductoDeCatalogo>;
}

export const SIN_CATALOGO: CatalogoOfrecido = { ofrecidos: [], categorias: [], porSku: new Map() };

/**
 * Orders are served from the main warehouse: what lies in the others can't be sold by them. Takes the catalogue as it is
 * stored: of one that was narrowed to a warehouse already, the others would be taken off twice.
 */
export function ofrecerCatalogo(todos: readonly ProductoDeCatalogo[]): CatalogoOfrecido {
  const catalogo = productsInWarehouse(todos, BODEGA_PRINCIPAL);
  const ofrecidos = catalogo.filter(seOfrece).map((producto) => ({
    producto,
    clave: plegar(`${aTexto(producto.nombre)} ${producto.sku}`),
    categoria: claveDeCategoria(producto.categoria),
  }));
  const etiquetas = new Map<string, string>();
  for (const { producto, categoria } of ofrecidos) {
    if (categoria !== "" && !etiquetas.has(categoria)) {
      etiquetas.set(categoria, aTexto(producto.categoria).trim());
    }
  }
  return {
    ofrecidos,
    categorias: [...etiquetas]
      .map(([clave, etiqueta]) => ({ clave, etiqueta }))
      .sort((a, b) => compararTextos(a.etiqueta, b.etiqueta)),
    porSku: new Map(catalogo.map((producto) => [producto.sku, producto])),
  };
}

function seOfrece(producto: Producto): boolean {
  const hay = !vigilaExistencias(producto) || aNumero(producto.stock_disponible) > 0;
  return seVende(producto) && hay;
}

function claveDeCategoria(categoria: unknown): string {
  return aTexto(categoria).trim().toLocaleLowerCase("es");
}

const NADA: readonly ProductoDeCatalogo[] = [];

/** Nothing is listed before something is asked for. */
export function buscarEnCatalogo(
  { ofrecidos }: CatalogoOfrecido,
  { consulta, categoria }: { consulta: string; categoria: string },
): readonly ProductoDeCatalogo[] {
  const buscado = plegar(consulta);
  if (buscado === "" && categoria === "") return NADA;
  const hallados: ProductoDeCatalogo[] = [];
  for (const ofrecido of ofrecidos) {
    if (categoria !== "" && ofrecido.categoria !== categoria) continue;
    if (ofrecido.clave.includes(buscado)) hallados.push(ofrecido.producto);
  }
  return hallados;
}

/** The first chosen product that isn't there in whole units any more. */
export function sinExistencias(productos: readonly ProductoDeCatalogo[]): ProductoDeCatalogo | undefined {
  return productos.find((producto) => vigilaExistencias(producto) && aNumero(producto.stock_disponible) < 1);
}

export function minimoDePedido({ min_pedido }: Producto): number {
  return Math.max(1, aNumero(min_pedido, 1));
}
