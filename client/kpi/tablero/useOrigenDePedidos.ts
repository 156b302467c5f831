import { useMemo } from "react";
import type { Disponibilidad } from "#domain/kpi/tablero/necesidades";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import type { OrigenDePedidos } from "./entorno";
import { usePedidosPublicados } from "./useFuentes";

/** A phone that gets all orders of a company for the first time may need minutes. */
const PRIMERA_COPIA_MS = 300_000;

/** Where the cards of a dashboard read orders: on the device, else among those that were published. */
export function useOrigenDePedidos({
  piden,
  delVendedor,
}: {
  /** A card on the screen is computed from orders. */
  piden: boolean;
  /** A phone's figures go by its own orders alone. */
  delVendedor: boolean;
}): { origen: OrigenDePedidos; reintentar: () => void } {
  const suyos = usePedidosDelDispositivo();
  const reintentarCopia = suyos.estado === "en-camino" ? suyos.reintentar : null;
  const sinCopia = reintentarCopia !== null;
  const publicados = usePedidosPublicados(piden && sinCopia && !delVendedor);
  const tarda = useEsperaVencida(piden && suyos.estado === "en-camino", 0, PRIMERA_COPIA_MS);

  const delDispositivo = suyos.estado === "aqui" ? suyos.pedidos : null;
  const dePublicados = sinCopia && !delVendedor ? publicados.registros : null;
  let estado: Disponibilidad = tarda || sinCopia ? "fallo" : "espera";
  if (sinCopia && !delVendedor) estado = publicados.estado;
  if (suyos.estado === "aqui") estado = "lista";
  if (suyos.estado === "no-los-ve") estado = "vedada";
  const origen = useMemo(
    () => ({ delDispositivo, publicados: dePublicados, estado }),
    [delDispositivo, dePublicados, estado],
  );
  return {
    origen,
    reintentar: () => {
      reintentarCopia?.();
      if (publicados.estado === "fallo") publicados.reintentar();
    },
  };
}
