/*
 * Edits the list of rules that award points under certain conditions. The outer component owns the
 * list operations: it adds a rule, removes one, or merges a change into the one with the matching
 * id, and sends a new draft to onChange each time. Regla draws the fields of one rule and reports
 * only what changed, without knowing the draft. Whatever is passed as children is placed under the
 * button, inside the same section.
 */
import type { ReactNode } from "react";
import { agregarRegla, type BorradorPrograma } from "#domain/fidelizacion/edicion";
import { MAX_REGLAS } from "#domain/fidelizacion/extension";
import type { ReglaAcumulacion } from "#domain/fidelizacion/registros";
import { newClientRequestId } from "../../services";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { BotonAccion } from "../../ui/toolbar";
import { Bloque, Seccion } from "./Bloque";
import { CampoDecimal, CampoEntero, CampoOpcion } from "./campos";
import type { OpcionesCatalogo } from "./catalogo";
import styles from "./editor.module.css";
import { SelectorValores } from "./SelectorValores";

interface Props {
  draft: BorradorPrograma;
  onChange: (draft: BorradorPrograma) => void;
  opciones: OpcionesCatalogo;
  /** Below the rules. */
  children: ReactNode;
}

/** Rules that take the place of the general equivalence: the first one that holds gives the points. */
export function EditorReglasFidelizacion({ draft, onChange, opciones, children }: Props) {
  // A draft may come without rules; the empty list lets the code below map, filter and count
  // without asking.
  const { reglas = [] } = draft;
  // Rules with another id keep their object and their position. The change is partial, so an edit
  // of puntos leaves the conditions of that rule untouched.
  const poner = (id: string, cambios: Partial<ReglaAcumulacion>) =>
    onChange({
      ...draft,
      reglas: reglas.map((regla) => (regla.id === id ? { ...regla, ...cambios } : regla)),
    });
  // The key is the id and not the position, so removing a rule does not pass the inner state of
  // its fields to the next one. The position serves only for a substitute name: the second rule,
  // with lugar 1, is called "regla 2" until it has its own, and takes another number if one before
  // it goes. Rules appear in the order of the array; editing the priority does not move them here.
  // The button stops adding at MAX_REGLAS.
  return (
    <Seccion titulo="Reglas por condición y prioridad">
      {reglas.map((regla, lugar) => (
        <Regla
          key={regla.id}
          regla={regla}
          nombre={regla.nombre || `regla ${lugar + 1}`}
          opciones={opciones}
          onChange={(cambios) => poner(regla.id, cambios)}
          onQuitar={() => onChange({ ...draft, reglas: reglas.filter(({ id }) => id !== regla.id) })}
        />
      ))}
      <div className={styles.botones}>
        <BotonAccion
          disabled={reglas.length >= MAX_REGLAS}
          onClick={() => onChange(agregarRegla(draft, newClientRequestId()))}
        >
          Añadir regla
        </BotonAccion>
      </div>
      {children}
    </Seccion>
  );
}

function Regla({
  regla,
  nombre,
  opciones,
  onChange,
  onQuitar,
}: {
  regla: ReglaAcumulacion;
  /**
   * The text for the labels of the selectors, which may be the substitute. The name field shows
   * regla.nombre instead, so the substitute is never mistaken for a name already written.
   */
  nombre: string;
  opciones: OpcionesCatalogo;
  /**
   * Carries partial changes, unlike the onChange of the outer component, which takes a whole
   * draft.
   */
  onChange: (cambios: Partial<ReglaAcumulacion>) => void;
  onQuitar: () => void;
}) {
  // The size of the step, cada, starts at 0.01, so a zero does not pass the field's minimum, and
  // the points start at 1. The two minimums, of amount and of units, are not marked as required.
  // Products are offered from opciones.productos, whereas the rewards use
  // opciones.sinPresentacion, so the two selectors should not be exchanged.
  return (
    <Bloque quitar="Quitar regla" onQuitar={onQuitar}>
      <CampoTexto
        etiqueta="Nombre de regla"
        required
        maxLength={100}
        value={regla.nombre}
        onValueChange={(valor) => onChange({ nombre: valor })}
      />
      <CampoEntero
        etiqueta="Prioridad"
        required
        max={1000}
        value={regla.prioridad}
        onValueChange={(prioridad) => onChange({ prioridad })}
      />
      <CampoOpcion
        etiqueta="Base de puntos"
        value={regla.base}
        opciones={{ IMPORTE: "Importe neto", UNIDADES: "Unidades", PEDIDOS: "Compras" }}
        onValueChange={(base) => onChange({ base })}
      />
      <CampoDecimal
        etiqueta="Por cada"
        required
        min={0.01}
        value={regla.cada}
        onValueChange={(cada) => onChange({ cada })}
      />
      <CampoEntero
        etiqueta="Puntos"
        required
        min={1}
        max={1_000_000}
        value={regla.puntos}
        onValueChange={(puntos) => onChange({ puntos })}
      />
      <CampoDecimal
        etiqueta="Importe mínimo elegible ($)"
        value={regla.minimoImporte}
        onValueChange={(minimoImporte) => onChange({ minimoImporte })}
      />
      <CampoDecimal
        etiqueta="Unidades mínimas"
        value={regla.minimoUnidades}
        onValueChange={(minimoUnidades) => onChange({ minimoUnidades })}
      />
      <SelectorValores
        label={`Productos de ${nombre}`}
        values={regla.skus}
        options={opciones.productos}
        onChange={(skus) => onChange({ skus })}
      />
      <SelectorValores
        label={`Categorías de ${nombre}`}
        values={regla.categorias}
        options={opciones.categorias}
        onChange={(categorias) => onChange({ categorias })}
      />
    </Bloque>
  );
}
