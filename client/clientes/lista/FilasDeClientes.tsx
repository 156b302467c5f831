import { type ReactNode, useRef } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./lista.module.css";
import { useFilasALaVista } from "./useFilasALaVista";

interface Props {
  clientes: readonly ClienteConId[];
  /** Receives the client's code, else his id. */
  onAbrir: (clave: string) => void;
}

/** One row a client, in the order given. */
export function FilasDeClientes({ clientes, onAbrir }: Props): ReactNode {
  const lista = useRef<HTMLUListElement>(null);
  const alto = useViewportBelow(769) ? 74 : 62;
  const { altoTotal, filas } = useFilasALaVista(lista, clientes.length, alto);
  return (
    <ul ref={lista} className={styles.lista} style={{ height: altoTotal }}>
      {filas.map(({ index, desde }) => {
        const cliente = clientes[index];
        if (!cliente) return null;
        const { codigo = "", id = "", nombre, ciudad, ruta, celular, telefono } = cliente;
        const negocio = nombreALaVista(cliente);
        return (
          <li key={index} style={{ transform: `translateY(${desde}px)`, height: alto }}>
            <button
              type="button"
              className={styles.fila}
              data-control-size="custom"
              data-inactivo={cliente.activo === false}
              onClick={() => onAbrir(codigo || id)}
            >
              <span className={styles.nombre}>
                <strong>{negocio}</strong>
                <span>{nombre === negocio ? cliente.encargado_compras : nombre}</span>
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
