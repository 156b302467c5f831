/*
 * Draws the panel that opens under a chart once something on it has been touched. The point first
 * goes through useConTransacciones, which hands it back at once and again later with its
 * transactions added. One memo then derives a shared context, from which the headline, the tiles,
 * the audit blocks and the lists take their figures, so they agree on point and period. The only
 * state held here is which ranking is open: a tile's toggle sets it and the list at the bottom
 * reads it.
 */
import { useMemo, useState } from "react";
import { formatCop } from "#domain/dinero";
import { hechosDeAuditoria } from "#domain/kpi/graficos/auditorias";
import { formatDayLabel } from "#domain/kpi/graficos/etiquetas";
import { hechosDePunto, segmentRows, topSegmentText } from "#domain/kpi/graficos/hechosDePunto";
import { getChartPeriodRange } from "#domain/kpi/graficos/periodosGrafico";
import { type ChartDataPoint, primerDetalle } from "#domain/kpi/graficos/punto";
import { puntoEnRango } from "#domain/kpi/graficos/puntoEnRango";
import { aTexto, primerTexto } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import { bringIntoSight } from "../../../ui/bringIntoSight";
import type { Grafico } from "../useGrafico";
import { BloquesDeAuditoria } from "./BloquesDeAuditoria";
import { CabeceraDeDetalle } from "./CabeceraDeDetalle";
import "./detalle.css";
import { type ContextoDeFichas, cifraPrincipal, fichasDePunto, type Ranking } from "./fichas";
import { KpiDetailCard } from "./KpiDetailCard";
import { ListaDeRanking } from "./ListaDeRanking";
import { useConTransacciones } from "./useConTransacciones";

/** Under a chart on a card: what the touched bar, row or slice is made of. */
export function DetalleDePunto({
  grafico,
  punto: tocado,
  alCerrar,
}: {
  grafico: Grafico;
  /**
   * The point as the chart has it, before transactions are added or the period is applied.
   */
  punto: ChartDataPoint;
  alCerrar: () => void;
}) {
  const { clave, preparacion, colores, unidad } = grafico;
  const { punto: completo, cargando } = useConTransacciones(tocado);
  // Null means that no list is open. A single value for the whole panel means that opening one
  // ranking closes another.
  const [abierto, setAbierto] = useState<Ranking | null>(null);
  // Opening or closing a list doesn't repeat this work, because abierto isn't among the
  // dependencies.
  const { contexto, segmentos } = useMemo(() => {
    const rango = getChartPeriodRange(preparacion.periodo);
    // An audit point keeps all that it came with, while others are passed through puntoEnRango
    // first. What follows must read this punto and not the touched one.
    const punto = clave.isPdv ? completo : puntoEnRango(completo, rango);
    // Worked out once and used twice: for the text of the top segment and as the rows of the
    // segment list.
    const filas = segmentRows(punto);
    const detalle = primerDetalle(punto);
    // This local hechos is the whole context, and its field of the same name holds just the facts
    // of the point. The date falls back to the point's label when the first detail gives no text
    // for it.
    const hechos: ContextoDeFichas = {
      punto,
      category: clave.category,
      kpiField: clave.kpiField,
      unidad,
      deCliente: colores.deCliente,
      hechos: hechosDePunto(punto, clave.category, rango),
      auditoria: hechosDeAuditoria(punto, clave.kpiField, rango),
      topSegmento: topSegmentText(punto, clave.category, filas),
      fecha: formatDayLabel(aTexto(detalle.fecha) || punto.label),
      baseColor: colores.baseColor,
    };
    return { contexto: hechos, segmentos: filas };
  }, [completo, preparacion, clave, colores, unidad]);

  const { punto, hechos, auditoria } = contexto;
  // The keys are the values of Ranking, so a tile's ranking picks its rows directly. A ranking
  // without rows leaves its tile without a toggle.
  const rankings = {
    clientes: hechos.clientes,
    productos: hechos.productos,
    vendedores: hechos.vendedores,
    segmentos,
  };
  const principal = cifraPrincipal(contexto);
  // The history starts at the second record: three details give two rows, and one or none gives no
  // block.
  const historial = punto.details.slice(1);

  // bringIntoSight keeps the same identity between renders, so React calls it when the section
  // mounts and not on each redraw, as it would an inline arrow. Tiles are keyed by label, so
  // labels must be unique within a category.
  return (
    <section ref={bringIntoSight} className="kpi-point-detail" style={{ "--detalle": colores.baseColor }}>
      <CabeceraDeDetalle
        rotulo={colores.deCliente ? "Detalle (Cliente)" : "Detalle"}
        titulo={punto.label}
        alCerrar={alCerrar}
      />
      {cargando && (
        <p className="kpi-detail-loading" role="status">
          Cargando detalle completo...
        </p>
      )}
      <p className="kpi-detail-headline">
        <span className="kpi-detail-headline-caption">{principal.rotulo}</span>
        <strong className="kpi-detail-headline-value">{principal.valor}</strong>
      </p>
      <ul className="kpi-detail-cards">
        {fichasDePunto(contexto).map(({ icono, label, valor, color, ranking }) => (
          <KpiDetailCard
            key={label}
            iconType={icono}
            label={label}
            value={valor}
            color={color}
            isExpanded={ranking !== undefined && abierto === ranking}
            onInfoClick={
              ranking && rankings[ranking].length > 0
                ? () => setAbierto(abierto === ranking ? null : ranking)
                : undefined
            }
          />
        ))}
      </ul>
      {clave.isPdv && <BloquesDeAuditoria kpiField={clave.kpiField} auditoria={auditoria} />}
      {historial.length > 0 && (
        <div className="kpi-detail-block">
          <h4>Historial de Transacciones</h4>
          <ul className="kpi-detail-rows">
            {historial.map((registro, indice) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: these records have no other name
              <li key={indice}>
                <span>
                  {primerTexto(registro, ["descripcion", "nombre"]) || `Registro ${indice + 1}`}
                  <small>{diaEscrito(primerTexto(registro, ["fecha", "info"]))}</small>
                </span>
                {registro.valor !== undefined && <strong>{formatCop(registro.valor)}</strong>}
              </li>
            ))}
          </ul>
        </div>
      )}
      {abierto && (
        <ListaDeRanking
          ranking={abierto}
          filas={rankings[abierto]}
          period={preparacion.periodo.period}
          alCerrar={() => setAbierto(null)}
        />
      )}
    </section>
  );
}
