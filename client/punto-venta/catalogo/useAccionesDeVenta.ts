import { useMemo } from "react";
import { usePermissions } from "../../auth";
import { showError, showWarning } from "../../ui/notifier";
import { puedeVender } from "../caja/estado";
import { type Mostrador, usePos } from "../caja/mostrador";
import { productoEscaneado } from "./busqueda";
import { agregarAlCarrito, type CambioDeCarrito, cambiarCantidadLinea } from "./carrito";
import type { ProductoDeCatalogo } from "./surtido";
import { useSurtido } from "./VentaContext";

export interface AccionesDeVenta {
  /** A touched product. */
  agregar: (sku: string) => void;
  /** What stands in the search field when Enter is pressed, which is also how scanners end. */
  escanear: (texto: string) => void;
  /** Tells why a quantity can't be. */
  cambiarCantidadLinea: (sku: string, qty: number) => void;
  /** Takes a quantity while it is typed; says nothing of what can't be, for the next digit may mend it. */
  probarCantidad: (sku: string, qty: number) => void;
}

export function useAccionesDeVenta(): AccionesDeVenta {
  const { mostrador } = usePos();
  const { surtido, comprador } = useSurtido();
  const { has } = usePermissions();
  return useMemo(() => {
    const { despachar, estado } = mostrador;
    const carrito = () => estado().venta.lineas;

    function agregar(producto: ProductoDeCatalogo) {
      if (!puedeVender(estado(), has)) return showWarning("Abre la caja antes de agregar productos.");
      const cambio = agregarAlCarrito(carrito(), producto, surtido, comprador);
      if ("aviso" in cambio) return showWarning(cambio.aviso);
      despachar({ tipo: "productoAgregado", sku: producto.sku, lineas: cambio.lineas });
      enfocarBuscador(mostrador);
    }

    function aplicar(cambio: CambioDeCarrito | null) {
      if (!cambio) return;
      if ("aviso" in cambio) showWarning(cambio.aviso);
      else despachar({ tipo: "lineasCambiadas", lineas: cambio.lineas });
    }

    return {
      agregar(sku) {
        const producto = surtido.porSku.get(sku);
        if (producto) agregar(producto);
      },
      escanear(texto) {
        if (!comprador.registrado && !comprador.lista) {
          showWarning("Selecciona una lista de precios o un cliente antes de escanear.");
          despachar({ tipo: "panelElegido", panel: "VENTA" });
          return;
        }
        const escaneo = productoEscaneado(texto, estado().venta.categoria, surtido);
        if ("producto" in escaneo) agregar(escaneo.producto);
        else if (escaneo.problema === "sin-elegir") showWarning("Selecciona un producto de los resultados.");
        else showError("Código duplicado en el catálogo. Corrige la asignación antes de vender.");
      },
      cambiarCantidadLinea: (sku, qty) => aplicar(cambiarCantidadLinea(carrito(), sku, qty, surtido)),
      probarCantidad(sku, qty) {
        const cambio = cambiarCantidadLinea(carrito(), sku, qty, surtido);
        if (cambio && "lineas" in cambio) aplicar(cambio);
      },
    };
  }, [mostrador, surtido, comprador, has]);
}

/** Ready for the next scan. On a touch screen it would only bring up the keyboard over the products. */
export function enfocarBuscador({ buscador }: Mostrador): void {
  if (window.matchMedia("(pointer: fine)").matches) buscador?.focus({ preventScroll: true });
}
