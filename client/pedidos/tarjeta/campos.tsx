/*
 * Renders the editable cells of an order line: units, discount, price and packaging. Each takes a
 * row prepared by verFila, and falls back to plain text where the row's controls or the order's
 * rights don't allow a change. An edit isn't kept here but sent through the cambiar of the shared
 * mesa, with the line's position and the field's name. The new value comes back as a prop.
 */
import { type RefObject, useRef } from "react";
import { formatCop } from "#domain/dinero";
import { aNumero, enCifras } from "#domain/numero";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { UNIDADES_MAXIMAS } from "./DialogoCantidad";
import { type FilaVista, opcionesDeEmpaque, useMesa } from "./filas";
import styles from "./lineas.module.css";

/** What can be typed into a line. Each says what the person wants; the line changes when the host has priced it. */

export function CampoUnidades({ fila, alTocar }: { fila: FilaVista; alTocar?: () => void }) {
  const { esOficina } = useMesa();
  const { unidades, controles } = fila;
  // With alTocar the number becomes a button that hands the editing to the caller; a line whose
  // units are fixed skips this and ends as read-only text below.
  if (alTocar && controles.unidades) {
    return (
      <button
        type="button"
        data-control-size="custom"
        className={styles.botonUnidades}
        aria-label={`${nombreDe("Unidades", fila)}: ${enCifras(unidades, 6)}`}
        onClick={alTocar}
      >
        {enCifras(unidades, 6)}
      </button>
    );
  }
  // Only the office can go below 0; for others the lower limit is 0.
  return (
    <CampoDeNumero
      fila={fila}
      campo="unidades"
      nombre="Unidades"
      value={unidades}
      decimales={3}
      esPeso={fila.sePesa}
      min={esOficina ? -UNIDADES_MAXIMAS : 0}
      max={UNIDADES_MAXIMAS}
    />
  );
}

export function CampoDescuento({ fila }: { fila: FilaVista }) {
  return (
    <CampoDeNumero
      fila={fila}
      campo="descuento"
      nombre="Descuento"
      value={aNumero(fila.linea.descuento)}
      decimales={2}
      max={100}
    />
  );
}

function CampoDeNumero({
  fila,
  campo,
  nombre,
  value,
  ...limites
}: {
  fila: FilaVista;
  campo: "unidades" | "descuento";
  nombre: string;
  value: number;
  decimales: number;
  esPeso?: boolean;
  min?: number;
  max: number;
}) {
  const { cambiar } = useMesa();
  const etiqueta = nombreDe(nombre, fila);
  if (!fila.controles[campo]) {
    return (
      <output className={styles.dato} aria-label={etiqueta}>
        {enCifras(value, 6)}
      </output>
    );
  }
  // Focusing selects the whole number, so typing replaces it. Without a cambiar from the host a
  // change goes nowhere.
  return (
    <CampoCantidad
      fueraDeLimites="seAjusta"
      className={styles.numero}
      data-control-size="compact"
      aria-label={etiqueta}
      value={value}
      {...limites}
      onFocus={({ target }) => target.select()}
      onValueChange={(valor) => cambiar?.(fila.posicion, campo, valor)}
    />
  );
}

function nombreDe(campo: string, { linea }: FilaVista): string {
  return `${campo} de ${linea.nombre ?? linea.sku}`;
}

export function CampoPrecio({ fila }: { fila: FilaVista }) {
  const { cambiar } = useMesa();
  const { controles, posicion, precio, esDevolucion } = fila;
  const campo = useRef<HTMLInputElement>(null);
  if (!controles.precio) return <span className={styles.dato}>{formatCop(precio)}</span>;
  // The row shows a return's price without its sign, so the sign is put back here: 5000 typed on a
  // return is sent as -5000.
  const enviar = (valor: number) => cambiar?.(posicion, "precio", esDevolucion ? -valor : valor);
  return (
    <CampoImporte
      ref={campo}
      className={styles.numero}
      data-control-size="compact"
      aria-label={nombreDe("Precio", fila)}
      value={precio}
      min={0}
      // An emptied field is on its way to another price, and only a price of 0 once it is left so.
      onValueChange={(valor) => !estaVacio(campo) && enviar(Math.max(0, valor))}
      onFocus={({ target }) => target.select()}
      onBlur={() => estaVacio(campo) && enviar(0)}
    />
  );
}

/**
 * With no input mounted the comparison is with undefined and gives false, so nothing is sent as an
 * emptied price.
 */
function estaVacio(campo: RefObject<HTMLInputElement | null>): boolean {
  return campo.current?.value.trim() === "";
}

export function CampoEmpaque({ fila }: { fila: FilaVista }) {
  const { cambiar, empaques, derechos } = useMesa();
  const { empaque, controles, posicion } = fila;
  if (fila.esKit) return null;
  // A locked order, or a host that takes no changes, gets text. A line that merely can't change
  // its packaging gets a disabled select instead.
  if (derechos.bloqueada || !cambiar) return <span className={styles.dato}>{empaque}</span>;
  // The select needs a value spelled exactly like one of its options, so it uses elegido and not
  // the line's own spelling.
  const { opciones, elegido } = opcionesDeEmpaque(empaques, empaque);
  return (
    <select
      className={styles.empaque}
      data-control-size="compact"
      aria-label={nombreDe("Empaque", fila)}
      value={elegido}
      disabled={!controles.empaque}
      onChange={({ target }) => cambiar(posicion, "empaque", target.value)}
    >
      {opciones.map((nombre) => (
        <option key={nombre}>{nombre}</option>
      ))}
    </select>
  );
}
