/*
 * Offers, as rows among the invoice totals, the rewards its client can apply, each with its
 * discount on these lines. filasDe picks the rows by precedence: a pending redemption alone, else
 * a coupon already prepared, else the unused coupons and the rewards that points can buy. The
 * component prices them through calcularDescuento and draws each with the invoice's own
 * renderFila, or with a plain one. Pressing a row either confirms a redemption or hands a coupon
 * code to the host.
 */
import { Star } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import { calcularDescuentoRecompensa } from "#domain/fidelizacion/beneficioFidelizacion";
import { sePuedeCanjear } from "#domain/fidelizacion/consultas";
import { cuponesPorUsar } from "#domain/fidelizacion/cuponesDisponibles";
import { conCategoria, type LineaFidelizable } from "#domain/fidelizacion/lineas";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { enCifras } from "#domain/numero";
import { RuleFailure } from "#domain/ruleFailure";
import { hoyBogota } from "../../services/fidelizacion";
import { BotonAccion } from "../../ui/toolbar";
import styles from "../fidelizacion.module.css";
import type { FacturaParaCanje, VistaFidelizacion } from "../programas/vista";
import { operacionesDeCanje } from "./operacionesDeCanje";

interface FilaRecompensa {
  /**
   * Identifies the row both as React key and for renderFila, so it must be unique in the list.
   * Coupons use programme and code, rewards programme and reward id.
   */
  clave: string;
  titulo: string;
  /** Null where nobody can tell. */
  descuento: number | null;
  /**
   * Whatever it returns is ignored by the button, which is why both the redemption and the host's
   * callback fit here.
   */
  aplicar: () => unknown;
}

/** Among the totals of an invoice: the rewards that its client can use on it. */
export function RecompensasDeFactura({
  vista,
  factura,
}: {
  vista: VistaFidelizacion;
  factura: FacturaParaCanje;
}) {
  const { error, cargando, ocupada, puedeCanjear } = vista;
  const { onSeleccionarCupon, catalogo } = vista.props;
  // Nothing is offered to who may not redeem, on an invoice that already has a reward applied, or
  // where the host can't receive a coupon.
  if (!puedeCanjear || factura.aplicado || !onSeleccionarCupon) return null;
  const renderFila = factura.renderFila ?? filaSencilla;
  if (error !== "") {
    const aviso = (
      <span role="status">
        No se pudieron consultar las recompensas.{" "}
        <BotonAccion disabled={ocupada || cargando} onClick={() => void vista.recargarFidelizacion()}>
          Reintentar
        </BotonAccion>
      </span>
    );
    return renderFila("error", aviso, null);
  }
  // Worked out once for each render and shared by all rows, so each discount is measured on the
  // same lines and total.
  const lineas = conCategoria(factura.items, catalogo);
  const descuentoDe = (recompensa: RecompensaFidelizacion | null | undefined) =>
    calcularDescuento(recompensa, lineas, factura.total);
  return filasDe(vista, factura, descuentoDe, onSeleccionarCupon).map((fila) => (
    <Fragment key={fila.clave}>
      {renderFila(
        fila.clave,
        <span className={styles.recompensa} title={fila.titulo}>
          <Star size={14} aria-hidden />
          <span>
            Recompensa
            <span className={styles.menor}>{fila.titulo}</span>
          </span>
          <BotonAccion
            tono="rosa"
            disabled={ocupada}
            aria-label={`Aplicar recompensa: ${fila.titulo}`}
            onClick={() => void fila.aplicar()}
          >
            {ocupada ? "Aplicando…" : "Aplicar"}
          </BotonAccion>
        </span>,
        fila.descuento === null ? "—" : `$ ${enCifras(fila.descuento)}`,
      )}
    </Fragment>
  ));
}

function filasDe(
  vista: VistaFidelizacion,
  factura: FacturaParaCanje,
  descuentoDe: (recompensa: RecompensaFidelizacion | null | undefined) => number | null,
  onSeleccionarCupon: (codigo: string, clienteId: string) => unknown,
): FilaRecompensa[] {
  // The three cases are tried in order and the first that applies returns, so an unresolved
  // redemption or a prepared coupon hides the other offers.
  const { datos, programas, cuentaDe, pendiente, ultimoCanje, clienteId } = vista;
  if (!datos) return [];
  const { confirmarCanje } = operacionesDeCanje(vista);
  if (pendiente) {
    // The programme or the reward may no longer be in the list. The discount is then null and
    // shows as a dash, but the row remains, so the redemption can still be confirmed.
    const recompensa = programas
      .find(({ id }) => id === pendiente.programaId)
      ?.recompensas.find(({ id }) => id === pendiente.recompensaId);
    const titulo = "Canje pendiente de confirmación";
    return [
      { clave: "pendiente", titulo, descuento: descuentoDe(recompensa), aplicar: () => confirmarCanje() },
    ];
  }
  const hoy = hoyBogota();
  // The code from vista goes before that of the invoice, skipping empty ones and the one the
  // invoice rejected. With A in vista, B in the invoice and A rejected, the result is B.
  const codigo = [vista.codigo, factura.codigo].find((uno) => uno !== "" && uno !== factura.rechazado);
  if (codigo) {
    const deFactura = codigo === factura.codigo ? factura.recompensaPreparada : null;
    // The details come from the last redemption if its code matches, or else from the reward the
    // invoice had prepared. If neither matches, the row keeps a general title and a dash for the
    // discount.
    const recompensa = ultimoCanje?.codigo === codigo ? ultimoCanje.recompensa : deFactura;
    return [
      {
        clave: "preparada",
        titulo: recompensa?.nombre || "Recompensa disponible",
        descuento: descuentoDe(recompensa),
        aplicar: () => onSeleccionarCupon(codigo, clienteId),
      },
    ];
  }
  return programas.flatMap((programa) => {
    const cuenta = cuentaDe(programa.id);
    const pagados = cuponesPorUsar(cuenta ?? {}, hoy);
    // A reward with an unused coupon is offered through that coupon alone, and not a second time
    // for points.
    const yaPagadas = new Set(pagados.map(({ recompensa }) => recompensa.id));
    const porUsar = pagados.map((cupon) => ({
      clave: `${programa.id}:${cupon.codigo}`,
      titulo: `${cupon.recompensa.nombre} · cupón disponible`,
      descuento: descuentoDe(cupon.recompensa),
      aplicar: () => onSeleccionarCupon(cupon.codigo, clienteId),
    }));
    const porCanjear = programa.recompensas
      .filter(
        (recompensa) => !yaPagadas.has(recompensa.id) && sePuedeCanjear(programa, cuenta, recompensa, hoy),
      )
      .map((recompensa) => ({
        clave: `${programa.id}:${recompensa.id}`,
        titulo: `${recompensa.nombre} · ${enCifras(recompensa.puntos)} puntos`,
        descuento: descuentoDe(recompensa),
        // Passes the programme and reward explicitly, so the redemption starts from this row
        // without a selection in vista. The pending row calls the same function with no argument.
        aplicar: () => confirmarCanje({ programa, recompensa }),
      }));
    // Drops both null and 0, so a reward that takes nothing off this invoice isn't offered. The
    // pending and prepared rows skip this filter and may show a dash.
    return [...porUsar, ...porCanjear].filter(({ descuento }) => descuento);
  });
}

function calcularDescuento(
  recompensa: RecompensaFidelizacion | null | undefined,
  lineas: readonly LineaFidelizable[],
  total: number,
): number | null {
  if (!recompensa) return null;
  try {
    return calcularDescuentoRecompensa(recompensa, lineas, total);
  } catch (fallo) {
    // A reward that can't be used on these lines isn't offered.
    if (fallo instanceof RuleFailure) return null;
    // Only a broken rule means that the reward doesn't fit; any other failure goes on up and isn't
    // passed off as a missing offer.
    throw fallo;
  }
}

/**
 * Used when the invoice gives no renderFila. It takes the same three arguments in the same order,
 * and the error row passes null as its value.
 */
function filaSencilla(clave: string, etiqueta: ReactNode, valor: ReactNode): ReactNode {
  return (
    <div key={clave} className={styles.filaFactura}>
      {etiqueta}
      <span>{valor}</span>
    </div>
  );
}
