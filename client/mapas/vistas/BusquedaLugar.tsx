/*
 * Looks for a place and hands its position to `alElegir`. What the maps adapter offers decides the
 * way: with `asistir` the adapter attaches its own help to the input element, with `sugerir` it
 * only answers places, and the list, the highlight and the keys are handled here. Both fields
 * share the attributes in CAMPO and take their input type from MenuVistaContext.
 */
import { type KeyboardEvent, useContext, useEffect, useEffectEvent, useId, useRef, useState } from "react";
import type { Posicion } from "#domain/mapas/geometria";
import { CampoBusqueda, MenuVistaContext } from "../../ui/toolbar";
import type { BuscadorDeLugares, Lugar } from "../adaptador";
import styles from "../MapModal.module.css";

interface Props {
  lugares: BuscadorDeLugares;
  alElegir: (lugar: Posicion) => void;
}

/** The field over the map in which a place is looked for. */
export function BusquedaLugar({ lugares, alElegir }: Props) {
  return (
    <div className={styles.busqueda}>
      {"asistir" in lugares ? (
        <CampoAsistido asistir={lugares.asistir} alElegir={alElegir} />
      ) : (
        <CampoConLista sugerir={lugares.sugerir} alElegir={alElegir} />
      )}
    </div>
  );
}

/**
 * Spread first in both fields, so attributes written after it win.
 */
const CAMPO = { placeholder: "Buscar", "aria-label": "Buscar", autoComplete: "off", className: styles.campo };

type Asistir = Extract<BuscadorDeLugares, { asistir: unknown }>["asistir"];

function CampoAsistido({ asistir, alElegir }: { asistir: Asistir; alElegir: Props["alElegir"] }) {
  const campo = useRef<HTMLInputElement>(null);
  const tipo = useContext(MenuVistaContext) ? "search" : "text";
  // Calls the latest `alElegir` without being a dependency of the effect. Otherwise a parent that
  // passes a new function on each render would have the help detached and attached again every
  // time.
  const elegido = useEffectEvent(alElegir);
  useEffect(() => {
    if (!campo.current) return;
    // What `asistir` returns becomes the effect's cleanup, run when `asistir` changes or the field
    // goes away.
    return asistir(campo.current, (lugar) => elegido(lugar));
  }, [asistir]);
  return <CampoBusqueda {...CAMPO} ref={campo} type={tipo} />;
}

type Sugerir = Extract<BuscadorDeLugares, { sugerir: unknown }>["sugerir"];

function CampoConLista({ sugerir, alElegir }: { sugerir: Sugerir; alElegir: Props["alElegir"] }) {
  const [texto, setTexto] = useState("");
  const [sugeridos, setSugeridos] = useState<readonly Lugar[]>([]);
  const [activo, setActivo] = useState(0);
  const tipo = useContext(MenuVistaContext) ? "search" : "text";
  const lista = useId();

  useEffect(() => {
    // Answers may arrive out of order. After "ca" and then "cal", the cleanup has already marked
    // the search for "ca" as outdated, so its late answer can't replace the newer list.
    let vigente = true;
    sugerir(texto).then((encontrados) => {
      if (!vigente) return;
      setSugeridos(encontrados);
      // A new list starts at its first entry; an old index could point past its end.
      setActivo(0);
    });
    return () => {
      vigente = false;
    };
  }, [sugerir, texto]);

  const elegir = (lugar: Lugar | undefined) => {
    // Enter without suggestions arrives here with undefined.
    if (!lugar) return;
    setTexto("");
    // Closes the list at once instead of waiting for the answer to the emptied text.
    setSugeridos([]);
    alElegir(lugar.posicion);
  };
  const alTeclear = (evento: KeyboardEvent) => {
    const paso = { ArrowDown: 1, ArrowUp: -1 }[evento.key];
    if (paso !== undefined && sugeridos.length > 0) {
      // Keeps the arrow keys from moving the cursor within the text.
      evento.preventDefault();
      // Wraps at both ends: with 5 places, up from 0 gives (0 - 1 + 5) % 5 = 4, and down from 4
      // gives 0. Without the added length, up from 0 would give -1.
      setActivo((activo + paso + sugeridos.length) % sugeridos.length);
    } else if (evento.key === "Enter") {
      elegir(sugeridos[activo]);
    } else if (evento.key === "Escape" && texto !== "") {
      // The first press leaves the search, the next one the map.
      evento.stopPropagation();
      setTexto("");
    }
  };

  // The focus stays in the field while the arrows move the highlight. Screen readers follow it
  // through `aria-activedescendant`, so that id and the ids of the options must be built alike.
  return (
    <>
      <CampoBusqueda
        {...CAMPO}
        type={tipo}
        role="combobox"
        aria-expanded={sugeridos.length > 0}
        aria-controls={lista}
        aria-activedescendant={sugeridos.length > 0 ? `${lista}-${activo}` : undefined}
        value={texto}
        onChange={(evento) => setTexto(evento.target.value)}
        onClear={() => setTexto("")}
        onKeyDown={alTeclear}
      />
      {sugeridos.length > 0 && (
        <div id={lista} role="listbox" aria-label="Lugares" className={styles.lugares}>
          {sugeridos.map((lugar, indice) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the field above takes the keys
            <div
              key={`${lugar.nombre} ${lugar.posicion.lat} ${lugar.posicion.lng}`}
              id={`${lista}-${indice}`}
              role="option"
              tabIndex={-1}
              aria-selected={indice === activo}
              onClick={() => elegir(lugar)}
            >
              <strong>{lugar.nombre}</strong>
              {lugar.detalle}
            </div>
          ))}
        </div>
      )}
    </>
  );
}
