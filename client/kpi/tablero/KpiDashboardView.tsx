import { BarChart3, CircleDollarSign, Globe, House, Plus, Store } from "lucide-react";
import {
  lazy,
  type ReactNode,
  Suspense,
  startTransition,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { resumenDeInicio, type TarjetaDeResumen } from "#domain/kpi/definiciones/inicio";
import type { VistaKpi } from "#domain/kpi/definiciones/presentacion";
import { metricContractTag } from "#domain/kpi/tablero/firmaDeTarjeta";
import {
  type AmbitoDeVista,
  acentoDePrimera,
  CATEGORIAS_DE_GRAFICOS,
  type CategoriaDeGraficos,
  deCategoria,
  type EncabezadoDeTablero,
  encabezadoDeTablero,
  presentarTarjeta,
  selectDashboardCards,
  type TarjetaDeTablero,
  vistaInicial,
} from "#domain/kpi/tablero/tarjetasDeVista";
import { aTexto } from "#domain/texto";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { joinClasses } from "../../ui/joinClasses";
import { showError, showSuccess } from "../../ui/notifier";
import { BarraControles, BotonAccion, MarcoDesplazamiento } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import { hasTodayKpiCard, restoreTodayKpiCards } from "../local/tarjetasDelDia";
import { useTodayKey } from "../local/useTodayKey";
import { type InicioSummaryAppearance, normalizeInicioSummaryAppearance } from "../resumenes/apariencia";
import { InicioSummaryCardEditor } from "../resumenes/InicioSummaryCardEditor";
import { RejillaDeTarjetas } from "../tarjetas/Rejilla";
import { DispositivoAOrdenar, GuardarOrden } from "./ControlesDeEdicion";
import type { EntornoDeTablero } from "./entorno";
import { type EdicionDeLugar, KpiDashboardCard } from "./KpiDashboardCard";
import { MenuDeVistas } from "./MenuDeVistas";
import type { KpiDashboardViewProps } from "./propiedades";
import "./tablero.css";
import { useAparicionGradual } from "./useAparicionGradual";
import { useArrastre } from "./useArrastre";
import { useDatosDeTablero } from "./useDatosDeTablero";
import { type Destino, useEdicionDeTablero } from "./useEdicionDeTablero";
import { figurasContadas, metaDeInicio, useFigurasDeInicio } from "./useFigurasDeInicio";
import { useTiempoDeDibujo } from "./useTiempoDeDibujo";

const KpiBuilderCard = lazy(() => import("../constructores/indicador/KpiBuilderCard"));
const ChartBuilderCard = lazy(() => import("../constructores/grafico/ChartBuilderCard"));

const SIN_REGISTROS: readonly never[] = [];

/** A dashboard: the cards of a view with their figures, and for those who may, the means to arrange them. */
export function KpiDashboardView(props: KpiDashboardViewProps) {
  const { kpis, setKpis, filterMode, currentUserId, isActive = true } = props;
  const { forcedContextType: contexto = "GLOBAL", forcedContextName = "", forcedViewScope } = props;
  const puedeEditar = setKpis !== undefined;
  const hoy = useTodayKey();
  const telefono = useViewportBelow(769);

  const [elegida, setElegida] = useState(() => vistaInicial(filterMode, contexto));
  const [categoria, setCategoria] = useState<CategoriaDeGraficos>("ventas");
  const [ambitoElegido, setAmbito] = useState<AmbitoDeVista>(contexto === "USER" ? "PERSONAL" : "GLOBAL");
  const ambito = forcedViewScope ?? ambitoElegido;
  const vista: VistaKpi = filterMode ?? (contexto === "USER" && ambito === "GLOBAL" ? "VENTAS" : elegida);
  const enInicio = vista === "INICIO";
  const enAnalisis = vista === "CHARTS";
  const irA = ({ vista: otra, categoria: otraCategoria }: Destino) =>
    startTransition(() => {
      setElegida(otra);
      if (otraCategoria) setCategoria(otraCategoria);
    });

  // Whoever arranges the cards of phones sees them as a phone shows them.
  const [dispositivoEditado, setDispositivoEditado] = useState<boolean | null>(null);
  const enCelular = dispositivoEditado ?? telefono;
  const mostradas = useMemo(() => {
    const elegidas = selectDashboardCards(kpis, {
      vista,
      contexto,
      ambito,
      puedeEditar,
      enCelular,
      vistaFija: filterMode,
      yaElegidas: props.acceptProvidedKpis === true,
      usuarioId: currentUserId,
    });
    return vista === "CHARTS" ? elegidas.filter(deCategoria(categoria)) : elegidas;
  }, [
    kpis,
    vista,
    contexto,
    ambito,
    puedeEditar,
    enCelular,
    filterMode,
    props.acceptProvidedKpis,
    currentUserId,
    categoria,
  ]);
  const visibles = useMemo(() => mostradas.map(({ tarjeta }) => tarjeta.id), [mostradas]);

  const edicion = useEdicionDeTablero({ kpis, setKpis, vista, elegida, visibles, enCelular: telefono, irA });
  const { editando, dispositivo, obra, abrir, mover, guardando, eliminar } = edicion;
  const deDispositivo = editando ? dispositivo === "mobile" : null;
  if (deDispositivo !== dispositivoEditado) setDispositivoEditado(deDispositivo);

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
  const { entorno, disponibilidad, fuentesDe, reintentar: reintentarDatos } = datos;

  // The four figures of the home view.
  const { adminUsers, remuneracionRules = SIN_REGISTROS, allKpisForConfig } = props;
  const deConfiguracion = allKpisForConfig?.length ? allKpisForConfig : kpis;
  const metaMensual = useMemo(
    () => (enInicio ? metaDeInicio(deConfiguracion, hoy, { adminUsers, remuneracionRules }) : 0),
    [enInicio, deConfiguracion, hoy, adminUsers, remuneracionRules],
  );
  // The same figures on every dashboard of a device that has all that they count.
  const { ordersOnDevice, visitsDataStatus } = props;
  const cuentaTodo = visitsDataStatus === "ready" || figurasContadas(ordersOnDevice, hoy) !== null;
  const delDispositivo = cuentaTodo ? (ordersOnDevice ?? undefined) : undefined;
  const figuras = useFigurasDeInicio({
    activas: enInicio && isActive,
    hoy,
    metaMensual,
    pedidos: props.localFirstOrders === undefined ? delDispositivo : props.localFirstOrders,
    visitas: props.allVisitas ?? SIN_REGISTROS,
    estadoVisitas: props.visitsDataStatus ?? "ready",
    edicion: datos.edicion,
  });
  const [aspecto, guardarAspecto] = useAspectoDeInicio(props);
  const { stats, ready, hasValue, error } = figuras;
  const inicio = useMemo(
    () => (enInicio ? { stats, ready, hasValue, error, appearance: aspecto } : null),
    [enInicio, stats, ready, hasValue, error, aspecto],
  );

  const alAsentar = useAsentadas(visibles, enInicio && kpis.length > 0, props.onInitialReady);

  const yaCalculadas = useCalculadasHoy(entorno, mostradas);
  const gradual = !editando && !yaCalculadas;
  const dibujadas = useAparicionGradual(
    [contexto, props.forcedContextId, ambito, vista, categoria].join("|"),
    mostradas.length,
    { gradual, inicial: enAnalisis ? (telefono ? 1 : 2) : 4, porCuadro: enAnalisis ? 1 : 2 },
  );

  useTiempoDeDibujo(
    [filterMode, contexto, props.forcedContextId, ambito].join("|"),
    mostradas.length,
    entorno.datos.peds,
    entorno.datos.visits,
  );

  const arrastre = useArrastre(mover, guardando);
  const alMover = useCallback((indice: number, paso: number) => mover(indice, indice + paso), [mover]);
  const alEditar = useCallback(
    ({ definicion, tarjeta }: TarjetaDeTablero) => {
      const resumen = resumenDeInicio(definicion);
      abrir(resumen ? { tipo: "resumen", id: resumen } : { tipo: "tarjeta", id: tarjeta.id });
    },
    [abrir],
  );
  const alEliminar = useCallback(({ tarjeta }: TarjetaDeTablero) => eliminar(tarjeta.id), [eliminar]);
  const ultimo = mostradas.length - 1;
  const edicionDe = useMemo(() => {
    if (!editando) return () => null;
    const comun = { enCelular, arrastrable: !guardando, alMover, alEditar, alEliminar, arrastre };
    const lugares: readonly EdicionDeLugar[] = [
      { ...comun, puedeSubir: false, puedeBajar: !guardando && ultimo > 0 },
      { ...comun, puedeSubir: !guardando, puedeBajar: !guardando },
      { ...comun, puedeSubir: !guardando && ultimo > 0, puedeBajar: false },
    ];
    return (indice: number) => lugares[indice === 0 ? 0 : indice === ultimo ? 2 : 1] ?? null;
  }, [editando, enCelular, guardando, alMover, alEditar, alEliminar, arrastre, ultimo]);

  const deResumen = enInicio ? resumenDeInicio(mostradas[0]?.definicion ?? {}) : undefined;
  const encabezado = encabezadoDeTablero({
    vistaFija: filterMode,
    elegida,
    contexto,
    ambito,
    puedeEditar,
    nombre: forcedContextName,
    usuario: forcedContextName,
    acentoDeInicio: enInicio
      ? acentoDePrimera(mostradas[0], deResumen && aspecto[deResumen].iconBackgroundColor)
      : "",
  });
  const conMenu = puedeEditar && contexto !== "USER" && filterMode !== "CHARTS";
  const conAmbito = contexto === "USER" && !props.hideScopeSwitch && !forcedViewScope;
  const conAcciones = props.headerScopeAction || conAmbito || conMenu || filterMode === "CHARTS";

  const guardarEnConstructor = async (editada: object) => {
    const guardada = await edicion.guardarTarjeta({ ...editada });
    const nueva = guardada && enAnalisis ? categoriaDe(aTexto(guardada.fieldKey)) : undefined;
    if (nueva) setCategoria(nueva);
  };

  return (
    <section
      className={joinClasses("kpi-dashboard", !props.hideHeader && "global-view-container")}
      data-colores-fijos
      data-editando={editando || undefined}
      data-vista-celular={(editando && enCelular) || undefined}
      style={{ "--kpi-view-accent": encabezado.acento }}
    >
      {!props.hideHeader && (
        <AdminViewHeader
          title={props.customTitle ?? encabezado.titulo}
          subtitle={encabezado.subtitulo}
          icon={props.headerIcon ?? <IconoDeVista icono={encabezado.icono} />}
          color={encabezado.acento}
          mobileActionsBelow={!props.inlineScopeSwitch}
          actions={
            conAcciones && (
              <>
                {props.headerScopeAction}
                {conAmbito && (
                  <CambioDeAmbito
                    ambito={ambito}
                    alCambiar={(nuevo) => startTransition(() => setAmbito(nuevo))}
                  />
                )}
                {filterMode === "CHARTS" && (
                  <BarraDeCategorias categoria={categoria} alElegir={setCategoria} />
                )}
                {conMenu && editando && telefono && <DispositivoAOrdenar edicion={edicion} />}
                {conMenu && (
                  <BarraControles
                    integrada
                    menu={
                      <MenuDeVistas
                        elegida={elegida}
                        categoria={categoria}
                        edicion={edicion}
                        enCelular={telefono}
                        acento={encabezado.acento}
                        editable={props.kpisReady !== false}
                      />
                    }
                    acciones={
                      editando &&
                      !telefono && (
                        <>
                          <DispositivoAOrdenar edicion={edicion} />
                          {!obra && <GuardarOrden edicion={edicion} acento={encabezado.acento} />}
                        </>
                      )
                    }
                  />
                )}
              </>
            )
          }
        />
      )}
      {obra ? (
        <Suspense fallback={null}>{abrirConstructor()}</Suspense>
      ) : (
        <>
          {enInicio && error && hasValue && (
            <Aviso alReintentar={figuras.reintentar}>
              No se pudieron actualizar los indicadores locales.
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
          {mostradas.length === 0 && !editando && <SinTarjetas puedeEditar={puedeEditar} />}
          <RejillaDeTarjetas>
            {mostradas.slice(0, dibujadas).map((tarjeta, indice) => {
              const suya = disponibilidad(tarjeta.definicion);
              return (
                <KpiDashboardCard
                  key={`${vista}:${tarjeta.tarjeta.id}`}
                  tarjeta={tarjeta}
                  indice={indice}
                  entorno={entorno}
                  inicio={inicio}
                  alAsentar={alAsentar}
                  {...fuentesDe(tarjeta.definicion)}
                  listo={suya === "lista"}
                  fallo={suya === "fallo"}
                  reintentar={reintentarDatos}
                  edicion={edicionDe(indice)}
                />
              );
            })}
            {editando && <ZonaDeAgregar alAgregar={(grafico) => abrir({ tipo: "nueva", grafico })} />}
          </RejillaDeTarjetas>
          {editando && telefono && <GuardarOrden edicion={edicion} acento={encabezado.acento} />}
        </>
      )}
    </section>
  );

  function abrirConstructor(): ReactNode {
    const cancelar = () => abrir(null);
    if (obra?.tipo === "resumen") {
      const cardId = obra.id as TarjetaDeResumen;
      return (
        <InicioSummaryCardEditor
          cardId={cardId}
          stats={stats}
          appearance={aspecto}
          onCancel={cancelar}
          onSave={async (nuevo) => {
            abrir(null);
            if (!(await guardarAspecto(nuevo))) abrir(obra);
          }}
        />
      );
    }
    const guardada = obra?.tipo === "tarjeta" ? kpis.find(({ id }) => id === obra.id) : undefined;
    const editada = guardada && presentarTarjeta(guardada, vista, enCelular).definicion;
    const esGrafico = editada
      ? editada.isChart === true || aTexto(editada.fieldKey).startsWith("chart_")
      : obra?.tipo === "nueva" && obra.grafico;
    const comun = { onSave: guardarEnConstructor, onCancel: cancelar };
    if (esGrafico) return <ChartBuilderCard chart={editada} {...comun} />;
    const targetRole = elegida === "vendedor" ? "vendedor" : "ALL";
    return (
      <KpiBuilderCard
        kpi={editada ?? { targetRole, context: "VENDEDOR" }}
        initialContext={elegida}
        adminUsers={adminUsers}
        remuneracionRules={remuneracionRules}
        {...comun}
      />
    );
  }
}

function categoriaDe(fieldKey: string): CategoriaDeGraficos | undefined {
  const tarjeta = presentarTarjeta({ fieldKey }, "CHARTS", false);
  return CATEGORIAS_DE_GRAFICOS.find(({ clave }) => deCategoria(clave)(tarjeta))?.clave;
}

/** The look of the home view's four cards: changed at once, and changed back when it can't be stored. */
function useAspectoDeInicio({
  inicioSummaryAppearance,
  onSaveInicioSummaryAppearance,
}: KpiDashboardViewProps): [InicioSummaryAppearance, (nuevo: InicioSummaryAppearance) => Promise<boolean>] {
  const [propio, setPropio] = useState<InicioSummaryAppearance | null>(null);
  const guardado = useMemo(
    () => normalizeInicioSummaryAppearance(inicioSummaryAppearance),
    [inicioSummaryAppearance],
  );
  const guardar = async (nuevo: InicioSummaryAppearance) => {
    setPropio(nuevo);
    try {
      await onSaveInicioSummaryAppearance?.(nuevo);
      showSuccess("Cambio aplicado correctamente");
      return true;
    } catch (error) {
      console.error("Error guardando apariencia de Inicio:", error);
      showError("No fue posible guardar la apariencia de la tarjeta");
      return false;
    } finally {
      // From here on the stored one counts, whoever changes it next.
      setPropio(null);
    }
  };
  return [propio ?? guardado, guardar];
}

/** Whether the device has a figure of today for every card of a person: then all of them are drawn at once. */
function useCalculadasHoy(
  { fuente, contexto, contextoId: userId, ambito: viewScope }: EntornoDeTablero,
  mostradas: readonly TarjetaDeTablero[],
): boolean {
  const scopeHash = fuente.tipo === "local" && contexto === "USER" ? fuente.scopeHash : null;
  const [restaurado, setRestaurado] = useState("");
  useEffect(() => {
    if (!scopeHash) return;
    restoreTodayKpiCards(scopeHash).then(
      () => setRestaurado(scopeHash),
      (error: unknown) => console.warn("[KPI] No fue posible recuperar las tarjetas locales:", error),
    );
  }, [scopeHash]);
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
  const asentadas = useRef(new Set<string>());
  const avisado = useRef(false);
  const actual = useRef({ ids, espera, avisar });
  actual.current = { ids, espera, avisar };
  const mirar = useCallback(() => {
    const { ids: todas, espera: falta, avisar: decir } = actual.current;
    if (avisado.current || !falta || !decir || !todas.every((id) => asentadas.current.has(id))) return;
    avisado.current = true;
    requestAnimationFrame(decir);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: fewer cards may be those that are there already
  useEffect(mirar, [ids, espera]);
  const alAsentar = useCallback(
    (id: string, asentada: boolean) => {
      if (asentada) asentadas.current.add(id);
      else asentadas.current.delete(id);
      mirar();
    },
    [mirar],
  );
  return avisar ? alAsentar : undefined;
}

function IconoDeVista({ icono }: { icono: EncabezadoDeTablero["icono"] }) {
  switch (icono) {
    case "graficos":
      return <BarChart3 aria-hidden />;
    case "inicio":
      return <House aria-hidden />;
    case "cliente":
      return <Store aria-hidden />;
    case "dinero":
      return <CircleDollarSign aria-hidden />;
    case "vendedor":
      return KPI_ICON_MAP.get("LuAxe");
    case "empresa":
      return <Globe aria-hidden />;
  }
}

function BarraDeCategorias({
  categoria,
  alElegir,
}: {
  categoria: CategoriaDeGraficos;
  alElegir: (categoria: CategoriaDeGraficos) => void;
}) {
  return (
    <MarcoDesplazamiento
      as="nav"
      className="kpi-views-menu kpi-chart-categories"
      aria-label="Categorías de gráficos"
    >
      {CATEGORIAS_DE_GRAFICOS.map(({ clave, nombre, color }) => (
        <BotonAccion
          key={clave}
          activo={clave === categoria}
          style={{ "--menu-vista-activo": color }}
          onClick={() => startTransition(() => alElegir(clave))}
        >
          {nombre}
        </BotonAccion>
      ))}
    </MarcoDesplazamiento>
  );
}

function CambioDeAmbito({
  ambito,
  alCambiar,
}: {
  ambito: AmbitoDeVista;
  alCambiar: (ambito: AmbitoDeVista) => void;
}) {
  return (
    <fieldset className="kpi-edit-devices" aria-label="Alcance de indicadores">
      <BotonAccion tono="azulClaro" activo={ambito === "PERSONAL"} onClick={() => alCambiar("PERSONAL")}>
        Mi Desempeño
      </BotonAccion>
      <BotonAccion tono="verdeBrillante" activo={ambito === "GLOBAL"} onClick={() => alCambiar("GLOBAL")}>
        Ventas
      </BotonAccion>
    </fieldset>
  );
}

function Aviso({ alReintentar, children }: { alReintentar: () => void; children: string }) {
  return (
    <p className="kpi-dashboard-alert" role="alert">
      {children}
      <BotonAccion onClick={alReintentar}>Reintentar</BotonAccion>
    </p>
  );
}

function SinTarjetas({ puedeEditar }: { puedeEditar: boolean }) {
  return (
    <div className="kpi-dashboard-empty">
      <BarChart3 size={28} aria-hidden />
      <h2>Aún no hay indicadores en esta vista</h2>
      <p>
        {puedeEditar
          ? "Elige «Editar vista seleccionada» para agregar el primero."
          : "Cuando un administrador agregue alguno, aparecerá aquí."}
      </p>
    </div>
  );
}

function ZonaDeAgregar({ alAgregar }: { alAgregar: (grafico: boolean) => void }) {
  return (
    <div className="kpi-add-zone">
      {(["Agregar Chart", "Agregar gráfico"] as const).map((titulo) => (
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
