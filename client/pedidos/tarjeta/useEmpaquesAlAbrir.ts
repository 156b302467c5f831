import { useEffect, useRef } from "react";
import { isGiftLine } from "#domain/pedidos/lineas";
import { packagingIncrementPercent, repriceOrderLine } from "#domain/pedidos/precios";
import { RuleFailure } from "#domain/ruleFailure";
import type { ProductoDeCatalogo } from "../buscador/catalogo";
import type { PropsPedidoFactura } from "./propiedades";

/**
 * Prices once what depends on packagings: their increments may have changed since the order was begun. Only the lines
 * that they touch. A stored order keeps what was agreed, and whoever may set prices has set his.
 */
export function useEmpaquesAlAbrir(
  props: PropsPedidoFactura,
  porSku: ReadonlyMap<string, ProductoDeCatalogo>,
): void {
  const { isOrdenLocked = false, documentoElectronico, selected } = props;
  const { ordenActual, catalogo, porLlegar, empaquesConfig = [], facturaNum } = props;
  const { setOrdenActual, currentListaPrecios: lista = "" } = props;
  const { canEditPrice = false, isEditingFactura = false, saldoFavorPedidoId = "", listasEnOrden } = props;
  const ultima = useRef<string | null>(null);

  useEffect(() => {
    if (isOrdenLocked) {
      ultima.current = null;
      return;
    }
    const listo = selected && ordenActual.length > 0 && catalogo.length > 0 && !porLlegar?.productos;
    if (canEditPrice || isEditingFactura || saldoFavorPedidoId) return;
    if (documentoElectronico || !listo) return;
    const clave = JSON.stringify([selected.codigo, facturaNum, empaquesConfig]);
    if (clave === ultima.current) return;
    ultima.current = clave;

    setOrdenActual((antes) => {
      try {
        const despues = antes.map((linea) =>
          isGiftLine(linea) || packagingIncrementPercent(linea.empaque, empaquesConfig) > 0
            ? repriceOrderLine(linea, porSku.get(linea.sku), lista, empaquesConfig, listasEnOrden)
            : linea,
        );
        return JSON.stringify(despues) === JSON.stringify(antes) ? antes : despues;
      } catch (fallo) {
        // One packaging that is set up wrongly must not take the order down with it.
        if (fallo instanceof RuleFailure) return antes;
        throw fallo;
      }
    });
  });
}
