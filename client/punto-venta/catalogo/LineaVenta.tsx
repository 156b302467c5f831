/*
 * Draws one line the cashier has put into the sale and turns each touch on it into a change of the
 * sale. The amount, the offer's name, the minimum and the discount limit arrive worked out; the
 * row only shows them and bounds its controls with them. Quantities go through the shared
 * acciones, whether typed or stepped. Removing the line and changing its discount instead read the
 * current lines, compute a new list and dispatch it as lineasCambiadas.
 */
import { Minus, Plus } from "lucide-react";
import { memo, useEffect, useRef } from "react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { LineaCarritoPos } from "#domain/punto-venta/ventaConOfertas";
import { BotonIcono, iconX as Cross } from "../../ui/toolbar";
import { usePos } from "../caja/mostrador";
import { Tecla } from "../teclado/Tecla";
import { CampoDeLinea } from "./CampoDeLinea";
import { cambiarDescuento, quitarProducto, sumarUnidad } from "./carrito";
import styles from "./catalogo.module.css";
import { Foto } from "./Foto";
import type { AccionesDeVenta } from "./useAccionesDeVenta";

/**
 * Compared one by one by memo, so an object or function built anew on each render of the parent
 * would make every row render again.
 */
interface Props {
  linea: LineaCarritoPos;
  /**
   * Empty when the product has none or isn't in the assortment; the row then says "Sin
   * presentación".
   */
  presentacion: string;
  /** Undefined where the register shows no photos. */
  imagenUrl: string | undefined;
  /** After offers. */
  subtotal: number;
  /**
   * Empty when no offer touches the line, and then nothing is drawn for it.
   */
  ofertaNombre: string;
  /**
   * Where the minus button stops: with a minimum of 6, a 7 can step down to 6 and no further.
   * Taking the line out altogether is the job of the remove button.
   */
  minimo: number;
  /** The largest discount by hand; undefined for who may give none. */
  descuentoMaximo: number | undefined;
  /**
   * Disables every control of the row, while its figures stay readable.
   */
  bloqueada: boolean;
  esUltima: boolean;
  /** The key that leads to its quantity: only one line has it. */
  atajo: string | undefined;
  /**
   * Built once by the list and handed to all rows.
   */
  acciones: AccionesDeVenta;
}

export const LineaVenta = memo(function LineaVenta({
  linea,
  presentacion,
  imagenUrl,
  subtotal,
  ofertaNombre,
  minimo,
  descuentoMaximo,
  bloqueada,
  esUltima,
  atajo,
  acciones,
}: Props) {
  const { despachar, estado } = usePos().mostrador;
  // The SKU is what identifies the line in every change below, never its position in the list.
  const { sku, nombre, qty, precio } = linea;
  const fila = useRef<HTMLLIElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one more of the same comes into view, too
  useEffect(() => {
    // With "nearest" nothing moves if the row is already in full view. Since qty is a dependency
    // as well, scanning the same product again brings its row back after the cashier has scrolled
    // away.
    if (esUltima) fila.current?.scrollIntoView({ block: "nearest" });
  }, [esUltima, qty]);
  return (
    <li ref={fila} className={styles.linea} data-ultima={esUltima || undefined}>
      {imagenUrl !== undefined && <Foto url={imagenUrl} />}
      <div className={styles.producto}>
        <span className={styles.nombreLinea} title={nombre}>
          {nombre}
        </span>
        <span className={styles.dato}>
          {presentacion || "Sin presentación"} · {formatoDineroPos(precio)} c/u
        </span>
        {ofertaNombre && <span className={styles.ofertaLinea}>{ofertaNombre}</span>}
      </div>
      <BotonIcono
        className={styles.quitar}
        tono="neutro"
        etiquetaAccesible={`Quitar ${nombre}`}
        disabled={bloqueada}
        onClick={() =>
          despachar({ tipo: "lineasCambiadas", lineas: quitarProducto(estado().venta.lineas, sku) })
        }
      >
        <Cross size={14} aria-hidden />
      </BotonIcono>
      <div className={styles.cantidades}>
        <BotonIcono
          className={styles.paso}
          tono="neutro"
          etiquetaAccesible={`Reducir ${nombre}`}
          disabled={bloqueada || qty <= minimo}
          onClick={() => acciones.cambiarCantidadLinea(sku, sumarUnidad(qty, -1))}
        >
          <Minus size={14} aria-hidden />
        </BotonIcono>
        <CampoDeLinea
          className={styles.cantidad}
          aria-label={`Cantidad de ${nombre}`}
          aria-keyshortcuts={atajo}
          decimales={3}
          esPeso
          value={qty}
          disabled={bloqueada}
          onValueChange={(cantidad) => acciones.cambiarCantidadLinea(sku, cantidad)}
        />
        {atajo && <Tecla nombre={atajo} className={styles.teclaDeCantidad} />}
        <BotonIcono
          className={styles.paso}
          tono="neutro"
          etiquetaAccesible={`Aumentar ${nombre}`}
          disabled={bloqueada}
          onClick={() => acciones.cambiarCantidadLinea(sku, sumarUnidad(qty))}
        >
          <Plus size={14} aria-hidden />
        </BotonIcono>
        {descuentoMaximo !== undefined && (
          <span className={styles.descuento}>
            <span aria-hidden>Desc. %</span>
            <CampoDeLinea
              aria-label={`Descuento porcentual de ${nombre}`}
              decimales={2}
              placeholder="0 %"
              emptyZero
              value={linea.descuento}
              max={descuentoMaximo}
              disabled={bloqueada}
              onValueChange={(descuento) => {
                // Read at the moment of the change and not from the last render, because the whole
                // list is replaced: a stale copy would undo what happened to other lines
                // meanwhile.
                const { lineas } = estado().venta;
                // A value outside the range isn't cut down to the limit. With a limit of 10,
                // typing 10.01 leaves the discount that was there.
                const cambiadas = cambiarDescuento(lineas, sku, descuento, descuentoMaximo);
                despachar({ tipo: "lineasCambiadas", lineas: cambiadas });
              }}
            />
          </span>
        )}
        <strong className={styles.importe}>{formatoDineroPos(subtotal)}</strong>
      </div>
    </li>
  );
});
