/*
 * Edits a list of SKUs that the caller holds: choosing a product hands back a new array with it
 * added, and touching a chosen one hands back the array without it. Nothing changes on the screen
 * until the caller passes the new skus down.
 */
import { useContext } from "react";
import { Bloque, EnFila, TonoDeFormularios } from "../ui/forms/Formulario";
import { BotonAccion } from "../ui/toolbar";
import { useNombreDeProducto } from "./catalogoElegible";
import { SelectorProducto } from "./SelectorProducto";

interface Props {
  etiqueta: string;
  skus: readonly string[];
  /**
   * Gets a new array without repeats: with A and B chosen, choosing A again gives A and B.
   */
  onChange: (skus: string[]) => void;
}

/** Several products: each is chosen from the list, and goes again at a touch. */
export function ProductosElegidos({ etiqueta, skus, onChange }: Props) {
  const nombreDe = useNombreDeProducto();
  const tono = useContext(TonoDeFormularios);
  return (
    <>
      <SelectorProducto
        etiqueta={etiqueta}
        value=""
        onValueChange={(sku) => onChange([...new Set([...skus, sku])])}
      />
      {skus.length > 0 && (
        <Bloque>
          <EnFila>
            {skus.map((sku) => (
              <BotonAccion
                key={sku}
                activo
                tono={tono}
                title="Quitar"
                onClick={() => onChange(skus.filter((otro) => otro !== sku))}
              >
                {nombreDe(sku)}
              </BotonAccion>
            ))}
          </EnFila>
        </Bloque>
      )}
    </>
  );
}
