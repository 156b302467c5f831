/*
 * Shows the day, time and period pickers in their variants. Fechas owns the values, and several
 * pickers share one on purpose, so a change in one appears in the others bound to it. Periods come
 * from usePeriodo, whose result is spread straight into the range pickers.
 */
import { useState } from "react";
import { DateRangePicker, type DateRangePickerProps } from "../pickers/DateRangePicker";
import { SelectorFecha } from "../pickers/SelectorFecha";
import { SelectorHora } from "../pickers/SelectorHora";
import { FechaMenu, RangoFechaMenu } from "../toolbar/dateMenus";
import { Muestra, Seccion } from "./Seccion";

export function Fechas() {
  // Also written by the "Entrega" picker, which itself is passed a fixed empty value: picking
  // there moves the other day pickers.
  const [dia, setDia] = useState("2025-03-12");
  const [visita, setVisita] = useState("");
  // Shared by the visit picker's time and the 12-hour selector, so the two stay in step.
  const [hora, setHora] = useState("08:30");
  const primero = usePeriodo("2025-03-03", "2025-03-14");
  // Feeds both a DateRangePicker and a RangoFechaMenu, which therefore show the same period.
  const segundo = usePeriodo("", "");
  const tercero = usePeriodo("2025-01-01", "2025-03-31");
  return (
    <Seccion id="fechas" titulo="Fechas y horas" descripcion="Un día, una hora o un periodo, en dos toques.">
      <Muestra titulo="Día">
        <SelectorFecha value={dia} onChange={setDia} markedDates={["2025-03-19", "2025-03-20"]} />
        <SelectorFecha value="" onChange={setDia} buttonLabel="Entrega" showCalendarIcon />
        <SelectorFecha value={dia} onChange={setDia} active disabled />
      </Muestra>
      <Muestra titulo="Día y hora">
        <SelectorFecha
          value={visita}
          onChange={setVisita}
          buttonLabel="Próxima visita"
          timeValue={hora}
          onTimeChange={setHora}
          align="right"
        />
        <SelectorHora value={hora} onChange={setHora} hourFormat="12" />
        <SelectorHora value="" onChange={setHora} disabled />
      </Muestra>
      <Muestra titulo="Periodo">
        <DateRangePicker {...primero} />
        <DateRangePicker
          {...segundo}
          buttonLabel="Periodo"
          shortcuts={["today", "week", "month", "year", "all"]}
        />
      </Muestra>
      <Muestra titulo="En la barra de herramientas">
        <FechaMenu value={dia} onChange={setDia} buttonLabel="Fecha de corte" />
        <FechaMenu nivel="primario" value={dia} onChange={setDia} active tono="indigo" buttonLabel="Corte" />
        <RangoFechaMenu {...segundo} ariaLabel="Periodo del informe" />
        <RangoFechaMenu {...tercero} nivel="primario" ariaLabel="Periodo de ventas" />
      </Muestra>
    </Seccion>
  );
}

/**
 * The arguments are only initial values; later renders ignore them, as useState does.
 */
function usePeriodo(
  start: string,
  end: string,
): Pick<DateRangePickerProps, "start" | "end" | "onChangeStart" | "onChangeEnd"> {
  const [periodo, setPeriodo] = useState({ start, end });
  return {
    ...periodo,
    // Updates from the previous state because a picker may report start and end in one event.
    // Building on the rendered periodo instead would let the second call undo the first.
    onChangeStart: (day) => setPeriodo((antes) => ({ ...antes, start: day })),
    onChangeEnd: (day) => setPeriodo((antes) => ({ ...antes, end: day })),
  };
}
