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
  const sigueCerrada = ruta?.estado === "FINALIZADO" && !seCerroVacia(ruta);
  return (
    <CampoSeleccion
      etiqueta="Quién lo entregó"
      nota={sigueCerrada && "Su ruta ya se cerró, y su pago queda como está."}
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

function cuando(dia: Dia, hoy: Dia): string {
  return dia === hoy ? "hoy" : `el ${diaCorto(dia)}`;
}
