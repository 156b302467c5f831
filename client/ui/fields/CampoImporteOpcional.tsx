import { CampoImporte, type CampoImporteProps } from "./CampoImporte";

type Props = Omit<CampoImporteProps, "value" | "onValueChange" | "vacio" | "emptyZero"> & {
  value: number | null;
  onValueChange: (valor: number | null) => void;
};

/**
 * An amount that need not be there, such as a limit: empty is none, and 0 is zero.
 *
 *     <CampoImporteOpcional etiqueta="Tope" value={tope} onValueChange={setTope} min={0} />
 */
export function CampoImporteOpcional({ value, onValueChange, ...props }: Props) {
  return (
    <CampoImporte
      {...props}
      vacio={Number.NaN}
      value={value ?? Number.NaN}
      onValueChange={(valor) => onValueChange(Number.isNaN(valor) ? null : valor)}
    />
  );
}
