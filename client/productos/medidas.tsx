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
  decimales = 3,
  max = UNIDADES_MAXIMAS,
  ...props
}: Props & { decimales?: number; max?: number }) {
  return <CampoCantidad {...props} required decimales={decimales} min={10 ** -decimales} max={max} />;
}

/** A discount: above nothing, and at most all of it. */
export function CampoPorcentaje(props: Props) {
  return <CampoImporte {...props} required min={0.01} max={100} />;
}

/** Pesos that something costs or is worth: never nothing. */
export function CampoPrecio(props: Props) {
  return <CampoImporte {...props} required min={0.01} />;
}
