/*
 * Gathers all that the kardex shows of the selected client and derives the figures from it. Orders
 * come from the device or the host, activity from useActividad, and the stored snapshot fills in
 * until fresh data arrives. History, summary, favourites, prediction and suggestions follow from
 * each other through memos. When orders and activity have all settled without failure, the result
 * goes back into the snapshot, which closes the circle for the next opening.
 */
import { useEffect, useEffectEvent, useMemo } from "react";
import {
  entregasDePedidos,
  type ReturnsSummary,
  summarizeClientReturns,
} from "#domain/clientes/kardex/devoluciones";
import {
  type CrossSellSuggestion,
  clientOrderHistory,
  type KardexFavorite,
  type KardexSummary,
  latestInvoiceDateBySku,
  rankFavoriteProducts,
  suggestCrossSell,
  summarizeClientOrders,
  topFavoriteSkus,
} from "#domain/clientes/kardex/historial";
import { type ClienteConId, type PedidoKardex, resolveOrderClient } from "#domain/clientes/kardex/indice";
import { clientPurchasePrediction, type KardexPrediction } from "#domain/clientes/kardex/prediccion";
import {
  type TextoConDetalle,
  ultimaInteraccion,
  ultimoComentario,
} from "#domain/kpi/calculo/contactoConCliente";
import { claveSku, seVende } from "#domain/productos/producto";
import { type Dia, momentoEnBogota } from "#domain/tiempo";
import { useTodayKey } from "../../data";
import { peekCachedClientOrders, porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { clavesDeConsulta, usePedidosDeCliente } from "../usePedidosDeCliente";
import { useDevoluciones } from "./devolucionesGuardadas";
import { saveClientKardex } from "./instantanea";
import type { KardexClienteProps } from "./KardexCliente";
import { useActividad } from "./useActividad";
import { useInstantanea } from "./useInstantanea";
import { usePedidosRelacionados } from "./usePedidosRelacionados";
import { type Seleccion, useSeleccion } from "./useSeleccion";

/** How far something has come that loads by itself. */
export interface Carga {
  /**
   * When this and fallo are both false, what is shown is certain, even if it is nothing.
   */
  cargando: boolean;
  fallo: boolean;
  /** It isn't for the person who works here. */
  vedada?: boolean;
}

/** Everything that the kardex shows of a client. */
export interface Kardex {
  cliente: ClienteConId;
  clave: string;
  /** Valid orders, newest first. */
  historial: readonly PedidoKardex[];
  resumen: KardexSummary;
  favoritos: readonly KardexFavorite[];
  prediccion: KardexPrediction | null;
  sugerencias: readonly CrossSellSuggestion[];
  ultimasFacturas: ReadonlyMap<string, Dia>;
  /** Null until anything is known of them. */
  devoluciones: ReturnsSummary | null;
  interaccion: TextoConDetalle;
  comentario: TextoConDetalle;
  cargas: { historial: Carga; visitas: Carga; comentarios: Carga; devoluciones: Carga };
}

/**
 * Shared constants instead of literals in the defaults: a new empty array in each render would
 * make the memos below run again.
 */
const SIN_PEDIDOS: readonly PedidoKardex[] = [];
const SIN_CATALOGO: NonNullable<KardexClienteProps["catalogo"]> = [];
const SIN_PERSONAS: NonNullable<KardexClienteProps["adminUsers"]> = [];
const SIN_SUGERENCIAS: readonly CrossSellSuggestion[] = [];

/** Brings a client's history together: from the device's orders, or from what the host holds. */
export function useKardex(props: KardexClienteProps): { seleccion: Seleccion; kardex: Kardex | null } {
  const { clientes = SIN_CLIENTES, allPedidos = SIN_PEDIDOS, catalogo = SIN_CATALOGO } = props;
  const { adminUsers = SIN_PERSONAS, localFirstEnabled = false, historicalDataReady = false } = props;
  const seleccion = useSeleccion({
    clientes,
    initialClientId: props.initialClientId,
    fixedClient: props.fixedClient === true,
  });
  const { registro, cliente, clave, indice, identificadores } = seleccion;

  const orders = (localFirstEnabled && props.localFirstOrders) || null;
  // The scope given for the card lets the snapshot open before the orders are there.
  const scopeHash = orders?.access.scopeHash ?? props.localFirstCardScopeHash ?? "";
  // An empty codigo also falls through to the id and then to the key.
  const clienteId = cliente?.codigo || cliente?.id || clave;
  const instantanea = useInstantanea({
    habilitada: localFirstEnabled,
    scopeHash,
    clienteId,
    identificadores,
    orders,
  });
  // With the device's data in use the host's lists are withheld, so all four sources are followed
  // on the device.
  const actividad = useActividad({
    identificadores,
    scopeHash,
    visitas: localFirstEnabled ? undefined : props.allVisitas,
    comentarios: localFirstEnabled ? undefined : props.allComentarios,
    instantanea,
  });

  const consulta = usePedidosDeCliente(orders, identificadores, {
    incompleto: "Kardex local incompleto.",
    fallo: "[LocalFirst] No se pudo consultar el Kardex del cliente:",
  });
  const { clave: claveConsulta, identidad } = clavesDeConsulta(orders, identificadores);
  // An answer for another identidad is dropped. One with the same identidad but an older clave may
  // still be shown, though it doesn't count as up to date.
  const consultados = consulta.resultado?.identidad === identidad ? consulta.resultado : null;
  const enMemoria = orders && peekCachedClientOrders(orders, identificadores);
  // Null as long as no orders of the present state are there. Just these may be saved under the
  // present revision.
  const alDia = enMemoria ?? (consultados?.clave === claveConsulta ? consultados.pedidos : null);
  // From best to oldest: present orders, the last answer, the snapshot. Null means that nothing is
  // known, which differs from an empty list.
  const locales = alDia ?? consultados?.pedidos ?? instantanea?.orders ?? null;
  const enUso = localFirstEnabled ? (locales ?? SIN_PEDIDOS) : allPedidos;

  const historial = useMemo(
    () => (registro ? clientOrderHistory(enUso, indice, registro) : SIN_PEDIDOS),
    [enUso, indice, registro],
  );
  // Takes the client's orders without the selection that clientOrderHistory makes for the history.
  // Of two with the same id, the later one in the list stays.
  const todos = useMemo(() => {
    // Compared by identity, so registro has to be the very object that the index holds.
    const suyos = enUso.filter((pedido) => resolveOrderClient(pedido, indice)?.client === registro);
    return registro ? [...new Map(suyos.map((pedido) => [pedido.id, pedido])).values()] : [];
  }, [enUso, indice, registro]);

  const resumen = useMemo(() => summarizeClientOrders(historial), [historial]);
  const favoritos = useMemo(() => rankFavoriteProducts(historial, catalogo), [historial, catalogo]);
  const hoy = useTodayKey();
  // Noon of the current day stands in for the present moment, so the prediction changes with the
  // day and not with each render.
  const prediccion = useMemo(
    () => clientPurchasePrediction(historial, resumen, momentoEnBogota(hoy, "12:00")),
    [historial, resumen, hoy],
  );
  const ultimasFacturas = useMemo(() => latestInvoiceDateBySku(todos), [todos]);
  const { visits, comments, returns, deliveries } = actividad;
  const interaccion = useMemo(() => ultimaInteraccion(todos, visits.records), [todos, visits.records]);
  const comentario = useMemo(
    () => ultimoComentario(comments.records, adminUsers),
    [comments.records, adminUsers],
  );

  const devueltas = useMemo(
    () => summarizeClientReturns(todos, returns.records, entregasDePedidos(deliveries.records, todos)),
    [todos, returns.records, deliveries.records],
  );
  const delDispositivo = usePedidosDelDispositivo();
  // For the host's orders no failure is known, just whether they are ready. On the device, a
  // reason why orders can't arrive comes first, even if a snapshot is being shown. Otherwise any
  // orders at hand, also those of the snapshot, end the loading.
  const cargaHistorial = ((): Carga => {
    if (!localFirstEnabled) return { cargando: !historicalDataReady, fallo: false };
    if (porQueNoLlegan(delDispositivo)) {
      return { cargando: false, fallo: true, vedada: delDispositivo.estado === "no-los-ve" };
    }
    return { cargando: !locales && !consulta.fallo, fallo: consulta.fallo };
  })();
  // Returns also stand in the orders: without these the figure would be too small.
  const cargaDevoluciones: Carga = {
    cargando: returns.loading || deliveries.loading || cargaHistorial.cargando,
    fallo: returns.error || deliveries.error || cargaHistorial.fallo,
    vedada: cargaHistorial.vedada === true,
  };
  // Sorted, so the stored returns are found whatever the order of the names.
  const claveIdentificadores = [...identificadores].sort().join("|");
  // Returns are certain, and therefore remembered, once returns, deliveries and orders have all
  // arrived without failure. Until then the remembered figure is shown, or null.
  const devoluciones = useDevoluciones(
    claveIdentificadores,
    devueltas,
    !cargaDevoluciones.cargando && !cargaDevoluciones.fallo,
  );

  const skus = useMemo(() => topFavoriteSkus(favoritos), [favoritos]);
  // Suggestions carry a revision of their own: a snapshot of revision 8 may still hold some worked
  // out at 7, and those are not up to date.
  const sugeridasAlDia =
    instantanea?.suggestions !== undefined &&
    orders !== null &&
    instantanea.generationId === orders.generationId &&
    instantanea.suggestionsRevision === orders.revision;
  const relacionados = usePedidosRelacionados(orders, skus, identidad, sugeridasAlDia);
  // The kept suggestions stand in until the related orders are up to date.
  const guardadas = !relacionados.alDia ? instantanea?.suggestions : undefined;
  const candidatos = localFirstEnabled ? relacionados.pedidos : allPedidos;
  const sugerencias = useMemo(() => {
    if (!registro || favoritos.length === 0) return SIN_SUGERENCIAS;
    const enVenta = new Set(catalogo.filter(seVende).map(({ sku }) => claveSku(sku)));
    // An empty catalogue hides nothing; otherwise all suggestions would vanish while there is no
    // catalogue to check against.
    const seOfrece = ({ sku }: CrossSellSuggestion) => enVenta.size === 0 || enVenta.has(claveSku(sku));
    // Since the device has kept them, one may have been withdrawn.
    if (localFirstEnabled && guardadas) return guardadas.filter(seOfrece);
    return suggestCrossSell(favoritos, candidatos ?? SIN_PEDIDOS, indice, registro, seOfrece);
  }, [registro, favoritos, localFirstEnabled, guardadas, candidatos, indice, catalogo]);

  // Reads the values of the latest render without making them dependencies, so the list under the
  // effect alone decides when something is saved.
  const guardar = useEffectEvent(() => {
    if (!orders || !alDia) return;
    // Suggestions that were merely taken over keep their old revision. With orders at 8 and
    // related orders still pending, those of 7 are saved as 7; stamped with 8 they would pass for
    // up to date next time.
    saveClientKardex({
      version: 1,
      scopeHash,
      clientId: clienteId,
      identifiers: [...identificadores],
      generationId: orders.generationId,
      revision: orders.revision,
      orders: alDia,
      activity: {
        visits: visits.records,
        comments: comments.records,
        returns: returns.records,
        deliveries: deliveries.records,
      },
      suggestions: sugerencias,
      suggestionsRevision: relacionados.alDia ? orders.revision : instantanea?.suggestionsRevision,
      savedAt: Date.now(),
    }).catch((fallo: unknown) =>
      console.warn("[KardexCliente] No fue posible conservar su presentación completa.", fallo),
    );
  });
  // A source that is loading or has failed may show stored records or none. Saving then would give
  // old or partial activity a new date.
  const completo =
    alDia !== null &&
    !consulta.fallo &&
    [visits, comments, returns, deliveries].every(({ loading, error }) => !loading && !error);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is shown anew is kept anew
  useEffect(() => {
    if (completo && claveIdentificadores !== "") guardar();
  }, [completo, claveIdentificadores, alDia, actividad, sugerencias, relacionados.alDia]);

  // Without a selected client there is no kardex, though the hooks above have run all the same, as
  // React requires.
  const kardex = cliente && {
    cliente,
    clave,
    historial,
    resumen,
    favoritos,
    prediccion,
    sugerencias,
    ultimasFacturas,
    devoluciones,
    interaccion,
    comentario,
    cargas: {
      historial: cargaHistorial,
      visitas: { cargando: visits.loading, fallo: visits.error },
      comentarios: { cargando: comments.loading, fallo: comments.error },
      devoluciones: cargaDevoluciones,
    },
  };
  return { seleccion, kardex };
}

/**
 * May stand below the hook that uses it: the default is read when the hook runs, after the module
 * has been evaluated.
 */
const SIN_CLIENTES: readonly ClienteConId[] = [];
