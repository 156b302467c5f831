/*
 * Picks the body of a card and what goes below it. cuerpoDeTarjeta settles on one name from the
 * model and the state of the view, a table turns that name into a component, and pieDeTarjeta
 * reads the same name to say whether goal bars, the description or the submetrics follow. The
 * entries of the table share one set of props, so a single line renders whichever was chosen.
 */
import type { ComponentType } from "react";
import { type CuerpoDeTarjeta, cuerpoDeTarjeta, pieDeTarjeta } from "#domain/kpi/tarjetas/cuerpo";
import type { ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { BarrasDeMeta, tieneBarras } from "./BarrasDeMeta";
import type { CuerpoProps, KpiCardContentProps } from "./contenido";
import "./cuerpos/cuerpos.css";
import { BalaDeCiclo, KpiCommercialCycleCard } from "./cuerpos/ciclo";
import { BarraSimple, DatoSimple } from "./cuerpos/datosSimples";
import { GraficoDeTarjeta } from "./cuerpos/GraficoDeTarjeta";
import { KpiClientLocationCard } from "./cuerpos/KpiClientLocationCard";
import { KpiZoneMiniMap } from "./cuerpos/KpiZoneMiniMap";
import { Clasificacion, DosLineas, FilasDeResultado, MejorRuta, ValorConMeta } from "./cuerpos/textos";
import { AnilloSegmentado, ArcoDoble, Circulo, Liquido, Medidor, Radar, Torta } from "./dibujos/anillos";
import { Bala, BarraSolida, Bloques, Columnas, Puntero } from "./dibujos/barras";
import { Dona, DonaSimple, EntregaPerfecta } from "./dibujos/donas";
import "./dibujos/dibujos.css";
import { KpiSubMetricsList } from "./KpiSubMetricsList";
import "./metas.css";

/**
 * The mapped type asks for a component for each name in CuerpoDeTarjeta: a name added in the
 * domain without an entry here fails the type check instead of rendering nothing. The two inline
 * components are made once, with the module, so they keep their identity between renders.
 */
const CUERPOS: { readonly [Cuerpo in CuerpoDeTarjeta]: ComponentType<CuerpoProps> } = {
  barras: BarrasDeMeta,
  clasificacion: Clasificacion,
  mejorRuta: MejorRuta,
  mejorZona: KpiZoneMiniMap,
  ubicacion: KpiClientLocationCard,
  cargando: () => <div className="kpi-card-loading" role="status" aria-label="Cargando indicador" />,
  sinMovimientos: () => (
    <p className="kpi-no-data is-tall" role="status">
      Sin movimientos para el período configurado
    </p>
  ),
  grafico: GraficoDeTarjeta,
  filas: FilasDeResultado,
  dosLineas: DosLineas,
  torta: Torta,
  liquido: Liquido,
  radar: Radar,
  anilloSegmentado: AnilloSegmentado,
  puntero: Puntero,
  bloques: Bloques,
  columnas: Columnas,
  arcoDoble: ArcoDoble,
  balaDeCiclo: BalaDeCiclo,
  bala: Bala,
  medidor: Medidor,
  circulo: Circulo,
  barraSolida: BarraSolida,
  dona: Dona,
  donaSimple: DonaSimple,
  entregaPerfecta: EntregaPerfecta,
  ciclo: KpiCommercialCycleCard,
  barraSimple: BarraSimple,
  datoSimple: DatoSimple,
  valor: ValorConMeta,
};

export function KpiCardBody({
  modelo,
  contenido,
}: {
  modelo: ModeloDeTarjeta;
  contenido: KpiCardContentProps;
}) {
  // Whether there are bars is asked on the client and handed in as a plain boolean; flags that
  // were left out count as false.
  const cuerpo = cuerpoDeTarjeta({
    modelo,
    conBarras: tieneBarras(modelo),
    cargando: contenido.isLoading ?? false,
    enAnalisis: contenido.isChartsAnalysisView ?? false,
  });
  // The capital matters: JSX takes a lower-case name for an HTML tag. When the name changes, say
  // from cargando to grafico, React mounts another component and the state of the former body is
  // gone.
  const Cuerpo = CUERPOS[cuerpo];
  const pie = pieDeTarjeta(cuerpo);
  const { description } = modelo.tarjeta;
  return (
    <>
      <Cuerpo modelo={modelo} contenido={contenido} />
      {pie.barras && <BarrasDeMeta modelo={modelo} />}
      {pie.nota && description && <p className="kpi-card-note">{description}</p>}
      {pie.submetricas && <KpiSubMetricsList modelo={modelo} />}
    </>
  );
}
