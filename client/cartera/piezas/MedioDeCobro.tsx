import { BANCO_MAXIMO, ETIQUETAS_METODO, OBSERVACION_MAXIMA } from "#domain/cartera/cobros";
import type { MedioCobro } from "#domain/cartera/consultas";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";

const METODOS = (["EFECTIVO", "TRANSFERENCIA"] as const).map((valor) => ({
  valor,
  etiqueta: ETIQUETAS_METODO[valor],
}));

export const EN_EFECTIVO: MedioCobro = { metodo: "EFECTIVO", banco: "", observacion: "" };

/** How money came in. Only a transfer has a bank. */
export function MedioDeCobro({
  medio,
  onChange,
  etiquetaObservacion = "Observación",
}: {
  medio: MedioCobro;
  onChange: (medio: MedioCobro) => void;
  etiquetaObservacion?: string;
}) {
  return (
    <>
      <CampoSeleccion
        etiqueta="Forma de pago"
        opciones={METODOS}
        value={medio.metodo}
        onValueChange={(elegido) => {
          const metodo = METODOS.find(({ valor }) => valor === elegido)?.valor ?? "EFECTIVO";
          onChange({ ...medio, metodo });
        }}
      />
      {medio.metodo === "TRANSFERENCIA" && (
        <CampoTexto
          etiqueta="Banco *"
          required
          pattern=".*\S.*"
          title="Indica el banco de la transferencia."
          maxLength={BANCO_MAXIMO}
          value={medio.banco}
          onValueChange={(banco) => onChange({ ...medio, banco })}
        />
      )}
      <CampoTexto
        etiqueta={etiquetaObservacion}
        maxLength={OBSERVACION_MAXIMA}
        value={medio.observacion}
        onValueChange={(observacion) => onChange({ ...medio, observacion })}
      />
    </>
  );
}
