import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { ListaPrecios } from "#domain/configuracion/maestros";
import { clienteConCompras, dependeDeCompras } from "#domain/ofertas/comprasDeCliente";
import { esAgrupada, ofertaDeGrupo } from "#domain/ofertas/lineaOferta";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import {
  agregarLinea,
  agregarOferta,
  type CambioDeLinea,
  type ContextoComposicion,
  cambiarLinea,
  ofertasEn,
  ponerOfertas,
  probarOferta,
  quitarLinea,
  quitarOferta,
  repreciar,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import { motivoParaNoDar } from "#domain/pedidos/existenciasDeOferta";
import { momentoDeVenta } from "#domain/pedidos/ofertasDePedido";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import { claveSku } from "#domain/productos/producto";
import { nombreDeLista } from "#domain/punto-venta/precioVenta";
import { enumerar } from "#domain/texto";
import type { Dia } from "#domain/tiempo";
import { usePermissions } from "../auth";
import { serverNow, useTodayKey } from "../data";
import { showWarning } from "../ui/notifier";
import type { ProductoDeCatalogo } from "./buscador/catalogo";
import { conLasPuestas, ofertasDelDia } from "./ofertas";
import type { OfertaDePedido, PropsPedidoFactura } from "./tarjeta/propiedades";
import { useComprasDeCliente } from "./useComprasDeCliente";

interface Mesa {
  /** Names the order: with another one, other offers are chosen. */
  clave: string;
  lineas: readonly LineaPedido[];
  alCambiar: (lineas: readonly LineaPedido[]) => void;
  cliente: (Cliente & { id?: string }) | null;
  catalogo: readonly ProductoDeCatalogo[];
  ofertas: readonly OfertaDePedido[];
  listasDePrecios: readonly ListaPrecios[];
  empaques: readonly ConfiguracionEmpaque[];
  /** The stored order that is being changed: what it was sold at stays. */
  original?: (Pedido & { id: string }) | null;
  /** In which a new order begins; invoiced at once unless the office chooses another. */
  estado?: string | undefined;
  /** The day that a new order is given; today's unless the office chooses another. */
  fecha?: Dia | undefined;
  /** When the client was told what the order costs: it isn't priced anew by itself after that. */
  cerradoEn?: number;
}

type Compuesta = Required<
  Pick<
    PropsPedidoFactura,
    | "ordenActual"
    | "setOrdenActual"
    | "detalleFinal"
    | "totalFinal"
    | "ofertas"
    | "currentListaPrecios"
    | "currentListaPreciosDisplayName"
    | "listasEnOrden"
    | "handleUpdateLine"
    | "handleRemoveLine"
    | "handleAddManualLine"
    | "handleAgregarOfertaGlobal"
    | "handleQuitarOferta"
    | "evaluarDisponibilidadOferta"
  >
>;

/** What both hosts of the order card have in common: lines that are priced as they change. */
export function useComposicion(mesa: Mesa): Compuesta & {
  /** The order as another client would pay it. Says which offers he doesn't get: what they gave is gone. */
  repreciarPara: (cliente: Cliente | null) => LineaPedido[];
  /** Brings the order to the prices and offers of this moment. Answers whether it costs something else now, and says so. */
  ponerPreciosDeHoy: () => boolean;
} {
  const {
    clave,
    lineas,
    cliente,
    catalogo,
    ofertas,
    listasDePrecios,
    empaques,
    original = null,
    estado = "FACTURADO",
    fecha,
    cerradoEn = 0,
  } = mesa;
  const { has } = usePermissions();
  const puedeEditarPrecios = has("pedidos:editar_precios");
  const puedeEditarDescuentos = has("pedidos:editar_descuentos");
  const hoy = useTodayKey();
  const dia = (original === null && puedeEditarDescuentos && fecha) || hoy;
  const acuerdo = useMemo(() => original && acuerdoDe(original, ofertas), [original, ofertas]);
  const listas = useMemo(() => listasDePrecios.map(({ nombre }) => nombre), [listasDePrecios]);
  const producto = useMemo(() => {
    const porSku = new Map(catalogo.map((uno) => [claveSku(uno.sku), uno]));
    return (sku: string) => porSku.get(claveSku(sku));
  }, [catalogo]);

  const delDia = useMemo(() => ofertasDelDia(ofertas, dia), [ofertas, dia]);
  const ofrecidas = useMemo(() => conLasPuestas(delDia, ofertas, lineas), [delDia, ofertas, lineas]);
  const { compras, preguntando } = useComprasDeCliente(cliente?.codigo ?? "", ofrecidas, original?.id);

  const paraCliente = useCallback(
    (suyo: Cliente | null, elegidas: readonly string[]): ContextoComposicion => ({
      catalogo,
      ofertas,
      empaques,
      elegidas,
      cliente: suyo,
      ...(compras &&
        suyo &&
        suyo.codigo === cliente?.codigo && {
          cliente: clienteConCompras(suyo, compras),
          historialComprasCliente: compras.compras,
        }),
      // A price that was agreed with one client is none for another.
      ...(acuerdo && suyo?.codigo === original?.clienteId && { acuerdo }),
      puedeEditarPrecios,
      puedeEditarDescuentos,
      // Read anew for each change: an offer of the early morning ends while an order is being made.
      get fechaHora() {
        return momentoDeVenta({ fecha: dia }, serverNow(), puedeEditarDescuentos);
      },
      listas,
      listaPrecioId: suyo?.lista_precios ?? "",
      listaPrecioNombre: nombreDeLista(suyo?.lista_precios ?? "", listasDePrecios),
      producto,
    }),
    // biome-ignore format: one a line would hide the function.
    [catalogo, ofertas, empaques, listasDePrecios, listas, producto, acuerdo, original, dia, cliente, compras, puedeEditarPrecios, puedeEditarDescuentos],
  );

  const [eleccion, setEleccion] = useState<{ clave: string | null; ofertas: readonly string[] }>({
    clave: null,
    ofertas: [],
  });
  if (eleccion.clave !== clave) {
    // What was agreed comes back with the units that it was agreed for, unless somebody has taken it off.
    const quitada = (id: string) =>
      !ofertasEn(lineas).includes(id) && agregarOferta(lineas, id, paraCliente(cliente, [])) !== null;
    const acordadas = ofertasEn(original?.items ?? []).filter((id) => !quitada(id));
    setEleccion({ clave, ofertas: acordadas });
  }
  const { ofertas: elegidas } = eleccion;
  const elegir = (nuevas: readonly string[]) => setEleccion({ clave, ofertas: nuevas });
  const actual = useMemo(() => paraCliente(cliente, elegidas), [paraCliente, cliente, elegidas]);

  // Several lines may come at once, each on top of the one before.
  const ultimas = useRef(lineas);
  ultimas.current = lineas;
  const sinSusCompras = useRef(false);
  function cambiar(nuevas: readonly LineaPedido[]) {
    ultimas.current = nuevas;
    sinSusCompras.current = preguntando;
    mesa.alCambiar(nuevas);
  }
  /**
   * Says which offers go that nobody has taken off: they would have gone without this change, too. One has ended, or the
   * client got another price list; and he was promised them.
   */
  function cambiarDiciendo(nuevas: readonly LineaPedido[], aProposito = "") {
    const antes = ultimas.current;
    const faltan = ofertasEn(antes).filter((id) => id !== aProposito && !ofertasEn(nuevas).includes(id));
    cambiar(nuevas);
    if (faltan.length === 0) return;
    const valen = ofertasEn(ponerOfertas(antes, actual));
    const perdidas = faltan.filter((id) => !valen.includes(id));
    if (perdidas.length === 0) return;
    showWarning(
      `Con los precios y las ofertas de ahora el pedido queda sin ${nombrar(perdidas)}. Revisa lo que lleva.`,
    );
  }
  const nombrar = (ids: readonly string[]) =>
    enumerar(ids.map((id) => `"${ofertas.find((una) => una.id === id)?.nombre || id}"`));
  const evaluar = useMemo(
    () => (oferta: OfertaDePedido) => {
      const intento = probarOferta(lineas, oferta.id, actual);
      if ("lineas" in intento) {
        const mensaje = motivoParaNoDar(intento.lineas, oferta.id, {
          pedido: original ?? { estado },
          producto,
        });
        return mensaje ? { disponible: false, mensaje } : { disponible: true };
      }
      if (dependeDeCompras(oferta) && !compras) {
        return { disponible: false, mensaje: preguntando ? "Revisando las compras del cliente…" : SIN_SENAL };
      }
      const [otra] = intento.enLugarDe.filter((id) => id !== oferta.id);
      const { nombre = "" } = ofertas.find(({ id }) => id === otra) ?? {};
      const mensaje = otra && `No se combina con "${nombre}".`;
      return { disponible: false, ...(mensaje && { mensaje }) };
    },
    [lineas, actual, ofertas, compras, preguntando, producto, original, estado],
  );
  const conLasDelDia = useEffectEvent(() => {
    if (original === null && lineas.length > 0 && cerradoEn === 0)
      cambiarDiciendo(ponerOfertas(ultimas.current, actual));
  });
  // Somebody was quicker than the answer: what he changed was priced without it.
  const conSusCompras = useEffectEvent(() => {
    if (sinSusCompras.current) cambiarDiciendo(ponerOfertas(ultimas.current, actual));
  });
  useEffect(() => {
    if (compras) conSusCompras();
  }, [compras]);
  const diaMostrado = useRef(dia);
  useEffect(() => {
    if (diaMostrado.current === dia) return;
    diaMostrado.current = dia;
    conLasDelDia();
  }, [dia]);
  function ponerPreciosDeHoy(): boolean {
    const antes = ultimas.current;
    const fechaHora = momentoDeVenta({ fecha: dia, cerradoEn }, serverNow(), puedeEditarDescuentos);
    const deHoy = repreciar(antes, { ...actual, fechaHora });
    // A gift that has ended changes no total.
    if (totalDeLineas(deHoy) === totalDeLineas(antes) && deHoy.length === antes.length) return false;
    cambiar(deHoy);
    showWarning(
      `Los precios u ofertas cambiaron desde que empezaste. Revisa el total y pulsa ${original ? "ACTUALIZAR" : "FACTURAR"} otra vez.`,
    );
    return true;
  }
  return {
    ordenActual: lineas,
    setOrdenActual: (de) => {
      const nuevas = de(ultimas.current);
      if (nuevas !== ultimas.current) cambiar(nuevas);
    },
    detalleFinal: lineas,
    ofertas: ofrecidas,
    totalFinal: useMemo(() => totalDeLineas(lineas), [lineas]),
    currentListaPrecios: actual.listaPrecioNombre,
    currentListaPreciosDisplayName: actual.listaPrecioNombre,
    listasEnOrden: listas,
    handleUpdateLine: (posicion, campo, valor) =>
      cambiarDiciendo(cambiarLinea(ultimas.current, posicion, leerCambio(campo, valor), actual)),
    handleRemoveLine(posicion) {
      const quitada = ultimas.current[posicion];
      // A combo that was taken off doesn't come back with the next change.
      const suOferta = quitada && esAgrupada(quitada) ? ofertaDeGrupo(quitada) : "";
      if (suOferta) elegir(elegidas.filter((id) => id !== suOferta));
      cambiarDiciendo(quitarLinea(ultimas.current, posicion, actual), suOferta);
    },
    handleAddManualLine: (linea) => cambiarDiciendo(agregarLinea(ultimas.current, linea, actual)),
    handleAgregarOfertaGlobal({ id, nombre = "" }) {
      const conOferta = agregarOferta(ultimas.current, id, actual);
      if (!conOferta) return showWarning(`El pedido aún no cumple las condiciones de "${nombre}".`);
      elegir([...elegidas.filter((una) => una !== id), id]);
      cambiar(conOferta);
    },
    handleQuitarOferta({ id }) {
      elegir(elegidas.filter((una) => una !== id));
      cambiarDiciendo(quitarOferta(ultimas.current, id, actual), id);
    },
    evaluarDisponibilidadOferta: evaluar,
    repreciarPara(otro) {
      const suyas = repreciar(ultimas.current, paraCliente(otro, elegidas));
      const siguen = ofertasEn(suyas);
      const salen = ofertasEn(ultimas.current).filter((id) => !siguen.includes(id));
      if (otro && salen.length > 0) {
        showWarning(`Con este cliente el pedido queda sin ${nombrar(salen)}. Revisa lo que lleva.`);
      }
      return suyas;
    },
    ponerPreciosDeHoy,
  };
}

const SIN_SENAL = "Necesita señal: depende de lo que el cliente ha comprado.";

function leerCambio(campo: CambioDeLinea["campo"], valor: number | string): CambioDeLinea {
  return campo === "empaque" ? { campo, valor: String(valor) } : { campo, valor: Number(valor) };
}
