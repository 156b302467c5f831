/*
 * Puts a whole dashboard together: it selects the cards of the current view, gathers their data,
 * and draws header, notices and grid, or the builder in place of the cards while one is open. The
 * chosen view and the edit state feed the selection; the selection feeds the data hooks, and these
 * give each card its measure and sources. Cards may appear a few at a time, and in the home view
 * they report back so that the caller learns once that the screen is ready. Much of what goes to
 * the cards is memoised, because they are too.
 */
import { BarChart3, Plus } from "lucide-react";
import { Suspense, useCallback, useEffect, useMemo, useRef, useState } from "react";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import { VISTAS_KPI, type VistaKpi } from "#domain/kpi/definiciones/presentacion";
import { metricContractTag } from "#domain/kpi/tablero/firmaDeTarjeta";
import {
  acentoDePrimera,
  deCategoria,
  encabezadoDeTablero,
  selectDashboardCards,
  type TarjetaDeTablero,
} from "#domain/kpi/tablero/tarjetasDeVista";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { joinClasses } from "../../ui/joinClasses";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { hasTodayKpiCard, restoreTodayKpiCards } from "../local/tarjetasDelDia";
import { RejillaDeTarjetas } from "../tarjetas/Rejilla";
import { CabeceraDeTablero } from "./CabeceraDeTablero";
import { ConstructorDeTablero } from "./ConstructorDeTablero";
import { GuardarOrden } from "./ControlesDeEdicion";
import type { EntornoDeTablero } from "./entorno";
import { KpiDashboardCard } from "./KpiDashboardCard";
import type { KpiDashboardViewProps } from "./propiedades";
import { useInicio } from "./useInicio";
import "./tablero.css";
import { useAparicionGradual } from "./useAparicionGradual";
import { useDatosDeTablero } from "./useDatosDeTablero";
import { useEdicionDeLugares } from "./useEdicionDeLugares";
import { useEdicionDeTablero } from "./useEdicionDeTablero";
import { useTiempoDeDibujo } from "./useTiempoDeDibujo";
import { useVistaDeTablero } from "./useVistaDeTablero";

/** A dashboard: the cards of a view with their figures, and for those who may, the means to arrange them. */
export function KpiDashboardView(props: KpiDashboardViewProps) {
  const { kpis, setKpis, filterMode, currentUserId, forcedContextId } = props;
  // The right to edit is the presence of the setter; there is no separate flag.
  const puedeEditar = setKpis !== undefined;
  const hoy = useTodayKey();
  const telefono = useViewportBelow(769);
  const eleccion = useVistaDeTablero(props);
  const { contexto, ambito, vista, elegida, categoria, irA } = eleccion;
  const enInicio = vista === "INICIO";
  const enAnalisis = vista === "CHARTS";

  // From here on the cards are read from edicion.kpis and not from the props, so what is drawn is
  // what the edit state holds.
  const edicion = useEdicionDeTablero({ kpis, setKpis, vista, elegida, enCelular: telefono, irA });
  const { editando, dispositivo, obra, abrir } = edicion;
  // Whoever arranges the cards of phones sees them as a phone shows them.
  const enCelular = editando ? dispositivo === "mobile" : telefono;
  // The category narrows only the charts view; in other views the selection is returned as it
  // comes. Everything the selection reads must be among the dependencies, or the grid would keep
  // showing old cards.
  const mostradas = useMemo(() => {
    const elegidas = selectDashboardCards(edicion.kpis, {
      vista,
      contexto,
      ambito,
      puedeEditar,
      enCelular,
      vistaFija: filterMode,
      editando,
      usuarioId: currentUserId,
    });
    return vista === "CHARTS" ? elegidas.filter(deCategoria(categoria)) : elegidas;
  }, [
    edicion.kpis,
    vista,
    contexto,
    ambito,
    puedeEditar,
    enCelular,
    filterMode,
    currentUserId,
    categoria,
    editando,
  ]);
  // Kept as one array while the selection is the same: useAsentadas has it as an effect
  // dependency, and a new array on each render would run that check every time.
  const visibles = useMemo(() => mostradas.map(({ tarjeta }) => tarjeta.id), [mostradas]);

  // Gives the edit record by position in mostradas, so the index passed to it has to come from
  // that same list.
  const edicionDe = useEdicionDeLugares(edicion, { visibles, enCelular });

  // A priority dashboard is the global one or one fixed to a view. Through the entorno this also
  // keeps the "kpi-card--lejana" class off its cards.
  const prioritario = contexto === "GLOBAL" || filterMode !== undefined;
  const datos = useDatosDeTablero(props, {
    mostradas,
    contexto,
    ambito,
    enInicio,
    enAnalisis,
    prioritario,
    hoy,
  });
  const { entorno, medidaDe, fuentesDe, reintentar: reintentarDatos } = datos;
  const inicio = useInicio(props, { enInicio, hoy, edicion: datos.edicion });
  const { aspecto } = inicio;
  const { stats, ready, hasValue, error } = inicio.figuras;
  // The figures are listed one by one as dependencies so that the record changes only when one of
  // them does. Built anew on each render, it would defeat the memo of every card.
  const deInicio = useMemo(
    () => (enInicio ? { stats, ready, hasValue, error, appearance: aspecto } : null),
    [enInicio, stats, ready, hasValue, error, aspecto],
  );

  // Nothing is awaited outside the home view or before there are any cards: a check over an empty
  // list is true, and the notice would go out at once.
  const alAsentar = useAsentadas(visibles, enInicio && kpis.length > 0, props.onInitialReady);
  const yaCalculadas = useCalculadasHoy(entorno, mostradas);
  // The first text names the list being drawn, so another category counts as another list. Charts
  // ask for 1 card at first on a phone and 2 on wider screens, and other views for 4. Nothing is
  // gradual while arranging, when all cards must be there to be moved, nor when today's figures
  // are already at hand.
  const dibujadas = useAparicionGradual(
    [contexto, forcedContextId, ambito, vista, categoria].join("|"),
    mostradas.length,
    {
      gradual: !editando && !yaCalculadas,
      inicial: enAnalisis ? (telefono ? 1 : 2) : 4,
      porCuadro: enAnalisis ? 1 : 2,
    },
  );
  useTiempoDeDibujo(
    [filterMode, contexto, forcedContextId, ambito].join("|"),
    mostradas.length,
    entorno.datos.visits,
  );

  // The first card sets the accent of the home view. If it is a summary card, the background of
  // its icon in the saved appearance is passed along; an empty view falls back to an empty
  // definition.
  const deResumen = enInicio ? resumenDeInicio(mostradas[0]?.definicion ?? {}) : undefined;
  const encabezado = encabezadoDeTablero({
    vistaFija: filterMode,
    elegida,
    contexto,
    ambito,
    puedeEditar,
    nombre: props.forcedContextName ?? "",
    acentoDeInicio: enInicio
      ? acentoDePrimera(mostradas[0], deResumen && aspecto[deResumen].iconBackgroundColor)
      : "",
  });

  // Undefined leaves a data attribute out, so styles can test its mere presence. The phone mark is
  // set only while the phone order is being arranged, not whenever the screen is small.
  return (
    <section
      className={joinClasses("kpi-dashboard", !props.hideHeader && "global-view-container")}
      data-colores-fijos
      data-editando={editando || undefined}
      data-vista-celular={(editando && enCelular) || undefined}
      style={{ "--kpi-view-accent": encabezado.acento }}
    >
      {!props.hideHeader && (
        <CabeceraDeTablero
          tablero={props}
          encabezado={encabezado}
          vista={eleccion}
          edicion={edicion}
          telefono={telefono}
        />
      )}
      {obra ? (
        <Suspense fallback={null}>
          <ConstructorDeTablero
            obra={obra}
            tablero={props}
            vista={eleccion}
            edicion={edicion}
            inicio={inicio}
            enCelular={enCelular}
          />
        </Suspense>
      ) : (
        <>
          {enInicio && error && hasValue && (
            <Aviso alReintentar={inicio.figuras.reintentar}>
              No se pudieron actualizar los indicadores locales.
            </Aviso>
          )}
          {datos.faltanPedidos && (
            <Aviso alReintentar={reintentarDatos}>
              Los pedidos no están en este dispositivo, y sin ellos no hay indicadores al día.
            </Aviso>
          )}
          {datos.fallaronPedidos && (
            <Aviso alReintentar={reintentarDatos}>
              No se pudieron consultar los pedidos locales para los indicadores.
            </Aviso>
          )}
          {datos.fallaronRutas && (
            <Aviso alReintentar={reintentarDatos}>
              No se pudo actualizar el catálogo local de rutas para los indicadores.
            </Aviso>
          )}
          {mostradas.length === 0 && !editando && (
            <SinTarjetas
              porLlegar={props.porLlegar.indicadores}
              puedeEditar={puedeEditar}
              vistaFija={filterMode}
            />
          )}
          <RejillaDeTarjetas>
            {mostradas.slice(0, dibujadas).map((tarjeta, indice) => {
              // Taken once and used twice, so that the card and its sources come from the same
              // measure. The key carries the view as well as the id: the same card in another view
              // is mounted afresh, and the period it was showing does not follow it there.
              const medida = medidaDe(tarjeta);
              return (
                <KpiDashboardCard
                  key={`${vista}:${tarjeta.tarjeta.id}`}
                  tarjeta={tarjeta}
                  medida={medida}
                  indice={indice}
                  entorno={entorno}
                  inicio={deInicio}
                  alAsentar={alAsentar}
                  {...fuentesDe(medida)}
                  reintentar={reintentarDatos}
                  edicion={edicionDe(indice)}
                />
              );
            })}
            {editando && (
              <ZonaDeAgregar
                soloGraficos={enAnalisis}
                alAgregar={(grafico) => abrir({ tipo: "nueva", grafico })}
              />
            )}
          </RejillaDeTarjetas>
          {editando && telefono && <GuardarOrden edicion={edicion} acento={encabezado.acento} />}
        </>
      )}
    </section>
  );
}

/** Whether the device has a figure of today for every card of a person: then all of them are drawn at once. */
function useCalculadasHoy(
  { fuente, contextoId: userId, ambito: viewScope }: EntornoDeTablero,
  mostradas: readonly TarjetaDeTablero[],
): boolean {
  // Only a local source has a scope to look in. With any other the hook answers false, and the
  // cards come gradually.
  const scopeHash = fuente.tipo === "local" ? fuente.scopeHash : null;
  // Holds which scope was restored and not just that one was. After a change from "a" to "b" the
  // answer is false until "b" has been restored too, though "a" is still stored here.
  const [restaurado, setRestaurado] = useState("");
  useEffect(() => {
    if (!scopeHash) return;
    // A failure is only logged: the state stays as it was, and the dashboard goes on without the
    // shortcut.
    restoreTodayKpiCards(scopeHash).then(
      () => setRestaurado(scopeHash),
      (error: unknown) => console.warn("[KPI] No fue posible recuperar las tarjetas locales:", error),
    );
  }, [scopeHash]);
  // The stored cards are looked up only when a dependency changes, which is why the end of the
  // restoring has to be state. One card without a figure of today is enough for false; the
  // contract tag is part of the question, so a figure kept under another tag does not count.
  return useMemo(
    () =>
      scopeHash !== null &&
      scopeHash === restaurado &&
      mostradas.every(({ definicion, tarjeta: { id, fieldKey } }) =>
        hasTodayKpiCard(scopeHash, {
          cardId: id,
          fieldKey,
          definition: metricContractTag(definicion),
          userId,
          viewScope,
        }),
      ),
    [scopeHash, restaurado, mostradas, userId, viewScope],
  );
}

/** Tells once that every card of the home view shows its figure or says why not. */
function useAsentadas(ids: readonly string[], espera: boolean, avisar: (() => void) | undefined) {
  // Refs and not state: a card that settles must not draw the whole dashboard again.
  const asentadas = useRef(new Set<string>());
  const avisado = useRef(false);
  // Written on every render so that mirar, which never changes, still reads the latest values.
  // That keeps alAsentar the same function, and the cards do not repeat their effects or lose
  // their memo.
  const actual = useRef({ ids, espera, avisar });
  actual.current = { ids, espera, avisar };
  const mirar = useCallback(() => {
    const { ids: todas, espera: falta, avisar: decir } = actual.current;
    // Every id of the selection must have settled, including cards not drawn yet: with 6 cards and
    // 4 on screen, the notice waits for the other 2.
    if (avisado.current || !falta || !decir || !todas.every((id) => asentadas.current.has(id))) return;
    // Marked before the frame is requested, so another card settling in between cannot send a
    // second notice.
    avisado.current = true;
    requestAnimationFrame(decir);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: fewer cards may be those that are there already
  useEffect(mirar, [ids, espera]);
  const alAsentar = useCallback(
    (id: string, asentada: boolean) => {
      // The set is updated before the check, or the last card to settle would not be counted. A
      // card that goes back to loading is taken out again.
      if (asentada) asentadas.current.add(id);
      else asentadas.current.delete(id);
      mirar();
    },
    [mirar],
  );
  // With nobody to tell, the cards receive undefined and skip their reports.
  return avisar ? alAsentar : undefined;
}

/**
 * Stands above the grid without replacing it, so the cards stay in view while the reader decides
 * to try again.
 */
function Aviso({ alReintentar, children }: { alReintentar: () => void; children: string }) {
  return (
    <p className="kpi-dashboard-alert" role="alert">
      {children}
      <BotonAccion onClick={alReintentar}>Reintentar</BotonAccion>
    </p>
  );
}

function SinTarjetas({
  porLlegar,
  puedeEditar,
  vistaFija,
}: {
  porLlegar: boolean;
  puedeEditar: boolean;
  vistaFija: VistaKpi | undefined;
}) {
  const { has } = usePermissions();
  // While the cards are still on their way, the view must not claim to be empty.
  if (porLlegar) {
    return (
      <Vacia>
        <PorLlegar lista="los indicadores" />
      </Vacia>
    );
  }
  return (
    <div className="kpi-dashboard-empty">
      <BarChart3 size={28} aria-hidden />
      <h2>Aún no hay indicadores en esta vista</h2>
      <p>{comoAgregar()}</p>
    </div>
  );

  // The order of the cases matters: whoever can edit here is told how to do it here, even on a
  // fixed view. Next comes the person with the permission but without the means on this screen,
  // and last the one who can only wait for an administrator.
  function comoAgregar(): string {
    if (puedeEditar) return "Elige «Editar vista seleccionada» para agregar el primero.";
    // This screen only shows the view; it is arranged elsewhere.
    if (vistaFija && has("kpi:editar_config")) {
      return `Agrégalo en «Indicadores», vista «${VISTAS_KPI[vistaFija].nombre}».`;
    }
    return "Cuando un administrador agregue alguno, aparecerá aquí.";
  }
}

/**
 * Only reports which kind was asked for; the caller opens the builder with that answer. The charts
 * view offers just the chart.
 */
function ZonaDeAgregar({
  soloGraficos,
  alAgregar,
}: {
  soloGraficos: boolean;
  alAgregar: (grafico: boolean) => void;
}) {
  // These texts are also the keys and the test for the kind: "Agregar gráfico" sends true and
  // "Agregar Chart" sends false, which leads to the indicator builder. A change of wording has to
  // be made in the comparison below as well.
  const titulos = soloGraficos ? ["Agregar gráfico"] : ["Agregar Chart", "Agregar gráfico"];
  return (
    <div className="kpi-add-zone">
      {titulos.map((titulo) => (
        <button
          key={titulo}
          type="button"
          className="kpi-add-card"
          data-control-size="custom"
          onClick={() => alAgregar(titulo === "Agregar gráfico")}
        >
          <Plus size={20} aria-hidden />
          <strong>{titulo}</strong>
          <span>Nuevo indicador</span>
        </button>
      ))}
    </div>
  );
}
