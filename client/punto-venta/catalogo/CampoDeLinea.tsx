import { useState } from "react";
import { CampoCantidad, type CampoCantidadProps } from "../../ui/fields/CampoCantidad";
import { usePos } from "../caja/mostrador";
import { enfocarBuscador } from "./useAccionesDeVenta";

/**
 * A number in a line of the sale. It counts when the field is left or Enter is pressed, not while 3 is on its way to 36;
 * until then the sale is that of before, and what it refuses has changed nothing.
 */
export function CampoDeLinea({ value, onValueChange, ...campo }: CampoCantidadProps) {
  const { mostrador } = usePos();
  const [tecleado, setTecleado] = useState<number | null>(null);
  return (
    <CampoCantidad
      data-control-size="compact"
      {...campo}
      fueraDeLimites="decideElDueno"
      value={tecleado ?? value}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onValueChange={setTecleado}
      onKeyDown={({ key, currentTarget }) => {
        if (key !== "Enter") return;
        currentTarget.blur();
        enfocarBuscador(mostrador);
      }}
      onBlur={() => {
        if (tecleado !== null && tecleado !== value) onValueChange(tecleado);
        setTecleado(null);
      }}
    />
  );
}
