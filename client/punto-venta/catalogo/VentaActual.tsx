/*
 * Lays out the current sale: the buyer, the lines and the totals with the button to charge. Two
 * sources meet here. The counter's state holds what the cashier chose, and the valued sale holds
 * the same lines after offers, together with gifts and kits. The list joins both by SKU, and the
 * totals are taken from the valued side. It must stand inside ProveedorVenta, since the hooks for
 * the valued sale and the assortment throw without it.
 */
import { ShoppingCart } from "lucide-react";
import { useMemo } from "react";
import { cents } from "#domain/dinero";
import type { LineaOferta } from "#domain/ofertas/motor";
import { descuentoDeLineas, esKit } from "#domain/pedidos/lineas";
import { formatoCantidadPos, formatoDineroPos } from "#domain/punto-venta/formato";
import { subtotalManual } from "#domain/punto-venta/ventaConOfertas";
import { usePermissions } from "../../auth";
import { BotonAccion } from "../../ui/toolbar";
import { cajaElegida, configuracionDe, ventaBloqueada } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { BotonCobrar } from "../cobro/BotonCobrar";
import { ClienteDeVenta } from "./ClienteDeVenta";
import styles from "./catalogo.module.css";
import { LineasDeOferta } from "./LineasDeOferta";
import { LineaVenta } from "./LineaVenta";
import { fotoDe, minimoDe } from "./surtido";
import { useAccionesDeVenta } from "./useAccionesDeVenta";
import { useSurtido, useVentaValorada } from "./VentaContext";

/** The sale as it stands: who buys, what, and for how much. */
export function VentaActual() {
  const { lineas } = useVentaValorada();
  return (
    <aside className={styles.venta} aria-label="Venta actual">
      <header className={styles.titular}>
        <h2>Venta actual</h2>
        <span>{lineas.length} referencias</span>
      </header>
      <div className={styles.contenidoVenta}>
        <ClienteDeVenta />
        <Lineas />
      </div>
      <Totales />
    </aside>
  );
}

/**
 * Walks the cashier's lines in their own order and looks up the priced one for each, so that
 * offers can't reorder the rows under his hand.
 */
function Lineas() {
  const { surtido } = useSurtido();
  const valorada = useVentaValorada();
  const acciones = useAccionesDeVenta();
  const lineas = useMostrador(({ venta }) => venta.lineas);
  const ultimo = useMostrador(({ venta }) => venta.ultimo);
  const bloqueada = useMostrador(ventaBloqueada);
  const conFotos = useMostrador((estado) => configuracionDe(cajaElegida(estado)).ventas.mostrarImagenes);
  const descuentoMaximo = useDescuentoMaximo();
  // F8 belongs to the line touched last, or to the bottom one when that has left the sale. With
  // lines A, B and C and B touched last, it leads to B; if B is gone, to C. An empty cart gives it
  // to nobody.
  const conAtajo = lineas.find(({ sku }) => sku === ultimo)?.sku ?? lineas.at(-1)?.sku;
  // Depends on the whole valued sale, which is a new object only when something that decides
  // prices has changed.
  const porSku = useMemo(() => lineasPropias(valorada.lineas), [valorada]);
  // Both must be empty: a sale may consist of a kit alone, with no line of the cashier's own.
  if (lineas.length === 0 && valorada.lineas.length === 0) {
    return (
      <div className={styles.vacio}>
        <ShoppingCart size={26} strokeWidth={1.4} aria-hidden />
        <strong>Comienza una venta</strong>
        <p>Busca o escanea un producto para agregarlo a la venta.</p>
      </div>
    );
  }
  return (
    <ul className={styles.lineas}>
      {lineas.map((linea) => {
        // May be undefined when pricing left no line of its own for this SKU; the row then shows
        // the amount by its own price and manual discount, with no offer's name.
        const propia = porSku.get(linea.sku);
        return (
          <LineaVenta
            key={linea.sku}
            linea={linea}
            presentacion={surtido.porSku.get(linea.sku)?.presentacion ?? ""}
            imagenUrl={conFotos ? fotoDe(linea.sku, surtido) : undefined}
            subtotal={cents(propia?.subtotal ?? subtotalManual(linea))}
            ofertaNombre={propia?.oferta_nombre ?? ""}
            minimo={minimoDe(linea.sku, surtido)}
            descuentoMaximo={descuentoMaximo}
            bloqueada={bloqueada}
            esUltima={linea.sku === ultimo}
            atajo={linea.sku === conAtajo ? "F8" : undefined}
            acciones={acciones}
          />
        );
      })}
      <LineasDeOferta lineas={valorada.lineas} bloqueada={bloqueada} />
    </ul>
  );
}

/** The priced lines of what the cashier has chosen, without what offers add. */
function lineasPropias(lineas: readonly LineaOferta[]): ReadonlyMap<string, LineaOferta> {
  // A gift can have the SKU of a product that is also being bought. In a map by SKU the later one
  // wins, so without this filter the paid line could show the gift's amount.
  const propias = lineas.filter((linea) => !linea.esBonificacion && !esKit(linea));
  return new Map(propias.map((linea) => [linea.sku, linea]));
}

/** The register's limit or the cashier's own, whichever is lower; undefined for who may give no discount. */
function useDescuentoMaximo(): number | undefined {
  // The permission and the limit are separate: whoever has the permission but a limit of 0 still
  // gets a number, and so the field.
  const { has, posDiscountLimit } = usePermissions();
  const habilitados = useMostrador(
    (estado) => configuracionDe(cajaElegida(estado)).ventas.descuentosHabilitados,
  );
  const deLaCaja = useMostrador((estado) => configuracionDe(cajaElegida(estado)).ventas.descuentoMaximo);
  // A cashier allowed 15 at a register that allows 10 gets 10. Undefined, unlike 0, takes the
  // discount field away from every row.
  return habilitados && has("pedidos:editar_descuentos") ? Math.min(posDiscountLimit, deLaCaja) : undefined;
}

function Totales() {
  const { despachar } = usePos().mostrador;
  // The total comes from the same valuation as the rows, not from a sum of its own.
  const { lineas: valoradas, total } = useVentaValorada();
  const lineas = useMostrador(({ venta }) => venta.lineas);
  const bloqueada = useMostrador(ventaBloqueada);
  // Taken from the priced lines. A difference of a cent or less isn't shown, so that a remainder
  // of rounding doesn't appear as a discount.
  const descuento = cents(descuentoDeLineas(valoradas));
  // Gifts and kits count too, and so do fractions: 2 units and 0.35 of something weighed make
  // 2.35.
  const unidades = valoradas.reduce((suma, linea) => suma + linea.unidades, 0);
  return (
    <footer className={styles.totales}>
      <p className={styles.datosCliente}>
        <span>{formatoCantidadPos(unidades)} unidades</span>
        <span>{lineas.length} referencias</span>
      </p>
      {descuento > 0.01 && (
        <p className={styles.datosCliente}>
          <span>Descuentos</span>
          <span>−{formatoDineroPos(descuento)}</span>
        </p>
      )}
      <p className={styles.total}>
        <span>Total a cobrar</span>
        <output aria-live="polite">{formatoDineroPos(total)}</output>
      </p>
      <div className={styles.botonesVenta}>
        {valoradas.length > 0 && (
          <BotonAccion disabled={bloqueada} onClick={() => despachar({ tipo: "ventaVaciada" })}>
            Vaciar venta
          </BotonAccion>
        )}
        <BotonCobrar />
      </div>
    </footer>
  );
}
