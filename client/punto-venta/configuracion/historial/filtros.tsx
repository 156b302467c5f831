/*
 * Fits the shared column menu and date menu to the heads of these lists. Neither keeps the choice:
 * the value comes in from the caller and changes go back to it.
 */
import type { ComponentProps } from "react";
import { FiltroColumna } from "../../../ui/menus/FiltroColumna";
import { RangoFechaMenu } from "../../../ui/toolbar/dateMenus";

/** The heads of columns by which both lists can be narrowed. */

export function Filtro({
  titulo,
  ...filtro
}: Omit<ComponentProps<typeof FiltroColumna>, "etiquetaAccesible">) {
  // The name for screen readers comes from the title: "Caja" gives "Filtrar historial por caja".
  return (
    <FiltroColumna
      titulo={titulo}
      etiquetaAccesible={`Filtrar historial por ${titulo.toLocaleLowerCase("es")}`}
      {...filtro}
    />
  );
}

interface Dias {
  desde: string;
  hasta: string;
}

export function FiltroDeDias({
  titulo,
  dias: { desde, hasta },
  onChange,
  ...menu
}: Pick<ComponentProps<typeof RangoFechaMenu>, "shortcuts" | "ariaLabel"> & {
  titulo: string;
  dias: Dias;
  /**
   * Gets one day at a time, either `desde` or `hasta`; the caller has to keep the other.
   */
  onChange: (cambio: Partial<Dias>) => void;
}) {
  return (
    <RangoFechaMenu
      nivel="primario"
      compacto
      buttonContent={titulo}
      buttonLabel={titulo}
      active={desde !== "" || hasta !== ""}
      start={desde}
      end={hasta}
      onChangeStart={(elegido) => onChange({ desde: elegido })}
      onChangeEnd={(elegido) => onChange({ hasta: elegido })}
      {...menu}
    />
  );
}
