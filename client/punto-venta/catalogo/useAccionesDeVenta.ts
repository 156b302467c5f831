/*
 * Turns touches, typed searches and scanner readings into changes of the cart. Touch and scan meet
 * in one inner function, which checks that the register may sell, has the cart work out the new
 * lines, and then warns or dispatches them. A scan first has to pass checks on what is loaded and
 * on prices, and to find exactly one product. A typed quantity goes straight to the cart's own
 * rules.
 */
import { useMemo } from "react";
import { usePermissions } from "../../auth";
import { addWarning, showWarning } from "../../ui/notifier";
import { estaPorLlegar, puedeVender } from "../caja/estado";
import { type Mostrador, usePos } from "../caja/mostrador";
import { productoEscaneado } from "./busqueda";
import { agregarAlCarrito, type CambioDeCarrito, cambiarCantidadLinea } from "./carrito";
import type { ProductoDeCatalogo } from "./surtido";
import { useCatalogoEnCamino, useSurtido } from "./VentaContext";

export interface AccionesDeVenta {
  /** A touched product. */
  agregar: (sku: string) => void;
  /** What stands in the search field when Enter is pressed. */
  escanear: (texto: string) => void;
  /** What a scanner has read. */
  leer: (codigo: string) => void;
  /** Tells why a quantity can't be. */
  cambiarCantidadLinea: (sku: string, qty: number) => void;
}

export function useAccionesDeVenta(): AccionesDeVenta {
  const { mostrador } = usePos();
  const { surtido, comprador } = useSurtido();
  const enCamino = useCatalogoEnCamino();
  const { has } = usePermissions();
  return useMemo(() => {
    const { despachar, estado } = mostrador;
    // Asked for at each action: the memo doesn't depend on the lines, so a list kept from its
    // making would go stale, and a second product would push out the first.
    const carrito = () => estado().venta.lineas;

    function agregar(producto: ProductoDeCatalogo) {
      const { sku, nombre } = producto;
      if (!puedeVender(estado(), has)) return addWarning("Abre la caja antes de agregar productos.", nombre);
      const cambio = agregarAlCarrito(carrito(), producto, surtido, comprador);
      if ("aviso" in cambio) return addWarning(cambio.aviso, nombre);
      despachar({ tipo: "productoAgregado", sku, lineas: cambio.lineas });
    }

    function aplicar(cambio: CambioDeCarrito | null) {
      if (!cambio) return;
      if ("aviso" in cambio) showWarning(cambio.aviso);
      else despachar({ tipo: "lineasCambiadas", lineas: cambio.lineas });
    }

    function escanear(texto: string, categoria: string | null) {
      // Loading comes before the search, or a code could seem unknown just because its product
      // hasn't arrived.
      if (estaPorLlegar(estado())) return addWarning("La caja todavía está cargando.", texto);
      if (enCamino) return addWarning("El catálogo de productos todavía está cargando.", texto);
      // Prices come from the client or the list, so with neither there is nothing to sell at. The
      // warning also turns a phone to the sale panel.
      if (!comprador.registrado && !comprador.lista) {
        addWarning("Selecciona una lista de precios o un cliente antes de escanear.", texto);
        despachar({ tipo: "panelElegido", panel: "VENTA" });
        return;
      }
      const escaneo = productoEscaneado(texto, categoria, surtido);
      if ("producto" in escaneo) return agregar(escaneo.producto);
      if (escaneo.problema === "sin-elegir") {
        return addWarning("Selecciona un producto de los resultados.", texto);
      }
      // Whatever problem remains after the one above is told as a duplicate code; a new kind of
      // problem would need its own branch before this.
      addWarning("Código duplicado en el catálogo. Corrige la asignación antes de vender.", texto, "error");
    }

    return {
      agregar(sku) {
        // The map also holds products that this register doesn't sell. Those go on to the cart,
        // which refuses them with a notice; only an unknown SKU is passed over in silence.
        const producto = surtido.porSku.get(sku);
        if (!producto) return;
        agregar(producto);
        // Also after a refusal, since the touch has taken the focus either way.
        enfocarBuscador(mostrador);
      },
      escanear: (texto) => escanear(texto, estado().venta.categoria),
      // As a part of another product's code a number would sell that one.
      leer: (codigo) => escanear(codigo, /^\d+$/.test(codigo) ? null : estado().venta.categoria),
      cambiarCantidadLinea: (sku, qty) => aplicar(cambiarCantidadLinea(carrito(), sku, qty, surtido)),
    };
  }, [mostrador, surtido, comprador, enCamino, has]);
}

/** Ready for the next scan. On a touch screen it would only bring up the keyboard over the products. */
export function enfocarBuscador({ buscador }: Mostrador): void {
  // `preventScroll` keeps the list of products where the cashier left it.
  if (window.matchMedia("(pointer: fine)").matches) buscador?.focus({ preventScroll: true });
}
