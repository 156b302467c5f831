import { useId, useMemo, useState } from "react";
import type { Producto } from "#domain/productos/producto";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { BotonAccion, BotonIcono, Casilla, MenuTexto, iconX as Quitar } from "../../ui/toolbar";
import { CampoConLista } from "./CampoConLista";
import styles from "./editor.module.css";
import { useListaBuscable } from "./useListaBuscable";

interface Entrada {
  sku: string;
  nombre: string;
  presentacion: string;
  /**
   * SKU and name folded into one string, so the words of a search may come from either: "diana
   * arz" finds ARZ-1, Arroz Diana. The presentation isn't in it and can't be searched.
   */
  plegado: string;
}

interface Props {
  catalogo: readonly Producto[];
  /** Empty: the whole catalogue. */
  skus: readonly string[];
  /**
   * Gets the whole new list, not just what changed.
   */
  onChange: (skus: string[]) => void;
}

const PRODUCTOS_POR_PASO = 50;
/**
 * With five chosen, four are listed and a button opens the table on all five.
 */
const A_LA_VISTA = 4;
/**
 * In the order of the cells of a row, which take their keys from here by position.
 */
const COLUMNAS = ["SKU", "Nombre del producto", "Presentación"];

/** Which products earn points. */
export function SelectorProductosElegibles({ catalogo, skus, onChange }: Props) {
  // Keeps the ids of the checkboxes apart when two of these selectors show the same SKU.
  const prefijo = useId();
  const lista = useListaBuscable(PRODUCTOS_POR_PASO);
  const [soloElegidos, setSoloElegidos] = useState(false);
  const { texto, visibles, buscar } = lista;
  // Folding the whole catalogue is the costly part, so it is done again only for another
  // `catalogo` array; the parent should keep the same one between renders.
  const entradas = useMemo(
    () => new Map(catalogo.map((producto) => [producto.sku ?? "", entradaDe(producto)])),
    [catalogo],
  );
  // In the order of choosing. A SKU that has left the catalogue gets an entry with the SKU as its
  // name, so it can still be seen and removed.
  const elegidos = skus.map((sku) => entradas.get(sku) ?? entradaDe({ sku, nombre: sku }));
  const palabras = palabrasDeBusqueda(texto);
  // While the list is closed nothing is filtered, which spares that work on each render.
  const candidatos = lista.abierta
    ? (soloElegidos ? elegidos : [...entradas.values()]).filter(({ plegado }) =>
        contienePalabras(plegado, palabras),
      )
    : [];
  const marcados = new Set(skus);

  const marcar = (sku: string) =>
    onChange(marcados.has(sku) ? skus.filter((otro) => otro !== sku) : [...skus, sku]);
  // `buscar` also opens the list and goes back to the first 50 rows. Without a second argument the
  // typed text stays.
  const mostrar = (solo: boolean, busqueda = texto) => {
    setSoloElegidos(solo);
    buscar(busqueda);
  };
  return (
    <div className={styles.selector}>
      <CampoConLista
        lista={lista}
        placeholder="Buscar o seleccionar productos"
        etiquetaAccesible="Buscar productos elegibles por nombre o SKU"
        etiquetaBoton="Seleccionar productos elegibles"
        alAlternar={() => mostrar(false, "")}
        alturaMaxima={480}
        hayMas={candidatos.length > visibles}
        textoMas="Mostrar más productos"
      >
        <div className={styles.filtros}>
          <MenuTexto
            tono="rosa"
            etiquetaAccesible="Filtrar productos elegibles"
            opciones={[
              { id: "CATALOGO", etiqueta: "Catálogo" },
              { id: "SELECCIONADOS", etiqueta: `Seleccionados (${skus.length})` },
            ]}
            valorActivo={soloElegidos ? "SELECCIONADOS" : "CATALOGO"}
            alSeleccionar={(id) => mostrar(id === "SELECCIONADOS")}
          />
          <BotonAccion
            activo={skus.length === 0}
            onClick={() => {
              // No SKUs means the whole catalogue, so the table goes back to it too; left on the
              // selection it would be empty.
              onChange([]);
              mostrar(false, "");
            }}
          >
            Todo el catálogo
          </BotonAccion>
        </div>
        <table className={styles.productos} aria-label="Productos elegibles">
          <thead>
            <tr>
              <th aria-label="Seleccionar" />
              {COLUMNAS.map((columna) => (
                <th key={columna}>{columna}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {candidatos.slice(0, visibles).map(({ sku, nombre, presentacion }) => (
              <tr key={sku} data-selected={marcados.has(sku)}>
                <td>
                  <Casilla
                    id={`${prefijo}${sku}`}
                    etiquetaAccesible={`Seleccionar ${nombre} (${sku})`}
                    checked={marcados.has(sku)}
                    onChange={() => marcar(sku)}
                  />
                </td>
                {[sku, <strong key="nombre">{nombre}</strong>, presentacion || "—"].map((dato, lugar) => (
                  <td key={COLUMNAS[lugar]}>
                    <label htmlFor={`${prefijo}${sku}`}>{dato}</label>
                  </td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
        {candidatos.length === 0 && (
          <p className={styles.sinProductos}>
            {texto === ""
              ? "No hay productos seleccionados."
              : "No hay productos que coincidan con la búsqueda."}
          </p>
        )}
      </CampoConLista>
      {elegidos.length > 0 && (
        <ul className={styles.elegidos}>
          {elegidos.slice(0, A_LA_VISTA).map(({ sku, nombre }) => (
            <li key={sku} title={`${nombre} · ${sku}`}>
              {nombre}
              <BotonIcono
                tono="neutro"
                etiquetaAccesible={`Quitar ${nombre} (${sku})`}
                onClick={() => marcar(sku)}
              >
                <Quitar size={13} aria-hidden />
              </BotonIcono>
            </li>
          ))}
          {elegidos.length > A_LA_VISTA && (
            <li className={styles.verTodos}>
              <BotonAccion onClick={() => mostrar(true, "")}>Ver los {skus.length} seleccionados</BotonAccion>
            </li>
          )}
        </ul>
      )}
    </div>
  );
}

function entradaDe({ sku = "", nombre = "", presentacion = "" }: Producto): Entrada {
  return { sku, nombre, presentacion, plegado: plegar(`${sku} ${nombre}`) };
}
