import { useContext } from "react";
import { CampoSeleccion } from "../fields/CampoSeleccion";
import { BotonAccion } from "../toolbar";
import { TonoDeFormularios } from "./Formulario";
import styles from "./forms.module.css";

const ACTIVADO = [
  { valor: "SI", etiqueta: "Activado" },
  { valor: "", etiqueta: "Desactivado" },
];

/** An option that is on or off. */
export function CampoActivado({
  etiqueta,
  nota,
  value,
  onValueChange,
  disabled = false,
}: {
  etiqueta: string;
  nota?: string | undefined;
  value: boolean;
  onValueChange: (activado: boolean) => void;
  disabled?: boolean;
}) {
  return (
    <CampoSeleccion
      etiqueta={etiqueta}
      nota={nota}
      opciones={ACTIVADO}
      value={value ? "SI" : ""}
      onValueChange={(elegido) => onValueChange(elegido !== "")}
      disabled={disabled}
    />
  );
}

export interface OpcionDeGrupo {
  id: string;
  nombre: string;
  deshabilitada?: boolean;
}

/** Several of a list, each switched on and off by itself. With `todas` an empty choice means all of them. */
export function ElegirVarios({
  etiqueta,
  todas,
  opciones,
  elegidas,
  onChange,
}: {
  etiqueta: string;
  todas?: string;
  opciones: readonly OpcionDeGrupo[];
  elegidas: readonly string[];
  onChange: (elegidas: string[]) => void;
}) {
  const tono = useContext(TonoDeFormularios);
  const alternar = (id: string) =>
    onChange(elegidas.includes(id) ? elegidas.filter((otra) => otra !== id) : [...elegidas, id]);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row in every browser
    <div className={styles.varios} role="group" aria-label={etiqueta}>
      {todas && (
        <BotonAccion tono={tono} activo={elegidas.length === 0} onClick={() => onChange([])}>
          {todas}
        </BotonAccion>
      )}
      {opciones.map(({ id, nombre, deshabilitada = false }) => (
        <BotonAccion
          key={id}
          tono={tono}
          activo={elegidas.includes(id)}
          disabled={deshabilitada}
          onClick={() => alternar(id)}
        >
          {nombre}
        </BotonAccion>
      ))}
    </div>
  );
}
