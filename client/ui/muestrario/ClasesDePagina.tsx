/*
 * Shows buttons, badges, fields and a card styled by plain class names instead of components.
 * Names such as `btn`, `badge` and `card` are written as strings, so neither the compiler nor the
 * CSS module notices when one is renamed in the style sheets; what comes from `styles` belongs to
 * this showcase. It takes no props and keeps no state.
 */
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/** The classes that screens use by name. */
export function ClasesDePagina() {
  // The fields use `defaultValue`, so the browser keeps what is typed and no handler is needed.
  // Each `htmlFor` ties a label to its field by `id`, and these ids (`negocio`, `nit`, `precios`)
  // must stay unique in the whole page, not just in this section. The NIT field is marked with
  // `aria-invalid` by hand to show the look of an error; nothing checks its content.
  return (
    <Seccion
      id="pagina"
      titulo="Página"
      descripcion="Botones, campos, tarjetas y etiquetas que las vistas piden por su nombre."
    >
      <Muestra titulo="Botones">
        <div className={styles.fila} data-colores-fijos>
          {["", "primary", "secondary", "warning", "success-alt", "btn-danger"].map((clase) => (
            <button key={clase} type="button" className={`btn ${clase}`}>
              {clase || "btn"}
            </button>
          ))}
          <button type="button" className="btn small">
            small
          </button>
          <button type="button" className="btn" disabled>
            disabled
          </button>
        </div>
      </Muestra>
      <Muestra titulo="Etiquetas y estados">
        <div className={styles.fila} data-colores-fijos>
          <span className="badge">Base</span>
          <span className="badge tag-reponer">Reponer</span>
          <span className="badge tag-oferta">Oferta</span>
          <span className="badge tag-base">Al día</span>
          <span className="pill ok">Visitado</span>
          <span className="pill urgent">Urgente</span>
          <span className="pill scheduled">Programado</span>
        </div>
      </Muestra>
      <Muestra titulo="Campos">
        <div className={styles.columna}>
          <div>
            <label htmlFor="negocio">Nombre del negocio</label>
            <input id="negocio" className="input" defaultValue="Tienda La Esquina" />
          </div>
          <div>
            <label htmlFor="nit">NIT</label>
            <input id="nit" className="input" aria-invalid="true" defaultValue="900.412" />
          </div>
          <div>
            <label htmlFor="precios">Lista de precios</label>
            <select id="precios" defaultValue="mayorista">
              <option value="mayorista">Mayorista</option>
              <option value="detal">Detal</option>
            </select>
          </div>
        </div>
      </Muestra>
      <Muestra titulo="Tarjeta">
        <div className={`card ${styles.tarjeta}`}>
          <div className="card-header" data-colores-fijos>
            <span className="card-title">Visita de hoy</span>
          </div>
          <div className="card-content">El cliente recibe de 8 a 10 de la mañana.</div>
        </div>
      </Muestra>
    </Seccion>
  );
}
