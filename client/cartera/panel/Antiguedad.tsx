/*
 * Draws the debt as a list of age bands, each a button with its amount, its number of instalments
 * and a bar for its share of everything pending. A click hands alAbrir the band's name and the
 * range that rangoDeTramo gives for its position, so the order of resumen.antiguedad carries
 * meaning: position 0 is the one band not marked as overdue. Until a summary arrives, the names in
 * TRAMOS hold the places with dashes and cannot be clicked. A band of 250 out of 1000 pending gets
 * a bar of 25%; with nothing pending the bar is left out, which also avoids dividing by zero.
 */
import { rangoDeTramo, TRAMOS } from "#domain/cartera/antiguedad";
import type { ResumenCartera } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { showWarning } from "../../ui/notifier";
import { FechaMenu } from "../../ui/toolbar/dateMenus";
import { Apartado } from "../piezas/Apartado";
import type { AbrirDetalle } from "./Metricas";
import styles from "./panel.module.css";
import type { PeriodoResumen } from "./periodo";

/** What is owed by how long it has been due, seen from a day that can be chosen. */
export function Antiguedad({
  resumen,
  periodo,
  alAbrir,
}: {
  resumen: ResumenCartera | undefined;
  periodo: PeriodoResumen;
  alAbrir: AbrirDetalle;
}) {
  const { corte, hoy, elegir } = periodo;
  return (
    <Apartado
      superficie
      titulo="Cartera por vencimiento"
      acciones={
        <div className={styles.corte}>
          <span>Corte</span>
          <FechaMenu
            nivel="primario"
            tono="morado"
            fieldLabel="Cambiar corte de cartera"
            showCalendarIcon={false}
            value={corte}
            onChange={(dia) => {
              // Days are year-month-day text, so comparing them as strings follows the calendar. A
              // later day only warns and leaves the cut-off as it was. Today is stored as an empty
              // string and not as its date, so that the cut-off moves on with the calendar after
              // midnight.
              if (dia > hoy) showWarning("Selecciona una fecha de corte hasta hoy.");
              else elegir({ corte: dia === hoy ? "" : dia });
            }}
          />
        </div>
      }
    >
      <ul className={styles.tramos}>
        {resumen
          ? resumen.antiguedad.map(({ nombre, importe, cantidad }, lugar) => (
              <li key={nombre}>
                <button
                  type="button"
                  onClick={() => alAbrir(nombre, "CUOTAS", rangoDeTramo(lugar))}
                  data-vencido={lugar > 0}
                >
                  <span className={styles.tramo}>
                    <strong>{nombre}</strong>
                    <span>{textoDeCuotas(cantidad)}</span>
                  </span>
                  <span className={styles.importe}>{formatCopCentavos(importe)}</span>
                  {resumen.pendiente > 0 && (
                    <span className={styles.barra} aria-hidden>
                      <span style={{ width: `${(importe / resumen.pendiente) * 100}%` }} />
                    </span>
                  )}
                </button>
              </li>
            ))
          : TRAMOS.map(({ nombre }) => (
              <li key={nombre}>
                <div>
                  <span className={styles.tramo}>
                    <strong>{nombre}</strong>
                    <span>{"\u00a0"}</span>
                  </span>
                  <span className={styles.importe}>—</span>
                </div>
              </li>
            ))}
      </ul>
    </Apartado>
  );
}

function textoDeCuotas(cantidad: number): string {
  // Zero gets words of its own; 1 gives "1 cuota pendiente" and 2 gives "2 cuotas pendientes".
  if (cantidad === 0) return "Sin cuotas pendientes";
  return `${cantidad} ${cantidad === 1 ? "cuota pendiente" : "cuotas pendientes"}`;
}
