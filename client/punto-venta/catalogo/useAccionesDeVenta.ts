import { useMemo } from "react";
import { usePermissions } from "../../auth";
import { addWarning, showWarning } from "../../ui/notifier";
import { puedeVender } from "../caja/estado";
import { type Mostrador, usePos } from "../caja/mostrador";
import { productoEscaneado } from "./busqueda";
import { agregarAlCarrito, type CambioDeCarrito, cambiarCantidadLinea } from "./carrito";
import type { ProductoDeCatalogo } from "./surtido";
import { useSurtido } from "./VentaContext";

export interface AccionesDeVenta {
  /** A touched product. */
  agregar: (sku: string) => void;
  /** A code that was read, or what stands in the search field when Enter is pressed. */
  escanear: (texto: string) => void;
  /** Tells why a quantity can't be. */
  cambiarCantidadLinea: (sku: string, qty: number) => void;
}

export function useAccionesDeVenta(): AccionesDeVenta {
  const { mostrador } = usePos();
  const { surtido, comprador } = useSurtido();
  const { has } = usePermissions();
  return useMemo(() => {
    const { despachar, estado } = mostrador;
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

    return {
      agregar(sku) {
        const producto = surtido.porSku.get(sku);
        if (!producto) return;
        agregar(producto);
        enfocarBuscador(mostrador);
      },
      escanear(texto) {
        if (!comprador.registrado && !comprador.lista) {
          addWarning("Selecciona una lista de precios o un cliente antes de escanear.", texto);
          despachar({ tipo: "panelElegido", panel: "VENTA" });
          return;
        }
        const escaneo = productoEscaneado(texto, estado().venta.categoria, surtido);
        if ("producto" in escaneo) agregar(escaneo.producto);
        else if (escaneo.problema === "sin-elegir") {
          addWarning("Selecciona un producto de los resultados.", texto);
        } else {
          addWarning(
            "Código duplicado en el catálogo. Corrige la asignación antes de vender.",
            texto,
            "error",
          );
        }
      },
      cambiarCantidadLinea: (sku, qty) => aplicar(cambiarCantidadLinea(carrito(), sku, qty, surtido)),
    };
  }, [mostrador, surtido, comprador, has]);
}

/** Ready for the next scan. On a touch screen it would only bring up the keyboard over the products. */
export function enfocarBuscador({ buscador }: Mostrador): void {
  if (window.matchMedia("(pointer: fine)").matches) buscador?.focus({ preventScroll: true });
}
