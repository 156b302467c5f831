import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { categoriaDe, type ProductoDeCatalogo, type Surtido } from "./surtido";

interface Textos {
  busqueda: string;
  codigos: readonly string[];
}

const textos = new WeakMap<ProductoDeCatalogo, Textos>();

/** Folded once a product, not once a key: there are thousands of them. */
function textosDe(producto: ProductoDeCatalogo): Textos {
  const conocidos = textos.get(producto);
  if (conocidos) return conocidos;
  const { sku, nombre, presentacion = "", codigoBarras = "" } = producto;
  const plegados = {
    busqueda: plegar([sku, nombre, presentacion, codigoBarras].join(" ")),
    codigos: [sku, codigoBarras].map(plegar),
  };
  textos.set(producto, plegados);
  return plegados;
}

export function buscarProductos(
  enVenta: readonly ProductoDeCatalogo[],
  { busqueda, categoria }: { busqueda: string; categoria: string },
): readonly ProductoDeCatalogo[] {
  const palabras = palabrasDeBusqueda(busqueda);
  if (palabras.length === 0 && categoria === "") return enVenta;
  return enVenta.filter(
    (producto) =>
      (categoria === "" || categoriaDe(producto) === categoria) &&
      contienePalabras(textosDe(producto).busqueda, palabras),
  );
}

/** Built once a catalogue, not once a scan. */
const codigos = new WeakMap<readonly ProductoDeCatalogo[], ReadonlyMap<string, ProductoDeCatalogo[]>>();

/** The products with this SKU or barcode; more than one is a mistake in the catalogue. */
export function productosConCodigo(
  todos: readonly ProductoDeCatalogo[],
  codigo: string,
): readonly ProductoDeCatalogo[] {
  const conocidos = codigos.get(todos) ?? indiceDeCodigos(todos);
  codigos.set(todos, conocidos);
  return conocidos.get(plegar(codigo)) ?? [];
}

function indiceDeCodigos(todos: readonly ProductoDeCatalogo[]): ReadonlyMap<string, ProductoDeCatalogo[]> {
  const indice = new Map<string, ProductoDeCatalogo[]>();
  for (const producto of todos) {
    if (producto.activo === false) continue;
    for (const codigo of new Set(textosDe(producto).codigos)) {
      if (codigo === "") continue;
      const conEste = indice.get(codigo);
      if (conEste) conEste.push(producto);
      else indice.set(codigo, [producto]);
    }
  }
  return indice;
}

export type Escaneo = { producto: ProductoDeCatalogo } | { problema: "duplicado" | "sin-elegir" };

/**
 * The product that a scanned or typed text means. A code is looked for among all products, so that one that isn't sold
 * here is refused by name; a part of a name counts when only one product of the category is left. Without a category to
 * look in (null) only whole codes count.
 */
export function productoEscaneado(
  texto: string,
  categoria: string | null,
  { todos, enVenta, porSku }: Pick<Surtido, "todos" | "enVenta" | "porSku">,
): Escaneo {
  const [exacto, otro] = productosConCodigo(todos, texto);
  if (exacto && otro) return { problema: "duplicado" };
  if (exacto) return { producto: exacto };
  if (categoria === null) return { problema: "sin-elegir" };
  const [unico, segundo] = buscarProductos(enVenta, { busqueda: texto, categoria });
  const producto = unico && !segundo ? porSku.get(unico.sku) : undefined;
  return producto ? { producto } : { problema: "sin-elegir" };
}
