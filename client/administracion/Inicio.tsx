/*
 * Draws the first page of the office: a greeting and a card for each module that this person may
 * open. The menu entries are filtered by permission and put in menu order, then split into modules
 * and notifications, and drawn as cards in that order. A card opens its module, and its smaller
 * buttons run shortcuts with the actions taken from useOficina. Somebody who sells at the till
 * gets a card for that before the others.
 */
import { useMemo } from "react";
import { motivoSinModulos } from "#domain/permisos/modulos";
import { useOficina } from "../app/conexiones/propsAdministracion";
import { type EntradaMenu, ordenarMenu } from "../app/menu";
import { entrarPorModulo } from "../app/navegacion/acceso";
import { leerVistaAdmin } from "../app/vistas";
import { usePermissions } from "../auth";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../ui/icons/moduleColors";
import { BotonAccion } from "../ui/toolbar";
import styles from "./oficina.module.css";
import type { Acceso, AccionesDeInicio, PreguntasDePantalla } from "./pantallas";

/**
 * Stands among the views without a card too, so that it is left out of the modules and added once,
 * at the end.
 */
const AVISOS = "CRM";
const SIN_TARJETA = ["DASHBOARD", "LOGOUT", "APK_ANDROID_DOWNLOAD", AVISOS];

/** Where the office starts: the modules of this person, and what he does there most. */
export function Inicio({ entradasVisibles, presentacionDe }: PreguntasDePantalla) {
  // What is left after currentUser is the set of actions that the shortcuts of a card are called
  // with; a shortcut that needs another one needs its name in this list.
  const { currentUser, ...acciones } = useOficina(
    "currentUser",
    "setAdminView",
    "handleAdminAddClient",
    "handleAdminAddPedido",
    "onViewClientKpi",
  );
  const { has, hasAny, permissions } = usePermissions();
  const entradas = useMemo(() => ordenarMenu(entradasVisibles(hasAny)), [entradasVisibles, hasAny]);
  // Gives 1 or 0, so that b - a puts a person's own modules first. The sort is stable: of A, B, C,
  // D with B and D his own comes B, D, A, C, still in menu order within both halves.
  const esPropio = ({ view }: EntradaMenu) => Number(presentacionDe(view, hasAny).esPropio);
  // The filter makes a new array, so the sort in place leaves the memoized entries as they were.
  const modulos = entradas
    .filter(({ view }) => !SIN_TARJETA.includes(view))
    .sort((a, b) => esPropio(b) - esPropio(a));
  // Everybody has notifications: they come after what the person is here for.
  const avisos = entradas.filter(({ view }) => view === AVISOS);
  // Whoever administers the till gets no selling card here. A missing accesoPos counts as active;
  // an explicit false takes the card away.
  const vendeEnCaja = has("pos:ver") && !has("pos:administrar") && currentUser.accesoPos?.activo !== false;
  // Notifications don't count as a module: somebody who has nothing else still reads why his page
  // is so bare.
  const motivo = modulos.length === 0 && !vendeEnCaja ? motivoSinModulos(permissions) : "";
  return (
    <div className={styles.inicio}>
      <h1 className={styles.saludo}>Hola, {currentUser.displayName}</h1>
      {motivo !== "" && <p className={styles.sinModulos}>{motivo}</p>}
      <div className={styles.modulos}>
        {vendeEnCaja && (
          <Tarjeta
            entrada={{ view: "POS", label: "Punto de venta", color: MODULE_ACCENT_COLORS.POS }}
            descripcion="Abre tu caja y vende en el mostrador"
            abrir={() => entrarPorModulo("POS")}
          />
        )}
        {[...modulos, ...avisos].map((entrada) => (
          <Modulo
            key={entrada.view}
            entrada={entrada}
            presentacion={presentacionDe(entrada.view, hasAny)}
            acciones={acciones}
          />
        ))}
      </div>
    </div>
  );
}

/**
 * Joins a menu entry to its card: the card itself opens the view, and a shortcut gets the actions
 * to do its own work.
 */
function Modulo({
  entrada,
  presentacion: { descripcion, accesos },
  acciones,
}: {
  entrada: EntradaMenu;
  presentacion: ReturnType<PreguntasDePantalla["presentacionDe"]>;
  acciones: AccionesDeInicio;
}) {
  return (
    <Tarjeta
      entrada={entrada}
      descripcion={descripcion}
      accesos={accesos}
      abrir={() => acciones.setAdminView(leerVistaAdmin(entrada.view))}
      alAcceder={(acceso) => acceso.abrir(acciones)}
    />
  );
}

/**
 * The shortcuts stand beside the main button and not within it, since HTML allows no button inside
 * another. The till card passes none, and then their row is not drawn.
 */
function Tarjeta({
  entrada: { view, label, color },
  descripcion,
  abrir,
  accesos = [],
  alAcceder,
}: {
  entrada: EntradaMenu;
  descripcion?: string | undefined;
  abrir: () => void;
  accesos?: readonly Acceso[] | undefined;
  alAcceder?: (acceso: Acceso) => void;
}) {
  return (
    <div className={styles.tarjeta}>
      <button
        type="button"
        className={styles.modulo}
        data-control-size="custom"
        aria-label={label}
        onClick={abrir}
      >
        <span className={styles.icono} style={{ "--modulo": color }}>
          <ModuleIcon name={view} size={24} />
        </span>
        <strong>{label}</strong>
        {descripcion && <span className={styles.descripcion}>{descripcion}</span>}
      </button>
      {accesos.length > 0 && (
        <div className={styles.accesos}>
          {accesos.map((acceso) => (
            <BotonAccion key={acceso.label} onClick={() => alAcceder?.(acceso)}>
              {acceso.label}
            </BotonAccion>
          ))}
        </div>
      )}
    </div>
  );
}
