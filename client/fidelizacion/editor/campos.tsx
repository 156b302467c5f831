import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion, type OpcionDeCampo } from "../../ui/fields/CampoSeleccion";

/** The fields that a programme's form is made of. */

interface Numero {
  etiqueta: string;
  value: number;
  onValueChange: (valor: number) => void;
  min?: number;
  max?: number;
  required?: boolean;
}

/** What may have decimals, such as pesos. Where 0 says nothing the field is empty, and the form asks for it. */
export function CampoDecimal({ min = 0, ...numero }: Numero) {
  return <CampoImporte {...numero} min={min} emptyZero={min > 0} />;
}

/** Points, days, times: counted, and never more than allowed. */
export function CampoEntero({ min = 0, ...numero }: Numero & { decimales?: number }) {
  return <CampoCantidad {...numero} min={min} emptyZero={min > 0} />;
}

/** One of a few values, each with the words that people know it by. */
export function CampoOpcion<Valor extends string>({
  opciones,
  onValueChange,
  ...campo
}: {
  etiqueta: string;
  value: Valor;
  opciones: Readonly<Record<Valor, string>>;
  onValueChange: (valor: Valor) => void;
}) {
  const valores = Object.keys(opciones) as Valor[];
  const lista: OpcionDeCampo[] = valores.map((valor) => ({ valor, etiqueta: opciones[valor] }));
  return (
    <CampoSeleccion
      {...campo}
      opciones={lista}
      onValueChange={(elegido) => {
        const valor = valores.find((uno) => uno === elegido);
        if (valor) onValueChange(valor);
      }}
    />
  );
}

export const SI_O_NO = (si: boolean) => (si ? "SI" : "NO");
