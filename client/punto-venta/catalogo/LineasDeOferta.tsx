import type { LineaOferta } from "#domain/comercial/motor";
import { formatoCantidadPos, formatoDineroPos } from "#domain/punto-venta/formato";
import { esAgrupada } from "#domain/punto-venta/ventaConOfertas";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { usePos } from "../caja/mostrador";
import styles from "./catalogo.module.css";

/** What offers add to a sale: gifts, combos and kits. */
export function LineasDeOferta({
  lineas,
  bloqueada,
}: {
  lineas: readonly LineaOferta[];
  bloqueada: boolean;
}) {
  return lineas
    .filter((linea) => linea.esBonificacion || esAgrupada(linea))
    .map((linea) => (
      <LineaDeOferta key={linea.oferta_grupo_id ?? linea.sku} linea={linea} bloqueada={bloqueada} />
    ));
}

function LineaDeOferta({ linea, bloqueada }: { linea: LineaOferta; bloqueada: boolean }) {
  const { despachar } = usePos().mostrador;
  const { nombre = "", unidades, subtotal, componentes = [], oferta_aplicada_id: ofertaId = "" } = linea;
  return (
    <li className={styles.linea} data-oferta>
      <div className={styles.producto}>
        <span className={styles.nombreLinea}>{nombre}</span>
        <span className={styles.dato}>
          {linea.esBonificacion
            ? `${formatoCantidadPos(unidades)} unidades bonificadas`
            : componentes.map(({ sku, qty = 1 }) => `${sku} × ${formatoCantidadPos(qty)}`).join(" · ")}
        </span>
      </div>
      <div className={styles.cantidades}>
        {esAgrupada(linea) && (
          <CampoCantidad
            className={styles.cantidad}
            data-control-size="compact"
            aria-label={`Cantidad de combo ${nombre}`}
            value={unidades}
            min={1}
            max={1_000_000}
            disabled={bloqueada}
            onValueChange={(cantidad) => despachar({ tipo: "combosCambiados", ofertaId, unidades: cantidad })}
          />
        )}
        <strong className={styles.importe}>{formatoDineroPos(subtotal)}</strong>
      </div>
    </li>
  );
}
