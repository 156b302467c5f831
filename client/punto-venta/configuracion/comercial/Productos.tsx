/*
 * Lists the company's products with the counter's own settings for each, and swaps the list for an
 * editor while one is being configured. Two sources are joined by SKU: `catalogo` gives name and
 * presentation, `comercial.productos` gives the settings. A product without settings gets those of
 * `productoPosNuevo`, so its row can be shown and edited like the others. A confirmed save empties
 * `editado`, which brings the list back.
 */
import { useDeferredValue, useMemo, useState } from "react";
import { claveSku } from "#domain/productos/producto";
import { ajustesPorSku, type ProductoPos, productoPosNuevo } from "#domain/punto-venta/catalogo";
import { formatoCantidadPos } from "#domain/punto-venta/formato";
import { plegar } from "#domain/texto";
import { Estado } from "../../../ui/lists/Estado";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion, CampoBusqueda } from "../../../ui/toolbar";
import { useMostrador, usePos } from "../../caja/mostrador";
import type { ProductoDeCatalogo } from "../../catalogo/surtido";
import { Marco } from "../Marco";
import { EditorProducto } from "./EditorProducto";
import { FotoPos } from "./FotoPos";
import { PendienteComercial } from "./PendienteComercial";
import { useGuardadoComercial } from "./useGuardadoComercial";

const POR_VEZ = 60;

/** What the counter decides of the company's products: their least quantity, their photo, and whether it sells them. */
export function Productos() {
  const { catalogo } = usePos().datos;
  const comercial = useMostrador((estado) => estado.comercial);
  const [consulta, setConsulta] = useState("");
  const [editado, setEditado] = useState<ProductoPos | null>(null);
  const guardado = useGuardadoComercial(() => setEditado(null));
  // Deferred so that typing stays quick: React can draw the field with the new letter first, while
  // the list still answers the earlier search.
  const buscada = useDeferredValue(plegar(consulta));

  // Indexed once for each `comercial`, because several cells of a row look their settings up.
  const ajustes = useMemo(() => ajustesPorSku(comercial?.productos ?? []), [comercial]);
  // The texts are folded once per catalogue and not at each letter. A product is left out just
  // when `activo` is exactly false; one without that field stays. SKU, name and presentation form
  // one text, so a search may run from the end of one into the next.
  const buscables = useMemo(
    () =>
      catalogo
        .filter(({ activo }) => activo !== false)
        .map((producto) => ({
          producto,
          texto: plegar(`${producto.sku} ${producto.nombre} ${producto.presentacion ?? ""}`),
        })),
    [catalogo],
  );
  // Opening or closing the editor changes neither input, so the list isn't filtered again for it.
  const encontrados = useMemo(
    () => buscables.filter(({ texto }) => texto.includes(buscada)).map(({ producto }) => producto),
    [buscables, buscada],
  );

  // Looks up by `claveSku`, as the search for the editor's product does below, so both compare
  // SKUs in the same form. The fallback is made anew at each call and isn't put into `ajustes`.
  const ajusteDe = ({ sku }: ProductoDeCatalogo) => ajustes.get(claveSku(sku)) ?? productoPosNuevo(sku);
  const columnas: Columna<ProductoDeCatalogo>[] = [
    { titulo: "Imagen", celda: (producto) => <FotoPos url={ajusteDe(producto).imagenUrl} /> },
    { titulo: "SKU", sola: true, codigo: true, celda: ({ sku }) => sku },
    { titulo: "Producto", principal: true, celda: ({ nombre }) => nombre },
    { titulo: "Presentación", sola: true, celda: ({ presentacion }) => presentacion || "—" },
    { titulo: "Mínimo POS", celda: (producto) => formatoCantidadPos(ajusteDe(producto).minimo) },
    {
      titulo: "Estado",
      sola: true,
      // This is the counter's setting, not the `activo` of the catalogue, which has already
      // decided whether the product is listed.
      celda: (producto) => <Estado estado={ajusteDe(producto).activo ? "Activo" : "Inactivo"} />,
    },
    {
      titulo: "Acciones",
      acciones: true,
      celda: (producto) => (
        <BotonAccion
          aria-label={`Configurar ${producto.nombre}`}
          onClick={() => setEditado(ajusteDe(producto))}
        >
          Configurar
        </BotonAccion>
      ),
    },
  ];

  // The table has the search as its key, so another search mounts it anew and drops any state it
  // held. The editor's `producto` is undefined when the catalogue has no such SKU.
  return (
    <Marco
      ocupada={editado !== null || guardado.ocupado}
      busqueda={
        !editado && (
          <CampoBusqueda
            data-control-size="search"
            style={{ flex: "1 1 220px", maxWidth: 360 }}
            aria-label="Buscar productos POS"
            placeholder="Buscar productos POS"
            value={consulta}
            onChange={({ target }) => setConsulta(target.value)}
            onClear={() => setConsulta("")}
          />
        )
      }
    >
      <PendienteComercial guardado={guardado} />
      {comercial && editado && (
        <EditorProducto
          ajuste={editado}
          producto={catalogo.find(({ sku }) => claveSku(sku) === claveSku(editado.sku))}
          guardado={guardado}
          onCancelar={() => setEditado(null)}
        />
      )}
      {comercial && !editado && (
        <Tabla
          key={buscada}
          etiqueta="Productos del punto de venta"
          columnas={columnas}
          filas={encontrados}
          vacia="No hay productos que coincidan con la búsqueda."
          tramo={POR_VEZ}
        />
      )}
    </Marco>
  );
}
