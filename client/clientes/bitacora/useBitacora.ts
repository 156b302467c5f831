/*
 * Puts together a client's log from the written comments, his orders and his delivery records. The
 * orders come from the host or from the local-first query, are narrowed to the client's code, and
 * give both the invoice map and the material for the entries that are rebuilt from deliveries. The
 * subscription to deliveries starts only when the source of orders is ready and the browser has
 * been idle once for this client. Until that source is ready the hook returns a waiting or failed
 * state without entries.
 */
import { useEffect, useMemo, useState } from "react";
import { combinarBitacoraCliente, comentariosDeCliente } from "#domain/clientes/bitacora/bitacora";
import {
  type EntradaBitacoraCliente,
  type EntregaConId,
  facturasPorPedido,
  type PedidoConId,
  reconstruirHistorialEntregas,
} from "#domain/clientes/bitacora/reconstruccion";
import { entregasDePedidos } from "#domain/clientes/kardex/devoluciones";
import { comoRegistro } from "#domain/registro";
import { subscribeDeliveryRecords } from "../../data";
import { porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { clavesDeConsulta, usePedidosDeCliente } from "../usePedidosDeCliente";
import type { ClienteComentariosProps } from "./ClienteComentarios";

export type Bitacora =
  | { estado: "esperando" | "sin-historial" }
  | {
      estado: "lista";
      entradas: readonly EntradaBitacoraCliente[];
      /** By order. */
      facturas: ReadonlyMap<string, string>;
    };

/**
 * One shared array: a fresh [] on every render would change the identity of fuente and run the
 * memos that depend on it again.
 */
const SIN_PEDIDOS: readonly PedidoConId[] = [];

/** What was written about a client, and what his orders and deliveries tell besides. */
export function useBitacora(props: ClienteComentariosProps): Bitacora {
  const { clientNombre, allComentarios, localFirstOrders, localFirstEnabled = false } = props;
  const { allPedidos = SIN_PEDIDOS, historicalDataReady = true } = props;
  const codigo = props.clientCodigo.trim();

  const identificadores = useMemo(() => (codigo === "" ? [] : [codigo]), [codigo]);
  const orders = localFirstEnabled ? localFirstOrders : null;
  const { resultado, fallo } = usePedidosDeCliente(orders, identificadores, {
    incompleto: "Historial local del cliente incompleto.",
    fallo: "[LocalFirst] No se pudo consultar la bitácora del cliente:",
  });
  const { identidad } = clavesDeConsulta(orders, identificadores);
  // Anybody's order changes the revision: meanwhile the client's orders as they were serve.
  const locales = resultado?.identidad === identidad && identidad !== "" ? resultado.pedidos : null;
  // Who doesn't get the orders still reads and writes the comments.
  const sinPedidos = porQueNoLlegan(usePedidosDelDispositivo()) !== null;
  // Also ready when the orders don't reach this device: the log then shows comments and
  // deliveries, with no orders behind the invoice map. Outside local-first mode the host's flag
  // decides, and it counts as true when left out.
  const lista = localFirstEnabled ? locales !== null || sinPedidos : historicalDataReady;

  const fuente = localFirstEnabled ? (locales ?? SIN_PEDIDOS) : allPedidos;
  const pedidos = useMemo(
    () => fuente.filter(({ clienteId }) => clienteId?.trim() === codigo),
    [fuente, codigo],
  );
  const facturas = useMemo(() => facturasPorPedido(pedidos), [pedidos]);
  // An empty code keeps the subscription from starting while the log isn't ready.
  const reconstruidas = useReconstruidas(lista ? codigo : "", clientNombre, pedidos, sinPedidos);
  const entradas = useMemo(
    () => combinarBitacoraCliente(comentariosDeCliente(allComentarios, codigo), reconstruidas),
    [allComentarios, codigo, reconstruidas],
  );

  if (lista) return { estado: "lista", entradas, facturas };
  // A failed query matters only here: while orders of the same identity are still at hand, the log
  // stays on view.
  return { estado: fallo ? "sin-historial" : "esperando" };
}

/** Told anew with every delivery. The first time it waits until the log has been drawn. */
function useReconstruidas(
  codigo: string,
  clienteNombre: string,
  pedidos: readonly PedidoConId[],
  sinPedidos: boolean,
): readonly EntradaBitacoraCliente[] {
  const desocupada = usePaginaDesocupada(codigo);
  const [entregas, setEntregas] = useState<readonly EntregaConId[] | null>(null);

  useEffect(() => {
    // Drops the records of the client before, which would otherwise stay until the first answer
    // for this one.
    setEntregas(null);
    if (!desocupada || codigo === "") return;
    return subscribeDeliveryRecords(
      (registros) => setEntregas(registros.map(({ id, ...data }) => comoRegistro<EntregaConId>(id, data))),
      (fallo) => {
        console.warn(
          "[ClienteComentarios] No se pudo reconstruir historial desde registros_entregas.",
          fallo,
        );
        setEntregas(null);
      },
      [codigo],
    );
  }, [desocupada, codigo]);

  // The clock is read when one of the inputs changes, not on every render.
  return useMemo(
    () =>
      entregas
        ? reconstruirHistorialEntregas({
            clienteCodigo: codigo,
            clienteNombre,
            pedidos,
            // Who doesn't get the orders can't tell which of them are gone.
            entregas: sinPedidos ? entregas : entregasDePedidos(entregas, pedidos),
            ahora: Date.now(),
          })
        : [],
    [entregas, codigo, clienteNombre, pedidos, sinPedidos],
  );
}

/** True once the browser has had a moment to itself since the client was opened. */
function usePaginaDesocupada(codigo: string): boolean {
  // Holds the code and not a boolean: on a change from C1 to C2 the comparison below is false in
  // that very render, with no reset needed.
  const [desocupadaPara, setDesocupadaPara] = useState<string | null>(null);
  useEffect(() => {
    const abrir = () => setDesocupadaPara(codigo);
    // Where the browser lacks requestIdleCallback a fixed wait of 180 ms takes its place.
    // Elsewhere the timeout has the callback run after 400 ms even if the page stays busy.
    if (typeof requestIdleCallback !== "function") {
      const espera = setTimeout(abrir, 180);
      return () => clearTimeout(espera);
    }
    const turno = requestIdleCallback(abrir, { timeout: 400 });
    return () => cancelIdleCallback(turno);
  }, [codigo]);
  return desocupadaPara === codigo;
}
