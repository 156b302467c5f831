import { CAUSAS_FALTANTE } from "#domain/entregas/novedades";
import type { LineaEntrega } from "#domain/entregas/registros";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { importe } from "../importe";
import { usePanel } from "../panel/PanelContext";
import styles from "./cobro.module.css";

export function FilaProductoEntrega({
  linea,
  posicion,
  valor,
}: {
  linea: LineaEntrega;
  posicion: number;
  /** What it adds to the amount due. */
  valor: number;
}) {
  const { panel } = usePanel();
  const { nombre, sku, presentacion, cantidadEntregada, cantidadSolicitada, causaNovedad } = linea;
  const incompleta = cantidadEntregada < cantidadSolicitada;
  return (
    <tr className={incompleta ? styles.incompleta : undefined}>
      <td>
        <span className={styles.producto}>{nombre}</span>
        <span className={styles.sku}>
          {sku}
          {presentacion && ` • ${presentacion}`}
        </span>
        {incompleta && (
          <select
            className={styles.causa}
            data-control-size="compact"
            aria-label={`Motivo del faltante de ${nombre}`}
            value={causaNovedad}
            onChange={({ target }) => {
              const elegida = CAUSAS_FALTANTE.find(({ causa }) => causa === target.value);
              if (elegida) panel.despachar({ tipo: "causaCambiada", posicion, causa: elegida.causa });
            }}
          >
            {CAUSAS_FALTANTE.map(({ causa, label }) => (
              <option key={causa} value={causa}>
                {label}
              </option>
            ))}
          </select>
        )}
      </td>
      <td>
        <CampoCantidad
          fueraDeLimites="seAjusta"
          className={styles.cantidad}
          max={cantidadSolicitada}
          data-control-size="standard"
          aria-label={`Cantidad entregada de ${nombre}`}
          value={cantidadEntregada}
          onFocus={({ target }) => target.select()}
          onValueChange={(cantidad) => panel.despachar({ tipo: "cantidadCambiada", posicion, cantidad })}
        />
        <span className={styles.solicitada}>/{cantidadSolicitada}</span>
      </td>
      <td>{importe(valor)}</td>
    </tr>
  );
}
