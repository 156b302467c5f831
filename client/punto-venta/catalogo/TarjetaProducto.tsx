/*
 * Shows a product as one large button that hands its SKU to onAgregar. The button is disabled when
 * the register can't sell, when there is no price above zero or when counted stock has run out,
 * and the text says which of the last two applies.
 */
import { memo } from "react";
import { vigilaExistencias } from "#domain/inventario/existencias";
import { formatoCantidadPos, formatoDineroPos } from "#domain/punto-venta/formato";
import styles from "./catalogo.module.css";
import { Foto } from "./Foto";
import type { ProductoDeCatalogo } from "./surtido";

interface Props {
  /** With its stock in the register's warehouse. */
  producto: ProductoDeCatalogo;
  precio: number;
  /**
   * Told to the cashier only above 1.
   */
  minimo: number;
  /** Undefined where the register shows no photos. */
  imagenUrl: string | undefined;
  /**
   * Governs the text alone: a product that has run out stays disabled even where stock isn't
   * shown.
   */
  mostrarStock: boolean;
  puedeVender: boolean;
  /**
   * Receives the SKU, so that one function can serve all cards and memo can skip those that
   * haven't changed.
   */
  onAgregar: (sku: string) => void;
}

/** A product to touch. */
export const TarjetaProducto = memo(function TarjetaProducto({
  producto,
  precio,
  minimo,
  imagenUrl,
  mostrarStock,
  puedeVender,
  onAgregar,
}: Props) {
  // Missing stock counts as 0, which makes a counted product without a figure sold out.
  const { sku, nombre, presentacion, stock_disponible: existencias = 0 } = producto;
  // Stock that isn't watched never runs out: such a product can be touched at 0 or below.
  const agotado = vigilaExistencias(producto) && existencias <= 0;
  return (
    <button
      type="button"
      className={styles.tarjeta}
      data-control-size="custom"
      disabled={!puedeVender || precio <= 0 || agotado}
      onClick={() => onAgregar(sku)}
    >
      {imagenUrl !== undefined && <Foto url={imagenUrl} />}
      <span className={styles.nombre} title={nombre}>
        {nombre}
      </span>
      <span className={styles.dato}>
        {sku}
        {mostrarStock && (
          <span data-agotado={agotado || undefined}>
            {agotado ? "Sin existencias" : `Disponible: ${formatoCantidadPos(existencias)}`}
          </span>
        )}
      </span>
      <span className={styles.dato}>{presentacion || "Sin presentación"}</span>
      {minimo > 1 && <span className={styles.minimo}>Mínimo POS: {formatoCantidadPos(minimo)}</span>}
      <span className={styles.precio}>{precio > 0 ? formatoDineroPos(precio) : "Sin precio"}</span>
    </button>
  );
});
