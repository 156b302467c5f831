import { seCerroVacia } from "#domain/entregas/cierreManifiesto";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import type { Visita } from "#domain/entregas/visitas";
import { aMilisegundos, type Dia, diaCorto, diaEnBogota } from "#domain/tiempo";
import { useTodayKey } from "../../data";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";

interface Props {
  visitas: readonly Visita[];
  /** The id of a visit; empty for the office. */
  elegida: string;
  /** Of that visit. */
  ruta: ManifiestoEntrega | undefined;
  alElegir: (visita: string) => void;
}

/** Whoever had been at the client's door keeps his visit and its pay, also where the office had taken it back. */
export function QuienEntrego({ visitas, elegida, ruta, alElegir }: Props) {
  const hoy = useTodayKey();
  const entregadorId = visitas.find(({ id }) => id === elegida)?.entregadorId;
  return (
    <CampoSeleccion
      etiqueta="Quién lo entregó"
      nota={ruta && porQueNoLoGana(ruta, entregadorId)}
      value={elegida}
      onValueChange={alElegir}
      opciones={[
        ...visitas.map(({ id, entregadorNombre, fecha }) => ({
          valor: id,
          etiqueta: `${entregadorNombre}, ${cuando(diaEnBogota(aMilisegundos(fecha)), hoy)}`,
        })),
        { valor: "", etiqueta: "La oficina, hoy" },
      ]}
    />
  );
}

/** Empty where his route counts the visit again. */
function porQueNoLoGana(ruta: ManifiestoEntrega, entregadorId: string | undefined): string {
  const suPago = "y su pago queda como está.";
  if (ruta.entregadorId !== entregadorId) return `Su ruta es ahora de ${ruta.entregadorNombre}, ${suPago}`;
  return ruta.estado === "FINALIZADO" && !seCerroVacia(ruta) ? `Su ruta ya se cerró, ${suPago}` : "";
}

function cuando(dia: Dia, hoy: Dia): string {
  return dia === hoy ? "hoy" : `el ${diaCorto(dia)}`;
}
