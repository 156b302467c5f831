/*
 * Draws the row of view buttons of the dashboards, together with two menus: the chart categories
 * under CHARTS, and the question about a changed order beside the chosen view. A choice isn't
 * applied here. It goes out through pedirVista, and the new view comes back as a prop, which also
 * scrolls its button into sight. The category menu has its own state, which remembers whether a
 * click or the pointer opened it, and a timer that delays closing when the pointer leaves.
 */
import { Settings2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { VISTAS_KPI, type VistaKpi } from "#domain/kpi/definiciones/presentacion";
import { CATEGORIAS_DE_GRAFICOS, type CategoriaDeGraficos } from "#domain/kpi/tablero/tarjetasDeVista";
import { MenuDesplegable } from "../../ui/menus/MenuDesplegable";
import {
  BotonAccion,
  BotonIcono,
  MarcoDesplazamiento,
  scrollIntoMenuView,
  type Tono,
} from "../../ui/toolbar";
import type { EdicionDeTablero } from "./useEdicionDeTablero";

/**
 * The order here is the order on screen. A tone shows only while its view isn't chosen, as the
 * chosen one turns "neutro".
 */
const VISTAS = [
  ["INICIO", "celeste"],
  ["vendedor", "azulClaro"],
  ["VENTAS", "verdeBrillante"],
  ["CHARTS", "violetaMedio"],
] as const satisfies readonly (readonly [VistaKpi, Tono])[];

/** After leaving it the pointer may come back, or go on to the panel. */
const SALIDA_MS = 220;

/** The views of the dashboards, for those who arrange them. */
export function MenuDeVistas({
  elegida,
  categoria,
  acento,
  edicion,
  editable,
  enCelular,
}: {
  elegida: VistaKpi;
  categoria: CategoriaDeGraficos;
  acento: string;
  edicion: EdicionDeTablero;
  editable: boolean;
  enCelular: boolean;
}) {
  const menu = useRef<HTMLElement>(null);
  // Both "clic" and "puntero" mean open. A click also lets the menu take the focus and keeps it
  // open when the pointer leaves; one opened by the pointer does neither.
  const [abierto, setAbierto] = useState<"no" | "clic" | "puntero">("no");
  // Kept in a ref so that the handlers of a later render can still cancel the timer that an
  // earlier one started.
  const salida = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The question is open as long as pendiente isn't null. Closing it without a choice answers
  // "seguir", just as its last entry does.
  const { editando, pendiente, pedirVista, responder } = edicion;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another view has to come into sight
  useEffect(() => {
    const mostrar = () => {
      const activa = menu.current?.querySelector<HTMLElement>('[aria-pressed="true"]');
      if (menu.current && activa) scrollIntoMenuView(menu.current, activa);
    };
    mostrar();
    window.addEventListener("resize", mostrar);
    return () => window.removeEventListener("resize", mostrar);
  }, [elegida, editando]);
  // Without this, a timer still running when the menu is unmounted would call cerrar afterwards.
  useEffect(() => () => clearTimeout(salida.current), []);

  // The category counts only within CHARTS, since the prop holds one in the other views too.
  const esCategoria = (clave: CategoriaDeGraficos) => elegida === "CHARTS" && categoria === clave;
  const cerrar = () => {
    clearTimeout(salida.current);
    setAbierto("no");
  };
  const alElegir = (vista: VistaKpi) => {
    clearTimeout(salida.current);
    // The view that is already shown isn't asked for again, but the click still works on the menu
    // below.
    if (vista !== elegida) pedirVista({ vista });
    // On a phone a second tap on CHARTS closes its menu. Elsewhere a click makes "clic" out of
    // "puntero", so a menu that hovering opened stays.
    if (vista !== "CHARTS") cerrar();
    else setAbierto((antes) => (enCelular && antes !== "no" ? "no" : "clic"));
  };
  // Asked at each entry, not once, because a mouse can be connected or removed while the page is
  // open.
  const porPuntero = () => !enCelular && window.matchMedia("(hover: hover) and (pointer: fine)").matches;
  const alEntrar = () => {
    clearTimeout(salida.current);
    // A menu opened by a click stays "clic"; otherwise passing over it would make it close on
    // leaving.
    if (porPuntero()) setAbierto((antes) => (antes === "no" ? "puntero" : antes));
  };
  const alSalir = () => {
    if (abierto !== "puntero") return;
    // If the pointer leaves the button and reaches the panel 100 ms later, alEntrar stops this
    // timer and the menu stays. After 220 ms outside both, it closes.
    salida.current = setTimeout(cerrar, SALIDA_MS);
  };

  return (
    <MarcoDesplazamiento
      as="nav"
      ref={menu}
      className="kpi-views-menu"
      aria-label="Vistas"
      style={{ "--menu-vista-activo": acento }}
    >
      {VISTAS.map(([vista, tono]) => {
        // Built beforehand because CHARTS hands it to its menu as the opener, while the other
        // views place it directly.
        const boton = (
          <BotonAccion
            tono={vista === elegida ? "neutro" : tono}
            activo={vista === elegida}
            onClick={() => alElegir(vista)}
            {...(vista === "CHARTS" && { "aria-haspopup": "menu", "aria-expanded": abierto !== "no" })}
          >
            {VISTAS_KPI[vista].nombre}
          </BotonAccion>
        );
        return (
          <span key={vista} className="kpi-views-item">
            {vista === "CHARTS" ? (
              // biome-ignore lint/a11y/noStaticElementInteractions: the pointer opens what the button opens too
              <span onMouseEnter={alEntrar} onMouseLeave={alSalir}>
                <MenuDesplegable
                  abierto={abierto !== "no"}
                  tomaFoco={abierto === "clic"}
                  onCerrar={cerrar}
                  boton={boton}
                  etiquetaAccesible="Vistas de Gráficos KPI"
                  resumen="Vista a construir"
                  alineacion="izquierda"
                  onPanelMouseEnter={alEntrar}
                  onPanelMouseLeave={alSalir}
                >
                  {CATEGORIAS_DE_GRAFICOS.map((una) => (
                    <BotonAccion
                      key={una.clave}
                      role="menuitem"
                      tono="violetaMedio"
                      activo={esCategoria(una.clave)}
                      onClick={() => {
                        // Choosing the category that is already shown only closes the menu.
                        if (!esCategoria(una.clave)) pedirVista({ vista: "CHARTS", categoria: una.clave });
                        cerrar();
                      }}
                    >
                      {"nombreLargo" in una ? una.nombreLargo : una.nombre}
                    </BotonAccion>
                  ))}
                </MenuDesplegable>
              </span>
            ) : (
              boton
            )}
            {vista === elegida && (
              <MenuDesplegable
                abierto={pendiente !== null}
                onCerrar={() => void responder("seguir")}
                etiquetaAccesible="Cambios de orden"
                resumen="Antes de cambiar de vista"
                boton={
                  <BotonIcono
                    etiquetaAccesible="Editar vista seleccionada"
                    aria-pressed={editando}
                    activo={editando}
                    disabled={!editable}
                    onClick={() => !editando && edicion.empezar()}
                  >
                    <Settings2 size={15} aria-hidden />
                  </BotonIcono>
                }
              >
                <BotonAccion role="menuitem" tono="verde" principal onClick={() => void responder("guardar")}>
                  Guardar orden
                </BotonAccion>
                <BotonAccion role="menuitem" onClick={() => void responder("descartar")}>
                  Descartar orden
                </BotonAccion>
                <BotonAccion role="menuitem" onClick={() => void responder("seguir")}>
                  Seguir editando
                </BotonAccion>
              </MenuDesplegable>
            )}
          </span>
        );
      })}
    </MarcoDesplazamiento>
  );
}
