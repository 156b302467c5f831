/*
 * Lists offers as a table or, on narrow screens or when asked, as cards. ListaOfertas keeps the
 * state filter and the switch in use, and passes both to whichever view is drawn, so they outlast
 * a change between the two. The views share the cells for date, state and actions, and report each
 * choice through the callbacks in the props. The offers themselves aren't changed here: a switch
 * shows its new position when the owner passes the updated list.
 */
import { CalendarDays, Eye, Pencil } from "lucide-react";
import { type MouseEvent, memo, type ReactNode, useRef, useState } from "react";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import { useTodayKey } from "../../data";
import { joinClasses } from "../../ui/joinClasses";
import { Estado } from "../../ui/lists/Estado";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Tabla } from "../../ui/lists/Tabla";
import { FiltroEstado } from "../../ui/menus/FiltroEstado";
import lista from "../../ui/styles/reportTableStyles.module.css";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { describirOferta, hastaCuando } from "./describirOferta";
import styles from "./ofertas.module.css";

export type Oferta = EstrategiaComercial & { id: string };

export interface ListaOfertasProps {
  /**
   * Expected whole: the filter by state is applied here, not by the caller.
   */
  ofertas: readonly Oferta[];
  tiposOfertas: readonly { id: string; nombre: string }[];
  onEdit?: (oferta: Oferta) => void;
  /** They haven't come to this device yet. */
  porLlegar?: boolean;
  /** May take its time: until it is done no switch can be used. */
  onToggleActive?: (id: string) => unknown;
  onDelete?: (id: string) => void;
  onRowSelect: (oferta: Oferta) => void;
  selectedOfferId?: string | null;
  onView: (oferta: Oferta) => void;
  /** Cards, whatever the width. */
  forceMobile?: boolean;
  canEdit?: boolean;
  canToggle?: boolean;
  canDelete?: boolean;
}

const ESTADOS = ["Activa", "Inactiva"];

/** The company's offers, for those who manage them. It only draws and reports what is chosen. */
export const ListaOfertas = memo(function ListaOfertas(props: ListaOfertasProps) {
  const { ofertas, forceMobile = false, onToggleActive } = props;
  const [estado, setEstado] = useState("");
  const interruptor = useInterruptor(onToggleActive);
  // The hook goes first in the condition: after forceMobile it would be skipped whenever that is
  // true, and hooks must run on each render.
  const enTarjetas = useViewportBelow(768) || forceMobile;
  // An empty state is no filter at all. A switched offer leaves a filtered list as soon as its new
  // state arrives.
  const visibles = ofertas.filter((oferta) => estado === "" || estadoDe(oferta) === estado);
  const filtro = <FiltroEstado value={estado} estados={ESTADOS} onChange={setEstado} />;
  // Both are declared outside the component, so a new render keeps the same view mounted instead
  // of building it again.
  const Vista = enTarjetas ? Tarjetas : EnTabla;
  // props goes first so that the filtered offers take the place of the full list. filtrada lets
  // the view tell an empty filter result from a company without offers.
  return <Vista {...props} ofertas={visibles} filtro={filtro} filtrada={estado !== ""} {...interruptor} />;
});

function estadoDe({ activo }: Oferta): string {
  // Only exactly true is active; an offer that doesn't say counts as inactive. These words must
  // match those in ESTADOS, since the filter compares them.
  return activo === true ? "Activa" : "Inactiva";
}

interface Interruptor {
  /** The offer whose switch is being used. */
  cambiando: string | null;
  alternar: (id: string) => void;
}

function useInterruptor(onToggleActive: ListaOfertasProps["onToggleActive"]): Interruptor {
  const [cambiando, setCambiando] = useState<string | null>(null);
  // A ref besides the state, because the state is only seen at the next render: two quick presses
  // would both find cambiando null, while the second already finds this true.
  const ocupado = useRef(false);
  const alternar = async (id: string) => {
    // One for the whole list: while an offer is being switched, presses on any other are dropped,
    // not queued.
    if (ocupado.current) return;
    ocupado.current = true;
    setCambiando(id);
    try {
      // Await takes a promise or a plain value alike, so the owner's callback may be synchronous
      // or missing.
      await onToggleActive?.(id);
    } catch {
      // Whoever was asked to switch it has said what went wrong.
    } finally {
      // In finally, so that a rejected change also frees the switches; otherwise none could be
      // used until the list is mounted again.
      ocupado.current = false;
      setCambiando(null);
    }
  };
  return { cambiando, alternar };
}

type VistaProps = ListaOfertasProps & Interruptor & { filtro: ReactNode; filtrada: boolean };

function EnTabla(props: VistaProps) {
  const { ofertas, tiposOfertas, filtro, selectedOfferId, onRowSelect } = props;
  return (
    <Tabla
      etiqueta="Ofertas"
      columnas={[
        { titulo: "NOMBRE", principal: true, celda: ({ nombre }) => nombre },
        { titulo: "TIPO", celda: (oferta) => tipoDeOferta(oferta, tiposOfertas) },
        { titulo: "ACCIÓN PRINCIPAL", celda: describirOferta },
        { titulo: "FECHA", celda: (oferta) => <Fecha oferta={oferta} /> },
        {
          titulo: "Estado",
          cabecera: filtro,
          // The cell gets all the props because the switch needs cambiando and alternar besides
          // its own offer.
          celda: (oferta) => <EstadoDeOferta {...props} oferta={oferta} />,
        },
        {
          titulo: "ACCIONES",
          acciones: true,
          // In the table the icons have a tooltip; the cards leave conAyuda out.
          celda: (oferta) => <Acciones {...props} oferta={oferta} conAyuda />,
        },
      ]}
      filas={ofertas}
      alElegir={{ elegir: onRowSelect, elegida: ({ id }) => id === selectedOfferId }}
      vacia={porQueNoHay(props, "No hay ofertas creadas.")}
    />
  );
}

function porQueNoHay({ porLlegar, filtrada }: VistaProps, sinOfertas: string): ReactNode {
  // Goes before the filter: while the offers haven't come, neither "none" nor "none with this
  // state" is known to be true.
  if (porLlegar) return <PorLlegar lista="las ofertas" />;
  return filtrada ? "No hay ofertas con este estado." : sinOfertas;
}

function Tarjetas(props: VistaProps) {
  // onRowSelect isn't taken out here: the card's click handler reads it from props.
  // selectedOfferId marks the chosen card both for the styles and, through aria-current, for
  // screen readers.
  const { ofertas, tiposOfertas, filtro, selectedOfferId } = props;
  return (
    <section className={lista.list} aria-label="Ofertas">
      <div className={styles.filtro}>{filtro}</div>
      {ofertas.length === 0 ? (
        <p className={lista.empty}>
          {porQueNoHay(props, "No hay ofertas creadas. Usa las estrategias arriba para comenzar.")}
        </p>
      ) : (
        <ul className={lista.rows}>
          {ofertas.map((oferta) => (
            // biome-ignore lint/a11y: the name is a button, and its press arrives here
            <li
              key={oferta.id}
              className={joinClasses(lista.row, styles.tarjeta)}
              data-selected={oferta.id === selectedOfferId}
              aria-current={oferta.id === selectedOfferId || undefined}
              onClick={alElegir(props, oferta)}
            >
              <div className={styles.encabezado}>
                <span className={lista.stack}>
                  <Nombre oferta={oferta} />
                  <span className={lista.text}>{tipoDeOferta(oferta, tiposOfertas)}</span>
                </span>
                <EstadoDeOferta {...props} oferta={oferta} />
              </div>
              <p>{describirOferta(oferta)}</p>
              <div className={styles.pie}>
                <Fecha oferta={oferta} />
                <Acciones {...props} oferta={oferta} />
              </div>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/** Using one of its actions doesn't choose the offer. */
function alElegir({ onRowSelect }: ListaOfertasProps, oferta: Oferta) {
  // The press may land on an icon inside a button, so the search climbs from the target to the
  // nearest marked container. A press on the offer's name isn't inside one and does choose it.
  return ({ target }: MouseEvent) => {
    const enAcciones = target instanceof Element && target.closest("[data-acciones]");
    if (!enAcciones) onRowSelect(oferta);
  };
}

function Nombre({ oferta }: { oferta: Oferta }) {
  // It has no handler of its own: its click rises to the card, which chooses the offer. Being a
  // button, it also gives the keyboard a way to do so.
  return (
    <button type="button" className={joinClasses(lista.title, styles.nombre)} data-control-size="custom">
      {oferta.nombre}
    </button>
  );
}

/** The name under which the company knows this kind of offer. */
export function tipoDeOferta(
  { tipo, estrategia_id }: Oferta,
  tiposOfertas: ListaOfertasProps["tiposOfertas"],
): string {
  // An empty tipo gives way to estrategia_id, as a missing one does. If the company has no name
  // for that key, the key itself is shown: an offer with neither field ends as an empty text.
  const clave = tipo || estrategia_id || "";
  return tiposOfertas.find(({ id }) => id === clave)?.nombre ?? clave;
}

function Fecha({ oferta }: { oferta: Oferta }) {
  // Each date reads today by itself, so the views don't have to pass it down.
  const hoy = useTodayKey();
  return (
    <span className={styles.fecha}>
      <CalendarDays size={14} aria-hidden />
      {hastaCuando(oferta, hoy)}
    </span>
  );
}

function EstadoDeOferta({ oferta, canToggle = false, cambiando, alternar }: VistaProps & { oferta: Oferta }) {
  // Without the right to switch, the state is plain text and lies outside the marked actions, so
  // pressing it on a card chooses the offer.
  if (!canToggle) return <Estado estado={estadoDe(oferta)} />;
  const activa = oferta.activo === true;
  // Only this offer's button says that it is saving, but the buttons of all the offers are
  // disabled meanwhile, in step with the single lock in useInterruptor.
  const cambia = cambiando === oferta.id;
  return (
    <span data-acciones>
      <BotonAccion
        tono="lavandaRosa"
        activo={activa}
        aria-label={`${activa ? "Desactivar" : "Activar"} ${oferta.nombre}`}
        aria-busy={cambia}
        title={activa ? "Desactivar plan" : "Activar plan"}
        disabled={cambiando !== null}
        onClick={() => alternar(oferta.id)}
      >
        {cambia ? "Guardando…" : estadoDe(oferta)}
      </BotonAccion>
    </span>
  );
}

function Acciones(props: VistaProps & { oferta: Oferta; conAyuda?: boolean }) {
  // Editing and deleting must be granted: without their flags the buttons aren't drawn, even if
  // the callbacks were passed. Viewing is there for everybody.
  const { oferta, canEdit = false, canDelete = false, onView, onEdit, onDelete, conAyuda = false } = props;
  // The tooltip is only an extra for the pointer; the accessible label names the action and the
  // offer in both views.
  const ayuda = (texto: string) => (conAyuda ? { title: texto } : {});
  return (
    <div className={joinClasses(lista.actions, lista.actionsEnd)} data-acciones>
      <BotonIcono
        tono="neutro"
        etiquetaAccesible={`Ver ${oferta.nombre}`}
        {...ayuda("Ver detalles")}
        onClick={() => onView(oferta)}
      >
        <Eye size={15} aria-hidden />
      </BotonIcono>
      {canEdit && (
        <BotonIcono
          tono="neutro"
          etiquetaAccesible={`Editar ${oferta.nombre}`}
          {...ayuda("Editar plan")}
          onClick={() => onEdit?.(oferta)}
        >
          <Pencil size={15} aria-hidden />
        </BotonIcono>
      )}
      {canDelete && (
        <BotonIcono
          peligro
          tono="neutro"
          etiquetaAccesible={`Eliminar ${oferta.nombre}`}
          {...ayuda("Eliminar plan")}
          onClick={() => onDelete?.(oferta.id)}
        />
      )}
    </div>
  );
}
