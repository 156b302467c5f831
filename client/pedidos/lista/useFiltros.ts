import { useEffect, useState } from "react";
import { sessionScope } from "../../services";

export const POR_PASO = 50;

/** All states in which the office has still to decide. */
export const POR_REVISAR = "POR REVISAR";

const SIN_FILTROS = { texto: "", estado: "", limite: POR_PASO };

/** The filters with which this list begins when it is opened next. */
let siguiente: { lista: string; filtros: typeof SIN_FILTROS } | null = null;

const listaDe = (vendedorId: string, clienteId: string) =>
  JSON.stringify([sessionScope(), vendedorId, clienteId]);

/** Who opens an order out of a list comes back to the same search: the order takes the list's place. */
export function useFiltros(vendedorId: string, clienteId: string) {
  const lista = listaDe(vendedorId, clienteId);
  const [filtros, setFiltros] = useState(siguiente?.lista === lista ? siguiente.filtros : SIN_FILTROS);
  useEffect(() => {
    siguiente = null;
  }, []);
  const dejar = () => {
    siguiente = { lista, filtros };
  };
  return { ...filtros, setFiltros, dejar };
}

/** For whoever is sent to the office's orders because some of them wait for a decision. */
export function empezarPorRevisar(): void {
  siguiente = { lista: listaDe("", ""), filtros: { ...SIN_FILTROS, estado: POR_REVISAR } };
}
