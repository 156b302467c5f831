/*
 * Renders the goal of a card and the working days by which its progress is measured. Both sections
 * are driven by the card copy and report edits through `cambiar`. `Meta` is given the goal already
 * worked out, along with whether it is automatic, and so only decides how to show it. `Jornada`
 * counts the days itself, from the period and today's date.
 */
import { businessDaysInPeriod } from "#domain/kpi/calendario/diasHabiles";
import { esMedible, type TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";
import { targetKindOfMetric } from "#domain/kpi/indicadores";
import { Campo } from "../../../ui/fields/Campo";
import { CampoImporteOpcional } from "../../../ui/fields/CampoImporteOpcional";
import { Eleccion, Fichas, Seccion } from "../piezas";
import type { Edicion } from "../useConstructor";
import { DiasExcluidos } from "./DiasExcluidos";

export function Meta({
  copia,
  cambiar,
  meta,
  automatica,
}: Edicion<TarjetaEnEdicion> & { meta: number; automatica: boolean }) {
  const { isCommercialCycle, fieldKey, type, targetSource } = copia;
  const medible = esMedible(copia);
  // A commercial cycle card without a measurable metric has no goal section at all. Other cards
  // without one still get the amount field, only without the choice of source.
  if (isCommercialCycle && !medible) return null;
  // One of the three conditions is enough: a commercial cycle card reads "Meta comercial ($)" even
  // when its type is "NUMBER".
  const enPesos = isCommercialCycle || targetKindOfMetric(fieldKey) === "SALES" || type === "CURRENCY";
  // Pesos are tested first and win over the type. A type that matches none of these, such as text,
  // gets no unit.
  const unidad = enPesos ? " ($)" : type === "PERCENTAGE" ? " (%)" : type === "NUMBER" ? " (#)" : "";
  const ejemplo = type === "CURRENCY" ? "35.000.000" : type === "PERCENTAGE" ? "95" : "1500";
  // A card without a stored source shows as "MANUAL". While the goal is automatic the field is
  // read-only and its changes are dropped as well, so the computed number can't overwrite
  // `targetValue`; going back to manual brings the typed amount back.
  return (
    <Seccion titulo="Meta">
      {medible && (
        <Eleccion
          etiqueta="Origen de la meta"
          opciones={{ INCENTIVES: "Automática desde Incentivos", MANUAL: "Manual para esta tarjeta" }}
          value={targetSource ?? "MANUAL"}
          onValueChange={(origen) =>
            cambiar({ targetSource: origen === "INCENTIVES" ? "INCENTIVES" : "MANUAL" })
          }
        />
      )}
      <Campo etiqueta={`${isCommercialCycle ? "Meta comercial" : "Meta u objetivo"}${unidad}`}>
        {(control) => (
          <CampoImporteOpcional
            {...control}
            className="input"
            placeholder={`Ej: ${ejemplo}`}
            min={0}
            readOnly={automatica}
            value={automatica ? meta : copia.targetValue}
            onValueChange={(targetValue) => !automatica && cambiar({ targetValue })}
          />
        )}
      </Campo>
    </Seccion>
  );
}

/** The days on which the goal is worked for. */
export function Jornada({ copia, cambiar, hoy }: Edicion<TarjetaEnEdicion> & { hoy: string }) {
  const { period, isCommercialCycle, customStartDate, customEndDate, includeSaturdays, excludedDates } =
    copia;
  // Only these cards have dates of their own. For the others the dates are not passed on, so ones
  // left in the copy have no effect on the count.
  const propios = period === "CUSTOM" || isCommercialCycle;
  // Takes the Saturday choice as an argument, not from the card, because both tiles show their
  // count at once, whichever is chosen.
  const dias = (conSabados: boolean) =>
    businessDaysInPeriod(period, hoy, {
      includeSaturdays: conSabados,
      excludedDates,
      ...(propios && { customStart: customStartDate, customEnd: customEndDate }),
    });
  // A card without a choice of its own goes by the days of whoever reads it.
  const elegida = includeSaturdays === undefined ? "" : includeSaturdays ? "mon-sat" : "mon-fri";
  // With "" neither tile is pressed. Clicking one stores true or false, and nothing in this
  // section sets the field back to undefined.
  return (
    <Seccion titulo="Jornada laboral" ayuda="Elige los días usados para calcular el progreso.">
      <Fichas
        etiqueta="Jornada laboral"
        elegida={elegida}
        alElegir={(jornada) => cambiar({ includeSaturdays: jornada === "mon-sat" })}
        opciones={[
          {
            clave: "mon-fri",
            nombre: "Lunes a viernes",
            descripcion: "Jornada laboral estándar",
            icono: <b>{dias(false)} días</b>,
          },
          {
            clave: "mon-sat",
            nombre: "Lunes a sábado",
            descripcion: "Incluye el sábado",
            icono: <b>{dias(true)} días</b>,
          },
        ]}
      />
      <DiasExcluidos
        etiqueta="Excluir feriado o día no laboral"
        dias={excludedDates}
        alCambiar={(dias) => cambiar({ excludedDates: dias })}
      />
    </Seccion>
  );
}
