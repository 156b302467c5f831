/*
 * Lists the purchases of the administration context, newest first, and narrows them by the words
 * typed in the search box. The same sorted list goes to FormularioCompra, which needs the other
 * purchases to notice a repeated one. The form opens either from local state, for a new purchase,
 * or because the office says that one is being edited; the row's button only hands the purchase to
 * onViewFacturaCompra.
 */
import { Plus } from "lucide-react";
import { use, useDeferredValue, useMemo, useState } from "react";
import { estaAnulada, mercanciaRecibida } from "#domain/compras/facturaCompra";
import { pagoDeCompra } from "#domain/compras/guardado";
import { formatCop } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import type { FacturaCompraLocal } from "../../data";
import { ContextoDatosAdministracion } from "../../services";
import { Estado } from "../../ui/lists/Estado";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import { Marco } from "../Marco";
import { FormularioCompra } from "./FormularioCompra";

const useDatos = () =>
  useOficina(
    "catalogo",
    "clientes",
    "porLlegar",
    "editingFacturaCompra",
    "purchasesDataStatus",
    "saveFacturaCompra",
    "onViewFacturaCompra",
    "onCancelEditFacturaCompra",
  );
/**
 * Derived from the hook, so the status type used by textoVacio follows the office's own.
 */
type Props = ReturnType<typeof useDatos>;

const POR_VEZ = 50;

/**
 * These columns need nothing from the component and so are built once. The one with the button is
 * added during render because it uses onViewFacturaCompra.
 */
const COLUMNAS: readonly Columna<FacturaCompraLocal>[] = [
  { titulo: "Proveedor", principal: true, celda: ({ proveedor }) => proveedor },
  { titulo: "Factura", sola: true, codigo: true, celda: ({ numeroFactura }) => numeroFactura },
  { titulo: "Fecha", sola: true, celda: ({ fechaCreacion }) => diaEscrito(fechaCreacion ?? "") || "—" },
  {
    titulo: "Bodega",
    sola: true,
    // A purchase still on its way shows "Por recibir" even when it already names a warehouse. An
    // annulled one isn't awaited, so it shows the name it has, or a dash.
    celda: (factura) =>
      mercanciaRecibida(factura) || estaAnulada(factura) ? factura.bodegaNombre || "—" : "Por recibir",
  },
  { titulo: "Estado", sola: true, celda: (factura) => <Estado estado={pagoDeCompra(factura).estado} /> },
  { titulo: "Total", importe: true, celda: ({ total }) => formatCop(aNumero(total)) },
];

/** What the company has bought: entered, found and corrected. Stock and costs follow by themselves. */
export default function Compras() {
  const props = useDatos();
  const { editingFacturaCompra, purchasesDataStatus, onViewFacturaCompra, onCancelEditFacturaCompra } = props;
  const { catalogo, clientes, porLlegar, saveFacturaCompra } = props;
  const { has } = usePermissions();
  // Without a provider above, or before the data comes, this has no purchases and the list below
  // is simply empty; purchasesDataStatus then chooses the words.
  const datos = use(ContextoDatosAdministracion);
  const [nueva, setNueva] = useState(false);
  const [texto, setTexto] = useState("");
  // The box shows each letter at once, while the filtering may lag a little behind, so typing
  // stays fluent with many purchases.
  const buscado = useDeferredValue(texto);
  // toSorted makes a copy, since sorting in place would reorder the array that the context shares.
  // The arguments are swapped to put the latest day first.
  const facturas = useMemo(
    () => (datos?.facturasCompra ?? []).toSorted((a, b) => compararDias(b, a)),
    [datos?.facturasCompra],
  );
  const palabras = palabrasDeBusqueda(buscado);
  // Provider, invoice and delivery note are joined into one text, so words from different fields
  // can be combined: "molino r-9" can find the purchase of Molino with note R-9. A missing note
  // joins as an empty text, not as "undefined".
  const halladas = facturas.filter(({ proveedor, numeroFactura, numeroRemision }) =>
    contienePalabras(plegar([proveedor, numeroFactura, numeroRemision].join(" ")), palabras),
  );

  const columnas = [
    ...COLUMNAS,
    {
      titulo: "Acciones",
      acciones: true,
      celda: (factura: FacturaCompraLocal) => (
        <BotonAccion
          aria-label={`Ver factura ${factura.numeroFactura} de ${factura.proveedor}`}
          onClick={() => onViewFacturaCompra(factura)}
        >
          Ver
        </BotonAccion>
      ),
    },
  ];
  // The form's key is the id of the edited purchase: passing to another one mounts a new form, so
  // changes typed for the first can't end up in the second. The table's key is the search, which
  // likewise starts it afresh with each new result.
  return (
    <Marco
      formulario={
        (nueva || editingFacturaCompra) && (
          <FormularioCompra
            key={editingFacturaCompra?.id ?? ""}
            catalogo={catalogo}
            clientes={clientes}
            porLlegar={porLlegar.clientes}
            saveFacturaCompra={saveFacturaCompra}
            factura={editingFacturaCompra}
            facturas={facturas}
            alCerrar={() => {
              // Both ways of opening are closed together; if either were left set, the form would
              // stay on screen.
              setNueva(false);
              onCancelEditFacturaCompra();
            }}
          />
        )
      }
      modulo="MERCANCIA_CARGA"
      titulo="Compras"
      subtitulo="Facturas de proveedores, las más recientes primero"
      subtituloCorto="De los proveedores"
      acciones={
        has("compras:crear") && (
          <BotonAccion principal tono="azul" icono={<Plus size={15} />} onClick={() => setNueva(true)}>
            Nueva compra
          </BotonAccion>
        )
      }
      busqueda={
        <Buscador
          etiquetaAccesible="Buscar compra"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
      }
    >
      <Tabla
        key={buscado}
        etiqueta="Compras"
        columnas={columnas}
        filas={halladas}
        ocupada={purchasesDataStatus === "loading"}
        vacia={textoVacio(purchasesDataStatus, texto)}
        tramo={POR_VEZ}
      />
    </Marco>
  );
}

/**
 * Days written year first, such as "2026-12-01", sort correctly as plain strings. A purchase
 * without a date counts as an empty text, which precedes any day, and so ends last in the reversed
 * list.
 */
function compararDias(
  { fechaCreacion: a = "" }: FacturaCompraLocal,
  { fechaCreacion: b = "" }: FacturaCompraLocal,
) {
  // Gives -1, 0 or 1: for "2026-12-01" against "2026-11-30" the first test fails and Number(true)
  // is 1. Equal days give 0, and the stable sort keeps their order.
  return a < b ? -1 : Number(a > b);
}

function textoVacio(estado: Props["purchasesDataStatus"], texto: string): string {
  // Failure goes first because it is also "not ready" and would otherwise be announced as loading
  // for ever.
  if (estado === "failed") return "No se pudieron cargar las compras. Revisa la conexión.";
  if (estado !== "ready") return "Cargando las compras…";
  return texto === "" ? "Aún no hay compras." : "Ninguna compra coincide con la búsqueda.";
}
