import { useEffect, useEffectEvent } from "react";
import { flushSync } from "react-dom";
import { addWarning, dismissSuccess } from "../../ui/notifier";
import { useMostrador, usePos } from "../caja/mostrador";
import { productosConCodigo } from "../catalogo/busqueda";
import { enfocarBuscador, useAccionesDeVenta } from "../catalogo/useAccionesDeVenta";
import { useSurtido } from "../catalogo/VentaContext";
import { dibujarListasEnLaPagina } from "./listasEnLaPagina";
import { todoSeleccionado } from "./recordarFoco";
import { useEscaner } from "./useEscaner";

const MENU_ABIERTO = "[role=menu], [role=listbox]";

/** Brings what is scanned into the sale, whatever lies over the till and wherever the cursor stands. Draws nothing. */
export function Lector(): null {
  const { mostrador } = usePos();
  const { todos } = useSurtido().surtido;
  const { leer } = useAccionesDeVenta();
  const confirmando = useMostrador((estado) => estado.confirmando);

  function atender(codigo: string) {
    // The next customer's goods: whether they still belong to this sale is known with its answer.
    if (mostrador.estado().confirmando) {
      mostrador.porLeer.push(codigo);
      return;
    }
    const { operacion, vista, creandoCliente } = mostrador.estado();
    const enEfectivo = operacion?.tipo === "PAGAR" && mostrador.cobro?.admiteProductos();
    if (enEfectivo) return enCobro(() => leer(codigo));
    if (creandoCliente || document.querySelector("[role=dialog]")) return rechazar(codigo);
    if (vista !== "VENTA") flushSync(() => mostrador.despachar({ tipo: "vistaElegida", vista: "VENTA" }));
    dejarCampo();
    leer(codigo);
  }

  function rechazar(codigo: string) {
    const [producto] = productosConCodigo(todos, codigo);
    const nombre = producto?.nombre ?? `El código ${codigo}`;
    addWarning(`${nombre} no se agregó a la venta. Termina o cancela lo que está abierto.`);
  }

  /** What was typed there counts first. */
  function dejarCampo() {
    if (document.querySelector("[role=alertdialog]")) return;
    if (document.querySelector(MENU_ABIERTO)) {
      document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true }));
    }
    const campo = document.activeElement;
    flushSync(() => {
      enfocarBuscador(mostrador);
      if (campo === document.activeElement && campo instanceof HTMLElement && campo !== mostrador.buscador) {
        campo.blur();
      }
    });
  }

  useEffect(dibujarListasEnLaPagina, []);

  useEscaner({
    esCodigo: (texto) => productosConCodigo(todos, texto).length === 1,
    recordar: () => mostrador.cobro?.recordar(),
    alLeer(codigo) {
      dismissSuccess();
      atender(codigo);
    },
  });

  const atenderPendientes = useEffectEvent(() => {
    // What is still open was refused: the goods may be another customer's.
    const seguir = mostrador.estado().operacion ? rechazar : atender;
    for (const codigo of mostrador.porLeer.splice(0)) seguir(codigo);
  });
  useEffect(() => {
    if (!confirmando) atenderPendientes();
  }, [confirmando]);
  return null;
}

/** The proposed cash follows the total, and is still selected: the notes that are typed next take its place. */
function enCobro(vender: () => void): void {
  const propuesto = todoSeleccionado();
  flushSync(vender);
  if (propuesto === document.activeElement) propuesto?.select();
}
