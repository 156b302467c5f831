import { useWindowVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, useDeferredValue, useLayoutEffect, useMemo, useRef, useState } from "react";
import { textoDeBusqueda } from "#domain/clientes/busqueda";
import { esSoloContacto } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { contienePalabras, palabrasDeBusqueda } from "#domain/texto";
import { Buscador, MenuTexto } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./lista.module.css";

interface Props {
  clientes: readonly ClienteConId[];
  /** Receives the client's code, else his id. */
  onAbrir: (clave: string) => void;
}

/** All clients in the order given, and apart from them those who are paid or sell to the company. */
export function ListaDeClientes({ clientes, onAbrir }: Props): ReactNode {
  const [texto, setTexto] = useState("");
  const [grupo, setGrupo] = useState("clientes");
  const filas = useMemo(() => clientes.map(filaDe), [clientes]);
  const buscado = useDeferredValue(texto);
  const hallados = useMemo(() => {
    const palabras = palabrasDeBusqueda(buscado);
    return filas.filter(({ busqueda }) => contienePalabras(busqueda, palabras));
  }, [filas, buscado]);
  const deClientes = hallados.filter(({ contacto }) => !contacto);
  const deContactos = hallados.filter(({ contacto }) => contacto);
  const mostrados = grupo === "clientes" ? deClientes : deContactos;

  return (
    <>
      <div className={styles.filtros}>
        <Buscador
          etiquetaAccesible="Buscar cliente"
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
        <MenuTexto
          etiquetaAccesible="Tipo de registro"
          opciones={[
            { id: "clientes", etiqueta: "Clientes", contador: deClientes.length },
            { id: "proveedores", etiqueta: "Proveedores", contador: deContactos.length },
          ]}
          valorActivo={grupo}
          alSeleccionar={setGrupo}
        />
      </div>
      {mostrados.length === 0 ? (
        <p className={styles.vacia} role="status">
          {texto === "" ? "Aún no hay registros." : "Nadie coincide con la búsqueda."}
        </p>
      ) : (
        <Filas mostrados={mostrados} onAbrir={onAbrir} />
      )}
    </>
  );
}

interface Fila {
  cliente: ClienteConId;
  nombre: string;
  busqueda: string;
  contacto: boolean;
}

function filaDe(cliente: ClienteConId): Fila {
  return {
    cliente,
    nombre: cliente.nombre_negocio || cliente.nombre || cliente.codigo || "",
    busqueda: textoDeBusqueda(cliente),
    contacto: esSoloContacto(cliente),
  };
}

/** The page scrolls, and only the rows in view are drawn. */
function Filas({ mostrados, onAbrir }: { mostrados: readonly Fila[]; onAbrir: Props["onAbrir"] }) {
  const lista = useRef<HTMLUListElement>(null);
  const [comienzo, setComienzo] = useState(0);
  const alto = useViewportBelow(769) ? 74 : 62;
  useLayoutEffect(() => {
    if (lista.current) setComienzo(lista.current.getBoundingClientRect().top + window.scrollY);
  }, []);
  const filas = useWindowVirtualizer({
    count: mostrados.length,
    estimateSize: () => alto,
    overscan: 12,
    scrollMargin: comienzo,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: rows of another height stand elsewhere
  useLayoutEffect(() => filas.measure(), [alto]);

  return (
    <ul ref={lista} className={styles.lista} style={{ height: filas.getTotalSize() }}>
      {filas.getVirtualItems().map(({ index, start }) => {
        const fila = mostrados[index];
        if (!fila) return null;
        const { codigo, id = "", nombre, ciudad, ruta, celular, telefono, activo } = fila.cliente;
        return (
          <li key={index} style={{ transform: `translateY(${start - comienzo}px)`, height: alto }}>
            <button
              type="button"
              className={styles.fila}
              data-control-size="custom"
              data-inactivo={activo === false}
              onClick={() => onAbrir(codigo || id)}
            >
              <span className={styles.nombre}>
                <strong>{fila.nombre}</strong>
                <span>{nombre}</span>
              </span>
              <span className={styles.codigo}>{codigo}</span>
              <span>{ciudad}</span>
              <span>{ruta}</span>
              <span className={styles.celular}>{celular || telefono}</span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
