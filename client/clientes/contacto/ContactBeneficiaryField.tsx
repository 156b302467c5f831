/*
 * Renders a search box with a list of matching contacts and a button that opens the form for a new
 * one. The host owns the text; the component keeps whether the list and the form are open, and
 * useOpcionActiva keeps the marked option. Typing reports the text, clears the host's selection
 * and opens the list. A click, a key or the new-contact form all end in elegir, which writes the
 * name, reports the contact and closes the list. Contacts are searched only while the list is
 * open.
 */
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useId,
  useMemo,
  useRef,
  useState,
} from "react";
import { esContactoProveedor } from "#domain/clientes/cliente";
import {
  buscarContactos,
  type Contacto,
  nombreContacto,
  normalizarTextoContacto,
} from "#domain/clientes/contactos";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { Rotulo } from "../../ui/fields/Campo";
import { useDismissal } from "../../ui/floating/useDismissal";
import { UiIcons } from "../../ui/icons/UiIcons";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { BotonIcono, CampoBusqueda } from "../../ui/toolbar";
import { useOpcionActiva } from "../useOpcionActiva";
import styles from "./contacto.module.css";
import { NuevoContacto } from "./NuevoContacto";

export interface ContactBeneficiaryFieldProps {
  /** What is searched, or the name of the chosen contact. */
  value: string;
  /**
   * Receives typed text, an empty string on clearing and the name on choosing. The host has to
   * hand it back as value, or the field doesn't change.
   */
  onChange: (texto: string) => void;
  /** Clients and contacts alike. */
  contactsSource: readonly ClienteConId[];
  /** They haven't come to this device: whoever is missing may exist, and is not made anew. */
  porLlegar?: boolean;
  /** A contact that was chosen or has just been created. */
  onSelectContact?: (contacto: Contacto) => void;
  /** The text was changed by hand: it no longer names the chosen contact. */
  onSelectionClear?: () => void;
  label?: string;
  placeholder?: string;
  disabled?: boolean;
  /** Offers no ordinary clients. */
  contactTypeOnly?: boolean;
  /** Offers nothing until something is typed. */
  requireSearch?: boolean;
  /** Another value opens the form for a new contact. */
  createRequestKey?: string | number;
}

/** The text field in which a form names whom it pays, and where a missing contact is created on the spot. */
export function ContactBeneficiaryField({
  value,
  onChange,
  contactsSource,
  porLlegar = false,
  onSelectContact,
  onSelectionClear,
  label,
  placeholder = "Buscar",
  disabled = false,
  contactTypeOnly = false,
  requireSearch = false,
  createRequestKey,
}: ContactBeneficiaryFieldProps): ReactNode {
  const [abierta, setAbierta] = useState(false);
  const [creando, setCreando] = useState(false);
  const raiz = useRef<HTMLDivElement>(null);
  // Prefix of the ids that tie label, list and options together, so that two of these fields on
  // one page don't clash.
  const id = useId();

  // Each entry gets a string id, from its own id or else from its code: one with only the code
  // "C1" gets "C1". The list uses it as the React key.
  const todos = useMemo(
    () =>
      contactsSource.map((contacto) => ({ ...contacto, id: String(contacto.id || contacto.codigo || "") })),
    [contactsSource],
  );
  const contactos = useMemo(
    () => (contactTypeOnly ? todos.filter(esContactoProveedor) : todos),
    [todos, contactTypeOnly],
  );
  // Judged by the normalized text: what normalizes to nothing counts as nothing typed.
  const faltaBuscar = requireSearch && normalizarTextoContacto(value) === "";
  const resultados = useMemo(
    () => (abierta && !faltaBuscar ? buscarContactos(contactos, value) : []),
    [abierta, faltaBuscar, contactos, value],
  );

  const cerrar = () => setAbierta(false);
  useDismissal({ open: abierta, inside: [raiz], onPressOutside: cerrar, onEscape: cerrar });

  // teclas is declared further down; that works because abrir runs only from events, after the
  // render is complete. A disabled field stays closed.
  function abrir() {
    teclas.reiniciar();
    setAbierta(!disabled);
  }

  function crear() {
    cerrar();
    setCreando(true);
  }

  // Sees disabled as it is when the effect runs, without making the effect depend on it.
  const crearSiSePuede = useEffectEvent(() => !disabled && crear());
  // Starts with the key of the first render, so mounting alone doesn't open the form; a later
  // change from 1 to 2 does.
  const ultimaSolicitud = useRef(createRequestKey);
  useEffect(() => {
    if (createRequestKey === ultimaSolicitud.current) return;
    // Noted before disabled is looked at: a key that comes while the field is locked is used up,
    // and unlocking it later doesn't bring up the form.
    ultimaSolicitud.current = createRequestKey;
    if (createRequestKey !== undefined) crearSiSePuede();
  }, [createRequestKey]);

  function cambiarTexto(texto: string) {
    onChange(texto);
    onSelectionClear?.();
    abrir();
  }

  // Calls onChange directly and not cambiarTexto, which would tell the host that the selection is
  // gone and open the list again.
  function elegir(contacto: Contacto) {
    onChange(nombreContacto(contacto));
    onSelectContact?.(contacto);
    cerrar();
  }

  const teclas = useOpcionActiva(resultados, elegir);
  const { activa } = teclas;
  // abierta is the value of this render: after an Enter that has just chosen and closed the list
  // it is still true, and the handler ends at the return below. In a closed list the arrows only
  // open it.
  function alPulsarTecla(event: KeyboardEvent) {
    if (abierta) teclas.alPulsarTecla(event);
    // It searches; it doesn't save the form around it.
    if (event.key === "Enter") event.preventDefault();
    if (abierta) return;
    if (event.key !== "ArrowDown" && event.key !== "ArrowUp") return;
    event.preventDefault();
    abrir();
  }

  // Contacts still on their way come first, since an empty result proves nothing until they are
  // here.
  function loQueFalta() {
    if (porLlegar) return <PorLlegar lista="los contactos" />;
    return faltaBuscar
      ? "Escriba nombre, identificación, teléfono o correo para buscar."
      : "No se encontraron contactos.";
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears that the focus leaves its controls
    <div
      ref={raiz}
      className={styles.contacto}
      onBlur={({ relatedTarget }) => {
        // relatedTarget is null when the focus goes to nothing that can hold it; the list then
        // stays, and a press outside is left to useDismissal. The options prevent the default of
        // mousedown, so that clicking one doesn't take the focus from the field.
        if (relatedTarget instanceof Node && !raiz.current?.contains(relatedTarget)) cerrar();
      }}
    >
      {label && <Rotulo para={`${id}-campo`} etiqueta={label} />}
      <div className={styles.fila}>
        <CampoBusqueda
          id={`${id}-campo`}
          type="text"
          role="combobox"
          aria-label={label ?? "Buscar beneficiario o proveedor"}
          aria-autocomplete="list"
          aria-expanded={abierta}
          aria-controls={`${id}-lista`}
          aria-activedescendant={resultados[activa] && `${id}-${activa}`}
          autoComplete="off"
          data-control-size="standard"
          className="input"
          claseContenedor={styles.campo}
          placeholder={placeholder}
          disabled={disabled}
          value={value}
          onFocus={abrir}
          onKeyDown={alPulsarTecla}
          onChange={({ target }) => cambiarTexto(target.value)}
          onClear={() => cambiarTexto("")}
        />
        <BotonIcono
          etiquetaAccesible="Crear beneficiario o proveedor"
          className={styles.crear}
          disabled={disabled || porLlegar}
          onClick={crear}
        >
          <UiIcons.Plus />
        </BotonIcono>
        {abierta && (
          <div className={styles.lista}>
            <div id={`${id}-lista`} role="listbox" aria-label="Contactos">
              {resultados.map((contacto, lugar) => (
                <button
                  key={contacto.id}
                  id={`${id}-${lugar}`}
                  type="button"
                  role="option"
                  tabIndex={-1}
                  aria-selected={lugar === activa}
                  data-control-size="custom"
                  className={styles.resultado}
                  onMouseDown={(event) => event.preventDefault()}
                  onClick={() => elegir(contacto)}
                >
                  <strong>{nombreContacto(contacto)}</strong>
                  <span>{detalle(contacto)}</span>
                </button>
              ))}
            </div>
            {resultados.length === 0 && (
              <p role="status" className={styles.vacia}>
                {loQueFalta()}
              </p>
            )}
          </div>
        )}
      </div>
      {creando && (
        <NuevoContacto
          nombre={value}
          contactos={contactos}
          todos={todos}
          onElegir={elegir}
          onCerrar={() => setCreando(false)}
        />
      )}
    </div>
  );
}

/**
 * An identification "900" with no mobile but a telephone "555" gives "900 · 555". A missing part
 * leaves no separator, and with neither the fixed text appears.
 */
function detalle({ nit, celular, telefono }: Contacto): string {
  return [nit, celular || telefono].filter(Boolean).join(" · ") || "Contacto registrado";
}
