/*
 * Draws an opened ranking as numbered rows under a heading, with a total for some rankings and
 * small lines of extra data below each name. The kind of ranking steers the three helpers. Nothing
 * here sorts, so the numbers are right only if the rows arrive with the largest first.
 */
import { formatCop } from "#domain/dinero";
import { type FilaDeRanking, type FilaDeSegmento, SIN_NOMBRE } from "#domain/kpi/graficos/hechosDePunto";
import { enPorcentaje, formatDecimalEsCo } from "#domain/kpi/numeros";
import { contar } from "#domain/numero";
import type { Ranking } from "./fichas";
import { PERIOD_SHORT_LABELS } from "./periodosCortos";

/**
 * The two shapes are told apart by their fields: a row with percentage is a segment, and the other
 * kind has units.
 */
type Fila = FilaDeRanking | FilaDeSegmento;

/** The list that a tile opens: who or what stands behind its figure, the largest first. */
export function ListaDeRanking({
  ranking,
  filas,
  period,
  alCerrar,
}: {
  ranking: Ranking;
  filas: readonly Fila[];
  period: string;
  alCerrar: () => void;
}) {
  // Rows are keyed by name, so a name must not appear twice. Ranks 1 to 3 get the leading badge.
  return (
    <div className="kpi-detail-block kpi-detail-ranking">
      <header>
        <h4>{tituloDe(ranking, PERIOD_SHORT_LABELS.get(period) ?? period)}</h4>
        <button type="button" data-control-size="compact" onClick={alCerrar}>
          Ocultar Lista
        </button>
      </header>
      {resumenDe(ranking, filas)}
      <ol className="kpi-detail-rows">
        {filas.map((fila, indice) => (
          <li key={fila.name}>
            <i className="kpi-rank-badge" data-leading={indice < 3}>
              {indice + 1}
            </i>
            <span>
              {fila.name}
              {lineasDe(ranking, fila).map((linea) => (
                <small key={linea}>{linea}</small>
              ))}
            </span>
            <strong>{formatCop(fila.amount)}</strong>
          </li>
        ))}
      </ol>
    </div>
  );
}

/**
 * There is no default, so under strict checks a new ranking doesn't compile until it has a title.
 */
function tituloDe(ranking: Ranking, periodo: string): string {
  switch (ranking) {
    case "clientes":
      return `Ranking Clientes (${periodo})`;
    case "vendedores":
      return "Ranking de Vendedores para este Producto";
    case "productos":
      return `Productos Vendidos (${periodo})`;
    case "segmentos":
      return `Ranking Segmentos (${periodo})`;
  }
}

/**
 * Two products with 3 units for 30,000 and 2 units for 20,000 give 5 units and 50,000. Clients and
 * sellers get no total.
 */
function resumenDe(ranking: Ranking, filas: readonly Fila[]) {
  const importe = formatCop(filas.reduce((total, { amount }) => total + amount, 0));
  if (ranking === "segmentos") return <p className="kpi-detail-sum">Total filtro: {importe}</p>;
  if (ranking !== "productos") return null;
  const unidades = filas.reduce((total, fila) => total + ("units" in fila ? fila.units : 0), 0);
  return (
    <p className="kpi-detail-sum">
      Total: {formatDecimalEsCo(unidades)} Unds • {importe}
    </p>
  );
}

/**
 * An empty text stands for what isn't known, and the filters drop it so that no blank line is
 * drawn.
 */
function lineasDe(ranking: Ranking, fila: Fila): string[] {
  if ("percentage" in fila) {
    const { percentage, clients, orders, topZona } = fila;
    return [
      enPorcentaje(percentage),
      clients > 0 ? contar(clients, "cliente") : "",
      orders > 0 ? contar(orders, "factura") : "",
      topZona === SIN_NOMBRE ? "" : `Zona: ${topZona}`,
    ].filter(Boolean);
  }
  const unidades = contar(fila.units, "Unidad", "Unidades");
  // A row sums many sales: only a product has one packaging, and only a client one place.
  if (ranking === "productos") return [fila.presentacion, unidades].filter(Boolean);
  // Sellers show units alone. A client with a city but no hood shows the city without a dash.
  if (ranking !== "clientes") return [unidades];
  return [unidades, [fila.city, fila.hood].filter(Boolean).join(" - ")].filter(Boolean);
}
