import { useMemo, useRef, useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type { ListaPrecios } from "#domain/configuracion/maestros";
import {
  agregarLinea,
  agregarOferta,
  type CambioDeLinea,
  type ContextoComposicion,
  cambiarLinea,
  quitarLinea,
  quitarOferta,
  repreciar,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import { listaDePrecios } from "#domain/punto-venta/precioVenta";
import { serverNow } from "../data";
import { showWarning } from "../ui/notifier";
import type { ProductoDeCatalogo } from "./buscador/catalogo";
import type { OfertaDePedido, PropsPedidoFactura } from "./tarjeta/propiedades";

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
  /** The offers that a saved order was given when it was made. */
  ofertasAcordadas?: ReadonlySet<string>;
}

type Compuesta = Required<
  Pick<
    PropsPedidoFactura,
    | "ordenActual"
    | "setOrdenActual"
    | "detalleFinal"
    | "totalFinal"
    | "currentListaPrecios"
    | "currentListaPreciosDisplayName"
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
  repreciarPara: (cliente: Cliente | null) => LineaPedido[];
  /** Brings the order to the prices and offers of this moment. Answers whether it costs something else now, and says so. */
  ponerPreciosDeHoy: () => boolean;
} {
  const { clave, lineas, cliente, catalogo, ofertas, listasDePrecios, empaques, ofertasAcordadas } = mesa;
  const [eleccion, setEleccion] = useState<{ clave: string; ofertas: readonly string[] }>({
    clave,
    ofertas: [],
  });
  const elegidas = eleccion.clave === clave ? eleccion.ofertas : NINGUNA;
  const porSku = useMemo(() => new Map(catalogo.map((producto) => [producto.sku, producto])), [catalogo]);

  const contexto = useMemo(() => {
    const paraCliente = (suyo: Cliente | null): ContextoComposicion => ({
      catalogo,
      ofertas,
      empaques,
      elegidas,
      cliente: suyo,
      ...(ofertasAcordadas && { ofertasAcordadas }),
      // Read anew for each change: an offer of the early morning ends while an order is being made.
      get fechaHora() {
        return serverNow();
      },
      listaPrecioId: suyo?.lista_precios ?? "",
      listaPrecioNombre: nombreDeLista(suyo, listasDePrecios),
      producto: (sku) => porSku.get(sku),
    });
    return { actual: paraCliente(cliente), paraCliente };
  }, [catalogo, ofertas, empaques, elegidas, cliente, ofertasAcordadas, listasDePrecios, porSku]);

  // Several lines may come at once, each on top of the one before.
  const ultimas = useRef(lineas);
  ultimas.current = lineas;
  function cambiar(nuevas: readonly LineaPedido[]) {
    ultimas.current = nuevas;
    mesa.alCambiar(nuevas);
  }
  const evaluar = useMemo(
    () => (oferta: OfertaDePedido) => ({
      disponible: agregarOferta(lineas, oferta.id, contexto.actual) !== null,
    }),
    [lineas, contexto],
  );
  const { actual } = contexto;
  function ponerPreciosDeHoy(): boolean {
    const antes = ultimas.current;
    const deHoy = repreciar(antes, actual);
    // A gift that has ended changes no total.
    if (totalDeLineas(deHoy) === totalDeLineas(antes) && deHoy.length === antes.length) return false;
    cambiar(deHoy);
    showWarning(
      "Los precios u ofertas cambiaron desde que empezaste. Revisa el total y pulsa FACTURAR otra vez.",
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
    totalFinal: useMemo(() => totalDeLineas(lineas), [lineas]),
    currentListaPrecios: actual.listaPrecioNombre,
    currentListaPreciosDisplayName: actual.listaPrecioNombre,
    handleUpdateLine: (posicion, campo, valor) =>
      cambiar(cambiarLinea(ultimas.current, posicion, leerCambio(campo, valor), actual)),
    handleRemoveLine: (posicion) => cambiar(quitarLinea(ultimas.current, posicion, actual)),
    handleAddManualLine: (linea) => cambiar(agregarLinea(ultimas.current, linea, actual)),
    handleAgregarOfertaGlobal({ id, nombre = "" }) {
      const conOferta = agregarOferta(ultimas.current, id, actual);
      if (!conOferta) return showWarning(`El pedido aún no cumple las condiciones de "${nombre}".`);
      setEleccion({ clave, ofertas: [...elegidas.filter((una) => una !== id), id] });
      cambiar(conOferta);
    },
    handleQuitarOferta({ id }) {
      setEleccion({ clave, ofertas: elegidas.filter((una) => una !== id) });
      cambiar(quitarOferta(ultimas.current, id, actual));
    },
    evaluarDisponibilidadOferta: evaluar,
    repreciarPara: (otro) => repreciar(ultimas.current, contexto.paraCliente(otro)),
    ponerPreciosDeHoy,
  };
}

const NINGUNA: readonly string[] = [];

/** Clients name their list by its id or its name; products hold their prices under the name. */
function nombreDeLista(cliente: Cliente | null, listas: readonly ListaPrecios[]): string {
  const { lista_precios: referencia = "" } = cliente ?? {};
  return listaDePrecios(referencia, listas)?.nombre || referencia;
}

function leerCambio(campo: CambioDeLinea["campo"], valor: number | string): CambioDeLinea {
  return campo === "empaque" ? { campo, valor: String(valor) } : { campo, valor: Number(valor) };
}
