/*
 * Turns a kardex into six labelled figures and draws them as a description list. A plain function
 * builds the list, with the permission passed in as a flag, and the component only asks for that
 * permission and renders the result. Figures that rest on purchases show a dash while the history
 * is unknown; credit and balance come from the client record and are shown regardless.
 */
import type { ReactNode } from "react";
import { cupoAprobado } from "#domain/cartera/configuracionCredito";
import { formatKardexCurrency } from "#domain/clientes/kardex/formato";
import { aNumero } from "#domain/numero";
import { usePermissions } from "../../auth";
import { historialDesconocido } from "./historialDesconocido";
import { KardexIcons } from "./iconos";
import styles from "./kardex.module.css";
import type { Kardex } from "./useKardex";

interface Indicador {
  nombre: string;
  detalle: string;
  valor: string;
  /**
   * Sets the arrow and the data-sentido attribute; left out, neither appears.
   */
  sentido?: "sube" | "baja";
  Icono?: () => ReactNode;
}

/** The client in six figures. What rests on purchases stays open until they are known. */
function indicadoresDeCliente(kardex: Kardex, { veSaldo }: { veSaldo: boolean }): Indicador[] {
  const { cliente, resumen, prediccion } = kardex;
  const desconocido = historialDesconocido(kardex);
  // Its argument is worked out before the dash can replace it, so resumen has to be there even
  // while the history is unknown.
  const deCompras = (valor: string) => (desconocido ? "—" : valor);
  // No prediction counts as 0, which below reads "+0%" and "sube". A tend of 5 gives "+5%", while
  // −5 brings its own sign and gives "-5%" with "baja".
  const tendencia = prediccion?.tend ?? 0;
  // The fifth place holds the balance for those who may see it and the purchase frequency for the
  // rest, so the count stays at six. A frequency of 0 reads as a dash, since 0 days between
  // purchases tells nothing. The names must differ from one another, because they serve as React
  // keys.
  return [
    { nombre: "Pedidos", detalle: "Total histórico", valor: deCompras(String(resumen.totalPedidos)) },
    {
      nombre: "Ticket promedio",
      detalle: "Por pedido",
      valor: deCompras(formatKardexCurrency(resumen.ticketPromedio)),
    },
    {
      nombre: "Crédito",
      detalle: "Cupo aprobado",
      valor: formatKardexCurrency(cupoAprobado(cliente)),
    },
    { nombre: "Productos", detalle: "Diferentes", valor: deCompras(String(resumen.productosUnicos)) },
    veSaldo
      ? {
          nombre: "Saldo a favor",
          detalle: "Disponible",
          valor: formatKardexCurrency(aNumero(cliente.saldoFavorDisponible)),
          Icono: KardexIcons.Wallet,
        }
      : {
          nombre: "Frecuencia",
          detalle: "Días entre compras",
          valor: deCompras(String(prediccion?.frecuenciaPromedio || "—")),
        },
    {
      nombre: "Tendencia",
      detalle: "Vs mes anterior",
      valor: deCompras(`${tendencia >= 0 ? "+" : ""}${tendencia}%`),
      ...(desconocido ? {} : { sentido: tendencia >= 0 ? "sube" : "baja" }),
    },
  ];
}

export function Indicadores({ kardex }: { kardex: Kardex }) {
  // The balance is shown to whoever has the permission to register such balances; there is no
  // separate check for reading.
  const { has } = usePermissions();
  const indicadores = indicadoresDeCliente(kardex, { veSaldo: has("contabilidad:registrar_saldos_favor") });
  return (
    <div className={styles.marcoIndicadores}>
      <dl className={styles.indicadores}>
        {indicadores.map(({ nombre, detalle, valor, sentido, Icono }) => (
          <div key={nombre}>
            <dt>
              {nombre}
              <span className={styles.detalleIndicador}>{detalle}</span>
            </dt>
            <dd data-sentido={sentido}>
              {Icono && <Icono />}
              {sentido === "sube" && <KardexIcons.TrendUp />}
              {sentido === "baja" && <KardexIcons.TrendDown />}
              {valor}
            </dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
