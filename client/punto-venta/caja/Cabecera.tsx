/*
 * Draws the header of the till: its situation in words, the views to switch between, and what can
 * be done with the chosen register. Everything is derived from the shared state and from the
 * person's permissions, and choices go back as dispatched events, so the dialogs and panels that
 * they open are rendered elsewhere. Choosing a till comes first: without one there are no views
 * and no operations, just the selector. What a person may not do is left out, and what has to wait
 * is shown disabled.
 */
import { useState } from "react";
import { type Dia, diaEnBogota, horaEnBogota, horaEscrita, momentoEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { printHtmlDocument } from "../../impresion";
import { buildCashClosingReportHtml } from "../../impresion/arqueo";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { MenuDesplegable } from "../../ui/menus/MenuDesplegable";
import { SelectorLista } from "../../ui/menus/SelectorLista";
import { BotonAccion, iconChevronDown as ChevronDown, MenuTexto } from "../../ui/toolbar";
import styles from "./caja.module.css";
import { cargarEstadoCaja } from "./carga";
import { cajaElegida, estaOcupada, type OperacionAbierta, turnoActual, ventaBloqueada } from "./estado";
import { useMostrador, usePos } from "./mostrador";

/** Where the till stands, and what can be done with its register. */
export function Cabecera() {
  const { mostrador } = usePos();
  const { despachar } = mostrador;
  const { has } = usePermissions();
  const caja = useMostrador(cajaElegida);
  // Null without a shift. A blind count (arqueoCiego) also takes the summary button away, so that
  // the cashier doesn't see the figures before counting.
  const turno = useMostrador(turnoActual);
  const enLinea = useMostrador((estado) => estado.enLinea);
  const vista = useMostrador((estado) => estado.vista);
  const panel = useMostrador((estado) => estado.panelMetas);
  const resumen = useMostrador((estado) => estado.resumenVisible);
  // Without pos:historial a single view is left. The body of the till checks the same permission
  // again before it shows the history.
  const vistas = [
    { id: "VENTA", etiqueta: "Venta" },
    ...(has("pos:historial") ? [{ id: "HISTORIAL", etiqueta: "Historial" }] : []),
  ];
  return (
    <AdminViewHeader
      title="Punto de venta"
      subtitle={<Situacion />}
      icon={<ModuleIcon name="POS" />}
      color={MODULE_ACCENT_COLORS.POS}
      className={styles.cabecera}
      controlsOverflowVisible
      controles={
        <MenuTexto
          etiquetaAccesible="Operación del punto de venta"
          tono="violeta"
          mantenerSeleccionVisibleEnMovil
          opciones={caja ? vistas : []}
          valorActivo={vista}
          alSeleccionar={(id) => {
            // The menu gives back a plain id, so whatever isn't HISTORIAL becomes VENTA.
            despachar({ tipo: "vistaElegida", vista: id === "HISTORIAL" ? "HISTORIAL" : "VENTA" });
            // What others have done at the register since isn't told to those who only look.
            if (id === "HISTORIAL" && enLinea) void cargarEstadoCaja(mostrador, { forzar: true });
          }}
        >
          {caja && (
            <>
              <Despliega
                texto="Metas"
                abierto={panel === "METAS"}
                panel="pos-objetivos"
                alternar={() => despachar({ tipo: "panelMetasTocado", panel: "METAS" })}
              />
              <Despliega
                texto="Retos"
                abierto={panel === "RETOS"}
                panel="pos-objetivos"
                alternar={() => despachar({ tipo: "panelMetasTocado", panel: "RETOS" })}
              />
              {turno && !turno.arqueoCiego && (
                <Despliega
                  texto="Resumen del turno"
                  abierto={resumen}
                  panel="pos-resumen-turno"
                  alternar={() => despachar({ tipo: "resumenTocado" })}
                />
              )}
              <Apertura />
              <MenuDeCaja />
            </>
          )}
          <SelectorDeCaja />
        </MenuTexto>
      }
    />
  );
}

/** It opens something below, and isn't one of the views beside it. */
function Despliega({
  texto,
  abierto,
  panel,
  alternar,
}: {
  texto: string;
  abierto: boolean;
  /**
   * The id of the element that opens, for aria-controls. Metas and Retos name the same one,
   * because panelMetas holds which of the two it shows.
   */
  panel: string;
  alternar: () => void;
}) {
  return (
    <BotonAccion aria-expanded={abierto} aria-controls={panel} onClick={alternar}>
      {texto} <Flecha />
    </BotonAccion>
  );
}

function Flecha() {
  return <ChevronDown className="control-selector__flecha" aria-hidden />;
}

/** A shift that nobody has closed since another day must not look like today's. */
function aperturaEscrita(openedAt: string, hoy: Dia): string {
  const momento = Date.parse(openedAt);
  // Days are compared in Bogotá time, five hours behind UTC. A shift opened at 02:00 UTC on the
  // 5th began at 21:00 on the 4th there: on the 4th it shows the hour alone, and from the 5th on
  // the date as well.
  return diaEnBogota(momento) === hoy ? horaEscrita(horaEnBogota(momento)) : momentoEscrito(momento);
}

function Situacion() {
  const hoy = useTodayKey();
  const caja = useMostrador(cajaElegida);
  const turno = useMostrador(turnoActual);
  const ocupada = useMostrador(estaOcupada);
  const enLinea = useMostrador((estado) => estado.enLinea);
  // With no till there is no shift to speak of, so the connection is told instead.
  if (!caja) return <>Venta de mostrador · {enLinea ? "Conectado" : "Sin conexión"}</>;
  return (
    <span className={styles.situacion}>
      <span className={styles.punto} data-abierta={turno !== null} aria-hidden />
      <span>{textoDeSituacion()}</span>
      {turno && <span>Desde {aperturaEscrita(turno.openedAt, hoy)}</span>}
    </span>
  );

  // The order decides: an occupied till says so before anything else, then comes the person's own
  // shift, and a handover counts when there is neither. The question mark after caja is for the
  // compiler, which doesn't carry the check above into a nested function.
  function textoDeSituacion(): string {
    if (ocupada) return "Caja ocupada por otro cajero";
    if (turno) {
      const estado = turno.estado === "CIERRE_PENDIENTE" ? "Cierre pendiente" : "Turno abierto";
      return `${estado} · ${turno.usuarioNombre ?? ""}`;
    }
    return caja?.relevoPendiente ? "Turno pendiente de recepción" : "Caja cerrada";
  }
}

function Apertura() {
  const { mostrador, datos } = usePos();
  const { has } = usePermissions();
  // With a handover waiting, the same button receives the shift instead of opening the till, and
  // stays disabled for the person who handed it over.
  const relevo = useMostrador((estado) => cajaElegida(estado)?.relevoPendiente);
  // A null shift isn't enough: a till that another cashier occupies isn't closed, and must not
  // offer to be opened.
  const cerrada = useMostrador((estado) => turnoActual(estado) === null && !estaOcupada(estado));
  const espera = useMostrador((estado) => ventaBloqueada(estado) || !estado.enLinea || estado.cargando);
  if (!cerrada || !has("pos:abrir")) return null;
  return (
    <BotonAccion
      principal
      tono="verde"
      data-pos-action="abrir-caja"
      disabled={espera || relevo?.entregadoPorId === datos.currentUserId}
      onClick={() => mostrador.despachar({ tipo: "operacionAbierta", operacion: { tipo: "ABRIR" } })}
    >
      {relevo ? "Recibir turno" : "Abrir caja"}
    </BotonAccion>
  );
}

/**
 * One line of the menu of the register. The text serves as its React key too, so two entries can't
 * share one.
 */
interface EntradaDeCaja {
  texto: string;
  /**
   * False when the entry makes no sense now or the person has no permission for it: it is then
   * left out.
   */
  visible: boolean;
  /**
   * True when the entry applies but has to wait: it stays in sight, greyed out.
   */
  deshabilitada: boolean;
  /** What has to be done first. */
  antes?: string | undefined;
  hacer: () => void;
}

function MenuDeCaja() {
  const [abierto, setAbierto] = useState(false);
  const entradas = useEntradasDeCaja();
  // No entries, no button: an empty menu would open onto nothing.
  if (entradas.length === 0) return null;
  return (
    <MenuDesplegable
      abierto={abierto}
      onCerrar={() => setAbierto(false)}
      etiquetaAccesible="Operaciones de caja"
      panelStyle={{ width: 230 }}
      boton={
        <BotonAccion
          data-pos-action="operaciones-caja"
          aria-expanded={abierto}
          aria-haspopup="menu"
          onClick={() => setAbierto(!abierto)}
        >
          Caja <Flecha />
        </BotonAccion>
      }
    >
      {entradas.map(({ texto, deshabilitada, antes, hacer }) => (
        <button
          key={texto}
          type="button"
          role="menuitem"
          data-control-size="menu"
          className={styles.entrada}
          disabled={deshabilitada}
          title={antes}
          onClick={() => {
            // Closes the menu before acting, so that it doesn't stay open over the dialog or the
            // print.
            setAbierto(false);
            hacer();
          }}
        >
          {texto}
        </button>
      ))}
    </MenuDesplegable>
  );
}

/** What can be done with the register as it stands, by this person. */
function useEntradasDeCaja(): EntradaDeCaja[] {
  const { despachar } = usePos().mostrador;
  const { has } = usePermissions();
  const caja = useMostrador(cajaElegida);
  const turno = useMostrador(turnoActual);
  // Shared by the entries that change the register. The last closing is printed from data already
  // loaded, so it isn't held back by this.
  const detenida = useMostrador((estado) => ventaBloqueada(estado) || !estado.enLinea);
  const conLineas = useMostrador(({ venta }) => venta.lineas.length > 0);
  const pendiente = turno?.estado === "CIERRE_PENDIENTE";
  const ultimoCierre = caja?.ultimoCierre;
  // Returns a handler instead of dispatching: the operation opens when the entry is chosen, and
  // not while the list is being built during a render.
  const abrir = (operacion: OperacionAbierta) => () => despachar({ tipo: "operacionAbierta", operacion });
  // Traced for a supervisor with all permissions: an open shift shows the movement and the
  // closing; once its count is pending, the movement stays but disabled and the closing goes. With
  // no shift, a waiting handover can be cancelled, and the last closing printed if there is one.
  const todas: EntradaDeCaja[] = [
    {
      texto: "Ingreso / retiro",
      visible: turno !== null && (has("pos:ingresos") || has("pos:retiros")),
      deshabilitada: detenida || pendiente,
      hacer: abrir({ tipo: "MOVIMIENTO" }),
    },
    {
      texto: "Arqueo y cierre",
      visible: turno !== null && !pendiente && has("pos:cerrar"),
      deshabilitada: detenida || conLineas,
      antes: conLineas ? "Primero cobra o vacía la venta." : undefined,
      hacer: abrir({ tipo: "CERRAR", turnoId: turno?.id ?? "" }),
    },
    {
      texto: "Cancelar relevo",
      visible: turno === null && Boolean(caja?.relevoPendiente) && has("pos:administrar"),
      deshabilitada: detenida,
      hacer: abrir({ tipo: "CANCELAR_RELEVO" }),
    },
    {
      texto: "Último cierre",
      visible: turno === null && Boolean(ultimoCierre),
      deshabilitada: false,
      // The check satisfies the type: the entry isn't visible without a last closing.
      hacer: () => ultimoCierre && printHtmlDocument(buildCashClosingReportHtml(ultimoCierre)),
    },
  ];
  // Filtering comes last, so the hidden entries are built too. That is why the closing needs a
  // fallback for the id of a shift that may not exist: with no shift it is dropped here and its
  // handler never runs.
  return todas.filter(({ visible }) => visible);
}

function SelectorDeCaja() {
  const { despachar } = usePos().mostrador;
  const cajaId = useMostrador((estado) => estado.cajaId);
  // The empty list is added outside the selector, which thus returns what the state holds and not
  // a new array at every reading.
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  // The till can't be changed under a cart with lines, nor during a load or a blocked sale.
  const fija = useMostrador(
    (estado) => ventaBloqueada(estado) || estado.cargando || estado.venta.lineas.length > 0,
  );
  // A till that was switched off stays in the list as long as it is the chosen one, or the
  // selector would hold a value without an option. With A active, B off and B chosen both are
  // listed; once A is chosen, B is gone.
  const elegibles = cajas.filter(({ id, activa }) => activa || id === cajaId);
  return (
    <SelectorLista
      opciones={[
        { valor: "", etiqueta: "Seleccionar caja" },
        ...elegibles.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
      ]}
      value={cajaId}
      onChange={(elegida) => {
        // The receipt on display belongs to the till that was left, so it is cleared right after
        // the change.
        despachar({ tipo: "cajaElegida", cajaId: elegida });
        despachar({ tipo: "comprobanteMostrado", comprobante: null });
      }}
      etiquetaAccesible="Caja"
      conMayusculas
      anchoPanel={240}
      wrapperStyle={{ flex: "none" }}
      disabled={fija}
    />
  );
}
