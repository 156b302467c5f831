/*
 * Shows the buttons, icon buttons and tabs of the toolbar side by side in their different states:
 * main, active, dangerous, disabled. Two samples respond and keep their state here, the filter
 * button and the day tabs; the other buttons are given no click handler. The last sample is drawn
 * from `TONOS`, so a tone added to that list appears without a change here.
 */
import { Filter, Map as MapIcon } from "lucide-react";
import { useState } from "react";
import { BotonAccion, BotonAccionFlecha, BotonIcono, MenuTexto, TONOS } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

export function Botones() {
  // Must be the `id` of one of the tabs below, since `MenuTexto` gets it as the active one and
  // hands the next one to `setDia`.
  const [dia, setDia] = useState("hoy");
  // Starts on, so the filled look of an active button is seen before anybody presses it; each
  // click turns it round.
  const [filtrado, setFiltrado] = useState(true);
  return (
    <Seccion
      id="botones"
      titulo="Botones y pestañas"
      descripcion="Lo activo se llena con el tono de la vista; lo demás queda en calma."
    >
      <Muestra titulo="Acciones">
        <BotonAccion principal tono="azul">
          Crear pedido
        </BotonAccion>
        <BotonAccion icono={<MapIcon size={14} />}>Ver mapa</BotonAccion>
        <BotonAccion tono="verde" activo={filtrado} onClick={() => setFiltrado(!filtrado)}>
          Solo pendientes
        </BotonAccion>
        <BotonAccion peligro>Limpiar filtros</BotonAccion>
        <BotonAccion disabled>Sin permiso</BotonAccion>
        <BotonAccionFlecha etiqueta="Exportar" />
      </Muestra>
      <Muestra titulo="Íconos">
        <BotonIcono etiquetaAccesible="Filtrar">
          <Filter aria-hidden />
        </BotonIcono>
        <BotonIcono etiquetaAccesible="Filtros activos" activo contador={3}>
          <Filter aria-hidden />
        </BotonIcono>
        <BotonIcono etiquetaAccesible="Quitar filtros" peligro />
        <BotonIcono etiquetaAccesible="Mapa no disponible" disabled>
          <MapIcon aria-hidden />
        </BotonIcono>
        <BotonAccionFlecha etiqueta="Bajar al final" soloIcono />
      </Muestra>
      <Muestra titulo="Pestañas" amplia>
        <MenuTexto
          etiquetaAccesible="Día de la ruta"
          valorActivo={dia}
          alSeleccionar={setDia}
          mantenerSeleccionVisibleEnMovil
          opciones={[
            { id: "ayer", etiqueta: "Ayer", contador: 28 },
            { id: "hoy", etiqueta: "Hoy", contador: 12 },
            { id: "manana", etiqueta: "Mañana" },
            { id: "semana", etiqueta: "Esta semana" },
            { id: "mes", etiqueta: "Este mes" },
            { id: "archivo", etiqueta: "Archivo", deshabilitada: true },
          ]}
        />
      </Muestra>
      <Muestra titulo="Tonos" amplia>
        <div className={styles.tonos} data-colores-fijos>
          {TONOS.map((tono) => (
            <BotonAccion key={tono} tono={tono} principal>
              {tono}
            </BotonAccion>
          ))}
        </div>
      </Muestra>
    </Seccion>
  );
}
