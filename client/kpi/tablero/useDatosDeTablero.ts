/*
 * Gathers what the cards of a dashboard are computed from, and returns it as one environment with
 * functions that give each card its measure and its sources. The shown cards are measured first,
 * and those measures decide which lists, counters and orders are loaded. The records are then
 * joined in `datos` and that in `entorno`, both memoized so that they stay the same objects until
 * an input changes. `fuente` points to the device's orders in the USER context and to the
 * published edition in the others, which `useEdicion` follows by subscription. The state of each
 * list becomes an availability, and a single `reintentar` serves all the sources.
 */
import { useCallback, useDeferredValue, useEffect, useMemo, useReducer, useRef, useState } from "react";
import { comprasComoGastos } from "#domain/compras/comoGastos";
import { resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { ListaDeKpi } from "#domain/kpi/indicadores";
import { clientesEnRuta, clientsFingerprint } from "#domain/kpi/lectura/clientes";
import { esVisitaDePersona } from "#domain/kpi/lectura/personas";
import { seSabenLosPagos } from "#domain/kpi/pago";
import type { EdicionDeResumenes } from "#domain/kpi/tablero/cifraMostrada";
import {
  type MedidaDeTarjeta,
  medirTarjeta,
  type SituacionDeMedida,
} from "#domain/kpi/tablero/medidaDeTarjeta";
import { type Disponibilidad, disponibilidadDeListas, peorDe } from "#domain/kpi/tablero/necesidades";
import type { AlcanceDeCifra } from "#domain/kpi/tablero/peticionDeResumen";
import type { DatosDeContexto } from "#domain/kpi/tablero/planDeTarjeta";
import type { AmbitoDeVista, ContextoDeTablero, TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { COMMENTS_PERMISSIONS } from "#domain/permisos/grupos";
import { aTexto, enMinusculas } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { useLocalOrdersSnapshot } from "../../data/pedidos";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { useDailySalesTotals } from "../local/useDailySalesTotals";
import { useOperationalKpiTotals } from "../local/useOperationalKpiTotals";
import { subscribeMaterializedRevision } from "../resumenes";
import type { EntornoDeTablero, FuenteDeTablero } from "./entorno";
import type { KpiDashboardViewProps } from "./propiedades";
import type { FuentesDeTarjeta } from "./useCifraDeTarjeta";
import { useAuditorias, useGastos, useManifiestos, useRutas, useVisitas, useZonas } from "./useFuentes";
import { useOrigenDePedidos } from "./useOrigenDePedidos";

export interface DatosDeTablero {
  entorno: EntornoDeTablero;
  medidaDe: (tarjeta: TarjetaDeTablero) => MedidaDeTarjeta;
  fuentesDe: (medida: MedidaDeTarjeta) => Omit<FuentesDeTarjeta, "reintentar">;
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

/**
 * What the view has settled before data is brought: the cards on show, whose figures they are, and
 * the day they are reckoned from.
 */
export interface SituacionDeDatos {
  mostradas: readonly TarjetaDeTablero[];
  contexto: ContextoDeTablero;
  ambito: AmbitoDeVista;
  enInicio: boolean;
  enAnalisis: boolean;
  prioritario: boolean;
  hoy: Dia;
}

/**
 * One shared empty array stands in for whatever is absent. A new `[]` in each render would count
 * as a changed dependency and rebuild `datos` and `entorno` every time.
 */
const SIN_REGISTROS: readonly never[] = [];

/** Brings the records that the shown cards are computed from, and no others. */
export function useDatosDeTablero(props: KpiDashboardViewProps, situacion: SituacionDeDatos): DatosDeTablero {
  const { mostradas, contexto, ambito, enInicio, enAnalisis, prioritario, hoy } = situacion;
  const { localFirstCardScopeHash = null, onNavigate } = props;
  const { achievements: incentivos, achievementsReady } = props;
  const { hasAny } = usePermissions();
  const { kpis, allKpisForConfig, forcedContextId = "", forcedContextName = "" } = props;
  const { catalogo, porLlegar } = props;
  const remuneracionRules = props.remuneracionRules ?? SIN_REGISTROS;
  // React may render with the former list of people first and take up the new one at lower
  // priority, so a long list doesn't hold up the page.
  const adminUsers = useDeferredValue(props.adminUsers);
  const delVendedor = contexto === "USER";
  const personal = delVendedor && ambito === "PERSONAL";

  // An absent or empty `allKpisForConfig` falls back to `kpis`.
  const ciclo = useMemo(
    () => resolveCommercialCycle(allKpisForConfig?.length ? allKpisForConfig : kpis, hoy),
    [allKpisForConfig, kpis, hoy],
  );
  // Only the personal scope has a person. Elsewhere `usuario` is null, which makes the scope
  // GLOBAL and leaves the visits unfiltered.
  const usuario = useMemo(
    () => (personal ? personaDe(adminUsers, forcedContextId, forcedContextName) : null),
    [personal, adminUsers, forcedContextId, forcedContextName],
  );
  const alcance = useMemo(() => alcanceDe(usuario), [usuario]);

  const { ambito: deQuien } = alcance;
  // A change in any of these dependencies makes a new measurer with nothing remembered, so all
  // cards are measured again. Inputs that don't alter a measure must stay out of the list.
  const medidaDe = useMemo(
    () =>
      medidor({
        hoy,
        ciclo,
        usuario,
        remuneracionRules,
        ambito: deQuien,
        conResumenes: contexto !== "PROVIDER" && !delVendedor,
        conContadores: personal,
        incentivos,
        enAnalisis,
      }),
    [
      hoy,
      ciclo,
      usuario,
      remuneracionRules,
      deQuien,
      contexto,
      delVendedor,
      personal,
      incentivos,
      enAnalisis,
    ],
  );
  // On the home view the cards that `resumenDeInicio` recognizes are left out, so they don't cause
  // any list to be loaded.
  const medidas = useMemo(
    () =>
      mostradas
        .filter(({ definicion }) => !(enInicio && resumenDeInicio(definicion)))
        .map((tarjeta) => medidaDe(tarjeta)),
    [mostradas, enInicio, medidaDe],
  );
  // One card that needs a list is enough to bring it. The hooks below run in every render, as
  // React demands, and this flag tells them whether the list is wanted.
  const usa = (lista: ListaDeKpi) => medidas.some(({ necesidades }) => necesidades.listas.has(lista));

  // Lists that only some cards need.
  const zonas = useZonas(usa("zonas"));
  const rutas = useRutas(usa("rutas"));
  const manifiestos = useManifiestos(usa("manifiestos"));
  const auditorias = useAuditorias(usa("auditorias"));
  const visitas = useVisitas(usa("visitas"));
  const gastos = useGastos(usa("gastos"));
  // Whoever reads figures gets both, unless they can't be had.
  const sinCatalogo = useEsperaVencida(usa("catalogo") && porLlegar.productos);
  // The wait runs only while a card needs the incentives and they aren't ready. Once it has run
  // out, `estados` reports a failure instead of waiting on.
  const sinIncentivos = useEsperaVencida(usa("incentivos") && !achievementsReady);

  const { origen, reintentar: reintentarOrigen } = useOrigenDePedidos({
    piden: medidas.some(({ necesidades }) => necesidades.pedidos !== null),
    delVendedor,
  });
  // Charts that need all orders appear one after the other: what they will read is read at once.
  const completos = useLocalOrdersSnapshot(
    medidas.some(({ necesidades: { pedidos } }) => pedidos && Object.keys(pedidos).length === 0)
      ? origen.delDispositivo
      : null,
  );
  // Counting is limited to the personal scope: elsewhere the hook gets null for the orders, and
  // the last argument tells it whether any card counts at all.
  const contadores = useOperationalKpiTotals(
    personal ? origen.delDispositivo : null,
    aTexto(usuario?.id),
    aTexto(usuario?.username),
    medidas.some(({ seCuenta }) => seCuenta),
  );
  // The daily totals serve a single chart, in the USER context outside the personal scope. The
  // same test decides whether they are queried and which card receives them, so the two can't
  // drift apart.
  const muestraHistoria = ({ plan }: MedidaDeTarjeta) =>
    delVendedor && !personal && plan.clave === "chart_historico_ventas";
  const ventasPorDia = useDailySalesTotals(medidas.some(muestraHistoria) ? origen.delDispositivo : null);

  const { clientes } = props;
  // Until the routes are there, or when no card needs them, the clients pass through as they are.
  const enRuta = useMemo(
    () => (rutas.registros ? clientesEnRuta(clientes, rutas.registros) : clientes),
    [clientes, rutas.registros],
  );
  const edicion = useEdicion(!delVendedor);
  const { conocida, sinEdicion, reintentar: reintentarEdicion } = edicion;
  // The scope of the orders at hand goes first. The one from the props fills in while there is no
  // snapshot.
  const scopeHash = origen.delDispositivo?.access.scopeHash ?? localFirstCardScopeHash;
  // Nothing but the scope hash or the edition goes in here, so new records alone leave the source,
  // and what is memoized on it, untouched.
  const fuente = useMemo(
    (): FuenteDeTablero =>
      delVendedor ? { tipo: "local", scopeHash } : { tipo: "publicada", edicion: conocida, sinEdicion },
    [delVendedor, scopeHash, conocida, sinEdicion],
  );

  const { allComentarios, compras } = props;
  // Purchases are added behind the expenses as further expenses. The conversion also gets the
  // expenses themselves, so it has to run again when either list changes.
  const pagado = useMemo(() => {
    const registros = gastos.registros ?? SIN_REGISTROS;
    return compras ? [...registros, ...comprasComoGastos(compras.registros, registros)] : registros;
  }, [gastos.registros, compras]);
  const todasLasVisitas = visitas.registros ?? SIN_REGISTROS;
  // Visits go in twice: `globalVisits` holds all of them, `visits` just those of the person if
  // there is one. Lists that haven't come are empty here, so an empty list doesn't tell whether
  // there is nothing or nothing yet; that is what `estados` is for.
  const datos = useMemo(
    (): DatosDeContexto => ({
      hoy,
      catalogo,
      clientes,
      adminUsers,
      chartAnalysis: enAnalisis,
      userContext: usuario,
      globalVisits: todasLasVisitas,
      achievements: incentivos,
      visits: usuario
        ? todasLasVisitas.filter((visita) => esVisitaDePersona(visita, usuario))
        : todasLasVisitas,
      remuneracionRules,
      allComentarios: allComentarios ?? SIN_REGISTROS,
      gastos: pagado,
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
      todasLasVisitas,
      incentivos,
      remuneracionRules,
      allComentarios,
      pagado,
      manifiestos.registros,
      auditorias.registros,
      zonas.registros,
      rutas.registros,
      contexto,
      forcedContextId,
      forcedContextName,
    ],
  );

  // A fingerprint of the clients on the routes travels with the list itself, worked out once for
  // all cards rather than by each.
  const firmaDeRutas = useMemo(() => clientsFingerprint(enRuta), [enRuta]);
  const entorno = useMemo(
    (): EntornoDeTablero => ({
      hoy,
      contexto,
      ambito,
      usuario,
      alcance,
      enInicio,
      enAnalisis,
      ciclo,
      datos,
      clientesEnRuta: enRuta,
      firmaDeRutas,
      prioritario,
      pedidos: origen,
      fuente,
      onNavigate,
      contextoId: forcedContextId,
      contextoNombre: forcedContextName,
    }),
    [
      hoy,
      contexto,
      ambito,
      usuario,
      alcance,
      enInicio,
      enAnalisis,
      ciclo,
      datos,
      enRuta,
      firmaDeRutas,
      prioritario,
      origen,
      fuente,
      onNavigate,
      forcedContextId,
      forcedContextName,
    ],
  );

  // Always the same function: a new one would draw every card again.
  const volverAPedir = useRef(() => {});
  // Replaced in each render, so a press finds the present states of the lists. The orders and the
  // edition are asked for again in any case, the six lists only if they have failed; the others
  // keep their records.
  volverAPedir.current = () => {
    reintentarOrigen();
    completos.retry();
    reintentarEdicion();
    for (const lista of [zonas, rutas, manifiestos, auditorias, visitas, gastos]) {
      if (lista.estado === "fallo") lista.reintentar();
    }
  };
  const reintentar = useCallback(() => volverAPedir.current(), []);

  // Arrival is tested before the expired wait, so a catalogue that comes late still goes from
  // "fallo" to "lista". Expenses take the state of the purchases into account because `pagado`
  // mixes both. Pay is "vedada" only outside the personal scope, with the incentives ready and
  // `seSabenLosPagos` answering no.
  const estados: { readonly [Lista in ListaDeKpi]: Disponibilidad } = {
    zonas: zonas.estado,
    rutas: rutas.estado,
    manifiestos: manifiestos.estado,
    auditorias: auditorias.estado,
    visitas: visitas.estado,
    gastos: compras ? peorDe([gastos.estado, compras.estado]) : gastos.estado,
    catalogo: !porLlegar.productos ? "lista" : sinCatalogo ? "fallo" : "espera",
    comentarios: hasAny(COMMENTS_PERMISSIONS) ? "lista" : "vedada",
    // All that goes by pay waits for the incentives, too.
    pagos: personal || !achievementsReady || seSabenLosPagos(adminUsers) ? "lista" : "vedada",
    incentivos: achievementsReady ? "lista" : sinIncentivos ? "fallo" : "espera",
  };
  // Generation 3 with revision 12 gives the edition "3:12"; it is empty until the first one is
  // known. In the USER context nobody subscribes to editions.
  return {
    entorno,
    medidaDe,
    edicion: conocida ? `${conocida.generation}:${conocida.revision}` : "",
    faltanPedidos: delVendedor && origen.estado === "fallo",
    fallaronPedidos: completos.error != null,
    fallaronRutas: usa("rutas") && rutas.estado === "fallo",
    // Counters and daily totals go just to the cards that use them. The others get null, so a new
    // count doesn't change what they receive.
    fuentesDe: (medida) => ({
      listas: disponibilidadDeListas(medida.necesidades, (lista) => estados[lista]),
      contadores: medida.seCuenta ? contadores : null,
      ventasPorDia: muestraHistoria(medida) ? ventasPorDia : null,
    }),
    reintentar,
  };
}

/** The same record for the same card until something changes for all of them: a new one draws its card again. */
function medidor(situacion: SituacionDeMedida): (tarjeta: TarjetaDeTablero) => MedidaDeTarjeta {
  // Keyed by the card object itself, not by its id: a card rebuilt with the same content is
  // measured anew, and entries of cards that are gone can be collected.
  const conocidas = new WeakMap<TarjetaDeTablero, MedidaDeTarjeta>();
  return (tarjeta) => {
    const medida = conocidas.get(tarjeta) ?? medirTarjeta(tarjeta, situacion);
    conocidas.set(tarjeta, medida);
    return medida;
  };
}

function alcanceDe(usuario: UsuarioKpi | null): AlcanceDeCifra {
  return usuario ? { ambito: "VENDOR", ambitoId: aTexto(usuario.id) } : { ambito: "GLOBAL", ambitoId: "" };
}

/** Somebody whom the list of people lacks still has figures of his own. */
function personaDe(usuarios: readonly UsuarioKpi[], id: string, nombre: string): UsuarioKpi {
  // The id decides first, then the name regardless of case, unless the name is empty. With id "7"
  // and name "Norte", a person listed as "NORTE" under another id is taken; if there is none, the
  // result is a record with id "7", an empty role and the username "Norte".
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
  // Raising `intento` makes the effect drop its subscription and open another, and it is also
  // passed to the wait below.
  const reintentar = useCallback(() => {
    setFallo(false);
    otraVez();
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks the same again
  useEffect(() => {
    if (!siguen) return;
    return subscribeMaterializedRevision(
      ({ generation, revision }) => {
        // Any revision that arrives takes back an earlier failure.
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
  // A known edition outweighs a later failure: the figures stay with the last one heard of.
  // `sinEdicion` is true only if none has come and either the subscription failed or the wait ran
  // out.
  return { conocida, sinEdicion: !conocida && (fallo || vencida), reintentar };
}
