import { useEffect, useEffectEvent } from "react";
import { formatCopExacto } from "#domain/dinero";
import { contar } from "#domain/numero";
import { enumerar } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import { onNetworkReturn } from "../../base/network";
import { growingDelay } from "../../base/waiting";
import { fetchOrder } from "../../data/pedidos/delServidor";
import { type EnCurso, enviar, type Resultado } from "../../pedidos/enCurso/enviar";
import { failureCode, isFinalRefusal, sessionScope } from "../../services";
import { enviarReporteDinero, reporteEnEspera } from "../../services/cartera/reporteDinero";
import { leerReporteDineroPendiente } from "../../services/cartera/solicitudes";
import { contarEnEspera } from "../../services/enEspera";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { addSuccess, addWarning } from "../../ui/notifier";
import { clientesNuevos } from "../clientes/clientesNuevos";
import { visitasPedidas } from "../visitas/visitasPedidas";
import {
  anotarLlegada,
  type BorradorPedido,
  claveDe,
  conservarBorrador,
  olvidarBorrador,
  ponerBorrador,
  usePedidosEnCurso,
} from "./borradores";
import {
  enSusManos,
  enviarListas,
  type LlegadosDeListas,
  type QuienEnvia,
  sigueEsperando,
} from "./enviarListas";
import { noVentas } from "./noVentas";
import { comoEnCurso } from "./pedidoDe";

interface Vendedor extends QuienEnvia, Pick<EnCurso, "alNumerar"> {
  vendedorId: string;
  /** The order that lies on the table has arrived. */
  alLlegarAbierto: () => void;
}

/** Also where nothing says that the network is back: a request may fail while the live connection stands. */
const CADA_CUANTO = { first: 15_000, max: 300_000 };

/**
 * Sends what waits for the network: when the module opens, whenever the network may be back, and now and then. Whoever
 * leaves meanwhile is told of it.
 */
export function useEnvioSolo(vendedor: Vendedor): void {
  useEffect(() => contarEnEspera(contarPorEnviar), []);
  // He may be at another screen when the answer comes.
  const alLlegarAbierto = useEffectEvent(() => vendedor.alLlegarAbierto());
  const enviarlo = useEffectEvent(() =>
    enviarLoQueEspera({ ...vendedor, alLlegarAbierto: () => alLlegarAbierto() }),
  );
  useEffect(() => {
    let otroIntento: ReturnType<typeof setTimeout> | undefined;
    let enVano = 0;
    let abierto = true;
    const intentar = async () => {
      clearTimeout(otroIntento);
      await enviarlo();
      clearTimeout(otroIntento);
      if (!abierto || contarPorEnviar() === "") {
        enVano = 0;
        return;
      }
      otroIntento = setTimeout(() => void intentar(), growingDelay(enVano, CADA_CUANTO));
      enVano += 1;
    };
    void intentar();
    const olvidarRed = onNetworkReturn(() => void intentar());
    return () => {
      abierto = false;
      clearTimeout(otroIntento);
      olvidarRed();
    };
  }, []);
}

/** What waits beside the orders, which have a list of their own. */
const LISTAS = [clientesNuevos, noVentas, visitasPedidas];

/** Before the first screen is drawn: it shows what waits. */
export function cargarPorEnviar(): void {
  for (const lista of LISTAS) lista.cargar();
}

/** Follows what this person does in other windows. */
export function seguirPorEnviar(): () => void {
  const dejar = LISTAS.map((lista) => lista.seguir());
  return () => {
    for (const una of dejar) una();
  };
}

interface Llegados extends LlegadosDeListas {
  /** By their numbers. */
  pedidos: string[];
  /** Of these orders those that were sold before the day for which they count. */
  conOtraFecha: string[];
  /** What has become of each report. */
  dinero: string[];
}

/** How much waits here, for who is about to leave. */
export function contarPorEnviar(): string {
  const { borradores } = usePedidosEnCurso.getState();
  const pedidos = Object.values(borradores).filter(({ porEnviar }) => porEnviar).length;
  const clientes = clientesNuevos.lista().filter(({ devuelto }) => devuelto === "").length;
  const visitas = noVentas.lista().length + visitasPedidas.lista().length;
  const partes = [
    pedidos > 0 && contar(pedidos, "pedido"),
    clientes > 0 && contar(clientes, "cliente nuevo", "clientes nuevos"),
    visitas > 0 && contar(visitas, "visita"),
    leerReporteDineroPendiente() && "1 reporte de dinero",
  ].filter((parte) => typeof parte === "string");
  return partes.length > 0 ? `${enumerar(partes)} por enviar` : "";
}

let enviando = false;
let otraVez = false;

/** One after another, until one stays without an answer. */
async function enviarLoQueEspera(vendedor: Vendedor): Promise<void> {
  // The network may return just while an attempt still waits in vain.
  otraVez = true;
  if (enviando) return;
  enviando = true;
  const llegados: Llegados = {
    clientes: [],
    pedidos: [],
    conOtraFecha: [],
    visitas: [],
    pedidas: [],
    dinero: [],
  };
  // What waits for one person never goes in the name of the next.
  const sesion = sessionScope();
  const sigueEl = () => sessionScope() === sesion;
  try {
    while (otraVez) {
      otraVez = false;
      const hayRed =
        (await enviarListas(vendedor, llegados, sigueEl)) && (await enviarDinero(llegados, sigueEl));
      if (hayRed) await enviarPedidos(vendedor, llegados, sigueEl);
    }
  } finally {
    enviando = false;
    const { clientes, pedidos, conOtraFecha, visitas, pedidas, dinero } = llegados;
    const noticias = [
      ...(clientes.length > 0 ? [`Clientes creados: ${clientes.join(", ")}.`] : []),
      ...(pedidos.length > 0 ? [`Pedidos enviados: ${pedidos.join(", ")}.`] : []),
      ...(conOtraFecha.length > 0
        ? [`Llevan la fecha en que llegaron, no la de la venta: ${conOtraFecha.join(", ")}.`]
        : []),
      ...(visitas.length > 0 ? [`Visitas sin venta registradas: ${visitas.join(", ")}.`] : []),
      ...(pedidas.length > 0 ? [`Visitas pedidas a Mercadeo: ${pedidas.join(", ")}.`] : []),
      ...dinero,
    ];
    if (noticias.length > 0) addSuccess(noticias.join("\n"));
  }
}

/** Of money that a client has paid on the spot nobody else knows. Answers whether the network was there. */
async function enviarDinero({ dinero }: Llegados, sigueEl: () => boolean): Promise<boolean> {
  if (!sigueEl()) return false;
  const reporte = reporteEnEspera();
  if (!reporte) return true;
  const importe = formatCopExacto(reporte.importe);
  try {
    dinero.push(`${importe}: ${await enviarReporteDinero(reporte)}`);
  } catch (error) {
    if (!isFinalRefusal("reportarCobroCliente", error)) return false;
    const pedido = await fetchOrder(reporte.pedidoId).catch(() => null);
    addWarning(
      `No se reportaron los ${importe} que recibiste. ${mensajeDeError(error)}`,
      pedido?.clienteNombre,
    );
  }
  return true;
}

async function enviarPedidos(vendedor: Vendedor, llegados: Llegados, sigueEl: () => boolean): Promise<void> {
  const claves = Object.entries(usePedidosEnCurso.getState().borradores)
    .sort(([, uno], [, otro]) => uno.cerradoEn - otro.cerradoEn)
    .map(([clave]) => clave);
  for (const clave of claves) {
    if (!sigueEl()) return;
    const borrador = usePedidosEnCurso.getState().borradores[clave];
    if (!borrador?.porEnviar || estaEnLaMesa(clave) || enSusManos.has(clave)) continue;
    const enCurso = enCursoDe(clave, borrador, vendedor);
    const resultado = await enviar(enCurso, borrador.porEnviar, null);
    if (resultado.tipo === "confirmado") {
      anotarLlegada(borrador);
      const { numero, fecha = "" } = resultado;
      llegados.pedidos.push(numero);
      // A phone whose clock ran ahead may say that it was sold later.
      if (borrador.cerradoEn > 0 && diaEnBogota(borrador.cerradoEn) < fecha)
        llegados.conOtraFecha.push(numero);
    }
    const motivo = porQueVuelve(resultado);
    if (motivo === null) return;
    if (motivo !== "") {
      enCurso.cambiar({ porEnviar: null, devuelto: motivo });
      const noSeEnvio = resultado.tipo === "rechazado" && !resultado.llego ? "El pedido no se envió. " : "";
      addWarning(`${noSeEnvio}${motivo}`, borrador.clienteNombre);
    } else if (estaEnLaMesa(clave)) vendedor.alLlegarAbierto();
  }
}

/** Why its seller has to look at an order again: empty when it is done, null while it goes on waiting. */
function porQueVuelve(resultado: Resultado): string | null {
  switch (resultado.tipo) {
    case "confirmado":
      return resultado.cambiado
        ? "Se guardó sin lo que cambiaste mientras se enviaba. Envíalo otra vez para aplicarlo."
        : "";
    case "yaExistia":
      return `Ya había llegado con el número ${resultado.hallado.numero}, antes de tus últimos cambios. Ábrelo para aplicarlos.`;
    case "rechazado":
      if (sigueEsperando(resultado.error)) return null;
      // The phone has made it itself: what the server doesn't take of its lines is what they cost.
      return failureCode(resultado.error) === "functions/invalid-argument"
        ? "Sus precios u ofertas cambiaron: ábrelo y revisa el total."
        : mensajeDeError(resultado.error);
    default:
      return null;
  }
}

function estaEnLaMesa(clave: string): boolean {
  const { abierto } = usePedidosEnCurso.getState();
  return abierto !== null && claveDe(abierto) === clave;
}

/** A waiting order on its road, for as long as it is the one that was waiting: another window may have seen to it. */
function enCursoDe(clave: string, borrador: BorradorPedido, { vendedorId, alNumerar }: Vendedor) {
  let ultimo = borrador;
  const sigue = () => {
    const guardado = usePedidosEnCurso.getState().borradores[clave];
    if (guardado?.requestId !== ultimo.requestId) return false;
    ultimo = guardado;
    return true;
  };
  const cambiar = (cambios: Partial<BorradorPedido>) => {
    if (!sigue()) return;
    ultimo = { ...ultimo, ...cambios };
    ponerBorrador(clave, ultimo);
  };
  return {
    leer() {
      sigue();
      return comoEnCurso(ultimo, vendedorId);
    },
    cambiar,
    guardado: () => sigue() && conservarBorrador(clave),
    olvidar() {
      if (sigue()) olvidarBorrador(clave);
    },
    alNumerar,
  } satisfies EnCurso;
}
