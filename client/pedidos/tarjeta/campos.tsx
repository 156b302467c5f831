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
  const { cambiar, esOficina } = useMesa();
  const { unidades, controles, posicion, linea } = fila;
  const etiqueta = `Unidades de ${linea.nombre ?? linea.sku}`;
  if (!controles.unidades) {
    return (
      <output className={styles.dato} aria-label={etiqueta}>
        {enCifras(unidades, 6)}
      </output>
    );
  }
  if (alTocar) {
    return (
      <button
        type="button"
        data-control-size="custom"
        className={styles.botonUnidades}
        aria-label={`${etiqueta}: ${enCifras(unidades, 6)}`}
        onClick={alTocar}
      >
        {enCifras(unidades, 6)}
      </button>
    );
  }
  return (
    <CampoCantidad
      fueraDeLimites="seAjusta"
      className={styles.numero}
      data-control-size="compact"
      aria-label={etiqueta}
      value={unidades}
      decimales={3}
      min={esOficina ? -UNIDADES_MAXIMAS : 0}
      max={UNIDADES_MAXIMAS}
      onFocus={({ target }) => target.select()}
      onValueChange={(valor) => cambiar?.(posicion, "unidades", valor)}
    />
  );
}

export function CampoDescuento({ fila }: { fila: FilaVista }) {
  const { cambiar } = useMesa();
  const { linea, controles, posicion } = fila;
  const descuento = aNumero(linea.descuento);
  const etiqueta = `Descuento de ${linea.nombre ?? linea.sku}`;
  if (!controles.descuento) {
    return (
      <output className={styles.dato} aria-label={etiqueta}>
        {enCifras(descuento, 6)}
      </output>
    );
  }
  return (
    <CampoCantidad
      fueraDeLimites="seAjusta"
      className={styles.numero}
      data-control-size="compact"
      aria-label={etiqueta}
      value={descuento}
      decimales={2}
      max={100}
      onFocus={({ target }) => target.select()}
      onValueChange={(valor) => cambiar?.(posicion, "descuento", valor)}
    />
  );
}

export function CampoPrecio({ fila }: { fila: FilaVista }) {
  const { cambiar } = useMesa();
  const { linea, controles, posicion, precio, esDevolucion } = fila;
  const campo = useRef<HTMLInputElement>(null);
  if (!controles.precio) return <span className={styles.dato}>{formatCop(precio)}</span>;
  const enviar = (valor: number) => cambiar?.(posicion, "precio", esDevolucion ? -valor : valor);
  return (
    <CampoImporte
      ref={campo}
      className={styles.numero}
      data-control-size="compact"
      aria-label={`Precio de ${linea.nombre ?? linea.sku}`}
      value={precio}
      min={0}
      // An emptied field is on its way to another price, and only a price of 0 once it is left so.
      onValueChange={(valor) => !estaVacio(campo) && enviar(Math.max(0, valor))}
      onFocus={({ target }) => target.select()}
      onBlur={() => estaVacio(campo) && enviar(0)}
    />
  );
}

function estaVacio(campo: RefObject<HTMLInputElement | null>): boolean {
  return campo.current?.value.trim() === "";
}

export function CampoEmpaque({ fila }: { fila: FilaVista }) {
  const { cambiar, empaques, derechos } = useMesa();
  const { empaque, controles, posicion, linea } = fila;
  if (fila.esKit) return null;
  if (derechos.bloqueada || !cambiar) return <span className={styles.dato}>{empaque}</span>;
  const { opciones, elegido } = opcionesDeEmpaque(empaques, empaque);
  return (
    <select
      className={styles.empaque}
      data-control-size="compact"
      aria-label={`Empaque de ${linea.nombre ?? linea.sku}`}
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
