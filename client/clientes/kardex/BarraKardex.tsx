import { type ReactNode, useId, useMemo, useRef, useState } from "react";
import { createPortal } from "react-dom";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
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

const RESULTADOS = 8;

function buscarEnKardex(clientes: readonly ClienteConId[], texto: string): ClienteConId[] {
  const buscado = texto.toLowerCase();
  if (buscado === "") return [];
  const hallados: ClienteConId[] = [];
  for (const cliente of clientes) {
    const { nombre, codigo, nit, nombre_negocio } = cliente;
    if (![nombre, codigo, nit, nombre_negocio].some((valor) => valor?.toLowerCase().includes(buscado)))
      continue;
    hallados.push(cliente);
    if (hallados.length === RESULTADOS) break;
  }
  return hallados;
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
  const panel = useRef<HTMLDivElement>(null);
  const id = useId();
  const resultados = useMemo(() => buscarEnKardex(clientes, texto), [clientes, texto]);
  const { activa, alPulsarTecla, reiniciar } = useOpcionActiva(resultados, elegir);
  const abierta = resultados.length > 0;

  function buscar(nuevo: string) {
    setTexto(nuevo);
    reiniciar();
    if (nuevo === "") onElegir("");
  }
  function elegir(cliente: ClienteConId) {
    setTexto("");
    reiniciar();
    onElegir(claveDe(cliente));
  }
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
