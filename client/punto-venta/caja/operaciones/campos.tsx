import type { ReactNode } from "react";
import { IMPORTE_MAXIMO } from "#domain/dinero";
import { Campo } from "../../../ui/fields/Campo";
import { CampoArea } from "../../../ui/fields/CampoArea";
import { CampoImporteOpcional } from "../../../ui/fields/CampoImporteOpcional";
import styles from "./operaciones.module.css";

/** Must be ticked before the form is sent. */
export function CasillaRequerida({
  texto,
  marcada,
  onChange,
}: {
  texto: ReactNode;
  marcada: boolean;
  onChange: (marcada: boolean) => void;
}) {
  return (
    <label className={styles.casilla}>
      <input
        type="checkbox"
        data-control-kind="selection"
        required
        checked={marcada}
        onChange={({ target }) => onChange(target.checked)}
      />
      {texto}
    </label>
  );
}

/** An amount of cash that has to be typed: none is an amount as well, and nothing typed isn't. */
export function CampoEfectivo({
  etiqueta,
  nota,
  value,
  onValueChange,
}: {
  etiqueta: string;
  nota?: string;
  value: number | null;
  onValueChange: (importe: number | null) => void;
}) {
  return (
    <Campo etiqueta={etiqueta} nota={nota}>
      {(campo) => (
        <CampoImporteOpcional
          {...campo}
          data-control-size="large"
          required
          value={value}
          onValueChange={onValueChange}
          min={0}
          max={IMPORTE_MAXIMO}
        />
      )}
    </Campo>
  );
}

const MINIMO = 3;
const MAXIMO = 500;

/** Whether a reason says anything: blanks don't count, as on the server. */
export function esMotivo(texto: string): boolean {
  const { length } = texto.trim();
  return length >= MINIMO && length <= MAXIMO;
}

export function CampoMotivo({
  etiqueta,
  requerido = true,
  value,
  onValueChange,
}: {
  etiqueta: string;
  requerido?: boolean;
  value: string;
  onValueChange: (texto: string) => void;
}) {
  return (
    <CampoArea
      etiqueta={etiqueta}
      rows={2}
      required={requerido}
      minLength={MINIMO}
      maxLength={MAXIMO}
      value={value}
      onValueChange={onValueChange}
    />
  );
}
