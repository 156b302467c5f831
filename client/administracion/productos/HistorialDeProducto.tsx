/*
 * Shows the stock movements of one chosen product, page by page. The chosen code comes from the
 * office's shared state and goes back there when the selector changes, so the screen itself keeps
 * no choice. The code decides which history is read, while the product's current stock serves as a
 * revision that tells the reading when something has moved. Warehouses and purchase invoices come
 * from elsewhere and only turn ids into names; where they don't know an id, the table falls back
 * to what the movement says.
 */
import { use, useMemo } from "react";
import { BODEGA_PRINCIPAL, type OrigenMovimiento } from "#domain/inventario/registros";
import { aNumero, enCifras } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";
import { momentoEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { SelectorProducto } from "../../productos/SelectorProducto";
import { useBodegas } from "../../productos/useBodegas";
import { ContextoDatosAdministracion, leerMovimientos, type MovimientoDeProducto } from "../../services";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { VerMas } from "../../ui/lists/VerMas";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";
import { Marco, Volver } from "../Marco";

const useDatos = () =>
  useOficina("catalogo", "selectedProductoSku", "onViewHistorialProducto", "goBackAdmin");

/**
 * The type asks for a label for every origin, so adding one to the domain fails to compile until
 * it is named here.
 */
const ORIGENES: Readonly<Record<OrigenMovimiento, string>> = {
  PEDIDO: "Pedido",
  ENTREGA: "Entrega",
  POS: "Venta en caja",
  COMPRA: "Compra",
  AJUSTE: "Ajuste",
};

/** How the stock of a product came about: what moved it, by whom, and what was left. */
export default function HistorialDeProducto() {
  const props = useDatos();
  const { catalogo, selectedProductoSku: sku, onViewHistorialProducto } = props;
  // Whether this device gets the orders; the reading of movements is told so.
  const conPedidos = usePedidosDelDispositivo().estado !== "no-los-ve";
  // Undefined while the catalogue has not come or where the code is not in it. The history is read
  // by the code all the same.
  const producto = catalogo.find((uno) => claveSku(uno.sku) === claveSku(sku));
  const bodegas = useBodegas();
  // Both the context and its invoices may be absent. The map below is then empty and a purchase
  // shows its own number or reason.
  const compras = use(ContextoDatosAdministracion)?.facturasCompra;
  const deCompra = useMemo(
    () =>
      new Map(compras?.map(({ id, numeroFactura, proveedor }) => [id, `${numeroFactura} de ${proveedor}`])),
    [compras],
  );
  // Without a chosen product the key is null, as there is nothing to ask for.
  const lista = useLecturaPaginada({
    key: sku || null,
    // Whatever moves stock changes the product, if only from one warehouse to another.
    revision: JSON.stringify([producto?.stock_disponible, producto?.stock_bodegas]),
    // The cursor marks where the next page goes on; `idDe` tells one movement from another.
    ask: (cursor) => leerMovimientos(sku, cursor, { conPedidos }),
    idDe: ({ id }: MovimientoDeProducto) => id,
  });
  const columnas: Columna<MovimientoDeProducto>[] = [
    { titulo: "Fecha", principal: true, celda: ({ createdAt }) => momentoEscrito(createdAt) },
    {
      titulo: "Por qué",
      sola: true,
      // A movement without an origin counts as an adjustment, and an origin without a label shows
      // as it is. Then comes the first of these that isn't empty: invoice number, purchase
      // invoice, reason. Invoice «F-12» of «Molino» gives «Compra · F-12 de Molino»; with none of
      // them just «Compra» is left, without the dot.
      celda: ({ origen = "AJUSTE", documentoId = "", facturaNum, motivo }) =>
        [ORIGENES[origen] ?? origen, facturaNum || deCompra.get(documentoId) || motivo]
          .filter(Boolean)
          .join(" · "),
    },
    { titulo: "Quién", sola: true, celda: ({ usuario }) => usuario || "—" },
    {
      titulo: "Bodega",
      sola: true,
      // A movement that names no warehouse belongs to the main one. A warehouse that is unknown or
      // has no name shows its id.
      celda: ({ bodegaId = BODEGA_PRINCIPAL }) =>
        bodegas.find(({ id }) => id === bodegaId)?.nombre || bodegaId,
    },
    {
      titulo: "Unidades",
      importe: true,
      // The plus is added by hand and only above zero: 5 units show as «+5», and 0 as «0».
      celda: ({ unidades }) => `${aNumero(unidades) > 0 ? "+" : ""}${enCifras(aNumero(unidades))}`,
    },
    { titulo: "Quedaron", derecha: true, celda: ({ existencia }) => enCifras(aNumero(existencia)) },
  ];
  return (
    <Marco
      modulo="PRODUCTOS"
      titulo="Historial de productos"
      subtitulo="Qué movió las existencias de un producto, y cuánto quedó"
      acciones={<Volver a="Volver" alVolver={props.goBackAdmin} />}
      busqueda={
        <CatalogoElegible value={catalogo}>
          <SelectorProducto
            etiqueta="Producto"
            tambienApagados
            value={producto?.sku ?? sku}
            onValueChange={onViewHistorialProducto}
          />
        </CatalogoElegible>
      }
    >
      {lista.error !== undefined && <Falla texto={mensajeDeError(lista.error)} alReintentar={lista.retry} />}
      <Tabla
        etiqueta="Movimientos"
        columnas={columnas}
        filas={lista.filas ?? []}
        ocupada={lista.loading}
        vacia={textoVacio(sku, lista.filas !== undefined)}
      />
      <VerMas texto="Más movimientos" lista={lista} />
    </Marco>
  );
}

/**
 * Tells three empty tables apart: nothing chosen, still being read, and read without a movement.
 * `haLlegado` is true for an empty list too, so «Consultando» doesn't stay once the answer is
 * there.
 */
function textoVacio(sku: string, haLlegado: boolean): string {
  if (sku === "") return "Elige un producto.";
  return haLlegado ? "Este producto aún no se ha movido." : "Consultando el historial…";
}
