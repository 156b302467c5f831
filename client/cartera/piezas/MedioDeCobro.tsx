/*
 * Renders the fields for how a payment was made and keeps no state of its own: the parent owns the
 * MedioCobro, and each edit hands it a new object with one field replaced. Whether the bank is
 * asked for follows from the chosen method's entry in the domain.
 */
import { BANCO_MAXIMO, OBSERVACION_MAXIMA } from "#domain/cartera/cobros";
import type { MedioCobro } from "#domain/cartera/consultas";
import { MEDIOS_DE_RECAUDO, medioDe } from "#domain/tesoreria/medios";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";

const METODOS = MEDIOS_DE_RECAUDO.map(({ metodo, nombre }) => ({ valor: metodo, etiqueta: nombre }));

export const EN_EFECTIVO: MedioCobro = { metodo: "EFECTIVO", banco: "", observacion: "" };

/** How money came in. Cash has no bank. */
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
          // The select's value is looked up among the options to get back a typed metodo; one that
          // matches none of them falls back to EFECTIVO.
          const metodo = METODOS.find(({ valor }) => valor === elegido)?.valor ?? "EFECTIVO";
          onChange({ ...medio, metodo });
        }}
      />
      {medioDe(medio.metodo).pideBanco && (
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
