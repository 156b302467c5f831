import { formatearImporteEntrada, parsearImporte } from "#domain/numeroTecleado";
import { CampoNumerico, type CampoNumericoProps } from "./CampoNumerico";

export type CampoImporteProps = CampoNumericoProps & {
  /** 1 for whole pesos. */
  step?: number;
  /** What an emptied field counts as: 0, unless nothing at all means something else (`CampoImporteOpcional`). */
  vacio?: number;
};

/**
 * The field in which pesos are typed. It shows «25.000,50» and tells its owner the number; "50.000" is fifty thousand,
 * and the mouse wheel changes nothing. What is out of range is told as well, and the browser keeps its form from being
 * submitted: where there is no form, the owner checks.
 *
 *     <CampoImporte etiqueta="Abono *" value={abono} onValueChange={setAbono} min={0} max={saldo} emptyZero />
 */
export function CampoImporte({ step = 0.01, vacio, ...props }: CampoImporteProps) {
  const { emptyZero = false } = props;
  return (
    <CampoNumerico
      // Where a 0 is seen, an emptied field is none: its form asks for it.
      required={!emptyZero && vacio === undefined}
      {...props}
      reglas={{
        step,
        vacio: vacio ?? 0,
        formatear: (valor) => formatearImporteEntrada(valor, emptyZero),
        admitir: (valor) => valor,
        alSalir: enFormaCompleta,
        quitaCeros: false,
        mandaElDueno: false,
        mensajeNoValido: "Introduce un importe válido, por ejemplo 25.000,50.",
      }}
    />
  );
}

function enFormaCompleta(texto: string): string | null {
  const leido = texto === "" ? undefined : parsearImporte(texto);
  return leido ? formatearImporteEntrada(leido.value, false) : null;
}
