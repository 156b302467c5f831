/*
 * Shows orders from the device's copy and, while that copy is on its way, the newest ones in its
 * place. The filters live in useFiltros, go into one `filtro`, and that serves both sources:
 * listLocalOrders reads with it, and acceptsOrder sifts the newest with it. Rows from the copy win
 * as soon as there are any data. When no row is left, textoVacio picks the one sentence that
 * explains why, so loading, lateness, failure and an empty result aren't mistaken for one another.
 */
import { type ReactNode, useDeferredValue, useEffect, useEffectEvent, useMemo } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCop, importeDeFactura } from "#domain/dinero";
import { ESTADOS_POR_REVISAR } from "#domain/pedidos/estados";
import { ESTADOS_PEDIDO } from "#domain/pedidos/pedido";
import { plegarEstado } from "#domain/texto";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import {
  acceptsOrder,
  type LocalOrder,
  listLocalOrders,
  NEWEST_ORDERS,
  porQueNoLlegan,
  useNewestOrders,
  usePedidosDelDispositivo,
} from "../../data/pedidos";
import { Estado } from "../../ui/lists/Estado";
import { todaviaNoLlegan } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion, Buscador, SelectorMenu } from "../../ui/toolbar";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import { useLectura } from "../../ui/useLectura";
import styles from "./lista.module.css";
import { POR_PASO, POR_REVISAR, useFiltros } from "./useFiltros";

interface Props {
  clientes: readonly { id: string; codigo?: string; nombre?: string; nombre_negocio?: string }[];
  /** Only the orders of this seller. */
  vendedorId?: string;
  /** Only the orders of this client. */
  clienteId?: string;
  /** For who decides what became of orders that came back: he finds them together. */
  revisa?: boolean;
  /** Buttons that are needed now and then. */
  otrasAcciones?: ReactNode;
  alAbrir: (pedido: LocalOrder) => void;
  /** What stands before an order, such as the box that marks it. */
  marca?: (pedido: LocalOrder) => ReactNode;
  /** What else can be done with an order. */
  acciones?: (pedido: LocalOrder) => ReactNode;
}

/**
 * Handed to useEsperaVencida: how long the orders may be on their way before an empty list says
 * that they are late.
 */
const PACIENCIA_MS = 8000;
const CUALQUIERA = { valor: "", etiqueta: "Todos los estados" };
const ESTADOS = ESTADOS_PEDIDO.map((estado) => ({ valor: estado, etiqueta: estado }));

/**
 * POR_REVISAR is no state of an order but stands for several. An empty array means that the state
 * doesn't matter.
 */
function estadosDe(elegido: string): readonly string[] {
  if (elegido === POR_REVISAR) return ESTADOS_POR_REVISAR;
  return elegido === "" ? [] : [elegido];
}

/**
 * Also part of each row's accessible name, so an order without a number still has something to be
 * called by.
 */
const numeroDe = ({ facturaNum }: LocalOrder) => facturaNum || "Sin número";
const clienteDe = ({ clienteNombre, clienteId }: LocalOrder) => clienteNombre || clienteId;

const COLUMNAS: readonly Columna<LocalOrder>[] = [
  { titulo: "Factura", sola: true, celda: numeroDe },
  { titulo: "Cliente", principal: true, celda: clienteDe },
  {
    titulo: "Fecha",
    sola: true,
    celda: ({ fecha, hora }) => `${diaEscrito(fecha)} ${horaEscrita(hora ?? "")}`,
  },
  { titulo: "Estado", sola: true, celda: ({ estado }) => <Estado estado={plegarEstado(estado)} /> },
  { titulo: "Total", importe: true, celda: (pedido) => formatCop(importeDeFactura(pedido)) },
];

/** Orders, newest first: by state, by client, by what somebody types of their number or client. */
export function ListaDePedidos({
  clientes,
  vendedorId = "",
  clienteId: cliente = "",
  revisa = false,
  otrasAcciones,
  alAbrir,
  marca,
  acciones,
}: Props): ReactNode {
  const delDispositivo = usePedidosDelDispositivo();
  const { pedidos } = delDispositivo;
  const { texto, estado, limite, setFiltros, dejar } = useFiltros(vendedorId, cliente);
  // The field shows `texto` at once, while the reading follows with this deferred value and
  // doesn't hold up typing.
  const buscado = useDeferredValue(texto);
  // Orders are looked up by the client's code: with id "a1" and codigo "C7" the filter asks for
  // "C7". A client who isn't in the list is asked for by the id as given.
  const codigo = clientes.find(({ id }) => id === cliente)?.codigo ?? cliente;
  // Keyed by code, or by id where there is none. The memo matters beyond speed: a new Map sets off
  // the effect below, so it must change only along with `clientes`.
  const names = useMemo(
    () => new Map(clientes.map((uno) => [uno.codigo || uno.id, nombreALaVista(uno)])),
    [clientes],
  );
  const filtro = { states: estadosDe(estado), clientId: codigo, sellerId: vendedorId, text: buscado };
  // Without a copy the key is null and `ask` gives null. The key holds the copy's scope, the
  // filters and the limit, but not the names, which is why a change of names has to ask again by
  // hand.
  const { data, loading, error, retry } = useLectura({
    key: pedidos && JSON.stringify([pedidos.access.scopeHash, filtro, limite]),
    revision: pedidos?.revision ?? 0,
    ask: async (signal) =>
      pedidos &&
      listLocalOrders(pedidos.access.scope, { ...filtro, names }, limite, {
        revision: pedidos.revision,
        signal,
      }),
  });
  // A client may come, or get another name, while somebody waits for his orders.
  const buscarDeNuevo = useEffectEvent(() => buscado !== "" && retry());
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the names change
  useEffect(() => {
    // Names count only for typed text, so an empty search isn't read again.
    buscarDeNuevo();
  }, [names]);
  const enCamino = delDispositivo.estado === "en-camino";
  // Narrowed by client and seller alone; state and text are applied afterwards, which leaves the
  // length of `ultimos` telling whether the batch was full.
  const ultimos = useNewestOrders(enCamino, { clientId: codigo, sellerId: vendedorId });
  const nuncaLlegan = porQueNoLlegan(delDispositivo);
  // No retry is offered when there is a reason why the orders can't come at all.
  const reintentar = enCamino && !nuncaLlegan ? delDispositivo.reintentar : null;
  // An available retry counts as late straight away, without waiting out PACIENCIA_MS.
  const tardan = useEsperaVencida(enCamino, 0, PACIENCIA_MS) || reintentar !== null;
  // An empty result from the copy is still an answer: `??` passes on only when there is no data,
  // so the newest don't return in its place.
  const filas = data?.orders ?? ultimos?.filter(acceptsOrder(filtro)) ?? [];
  // Any change of filter goes back to the first step; otherwise a search begun after several "Ver
  // más pedidos" would read that many orders again. `cambio` comes after the current values, so
  // the filter that wasn't touched stays.
  const filtrar = (cambio: { texto?: string; estado?: string }) =>
    setFiltros({ texto, estado, ...cambio, limite: POR_PASO });
  // The filters are put by before the caller is told, since opening an order may take this list
  // off the page.
  const abrir = (pedido: LocalOrder) => {
    dejar();
    alAbrir(pedido);
  };
  return (
    <div className={styles.lista}>
      <div className={styles.filtros}>
        <span>
          <Buscador
            etiquetaAccesible="Buscar por factura o cliente"
            title="Factura o cliente"
            value={texto}
            onChange={({ target }) => filtrar({ texto: target.value })}
            onClear={() => filtrar({ texto: "" })}
          />
        </span>
        <SelectorMenu
          etiquetaAccesible="Estado"
          opciones={[
            CUALQUIERA,
            ...(revisa ? [{ valor: POR_REVISAR, etiqueta: "Por revisar" }] : []),
            ...ESTADOS,
          ]}
          value={estado}
          onChange={({ target }) => filtrar({ estado: target.value })}
        />
        {otrasAcciones}
      </div>
      {filas.length === 0 && (
        <Vacia>
          {nuncaLlegan ??
            textoVacio({
              // Null: the copy isn't whole just now.
              preparando: !ultimos && (pedidos === null || data === null || (loading && !data)),
              faltan: ultimos?.length === NEWEST_ORDERS,
              tardan: tardan && !ultimos,
              fallo: error !== undefined,
              filtrada: [texto, estado, cliente].some((valor) => valor !== ""),
            })}
          {(error !== undefined || reintentar) && (
            <BotonAccion onClick={reintentar ?? retry}>Reintentar</BotonAccion>
          )}
        </Vacia>
      )}
      {filas.length > 0 && (
        <Tabla
          etiqueta="Pedidos"
          columnas={[
            ...(marca ? [{ titulo: "Marcar", marca: true, celda: marca }] : []),
            ...COLUMNAS,
            ...(acciones ? [{ titulo: "Acciones", acciones: true, celda: acciones }] : []),
          ]}
          filas={filas}
          alElegir={{ elegir: abrir, nombre: (pedido) => `${numeroDe(pedido)} ${clienteDe(pedido)}` }}
        />
      )}
      {/* Below them: when all have come, nothing moves. */}
      {filas.length > 0 && !data && ultimos?.length === NEWEST_ORDERS && (
        <p role="status" className={styles.faltan}>
          Estos son los últimos {NEWEST_ORDERS}. {nuncaLlegan ?? "Los demás vienen en camino."}
        </p>
      )}
      {data?.hasMore && (
        <BotonAccion
          className={styles.mas}
          disabled={loading}
          onClick={() => setFiltros({ texto, estado, limite: limite + POR_PASO })}
        >
          Ver más pedidos
        </BotonAccion>
      )}
    </div>
  );
}

/**
 * The order of the checks is the rule: a failure outranks everything, and a full batch of newest
 * orders outranks lateness, because then something has been searched. With 50 newest and no match
 * it says that the others are coming; with 49 it falls through to the plain sentence about
 * filters.
 */
function textoVacio({
  preparando,
  faltan,
  tardan,
  fallo,
  filtrada,
}: {
  /**
   * Has to be tested before `filtrada`, or an unfinished reading would pass for an empty result.
   */
  preparando: boolean;
  /** Only the newest orders are here. */
  faltan: boolean;
  tardan: boolean;
  fallo: boolean;
  filtrada: boolean;
}): string {
  // The space at the end parts the sentence from the retry button that follows it.
  if (fallo) return "No se pudieron leer los pedidos. ";
  if (faltan) return `No está entre los últimos ${NEWEST_ORDERS} pedidos. Los demás vienen en camino.`;
  if (tardan) return `${todaviaNoLlegan("los pedidos")} `;
  if (preparando) return "Preparando los pedidos…";
  return filtrada ? "No hay pedidos con estos filtros." : "Aún no hay pedidos.";
}
