/*
 * Turns every reward of the view's programmes into a row that knows the client's account, a coupon
 * still to be used and whether one is already on the invoice. From these the row's button either
 * applies a coupon, spends points on a new one or just selects the reward for PanelCanje below.
 * Spending goes through confirmarCanje of operacionesDeCanje.
 */
import { useMemo } from "react";
import { sePuedeCanjear } from "#domain/fidelizacion/consultas";
import { cuponDeRecompensa } from "#domain/fidelizacion/cuponesDisponibles";
import { porQueNoSirve } from "#domain/fidelizacion/recompensaRetirada";
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { enCifras } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";
import { hoyBogota } from "../../services/fidelizacion";
import { Estado } from "../../ui/lists/Estado";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { showConfirm } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { operacionesDeCanje } from "../canjes/operacionesDeCanje";
import { PanelCanje } from "../canjes/PanelCanje";
import styles from "../fidelizacion.module.css";
import type { CuponesDeFactura, Seleccion, VistaFidelizacion } from "./vista";

/** What the client can have for his points. */
export function SeccionRecompensas({ vista }: { vista: VistaFidelizacion }) {
  const { programas, clienteId, cuentaDe, fijo, ocupada, pendiente, puedeCanjear, cambiar } = vista;
  const { confirmarCanje } = operacionesDeCanje(vista);
  const { onSeleccionarCupon, cuponesDeFactura, catalogo } = vista.props;
  // Keyed by claveSku, so lookups must use the same form of the SKU. It is built again only when
  // the catalogue changes.
  const productos = useMemo(
    () => new Map(catalogo.map((producto) => [claveSku(producto.sku), producto])),
    [catalogo],
  );
  // Both are needed: a fixed client without a handler for coupons still gets the ordinary
  // preparation of a redemption.
  const paraFactura = fijo && onSeleccionarCupon !== undefined;
  const hoy = hoyBogota();

  /** Points are spent as soon as a coupon is made, and this one would do nothing for the order. */
  function aplicar(seleccion: Seleccion) {
    const { nombre, puntos } = seleccion.recompensa;
    // Only an exact 0 asks first. Without a descuentoEnFactura to call, the result is undefined
    // and the redemption goes straight on to confirmarCanje.
    const descuento = vista.props.descuentoEnFactura?.(seleccion.recompensa);
    if (descuento !== 0) return void confirmarCanje(seleccion);
    showConfirm(
      `"${nombre}" no le descuenta nada a este pedido tal como está. ¿Gastar ${enCifras(puntos)} puntos de todas formas?`,
      () => void confirmarCanje(seleccion),
      [],
      "Canjear puntos",
    );
  }

  // One row per pair of programme and reward. The joined id, such as "p1:r1", keeps rows apart
  // even if two programmes use the same reward id.
  const filas = programas.flatMap((programa) => {
    const cuenta = cuentaDe(programa.id);
    return programa.recompensas.map((recompensa) => {
      // Lets a coupon through only if it belongs to this row's reward; null and a missing coupon
      // both end as undefined.
      const deEsta = (cupon: CuponesDeFactura["puesto"] = null) =>
        cupon?.recompensa.id === recompensa.id ? cupon : undefined;
      // A coupon found in the account goes first; the one taken off the invoice only fills in when
      // there is none.
      const porUsar = cuponDeRecompensa(cuenta, recompensa.id, hoy) ?? deEsta(cuponesDeFactura?.quitado);
      const puesto = deEsta(cuponesDeFactura?.puesto);
      return {
        id: `${programa.id}:${recompensa.id}`,
        seleccion: { programa, recompensa },
        cuenta,
        porUsar,
        // Products that haven't come yet weren't withdrawn.
        noSirve: productos.size > 0 ? porQueNoSirve(recompensa, productos) : "",
        // An invoice that is closed may name a coupon that its client has back.
        aplicada: puesto !== undefined && (paraFactura || puesto.codigo !== porUsar?.codigo),
      };
    });
  });
  const columnas: Columna<(typeof filas)[number]>[] = [
    { titulo: "Programa", celda: ({ seleccion }) => seleccion.programa.nombre },
    {
      titulo: "Recompensa",
      principal: true,
      // Applied wins over available when both hold. Outside an invoice, a coupon "A" that is both
      // puesto and porUsar is shown as available; with "B" as porUsar, "A" still counts as
      // applied.
      celda: ({ seleccion, porUsar, aplicada, noSirve }) => (
        <div>
          {seleccion.recompensa.nombre}
          <Niveles {...seleccion} />
          {noSirve && <span className={styles.menor}>{noSirve}</span>}
          {(aplicada || porUsar) && (
            <span className={styles.menor}>
              {aplicada ? (
                <Estado estado="APLICADO">Aplicada</Estado>
              ) : (
                <Estado estado="DISPONIBLE">Cupón disponible{!fijo && `: ${porUsar?.codigo}`}</Estado>
              )}
            </span>
          )}
        </div>
      ),
    },
    { titulo: "Puntos necesarios", celda: ({ seleccion }) => enCifras(seleccion.recompensa.puntos) },
    {
      titulo: "Puntos disponibles",
      celda: ({ cuenta }) => (cuenta ? enCifras(cuenta.puntosDisponibles) : "—"),
    },
    {
      titulo: "Acciones",
      acciones: true,
      // With a coupon at hand for this invoice no points are spent, so neither the balance nor a
      // withdrawn product blocks the button. In all other cases both are checked, even if a coupon
      // exists.
      celda: ({ seleccion, cuenta, porUsar, aplicada, noSirve }) =>
        puedeCanjear && (
          <BotonAccion
            disabled={
              ocupada ||
              pendiente !== null ||
              aplicada ||
              (!(paraFactura && porUsar) &&
                (noSirve !== "" || !sePuedeCanjear(seleccion.programa, cuenta, seleccion.recompensa, hoy)))
            }
            onClick={() => {
              // The order matters: a coupon at hand is used before aplicar would pay for another.
              if (!paraFactura) cambiar({ seleccion });
              else if (porUsar) void onSeleccionarCupon(porUsar.codigo, clienteId);
              else aplicar(seleccion);
            }}
          >
            {paraFactura ? "Aplicar a esta factura" : "Preparar canje"}
          </BotonAccion>
        ),
    },
  ];
  return (
    <>
      <Tabla
        etiqueta="Recompensas"
        columnas={columnas}
        filas={filas}
        vacia={vista.datos !== undefined && "No hay recompensas."}
      />
      <PanelCanje vista={vista} />
    </>
  );
}

function Niveles({
  programa,
  recompensa,
}: {
  programa: ProgramaFidelizacion;
  recompensa: RecompensaFidelizacion;
}) {
  // A reward without levels shows no line at all. A level id the programme doesn't list is written
  // as it is, so the restriction stays visible.
  const { niveles = [] } = recompensa;
  if (niveles.length === 0) return null;
  const nombres = niveles.map((id) => programa.niveles.find((nivel) => nivel.id === id)?.nombre ?? id);
  return <span className={styles.menor}>Niveles: {nombres.join(", ")}</span>;
}
