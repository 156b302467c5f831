import { Campo } from "../ui/fields/Campo";
import { CampoCantidad } from "../ui/fields/CampoCantidad";
import { CampoImporte } from "../ui/fields/CampoImporte";

interface Props {
  etiqueta: string;
  value: number;
  onValueChange: (valor: number) => void;
  disabled?: boolean;
  /** Nothing typed yet shows as an empty field. */
  emptyZero?: boolean;
}

const UNIDADES_MAXIMAS = 1_000_000;

/** How many units: of a condition, or of what is given. */
export function CampoUnidades({
  etiqueta,
  decimales = 3,
  max = UNIDADES_MAXIMAS,
  ...props
}: Props & { decimales?: number; max?: number }) {
  return (
    <Campo etiqueta={etiqueta}>
      {(control) => (
        <CampoCantidad
          {...control}
          {...props}
          data-control-size="standard"
          required
          decimales={decimales}
          min={10 ** -decimales}
          max={max}
        />
      )}
    </Campo>
  );
}

/** A discount: above nothing, and at most all of it. */
export function CampoPorcentaje(props: Props) {
  const { etiqueta, ...campo } = props;
  return (
    <Campo etiqueta={etiqueta}>
      {(control) => (
        <CampoImporte {...control} {...campo} data-control-size="standard" required min={0.01} max={100} />
      )}
    </Campo>
  );
}

/** Pesos that something costs or is worth: never nothing. */
export function CampoPrecio(props: Props) {
  const { etiqueta, ...campo } = props;
  return (
    <Campo etiqueta={etiqueta}>
      {(control) => <CampoImporte {...control} {...campo} data-control-size="standard" required min={0.01} />}
    </Campo>
  );
}
