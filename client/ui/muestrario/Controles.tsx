/*
 * Renders the showcase section for buttons, text inputs, selects, checkboxes and colour fields.
 * Controles maps the size and density lists to rows drawn by FilaDeControles, then adds search
 * boxes, menus and a text area. Size, density and selection tone travel as data attributes, while
 * the classes only tell a filled button from a soft one or a field. React state in this module
 * lives in Casillas and Colores, each with its own; the native fields start from defaultValue and
 * keep what is typed in the DOM.
 */
import { Search } from "lucide-react";
import { useState } from "react";
import { ColorPickerField } from "../colorPicker/ColorPickerField";
import { Buscador, CampoBusqueda, Casilla, SelectorMenu } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * The literal types matter: FilaDeControles takes its size from this tuple, so a string that is
 * not listed here fails to compile. The order here is the order of the rows.
 */
const TAMANOS = ["compact", "menu", "search", "standard", "large"] as const;
/**
 * Goes on a wrapper around the row, not on the controls. Each density row keeps size "compact", so
 * the wrapper attribute is the only styling input that differs between them.
 */
const DENSIDADES = ["menu", "compact-80", "comfortable"] as const;
/**
 * Set on a span around each checkbox, so the tone reaches Casilla from an ancestor and not through
 * a prop.
 */
const TONOS_SELECCION = [
  "indigo",
  "blue",
  "emerald",
  "green",
  "lime",
  "rose",
  "danger",
  "violet",
  "context",
] as const;
/**
 * One entry is disabled so that a blocked option can be seen inside an enabled menu; the second
 * SelectorMenu uses the same list with the whole control disabled.
 */
const BODEGAS = [
  { valor: "norte", etiqueta: "Bodega Norte" },
  { valor: "sur", etiqueta: "Bodega Sur" },
  { valor: "cerrada", etiqueta: "Bodega Centro (cerrada)", deshabilitada: true },
];

export function Controles() {
  return (
    <Seccion
      id="controles"
      titulo="Controles"
      descripcion="Un atributo da a cada control su altura, esquinas y texto."
    >
      <Muestra titulo="Tamaños" amplia>
        <div className={styles.columna}>
          {TAMANOS.map((size) => (
            <FilaDeControles key={size} nombre={size} size={size} />
          ))}
        </div>
      </Muestra>
      <Muestra titulo="Densidades" amplia>
        <div className={styles.columna}>
          {DENSIDADES.map((density) => (
            <div key={density} data-control-density={density}>
              <FilaDeControles nombre={density} size="compact" />
            </div>
          ))}
        </div>
      </Muestra>
      <Muestra titulo="Búsqueda y selección">
        <Buscador etiquetaAccesible="Buscar producto" defaultValue="galletas" />
        <CampoBusqueda
          aria-label="Buscar pedido"
          placeholder="Pedido o cliente"
          data-control-size="standard"
          className={styles.campo}
        />
        <SelectorMenu etiquetaAccesible="Bodega" opciones={BODEGAS} />
        <SelectorMenu etiquetaAccesible="Bodega sin acceso" opciones={BODEGAS} disabled />
      </Muestra>
      <Muestra titulo="Texto largo">
        <textarea
          className={styles.campo}
          style={{ width: "100%" }}
          data-control-size="standard"
          aria-label="Observaciones"
          defaultValue="Entregar por la puerta de la carrera 15, antes de las 10."
        />
      </Muestra>
      <Casillas />
      <Colores />
    </Seccion>
  );
}

/**
 * The name and the size are separate because density rows are labelled with their density yet pass
 * "compact" as size. The name also goes into the aria-labels, for example "Buscar (large)", since
 * the icon button, input and select have no visible label of their own.
 */
function FilaDeControles({ nombre, size }: { nombre: string; size: (typeof TAMANOS)[number] }) {
  return (
    <div className={styles.fila}>
      <span className={styles.nombre}>{nombre}</span>
      <button type="button" data-control-size={size} className={styles.relleno}>
        Guardar
      </button>
      <button type="button" data-control-size={size} className={styles.suave} disabled>
        Sin cambios
      </button>
      <button
        type="button"
        data-control-size={size}
        data-control-kind="icon"
        className={styles.suave}
        aria-label={`Buscar (${nombre})`}
      >
        <Search aria-hidden />
      </button>
      <input
        data-control-size={size}
        className={styles.campo}
        style={{ width: 176 }}
        aria-label={`Cliente (${nombre})`}
        defaultValue="Tienda La Esquina"
      />
      <select data-control-size={size} className={styles.campo} aria-label={`Forma de pago (${nombre})`}>
        <option>Efectivo</option>
        <option>Crédito</option>
      </select>
    </div>
  );
}

function Casillas() {
  const [marcados, setMarcados] = useState<readonly string[]>(["Efectivo"]);
  const medios = ["Efectivo", "Transferencia"];
  // Starting from one ticked name, 1 against 2 gives false, and since 1 > 0 the box is
  // indeterminate. A click then stores both names and this becomes true; the next click stores an
  // empty list, leaving it neither checked nor indeterminate.
  const todos = marcados.length === medios.length;
  return (
    <Muestra titulo="Casillas">
      <div className={styles.columna}>
        <div className={styles.fila}>
          <span className={styles.etiquetada}>
            <Casilla
              etiquetaAccesible="Todos los medios de pago"
              checked={todos}
              indeterminada={!todos && marcados.length > 0}
              onChange={() => setMarcados(todos ? [] : medios)}
            />
            Todos
          </span>
          {medios.map((medio) => (
            <span key={medio} className={styles.etiquetada}>
              <Casilla
                etiquetaAccesible={medio}
                checked={marcados.includes(medio)}
                onChange={(event) =>
                  setMarcados(
                    event.target.checked ? [...marcados, medio] : marcados.filter((otro) => otro !== medio),
                  )
                }
              />
              {medio}
            </span>
          ))}
          <span className={styles.etiquetada}>
            <Casilla etiquetaAccesible="Bloqueada" defaultChecked disabled />
            Bloqueada
          </span>
        </div>
        <div className={styles.fila}>
          {TONOS_SELECCION.map((tono) => (
            <span key={tono} data-selection-tone={tono}>
              <Casilla etiquetaAccesible={`Tono ${tono}`} defaultChecked />
            </span>
          ))}
        </div>
      </div>
    </Muestra>
  );
}

/**
 * Two fields are controlled by separate states, so changing one leaves the other alone. The third
 * has a constant value and an empty handler, so it keeps its colour whatever is picked.
 */
function Colores() {
  const [fondo, setFondo] = useState("#2563eb");
  const [texto, setTexto] = useState("#f59e0b");
  return (
    <Muestra titulo="Color">
      <ColorPickerField label="Fondo" value={fondo} onChange={setFondo} />
      <ColorPickerField label="Ícono" value={texto} onChange={setTexto} />
      <ColorPickerField label="Sin etiqueta visible" value="#64748b" onChange={() => {}} hideLabel />
    </Muestra>
  );
}
