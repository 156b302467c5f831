import { useMemo, useState } from "react";
import { getNetOrderTotal } from "#domain/dinero";
import type { Fields } from "#domain/documents";
import {
  entregadoAntes,
  estaEnCamino,
  PARA_DESPACHAR,
  ultimosPrimero,
  YA_EN_CAMINO,
} from "#domain/entregas/pedidoRuta";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { diaCorto } from "#domain/tiempo";
import { type Consulta, useConsultaViva } from "../../data";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { RUTAS_ABIERTAS } from "./useRutasDeEntrega";

export interface PedidoPorDespachar {
  id: string;
  factura: string;
  cliente: string;
  clienteId: string;
  ciudad: string;
  fecha: string;
  total: number;
  /** Why it is here, unless it was just invoiced. */
  nota: string;
  /** It was sent out without a route, maybe with a carrier: a route has it only if somebody says so. */
  enCamino: boolean;
  /** The client has had it already: whoever sends it again does so on purpose. */
  seEntrego: boolean;
  /** The route that it came back from, while that isn't closed: until then no other may take it. */
  rutaSinCerrar?: string | undefined;
}

/** More than the largest routes of a day. What has waited longer, as after holidays, is asked for. */
const POR_VEZ = 500;

const GRUPOS: readonly (readonly string[])[] = [PARA_DESPACHAR, YA_EN_CAMINO];

const porDespachar = (estados: readonly string[], limit: number): Consulta<"pedidos"> => ({
  collection: "pedidos",
  filters: [{ field: "estado", operator: "in", value: [...estados] }],
  orderBy: { field: "fecha", direction: "desc" },
  limit,
});

/** The orders that nobody delivers yet, as the server has them now: two offices must not send one twice. */
export function usePedidosPorDespachar() {
  const sinAcceso = usePedidosDelDispositivo().estado === "no-los-ve";
  const [limite, setLimite] = useState(POR_VEZ);
  const consultas = sinAcceso ? [] : GRUPOS.map((estados) => porDespachar(estados, limite));
  const { data, last, error, retry } = useConsultaViva(consultas);
  // Those that are here stay while older ones come: some are chosen.
  const documentos = limite > POR_VEZ ? last : data;
  // Who can't hear of the open routes hears of them from the server when he sends one.
  const abiertas = useConsultaViva([RUTAS_ABIERTAS]).data;
  const pedidos = useMemo(() => {
    const rutas = abiertas && new Map(abiertas.map(({ id, data }) => [id, numeroDeRuta(id, data)]));
    return (
      documentos
        ?.map(({ id, data }) => comoRegistro<Pedido>(id, data))
        .filter((pedido) => !estaEnCamino(pedido.estado) || rutas?.has(pedido.manifiestoId ?? "") === false)
        .toSorted(ultimosPrimero)
        .map((pedido) => resumir(pedido, rutas?.get(pedido.manifiestoId ?? ""))) ?? null
    );
  }, [documentos, abiertas]);
  const cargandoMas = data === undefined && documentos !== undefined;
  const enGrupo = (estados: readonly string[]) =>
    documentos?.filter((pedido) => estados.includes(aTexto(pedido.data.estado))).length ?? 0;
  return {
    pedidos,
    /** Older ones wait, too: those that are most urgent. */
    hayMas: cargandoMas || GRUPOS.some((estados) => enGrupo(estados) >= limite),
    cargandoMas,
    cargarMas: () => setLimite(limite + POR_VEZ),
    falla: error !== undefined,
    sinAcceso,
    reintentar: retry,
  };
}

const numeroDeRuta = (id: string, { numeroManifiesto }: Fields) => aTexto(numeroManifiesto) || id;

function resumir(pedido: Pedido & { id: string }, rutaSinCerrar: string | undefined): PedidoPorDespachar {
  const { id, facturaNum, clienteNombre, clienteId = "", ciudad = "", fecha = "" } = pedido;
  const enCamino = estaEnCamino(pedido.estado);
  const entregado = entregadoAntes(pedido);
  const notas = [
    rutaSinCerrar && `Falta cerrar ${rutaSinCerrar}`,
    enCamino && !rutaSinCerrar && "En camino sin ruta",
    entregado && `Ya se entregó el ${diaCorto(entregado)}`,
  ];
  return {
    id,
    factura: facturaNum || id,
    cliente: clienteNombre || clienteId || "Sin cliente",
    clienteId,
    ciudad,
    fecha,
    total: getNetOrderTotal(pedido),
    nota: notas.filter(Boolean).join(" · "),
    enCamino,
    seEntrego: entregado !== "",
    rutaSinCerrar,
  };
}
