/*
 * Assembles the whole showcase page: a header, a navigation menu and the sections one below
 * another. A single table drives both the menu and the page body. Choosing an entry marks it as
 * active and scrolls to its section.
 */
import { useState } from "react";
import { Graficos } from "../../kpi/muestrario/Graficos";
import { Tarjetas } from "../../kpi/muestrario/Tarjetas";
import { AdminViewHeader } from "../frames/AdminViewHeader";
import { ModuleIcon } from "../icons/ModuleIcon";
import { MenuTexto } from "../toolbar";
import { Botones } from "./Botones";
import { Cabeceras } from "./Cabeceras";
import { ClasesDePagina } from "./ClasesDePagina";
import { Controles } from "./Controles";
import { Dialogos } from "./Dialogos";
import { Fechas } from "./Fechas";
import { Formularios } from "./Formularios";
import { Iconos } from "./Iconos";
import { Listas } from "./Listas";
import { Menus } from "./Menus";
import styles from "./muestrario.module.css";
import { VistaDeEjemplo } from "./VistaDeEjemplo";

/**
 * The order here is the order in the menu and on the page. Each id must equal the id that the
 * component gives its own Seccion, as "menus" does in Menus, because navigation looks the element
 * up by it.
 */
const SECCIONES = [
  { id: "vista", etiqueta: "En conjunto", Seccion: VistaDeEjemplo },
  { id: "controles", etiqueta: "Controles", Seccion: Controles },
  { id: "formularios", etiqueta: "Formularios", Seccion: Formularios },
  { id: "botones", etiqueta: "Botones", Seccion: Botones },
  { id: "fechas", etiqueta: "Fechas", Seccion: Fechas },
  { id: "menus", etiqueta: "Menús", Seccion: Menus },
  { id: "cabeceras", etiqueta: "Cabeceras", Seccion: Cabeceras },
  { id: "dialogos", etiqueta: "Diálogos", Seccion: Dialogos },
  { id: "listas", etiqueta: "Listas", Seccion: Listas },
  { id: "tarjetas", etiqueta: "Indicadores", Seccion: Tarjetas },
  { id: "graficos", etiqueta: "Gráficos", Seccion: Graficos },
  { id: "pagina", etiqueta: "Página", Seccion: ClasesDePagina },
  { id: "iconos", etiqueta: "Íconos", Seccion: Iconos },
] as const;

export function Muestrario() {
  // Changes only when a menu entry is chosen; scrolling by hand doesn't move the active mark.
  const [seccion, setSeccion] = useState("vista");
  return (
    <main className={styles.pagina}>
      <AdminViewHeader
        title="Muestrario"
        subtitle="Todos los controles de la aplicación, en cada tamaño, tono y estado"
        color="#334155"
        icon={<ModuleIcon name="SALUD_INVENTARIO" />}
      />
      <div className={styles.navegacion}>
        <MenuTexto
          etiquetaAccesible="Secciones"
          tono="oscuro"
          opciones={SECCIONES}
          valorActivo={seccion}
          alSeleccionar={(id) => {
            setSeccion(id);
            // Works without waiting for a render because the sections are mounted together,
            // whichever is active. If no element has that id, the optional call skips the scroll
            // and just the mark changes.
            document.getElementById(id)?.scrollIntoView();
          }}
          mantenerSeleccionVisibleEnMovil
        />
      </div>
      {SECCIONES.map(({ id, Seccion }) => (
        <Seccion key={id} />
      ))}
    </main>
  );
}
