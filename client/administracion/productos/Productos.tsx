/*
 * Lists the products under a search and two tabs, for sale or switched off, and opens the forms
 * that change them. The catalogue is indexed and sorted once, the search narrows that index, and
 * both tabs are cut from the result, so their counters follow the search. What is open comes
 * either from a click here or from a product code that another screen asked for; closing has to
 * clear both. Permissions decide which columns and buttons there are. Saving is left to the forms,
 * which get their functions from the office or from the administration data.
 */
import { Plus, Upload } from "lucide-react";
import { use, useDeferredValue, useMemo, useState } from "react";
import { formatCop, formatCopExacto } from "#domain/dinero";
import { aNumero, enCifras } from "#domain/numero";
import { precioDeLista } from "#domain/pedidos/precios";
import { PERMISOS_DE_PRODUCTO } from "#domain/permisos/grupos";
import { claveSku, seVende } from "#domain/productos/producto";
import { compararTextos, contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import type { ProductoBase } from "../../app/estado/registros";
import { usePermissions } from "../../auth";
import { ContextoDatosAdministracion } from "../../services";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, Buscador, MenuTexto } from "../../ui/toolbar";
import { Marco } from "../Marco";
import { DescargarProductos } from "./DescargarProductos";
import { EditorDeNombres } from "./EditorDeNombres";
import { FormularioProducto } from "./FormularioProducto";
import { nombresDe } from "./nombres";

const useDatos = () =>
  useOficina(
    "catalogo",
    "porLlegar",
    "listasDePrecios",
    "empaques",
    "setCatalogo",
    "setAdminView",
    "onViewHistorialProducto",
    "openProductoSku",
    "onCloseProducto",
  );

/**
 * Goes to the table as its `tramo`. The table's key holds the search and the tab, so a change of
 * either builds it anew instead of keeping its state.
 */
const POR_VEZ = 60;

/**
 * One thing is open at a time. A null product means a new one, which is not the same as a null
 * `Abierto`, where nothing is open.
 */
type Abierto =
  { forma: "PRODUCTO"; producto: ProductoBase | null } | { forma: "CATEGORIAS" | "PRESENTACIONES" };

/** What the company sells: found, described, priced, counted, and switched off. */
export default function Productos() {
  const props = useDatos();
  const { catalogo, porLlegar, listasDePrecios, setCatalogo, setAdminView, onViewHistorialProducto } = props;
  const { has, hasAny } = usePermissions();
  // May be absent. Products are still listed and edited then, with no proposals for category or
  // presentation, but the two editors of names don't show.
  const datos = use(ContextoDatosAdministracion);
  const [elegido, setAbierto] = useState<Abierto | null>(null);
  // Asks for categories and presentations again before showing anything, since each of the forms
  // uses them. It doesn't wait: the form opens at once with the names there are.
  const abrir = (que: Abierto) => {
    datos?.releerCatalogos();
    setAbierto(que);
  };
  // Who was led to a product may have come before the products.
  const buscadoPorOtros = catalogo.find(({ sku }) => claveSku(sku) === props.openProductoSku);
  // A choice made here wins over the product another screen asked for. Without either nothing is
  // open.
  const abierto: Abierto | null =
    elegido ?? (buscadoPorOtros ? { forma: "PRODUCTO", producto: buscadoPorOtros } : null);
  const [texto, setTexto] = useState("");
  const [activos, setActivos] = useState(true);
  // Lags behind the typing when rendering is slow, so the field itself stays quick while the list
  // catches up.
  const buscado = useDeferredValue(texto);
  // Folding and sorting the whole catalogue is done again only when the catalogue changes, not at
  // each letter. The filters below keep this order, so nothing is sorted after them.
  const buscables = useMemo(() => catalogo.map(conBusqueda).toSorted(porNombre), [catalogo]);
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
    return buscables
      .filter(({ busqueda }) => contienePalabras(busqueda, palabras))
      .map(({ producto }) => producto);
  }, [buscables, buscado]);
  // Both halves are needed whichever tab is open, because each tab shows its count. Every product
  // found falls into exactly one of them.
  const [enVenta, apagados] = [hallados.filter(seVende), hallados.filter((producto) => !seVende(producto))];
  // Both must go. If only the local choice were cleared, the product asked for by another screen
  // would be found again and its form would reopen at once.
  const cerrar = () => {
    setAbierto(null);
    props.onCloseProducto();
  };

  // The price column shows the first list only. Without lists the name is empty, and the column is
  // headed «Precio».
  const [{ nombre: lista } = { nombre: "" }] = listasDePrecios;
  // Built from the permissions: the cost and price columns are left out altogether, not shown
  // empty, for whoever may not see them.
  const columnas: Columna<ProductoBase>[] = [
    { titulo: "Producto", principal: true, celda: ({ nombre }) => nombre },
    { titulo: "Código", sola: true, codigo: true, celda: ({ sku }) => sku },
    { titulo: "Presentación", sola: true, celda: ({ presentacion }) => presentacion || "—" },
    { titulo: "Categoría", sola: true, celda: ({ categoria }) => categoria || "—" },
    {
      titulo: "Existencias",
      derecha: true,
      celda: ({ stock_disponible }) => enCifras(aNumero(stock_disponible)),
    },
    ...(has("productos:ver_costos")
      ? [
          {
            titulo: "Costo",
            derecha: true,
            celda: ({ costo }: ProductoBase) => formatCop(costo),
          },
        ]
      : []),
    ...(has("productos:ver_precios")
      ? [
          {
            titulo: lista || "Precio",
            importe: true,
            // Zero means the first list has no price of its own, and shows as a dash. The price
            // another list would lend is not shown here, unlike in the form.
            celda: (producto: ProductoBase) => {
              const precio = precioDeLista(producto, lista);
              return precio > 0 ? formatCopExacto(precio) : "—";
            },
          },
        ]
      : []),
    {
      titulo: "Acciones",
      acciones: true,
      // The history is there for whoever sees the list; editing takes at least one of the product
      // permissions. The form then locks the parts that the user may not change.
      celda: (producto) => (
        <>
          <BotonAccion
            aria-label={`Historial de ${producto.nombre}`}
            onClick={() => onViewHistorialProducto(producto.sku)}
          >
            Historial
          </BotonAccion>
          {hasAny(PERMISOS_DE_PRODUCTO) && (
            <BotonAccion
              aria-label={`Editar ${producto.nombre}`}
              onClick={() => abrir({ forma: "PRODUCTO", producto })}
            >
              Editar
            </BotonAccion>
          )}
        </>
      ),
    },
  ];
  return (
    <Marco
      formulario={
        abierto?.forma === "PRODUCTO" && (
          <FormularioProducto
            catalogo={catalogo}
            listasDePrecios={listasDePrecios}
            setCatalogo={setCatalogo}
            producto={abierto.producto}
            categorias={nombresDe(datos?.categorias ?? [])}
            presentaciones={nombresDe(datos?.presentaciones ?? [])}
            empaques={props.empaques}
            alCerrar={cerrar}
          />
        )
      }
      modulo="PRODUCTOS"
      titulo="Productos"
      subtitulo="Precios, costos, existencias y presentaciones"
      subtituloCorto="Lo que se vende"
      acciones={
        has("productos:crear") && (
          <BotonAccion
            principal
            tono="azul"
            icono={<Plus size={15} />}
            // Its prices stand in lists that come with the products, and whether its code is free is known by them.
            disabled={porLlegar.productos}
            onClick={() => abrir({ forma: "PRODUCTO", producto: null })}
          >
            Nuevo producto
          </BotonAccion>
        )
      }
      otrasAcciones={
        <>
          {hasAny(["ajustes:editar_maestros", "productos:editar"]) && (
            <>
              <BotonAccion onClick={() => abrir({ forma: "CATEGORIAS" })}>Categorías</BotonAccion>
              <BotonAccion onClick={() => abrir({ forma: "PRESENTACIONES" })}>Presentaciones</BotonAccion>
            </>
          )}
          {hasAny(["cargue:productos", "cargue:precios", "cargue:costos"]) && (
            <BotonAccion icono={<Upload size={15} />} onClick={() => setAdminView("CARGUE")}>
              Cargar lista
            </BotonAccion>
          )}
          <DescargarProductos />
        </>
      }
      busqueda={
        <Buscador
          etiquetaAccesible="Buscar producto"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
      }
      pestanas={
        <MenuTexto
          etiquetaAccesible="Estado"
          opciones={[
            {
              id: "activos",
              etiqueta: "En venta",
              contador: porLlegar.productos ? undefined : enVenta.length,
            },
            {
              id: "inactivos",
              etiqueta: "Apagados",
              contador: porLlegar.productos ? undefined : apagados.length,
            },
          ]}
          valorActivo={activos ? "activos" : "inactivos"}
          alSeleccionar={(id) => setActivos(id === "activos")}
        />
      }
    >
      <Tabla
        key={`${buscado}-${activos}`}
        etiqueta="Productos"
        columnas={columnas}
        filas={activos ? enVenta : apagados}
        vacia={
          porLlegar.productos ? (
            <PorLlegar lista="los productos" />
          ) : texto === "" ? (
            "Aún no hay productos aquí."
          ) : (
            "Ningún producto coincide con la búsqueda."
          )
        }
        tramo={POR_VEZ}
      />
      {datos && abierto?.forma === "CATEGORIAS" && (
        <EditorDeNombres
          titulo="Categorías"
          nuevo="Nueva categoría"
          items={datos.categorias}
          porLlegar={datos.catalogosPorLlegar}
          guardar={datos.guardarCategorias}
          alCerrar={cerrar}
        />
      )}
      {datos && abierto?.forma === "PRESENTACIONES" && (
        <EditorDeNombres
          titulo="Presentaciones"
          nuevo="Nueva presentación"
          items={datos.presentaciones}
          porLlegar={datos.catalogosPorLlegar}
          guardar={datos.guardarPresentaciones}
          alCerrar={cerrar}
        />
      )}
    </Marco>
  );
}

/**
 * Pairs a product with the text it is searched by, so that the folding is done once and not for
 * each search.
 */
function conBusqueda(producto: ProductoBase) {
  // The fields a search looks in. A field added here becomes searchable without any other change.
  const { sku, nombre, presentacion, categoria, codigoBarras } = producto;
  // Fields that are missing join as empty text, so the word «undefined» never gets into the
  // search. The spaces keep the end of one field from running into the start of the next.
  return { producto, busqueda: plegar([sku, nombre, presentacion, categoria, codigoBarras].join(" ")) };
}

/**
 * By name with the domain's own text comparison, the same one the editor of names sorts with.
 */
function porNombre(a: { producto: ProductoBase }, b: { producto: ProductoBase }): number {
  return compararTextos(a.producto.nombre, b.producto.nombre);
}
