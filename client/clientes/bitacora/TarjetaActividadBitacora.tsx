/*
 * Draws one log entry as a list item: the author with his initial, the local date and time, and
 * then the invoice, the text and the attached picture, each of these three left out when there is
 * nothing to show. Domain functions turn the entry and the two lookup maps into what is displayed.
 * The component itself remembers only that the picture failed to load. Deleting passes through a
 * confirmation, and its button exists only when the host hands over a handler.
 */
import { memo, useState } from "react";
import {
  autorEntradaBitacora,
  facturaDeEntrada,
  limpiarCambioEstadoManual,
} from "#domain/clientes/bitacora/bitacora";
import type { EntradaBitacoraCliente } from "#domain/clientes/bitacora/reconstruccion";
import { aMilisegundos } from "#domain/tiempo";
import { pictureHere } from "../../data";
import { showConfirm } from "../../ui/notifier";
import { BotonIcono, iconX as Cross } from "../../ui/toolbar";
import styles from "./bitacora.module.css";

interface Props {
  entrada: EntradaBitacoraCliente;
  autores: ReadonlyMap<string, string>;
  facturas: ReadonlyMap<string, string>;
  /** Absent where this person can't delete the entry. */
  onEliminar?: ((id: string) => unknown) | undefined;
}

/** One entry of the log. */
export const TarjetaActividadBitacora = memo(function TarjetaActividadBitacora({
  entrada,
  autores,
  facturas,
  onEliminar,
}: Props) {
  // Set when the picture fails to load and kept until the card is unmounted; the link around the
  // picture disappears with it.
  const [sinImagen, setSinImagen] = useState(false);
  const { id, comentario = "" } = entrada;
  const imageUrl = entrada.imageUrl && pictureHere(entrada.imageUrl);
  const autor = autorEntradaBitacora(entrada, autores);
  const factura = facturaDeEntrada(entrada, facturas);
  const texto =
    entrada.origen === "CAMBIO_ESTADO_MANUAL" ? limpiarCambioEstadoManual(comentario) : comentario;
  // onEliminar may return a promise or a plain value, and Promise.resolve takes both. Without the
  // catch a refused deletion would end as an unhandled rejection.
  const eliminar = () => {
    // The host has told the user why.
    Promise.resolve(onEliminar?.(id)).catch(() => undefined);
  };
  return (
    <li className={styles.tarjeta}>
      <span className={styles.inicial} aria-hidden>
        {autor.charAt(0).toUpperCase()}
      </span>
      <div className={styles.cuerpo}>
        <p className={styles.cabecera}>
          <strong>{autor}</strong>
          <time dateTime={entrada.fecha}>{momentoLocal(entrada.fecha)}</time>
        </p>
        {factura && <p className={styles.factura}>Factura: {factura}</p>}
        {texto && <p className={styles.texto}>{texto}</p>}
        {imageUrl && !sinImagen && (
          <a href={imageUrl} target="_blank" rel="noopener noreferrer" className={styles.imagen}>
            <img
              src={imageUrl}
              alt="Comentario adjunto"
              loading="lazy"
              onError={() => {
                console.error("Error cargando imagen:", imageUrl);
                setSinImagen(true);
              }}
            />
          </a>
        )}
      </div>
      {onEliminar && (
        <BotonIcono
          tono="neutro"
          className={styles.eliminar}
          etiquetaAccesible="Eliminar registro"
          onClick={() => showConfirm("¿Eliminar registro?", eliminar)}
        >
          <Cross aria-hidden />
        </BotonIcono>
      )}
    </li>
  );
});

function momentoLocal(fecha: unknown): string {
  const instante = aMilisegundos(fecha);
  // An instant of 0 counts as no usable date: the card then shows an empty time instead of a day
  // in 1970.
  if (instante === 0) return "";
  const momento = new Date(instante);
  const hora = momento.toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
  return `${momento.toLocaleDateString()} • ${hora}`;
}
