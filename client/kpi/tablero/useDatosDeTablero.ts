import { useCallback, useDeferredValue, useEffect, useMemo, useReducer, useState } from "react";
import type { DocumentRecord } from "#domain/documents";
import { type CommercialCycle, resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import type { VisitaKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import type { KpiScopeType } from "#domain/kpi/indicadores";
import { clientsFingerprint } from "#domain/kpi/lectura/clientes";
import { esVisitaDePersona } from "#domain/kpi/lectura/personas";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import {
  cardDataSources,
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
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { subscribeMaterializedRevision } from "../resumenes";
import type { EntornoDeTablero, EstadoDeFuente, FuenteDeTablero } from "./entorno";
import type { KpiDashboardViewProps } from "./propiedades";
import { useActividadDeTablero } from "./useActividadDeTablero";
import { type Lista, useAuditorias, useManifiestos, useRutas, useZonas } from "./useFuentes";
import { usePedidosDeTablero } from "./usePedidosDeTablero";
import type { FuentesPropias } from "./useRegistrosDeTarjeta";

export interface DatosDeTablero {
  entorno: EntornoDeTablero;
  ciclo: CommercialCycle;
  disponibilidad: (definicion: DefinicionKpi) => Disponibilidad;
  fuentesDe: (definicion: DefinicionKpi) => FuentesPropias;
  /** Names the present summaries. */
  edicion: string;
  reintentar: () => void;
  /** The figures come from the device's orders, and it has none. */
  faltanPedidos: boolean;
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
const CATALOGO_MS = 10_000;

/** Brings the records that the shown cards are computed from, and no others. */
export function useDatosDeTablero(props: KpiDashboardViewProps, situacion: SituacionDeDatos): DatosDeTablero {
  const { mostradas, contexto, ambito, enInicio, enAnalisis, prioritario, hoy } = situacion;
  const { isActive: activo = true, localFirstOrders, localFirstCardScopeHash = null, onNavigate } = props;
  const { ordersOnDevice = null, achievements: incentivos = SIN_REGISTROS } = props;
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

  const conResumenes = !personal || props.preferMaterializedData === true;
  const alcance: KpiScopeType = personal ? "VENDOR" : "GLOBAL";
  const pideFuente = (fuente: "pedidos" | "visitas") =>
    !enLocal &&
    con((definicion) => cardDataSources(definicion, alcance, conResumenes, incentivos).includes(fuente));
  const leenSusPedidos = contexto === "USER" || enInicio;
  const dePedidos = usePedidosDeTablero(props, {
    definiciones,
    leenSusPedidos,
    hoy,
    faltanPublicados: pideFuente("pedidos"),
  });
  const pedidos = dePedidos.registros;

  const actividad = useActividadDeTablero(props, {
    personal,
    persona,
    con,
    faltanPublicadas: pideFuente("visitas"),
  });
  const deVisitas = actividad.visitas;
  const visitas: readonly VisitaKpi[] = deVisitas.registros ?? props.allVisitas ?? SIN_REGISTROS;

  const clientes = useClientesConRuta(props.clientes, rutas.registros);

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
      visits: usuario ? visitas.filter((visita) => esVisitaDePersona(visita, usuario)) : visitas,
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

  // A company may have none.
  const sinProductos = useEsperaVencida(activo && catalogo.length === 0, 0, CATALOGO_MS);
  const estados: DatosLocales | DatosPublicados = enLocal
    ? {
        tipo: "local",
        leenSusPedidos,
        sinCopia: dePedidos.sinCopia,
        cabeceras: dePedidos.cabeceras,
        pedidos: dePedidos.estado,
        visitas: deVisitas.estado,
        catalogo: catalogo.length > 0 || sinProductos ? "lista" : "espera",
        contadores: actividad.contadores,
      }
    : {
        tipo: "publicada",
        ambito: alcance,
        conResumenes,
        incentivos,
        fuentes: {
          pedidos: dePedidos.estado,
          visitas: deVisitas.estado,
        },
      };

  const listas: readonly Lista<unknown>[] = [zonas, rutas, manifiestos, auditorias, deVisitas];
  return {
    entorno,
    ciclo,
    edicion: conocida ? `${conocida.generation}:${conocida.revision}` : "",
    faltanPedidos: enLocal && dePedidos.sinCopia,
    fallaronPedidos: dePedidos.fallaron,
    fallaronRutas: con(necesitaRutas) && rutas.estado === "fallo",
    disponibilidad: (definicion) => {
      const suya = disponibilidadDe(definicion, estados, rutas.estado);
      return suya === "lista" ? deListas(definicion) : suya;
    },
    fuentesDe: actividad.fuentesDe,
    reintentar: () => {
      dePedidos.reintentar();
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

/** Clients with the route that they are on now, where one can be told. */
function useClientesConRuta(
  clientes: KpiDashboardViewProps["clientes"],
  rutas: readonly DocumentRecord[] | null,
): KpiDashboardViewProps["clientes"] {
  return useMemo(() => {
    if (!rutas) return clientes;
    const indice = buildClientRouteIndex(rutas);
    return clientes.map((cliente) => {
      const ruta = uniqueRouteNameForClient(indice, cliente, { includeInactive: true });
      return ruta && ruta !== cliente.ruta ? { ...cliente, ruta } : cliente;
    });
  }, [clientes, rutas]);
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
