/*
 * Builds the header of a dashboard: title, icon and accent, plus whichever actions its context
 * allows. The chosen view and the edit state come from the caller's hooks, and every choice goes
 * back through their callbacks, so nothing is kept here. A dashboard of a user may get the scope
 * switch, other ones may get the menu of views, and a dashboard fixed to charts gets the
 * categories.
 */
import { BarChart3, CircleDollarSign, Globe, House, Store } from "lucide-react";
import { startTransition } from "react";
import {
  type AmbitoDeVista,
  CATEGORIAS_DE_GRAFICOS,
  type CategoriaDeGraficos,
  type EncabezadoDeTablero,
} from "#domain/kpi/tablero/tarjetasDeVista";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { BarraControles, BotonAccion, MarcoDesplazamiento } from "../../ui/toolbar";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import { DispositivoAOrdenar, GuardarOrden } from "./ControlesDeEdicion";
import { MenuDeVistas } from "./MenuDeVistas";
import type { KpiDashboardViewProps } from "./propiedades";
import type { EdicionDeTablero } from "./useEdicionDeTablero";
import type { VistaDeTablero } from "./useVistaDeTablero";

/** What the dashboard is about, and the ways to its other views. */
export function CabeceraDeTablero({
  tablero,
  encabezado,
  vista,
  edicion,
  telefono,
}: {
  tablero: KpiDashboardViewProps;
  encabezado: EncabezadoDeTablero;
  vista: VistaDeTablero;
  edicion: EdicionDeTablero;
  telefono: boolean;
}) {
  const { filterMode, headerScopeAction } = tablero;
  const { contexto, ambito, elegida, categoria } = vista;
  // The place of the edit controls depends on the screen. On a phone the choice of device goes
  // ahead of the bar, and KpiDashboardView draws the save buttons under the cards. On wider
  // screens both go inside the bar, and saving the order is hidden while a card is open in its
  // builder.
  const { editando, obra } = edicion;
  const deGraficos = filterMode === "CHARTS";
  // Having setKpis is what marks a reader who may edit. This condition asks for a context other
  // than USER and the next one for USER itself, so the menu and the scope switch never appear
  // together.
  const conMenu = tablero.setKpis !== undefined && contexto !== "USER" && !deGraficos;
  const conAmbito = contexto === "USER" && !tablero.hideScopeSwitch && !tablero.forcedViewScope;
  // With nothing to show, the header receives a falsy value and not an empty fragment. For
  // example, a USER dashboard with hideScopeSwitch set, no headerScopeAction and no fixed charts
  // view has no actions at all.
  const conAcciones = headerScopeAction || conAmbito || conMenu || deGraficos;
  return (
    <AdminViewHeader
      title={encabezado.titulo}
      subtitle={encabezado.subtitulo}
      icon={<IconoDeVista icono={encabezado.icono} />}
      color={encabezado.acento}
      mobileActionsBelow={!tablero.inlineScopeSwitch}
      actions={
        conAcciones && (
          <>
            {headerScopeAction}
            {conAmbito && <CambioDeAmbito ambito={ambito} alCambiar={vista.elegirAmbito} />}
            {deGraficos && <BarraDeCategorias categoria={categoria} alElegir={vista.elegirCategoria} />}
            {conMenu && editando && telefono && <DispositivoAOrdenar edicion={edicion} />}
            {conMenu && (
              <BarraControles
                menu={
                  <MenuDeVistas
                    elegida={elegida}
                    categoria={categoria}
                    edicion={edicion}
                    enCelular={telefono}
                    acento={encabezado.acento}
                    // A new card would take the place of those that are still to come.
                    editable={!tablero.porLlegar.indicadores}
                  />
                }
                acciones={
                  editando &&
                  !telefono && (
                    <>
                      <DispositivoAOrdenar edicion={edicion} />
                      {!obra && <GuardarOrden edicion={edicion} acento={encabezado.acento} />}
                    </>
                  )
                }
              />
            )}
          </>
        )
      }
    />
  );
}

/**
 * There is no default case: a new value of icono needs its own line here, or the header is left
 * without an icon.
 */
function IconoDeVista({ icono }: { icono: EncabezadoDeTablero["icono"] }) {
  switch (icono) {
    case "graficos":
      return <BarChart3 aria-hidden />;
    case "inicio":
      return <House aria-hidden />;
    case "cliente":
      return <Store aria-hidden />;
    case "dinero":
      return <CircleDollarSign aria-hidden />;
    case "vendedor":
      return KPI_ICON_MAP.get("LuAxe");
    case "empresa":
      return <Globe aria-hidden />;
  }
}

/**
 * One button per category, each carrying its own colour in a CSS variable. The choice runs as a
 * transition because it replaces a whole set of charts: React may interrupt that drawing to answer
 * more urgent input.
 */
function BarraDeCategorias({
  categoria,
  alElegir,
}: {
  categoria: CategoriaDeGraficos;
  alElegir: (categoria: CategoriaDeGraficos) => void;
}) {
  return (
    <MarcoDesplazamiento
      as="nav"
      className="kpi-views-menu kpi-chart-categories"
      aria-label="Categorías de gráficos"
    >
      {CATEGORIAS_DE_GRAFICOS.map(({ clave, nombre, color }) => (
        <BotonAccion
          key={clave}
          activo={clave === categoria}
          style={{ "--menu-vista-activo": color }}
          onClick={() => startTransition(() => alElegir(clave))}
        >
          {nombre}
        </BotonAccion>
      ))}
    </MarcoDesplazamiento>
  );
}

/**
 * The pressed button follows from ambito alone, so the switch cannot disagree with the cards: a
 * click only asks for the change, and the mark moves when the new value comes back.
 */
function CambioDeAmbito({
  ambito,
  alCambiar,
}: {
  ambito: AmbitoDeVista;
  alCambiar: (ambito: AmbitoDeVista) => void;
}) {
  return (
    <fieldset className="kpi-edit-devices" aria-label="Alcance de indicadores">
      <BotonAccion tono="azulClaro" activo={ambito === "PERSONAL"} onClick={() => alCambiar("PERSONAL")}>
        Mi Desempeño
      </BotonAccion>
      <BotonAccion tono="verdeBrillante" activo={ambito === "GLOBAL"} onClick={() => alCambiar("GLOBAL")}>
        Ventas
      </BotonAccion>
    </fieldset>
  );
}
