/*
 * Draws the toolbar of the kardex, with a client search that works as a combobox. Typed text is
 * filtered into a short list, which floats in a portal under the page body; choosing an entry by
 * mouse or keyboard hands its key to `onElegir` and empties the field. The same callback with an
 * empty string means that no client is chosen. Keyboard focus stays in the input, and the active
 * option is only pointed at by its id.
 */
import { type ReactNode, useId, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { textoDeBusqueda } from "#domain/clientes/busqueda";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { contienePalabras, palabrasDeBusqueda } from "#domain/texto";
import { useDismissal } from "../../ui/floating/useDismissal";
import { usePlacedPanel } from "../../ui/floating/usePlacedPanel";
import { BarraControles, Buscador } from "../../ui/toolbar";
import { useOpcionActiva } from "../useOpcionActiva";
import styles from "./kardex.module.css";
import { claveDe } from "./useSeleccion";

interface Props {
  clientes: readonly ClienteConId[];
  /** Absent: the kardex is about one client. */
  onElegir: ((clave: string) => void) | undefined;
  expandir: boolean;
  acciones: ReactNode;
}

export function BarraKardex({ clientes, onElegir, expandir, acciones }: Props) {
  return (
    <BarraControles
      expandirBuscador={expandir}
      buscador={onElegir && <BuscadorKardex clientes={clientes} onElegir={onElegir} />}
      acciones={acciones}
    />
  );
}

/**
 * The search stops at this many hits, in the order of `clientes`: no better match further down is
 * looked for.
 */
const RESULTADOS = 8;

/** By what every search of clients goes by. A key press looks through texts that were made ready for all of them. */
function useResultados(clientes: readonly ClienteConId[], texto: string): readonly ClienteConId[] {
  // A yes or no instead of the text itself as dependency: going from "g" to "ga" leaves it true
  // and the prepared texts are reused. Nothing is prepared until somebody types.
  const busca = texto !== "";
  const buscables = useMemo(
    () => (busca ? clientes.map((cliente) => ({ cliente, search: textoDeBusqueda(cliente) })) : []),
    [clientes, busca],
  );
  return useMemo(() => {
    const palabras = palabrasDeBusqueda(texto);
    const hallados: ClienteConId[] = [];
    // Text that yields no words offers nothing, and the list stays closed.
    if (palabras.length === 0) return hallados;
    for (const { cliente, search } of buscables) {
      if (contienePalabras(search, palabras)) hallados.push(cliente);
      // Checked after the push, so the loop ends right at the eighth hit.
      if (hallados.length === RESULTADOS) break;
    }
    return hallados;
  }, [buscables, texto]);
}

function BuscadorKardex({
  clientes,
  onElegir,
}: {
  clientes: readonly ClienteConId[];
  onElegir: (clave: string) => void;
}) {
  const [texto, setTexto] = useState("");
  const raiz = useRef<HTMLDivElement>(null);
  // The portal puts the list outside `raiz` in the DOM. It needs a ref of its own, or pressing an
  // option would count as a press outside and close the list first.
  const panel = useRef<HTMLDivElement>(null);
  // Links input and list for screen readers; each option adds its position, and
  // `aria-activedescendant` must build the id the same way.
  const id = useId();
  const resultados = useResultados(clientes, texto);
  const { activa, alPulsarTecla, reiniciar } = useOpcionActiva(resultados, elegir);
  const abierta = resultados.length > 0;

  function buscar(nuevo: string) {
    setTexto(nuevo);
    reiniciar();
    // Emptying the field, by hand or with the clear button, also drops the chosen client.
    if (nuevo === "") onElegir("");
  }
  function elegir(cliente: ClienteConId) {
    // Sets the text directly: `buscar("")` would first report that no client is chosen.
    setTexto("");
    reiniciar();
    onElegir(claveDe(cliente));
  }
  // Escape or a press outside only drops the typed text, which closes the list; the client chosen
  // before stays.
  const dejar = () => setTexto("");
  useDismissal({ open: abierta, inside: [raiz, panel], onPressOutside: dejar, onEscape: dejar });
  usePlacedPanel({ open: abierta, anchor: raiz, panel, margin: 12, heightWithin: "side" });

  return (
    <div ref={raiz} className={styles.buscador}>
      <Buscador
        etiquetaAccesible="Buscar cliente en Kardex"
        data-client-kardex-search
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={abierta}
        aria-controls={id}
        aria-activedescendant={resultados[activa] && `${id}-${activa}`}
        autoComplete="off"
        value={texto}
        onKeyDown={alPulsarTecla}
        onChange={({ target }) => buscar(target.value)}
        onClear={() => buscar("")}
      />
      {abierta &&
        createPortal(
          <div ref={panel} id={id} role="listbox" aria-label="Clientes" className={styles.resultados}>
            {resultados.map((cliente, lugar) => (
              <button
                key={claveDe(cliente)}
                id={`${id}-${lugar}`}
                type="button"
                role="option"
                tabIndex={-1}
                aria-selected={lugar === activa}
                data-control-size="custom"
                className={styles.resultado}
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => elegir(cliente)}
              >
                <span>
                  <strong>{cliente.nombre}</strong>
                  {cliente.nombre_negocio || cliente.direccion}
                </span>
                <span>
                  <strong>{cliente.codigo}</strong>
                  {cliente.canal || cliente.ruta}
                </span>
              </button>
            ))}
          </div>,
          document.body,
        )}
    </div>
  );
}
