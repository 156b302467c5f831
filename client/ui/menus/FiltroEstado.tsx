import { FiltroColumna } from "./FiltroColumna";

interface Props {
  /** Empty: all. */
  value: string;
  estados: readonly string[];
  onChange: (estado: string) => void;
}

/** The head of a state column, which shows one state of it or all. */
export function FiltroEstado({ value, estados, onChange }: Props) {
  const conocidos = [...new Set(estados.filter((estado) => estado !== ""))];
  return (
    <FiltroColumna
      titulo="Estado"
      opciones={[
        { valor: "", etiqueta: "Todos los estados" },
        ...conocidos.map((estado) => ({ valor: estado, etiqueta: estado })),
      ]}
      value={value}
      onChange={onChange}
      etiquetaAccesible="Filtrar por estado"
      etiquetaBoton={value === "" ? "Filtrar por estado" : `Filtrar por estado: ${value}`}
    />
  );
}
