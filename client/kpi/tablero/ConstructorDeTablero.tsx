/*
 * Chooses the editor for the card under construction and takes its result to the right place.
 * Summary cards of the home view have an editor of their own and save only their appearance; other
 * cards open in the chart builder or the indicator builder and are saved through guardarTarjeta.
 * Cancelling closes the editor by setting the open work to null.
 */
import { useRef } from "react";
import type { TarjetaDeResumen } from "#domain/kpi/definiciones/inicio";
import { VISTAS_KPI } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import {
  CATEGORIAS_DE_GRAFICOS,
  type CategoriaDeGraficos,
  deCategoria,
  presentarTarjeta,
} from "#domain/kpi/tablero/tarjetasDeVista";
import { aTexto } from "#domain/texto";
import { newKpiId } from "../../services/kpi";
import { lazyView } from "../../shell/lazyView";
import { InicioSummaryCardEditor } from "../inicio/InicioSummaryCardEditor";
import type { KpiDashboardViewProps } from "./propiedades";
import type { Constructor, EdicionDeTablero } from "./useEdicionDeTablero";
import type { Inicio } from "./useInicio";
import type { VistaDeTablero } from "./useVistaDeTablero";

/**
 * Both builders are loaded on demand, so those who only read a dashboard do not download them. The
 * caller has to keep a Suspense around this component for the wait.
 */
const KpiBuilderCard = lazyView(() => import("../constructores/indicador/KpiBuilderCard"));
const ChartBuilderCard = lazyView(() => import("../constructores/grafico/ChartBuilderCard"));

/**
 * One shared array: a literal as the default would be a new prop value on every render.
 */
const SIN_REGLAS: readonly never[] = [];

/** In the place of the cards: the one that is being made or changed. */
export function ConstructorDeTablero({
  obra,
  tablero: { kpis, adminUsers, remuneracionRules = SIN_REGLAS },
  vista: { vista, elegida, elegirCategoria },
  edicion: { abrir, reabrir, guardarTarjeta },
  inicio: { figuras, aspecto, guardarAspecto },
  enCelular,
}: {
  obra: Constructor;
  tablero: KpiDashboardViewProps;
  vista: VistaDeTablero;
  edicion: EdicionDeTablero;
  inicio: Inicio;
  enCelular: boolean;
}) {
  // Deleted by somebody else, it is still the one that is being changed here: saving brings it back.
  const ultima = useRef<DefinicionKpi>(undefined);
  // Only work of type "tarjeta" looks for a stored card. For a new one or a summary nothing
  // matches, and guardada stays undefined.
  const guardada = kpis.find(({ id }) => obra.tipo === "tarjeta" && id === obra.id) ?? ultima.current;
  ultima.current = guardada;
  // The answer to a new card may be lost: saved again it is the same one.
  const id = useRef("");
  const onCancel = () => abrir(null);
  if (obra.tipo === "resumen") {
    return (
      <InicioSummaryCardEditor
        cardId={obra.id as TarjetaDeResumen}
        stats={figuras.stats}
        appearance={aspecto}
        onCancel={onCancel}
        onSave={async (nuevo) => {
          // The editor closes before the saving ends. If the saving reports failure, the same work
          // is opened again.
          abrir(null);
          if (!(await guardarAspecto(nuevo))) reabrir(obra);
        }}
      />
    );
  }
  const onSave = async (editada: DefinicionKpi) => {
    // A stored card keeps its id. A new one gets an id at its first save, and the ref holds it for
    // any later try.
    id.current ||= aTexto(editada.id) || newKpiId();
    const nueva = await guardarTarjeta({ ...editada, id: id.current });
    // After a save in the charts view, the dashboard moves to the category of the saved chart,
    // which might otherwise be filtered out of sight. A save that returns nothing moves nothing.
    const categoria = nueva && vista === "CHARTS" ? categoriaDe(aTexto(nueva.fieldKey)) : undefined;
    if (categoria) elegirCategoria(categoria);
  };
  // The editor starts from the definition as this view and device present it, not from the stored
  // record.
  const editada = guardada && presentarTarjeta(guardada, vista, enCelular).definicion;
  // An existing card decides by itself: a fieldKey such as "chart_x" opens the chart builder even
  // without isChart. Only a new card goes by the button that was pressed.
  const esGrafico = editada
    ? editada.isChart === true || aTexto(editada.fieldKey).startsWith("chart_")
    : obra.tipo === "nueva" && obra.grafico;
  if (esGrafico) {
    const nuevo = { [VISTAS_KPI[elegida].campo]: true };
    return <ChartBuilderCard chart={editada ?? nuevo} onSave={onSave} onCancel={onCancel} />;
  }
  const targetRole = elegida === "vendedor" ? "vendedor" : "ALL";
  return (
    <KpiBuilderCard
      kpi={editada ?? { targetRole, context: "VENDEDOR" }}
      initialContext={elegida}
      adminUsers={adminUsers}
      remuneracionRules={remuneracionRules}
      onSave={onSave}
      onCancel={onCancel}
    />
  );
}

/**
 * Presents a bare card with just this key and tries it against each category in order. The first
 * that accepts it wins; if none does, the result is undefined and the category stays as it was.
 */
function categoriaDe(fieldKey: string): CategoriaDeGraficos | undefined {
  const tarjeta = presentarTarjeta({ fieldKey }, "CHARTS", false);
  return CATEGORIAS_DE_GRAFICOS.find(({ clave }) => deCategoria(clave)(tarjeta))?.clave;
}
