import { useCallback, useDeferredValue, useEffect, useMemo, useReducer, useState } from "react";
import { type CommercialCycle, resolveCommercialCycle } from "#domain/kpi/cicloComercial";
import { clientsFingerprint } from "#domain/kpi/clientes";
import { filterOrdersBySeller } from "#domain/kpi/consultaDePedidos";
import { personaDeVisita } from "#domain/kpi/contactos";
import type { PedidoKpi, VisitaKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { cardFieldKeys } from "#domain/kpi/definiciones/claves";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { canonicalMetricKey, isFastPathKpiSet, type KpiScopeType } from "#domain/kpi/indicadores";

import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import {
  cardDataSources,
  cardNeedsOrders,
  cuentaVisitas,
  esSoloInventario,
  headerOnlyOrderQuery,
  LOCAL_OPERATIONAL_KEYS,
  necesitaAuditorias,
  necesitaManifiestos,
  necesitaZonas,
  tieneClave,
} from "#domain/kpi/tablero/necesidades";
import type { DatosDeContexto } from "#domain/kpi/tablero/planDeTarjeta";
import {
  type DatosLocales,
  type DatosPublicados,
  type Disponibilidad,
  disponibilidadDe,
} from "#domain/kpi/tablero/preparacion";
import type { AmbitoDeVista, ContextoDeTablero, TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { buildClientRouteIndex, uniqueRouteNameForClient } from "#domain/rutas/pertenencia";
import { aTexto, enMinusculas } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import { useLocalOrdersSnapshot } from "../../data/pedidos";
import { useDailySalesTotals } from "../local/useDailySalesTotals";
import { useOperationalKpiTotals } from "../local/useOperationalKpiTotals";
import { subscribeMaterializedRevision } from "../resumenes";
import { useEsperaVencida } from "../useEsperaVencida";
import type { EntornoDeTablero, EstadoDeFuente, FuenteDeTablero } from "./entorno";
import type { KpiDashboardViewProps } from "./propiedades";
import {
  type Lista,
  useAuditorias,
  useManifiestos,
  usePedidosPublicados,
  useRutas,
  useVisitas,
  useZonas,
} from "./useFuentes";
import type { FuentesPropias } from "./useRegistrosDeTarjeta";

export interface DatosDeTablero {
  entorno: EntornoDeTablero;
  ciclo: CommercialCycle;
  disponibilidad: (definicion: DefinicionKpi) => Disponibilidad;
  fuentesDe: (definicion: DefinicionKpi) => FuentesPropias;
  /** Names the present summaries. */
  edicion: string;
  reintentar: () => void;
  /** The query of the device's orders has failed. */
  fallaronPedidos: boolean;
  /** The routes by which clients are told apart didn't come. */
  fallaronRutas: boolean;
}

export interface SituacionDeDatos {
  mostradas: readonly TarjetaDeTablero[];
  contexto: ContextoDeTablero;
  ambito: AmbitoDeVista;
  enInicio: boolean;
  enAnalisis: boolean;
  prioritario: boolean;
  hoy: Dia;
}

const SIN_REGISTROS: readonly never[] = [];
/** A phone that gets all orders of a company for the first time may need minutes. */
const PRIMERA_COPIA_MS = 300_000;
const CATALOGO_MS = 10_000;

/** Brings the records that the shown cards are computed from, and no others. */
export function useDatosDeTablero(props: KpiDashboardViewProps, situacion: SituacionDeDatos): DatosDeTablero {
  const { mostradas, contexto, ambito, enInicio, enAnalisis, prioritario, hoy } = situacion;
  const { isActive: activo = true, localFirstOrders, localFirstCardScopeHash = null, onNavigate } = props;
  const { ordersOnDevice = null } = props;
  const { kpis, allKpisForConfig, forcedContextId = "", forcedContextName = "" } = props;
  const adminUsers = useDeferredValue(props.adminUsers);
  const enLocal = localFirstOrders !== undefined;
  const personal = contexto === "USER" && ambito === "PERSONAL";

  const definiciones = useMemo(
    () =>
      mostradas
        .map(({ definicion }) => definicion)
        .filter((definicion) => !(enInicio && resumenDeInicio(definicion))),
    [mostradas, enInicio],
  );
  const con = (condicion: (definicion: DefinicionKpi) => boolean) => activo && definiciones.some(condicion);

  const ciclo = useMemo(
    () => resolveCommercialCycle(allKpisForConfig?.length ? allKpisForConfig : kpis, hoy),
    [allKpisForConfig, kpis, hoy],
  );
  const persona = useMemo(
    () => (contexto === "USER" ? personaDe(adminUsers, forcedContextId, forcedContextName) : null),
    [contexto, adminUsers, forcedContextId, forcedContextName],
  );
  const usuario = personal ? persona : null;

  // Lists that only some cards need.
  const zonas = useZonas(con(necesitaZonas));
  const rutas = useRutas(con(necesitaRutas));
  const manifiestos = useManifiestos(!enLocal && con(necesitaManifiestos));
  const auditorias = useAuditorias(con(necesitaAuditorias));

  // Orders, from the device wherever it has them.
  const conResumenes = !personal || props.preferMaterializedData === true;
  const alcance: KpiScopeType = personal ? "VENDOR" : "GLOBAL";
  const pideFuente = (fuente: "pedidos" | "visitas") =>
    !enLocal && con((definicion) => cardDataSources(definicion, alcance, conResumenes).includes(fuente));
  const delDispositivo = enLocal ? localFirstOrders : ordersOnDevice;
  const conPedidosPropios = enLocal || props.ordersOnDevice !== undefined;
  const paraPedidos = useMemo(() => {
    if (!enLocal) return SIN_REGISTROS;
    const lentas = definiciones.filter(
      (definicion) => cardNeedsOrders(definicion) && !esSoloInventario(definicion),
    );
    if (contexto !== "USER" && !enInicio) return lentas;
    return lentas.filter((definicion) => !isFastPathKpiSet(cardFieldKeys(definicion)));
  }, [enLocal, definiciones, contexto, enInicio]);
  const pidePedidos = enLocal ? paraPedidos.length > 0 : pideFuente("pedidos");
  const consulta = useMemo(() => headerOnlyOrderQuery(paraPedidos, hoy), [paraPedidos, hoy]);
  const locales = useLocalOrdersSnapshot(
    pidePedidos && conPedidosPropios ? delDispositivo : null,
    activo,
    consulta,
  );
  const publicados = usePedidosPublicados(pidePedidos && !conPedidosPropios);
  const pedidos: readonly PedidoKpi[] =
    (conPedidosPropios ? locales.orders : publicados.registros) ?? SIN_REGISTROS;

  // A seller's running counts.
  const cuenta = personal && enLocal;
  const conContadores = (definicion: DefinicionKpi) =>
    cuenta && canonicalMetricKey(definicion.fieldKey) === "op_visitas_total";
  const incentivos = props.achievements ?? SIN_REGISTROS;
  const pagaVisitas = incentivos.some(({ metricType }) => metricType === "VISITS_COUNT");
  const deBonos = (definicion: DefinicionKpi) =>
    pagaVisitas && tieneClave(definicion, (clave) => clave === "inc_bonos_ganados");
  const contadores = useOperationalKpiTotals(
    cuenta ? localFirstOrders : null,
    aTexto(persona?.id) || forcedContextId,
    aTexto(persona?.username) || forcedContextName,
    con((definicion) => conContadores(definicion) || (cuenta && deBonos(definicion))),
  );

  const deVisitas = useVisitas(
    enLocal
      ? con(
          (definicion) =>
            pideVisitas(definicion, conContadores(definicion)) || (!cuenta && deBonos(definicion)),
        )
      : pideFuente("visitas"),
  );
  const visitas: readonly VisitaKpi[] = deVisitas.registros ?? props.allVisitas ?? SIN_REGISTROS;

  const ventasPorDia = useDailySalesTotals(
    enLocal && !personal && con(esHistoriaDeVentas) ? localFirstOrders : null,
    activo,
  );

  const clientes = useMemo(() => {
    if (!rutas.registros) return props.clientes;
    const indice = buildClientRouteIndex(rutas.registros);
    return props.clientes.map((cliente) => {
      const ruta = uniqueRouteNameForClient(indice, cliente, { includeInactive: true });
      return ruta && ruta !== cliente.ruta ? { ...cliente, ruta } : cliente;
    });
  }, [props.clientes, rutas.registros]);

  const edicion = useEdicion(!enLocal && conResumenes);
  const estadoVisitas = estadoDe(deVisitas, deVisitas.registros !== null);
  const { conocida, sinEdicion, reintentar: reintentarEdicion } = edicion;
  const fuente = useMemo((): FuenteDeTablero => {
    if (enLocal) {
      const scopeHash = localFirstOrders?.access.scopeHash ?? localFirstCardScopeHash;
      return { tipo: "local", pedidos: localFirstOrders, scopeHash, visitas: estadoVisitas };
    }
    return { tipo: "publicada", pedidos: ordersOnDevice, conResumenes, edicion: conocida, sinEdicion };
  }, [
    enLocal,
    localFirstOrders,
    localFirstCardScopeHash,
    estadoVisitas,
    conResumenes,
    conocida,
    sinEdicion,
    ordersOnDevice,
  ]);

  const { catalogo, remuneracionRules, allComentarios, gastos } = props;
  const datos = useMemo(
    (): DatosDeContexto => ({
      hoy,
      catalogo,
      clientes,
      adminUsers,
      chartAnalysis: enAnalisis,
      userContext: usuario,
      globalPeds: pedidos,
      globalVisits: visitas,
      achievements: incentivos,
      peds: usuario ? filterOrdersBySeller(pedidos, aTexto(usuario.id), aTexto(usuario.username)) : pedidos,
      visits: usuario ? visitasDe(visitas, usuario) : visitas,
      remuneracionRules: remuneracionRules ?? SIN_REGISTROS,
      allComentarios: allComentarios ?? SIN_REGISTROS,
      gastos: gastos ?? SIN_REGISTROS,
      manifiestos: manifiestos.registros ?? SIN_REGISTROS,
      auditorias: auditorias.registros ?? SIN_REGISTROS,
      zonasDistribucion: zonas.registros ?? SIN_REGISTROS,
      routeAssignments: rutas.registros ?? SIN_REGISTROS,
      ...(contexto === "PROVIDER" && { providerId: forcedContextId, providerName: forcedContextName }),
    }),
    [
      hoy,
      catalogo,
      clientes,
      adminUsers,
      enAnalisis,
      usuario,
      pedidos,
      visitas,
      incentivos,
      remuneracionRules,
      allComentarios,
      gastos,
      manifiestos.registros,
      auditorias.registros,
      zonas.registros,
      rutas.registros,
      contexto,
      forcedContextId,
      forcedContextName,
    ],
  );

  const firmaDeRutas = useMemo(() => clientsFingerprint(clientes), [clientes]);
  const entorno = useMemo(
    (): EntornoDeTablero => ({
      hoy,
      activo,
      contexto,
      ambito,
      usuario,
      enInicio,
      enAnalisis,
      ciclo,
      datos,
      firmaDeRutas,
      prioritario,
      fuente,
      onNavigate,
      contextoId: forcedContextId,
      contextoNombre: forcedContextName,
    }),
    [
      hoy,
      activo,
      contexto,
      ambito,
      usuario,
      enInicio,
      enAnalisis,
      ciclo,
      datos,
      firmaDeRutas,
      prioritario,
      fuente,
      onNavigate,
      forcedContextId,
      forcedContextName,
    ],
  );

  const sinCopia = useEsperaVencida(
    activo && conPedidosPropios && delDispositivo === null,
    0,
    PRIMERA_COPIA_MS,
  );
  // A company may have none.
  const sinProductos = useEsperaVencida(activo && catalogo.length === 0, 0, CATALOGO_MS);
  const estadoPedidos = (listos: boolean): Disponibilidad =>
    listos ? "lista" : locales.error != null || sinCopia ? "fallo" : "espera";
  const estados: DatosLocales | DatosPublicados = enLocal
    ? {
        tipo: "local",
        leenSusPedidos: contexto === "USER" || enInicio,
        cabeceras: estadoPedidos(locales.headersReady),
        pedidos: estadoPedidos(locales.ready),
        visitas: deVisitas.estado,
        catalogo: catalogo.length > 0 || sinProductos ? "lista" : "espera",
        contadores: contadores.ready ? "lista" : contadores.error != null ? "fallo" : "espera",
      }
    : {
        tipo: "publicada",
        ambito: alcance,
        conResumenes,
        fuentes: {
          pedidos: conPedidosPropios ? estadoPedidos(locales.ready) : publicados.estado,
          visitas: deVisitas.estado,
        },
      };

  const listas: readonly Lista<unknown>[] = [zonas, rutas, manifiestos, auditorias, publicados, deVisitas];
  return {
    entorno,
    ciclo,
    edicion: conocida ? `${conocida.generation}:${conocida.revision}` : "",
    fallaronPedidos: pidePedidos && locales.error != null,
    fallaronRutas: con(necesitaRutas) && rutas.estado === "fallo",
    disponibilidad: (definicion) => {
      const suya = disponibilidadDe(definicion, estados, rutas.estado);
      return suya === "lista" ? deListas(definicion) : suya;
    },
    fuentesDe: (definicion) => ({
      contadores: conContadores(definicion) ? contadores : null,
      visitasDeBonos: cuenta && deBonos(definicion) ? contadores : null,
      ventasPorDia: !personal && esHistoriaDeVentas(definicion) && enLocal ? ventasPorDia : null,
    }),
    reintentar: () => {
      locales.retry();
      reintentarEdicion();
      for (const lista of listas) if (lista.estado === "fallo") lista.reintentar();
    },
  };

  function deListas(definicion: DefinicionKpi): Disponibilidad {
    if (necesitaAuditorias(definicion)) return auditorias.estado;
    return !enLocal && necesitaManifiestos(definicion) ? manifiestos.estado : "lista";
  }
}

function necesitaRutas(definicion: DefinicionKpi): boolean {
  return tieneClave(definicion, (clave) => clave === "ven_top_ruta" || clave.startsWith("chart_rutas_"));
}

function esHistoriaDeVentas({ fieldKey }: DefinicionKpi): boolean {
  return canonicalMetricKey(fieldKey) === "chart_historico_ventas";
}

function pideVisitas(definicion: DefinicionKpi, conContadores: boolean): boolean {
  return tieneClave(
    definicion,
    (clave) => cuentaVisitas(clave) && !(conContadores && LOCAL_OPERATIONAL_KEYS.has(clave)),
  );
}

function estadoDe({ estado }: Lista<unknown>, hay: boolean): EstadoDeFuente {
  if (hay) return "ready";
  return estado === "fallo" ? "error" : "loading";
}

/** Somebody whom the list of people lacks still has figures of his own. */
function personaDe(usuarios: readonly UsuarioKpi[], id: string, nombre: string): UsuarioKpi {
  return (
    usuarios.find((usuario) => aTexto(usuario.id) === id) ??
    usuarios.find(({ username }) => nombre !== "" && enMinusculas(username) === enMinusculas(nombre)) ?? {
      id,
      roleId: "",
      username: nombre || id || "Usuario",
    }
  );
}

/** Visits hold their person's id, and older ones only his name. */
function visitasDe<Visita extends object>(
  visitas: readonly Visita[],
  { id, username, displayName }: UsuarioKpi,
): Visita[] {
  const suyos = new Set([id, username, displayName].map(enMinusculas).filter((nombre) => nombre !== ""));
  return visitas.filter((visita) => suyos.has(enMinusculas(personaDeVisita(visita))));
}

/** Which figures the server has published. A card asks for its own anew whenever there are others. */
function useEdicion(siguen: boolean) {
  const [conocida, setConocida] = useState<EdicionDeResumenes | null>(null);
  const [fallo, setFallo] = useState(false);
  const [intento, otraVez] = useReducer((veces: number) => veces + 1, 0);
  const reintentar = useCallback(() => {
    setFallo(false);
    otraVez();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same again
  useEffect(() => {
    if (!siguen) return;
    return subscribeMaterializedRevision(
      ({ generation, revision }) => {
        setFallo(false);
        setConocida({ generation, revision });
      },
      (error) => {
        console.warn("[KPI] No fue posible escuchar la revisión materializada.", error);
        setFallo(true);
      },
    );
  }, [siguen, intento]);
  const vencida = useEsperaVencida(siguen && !conocida, intento);
  return { conocida, sinEdicion: !conocida && (fallo || vencida), reintentar };
}
