/*
 * Lists the notifications in a side panel and decides which of them can be opened from there.
 * Opening one closes the panel and, for the tills, also moves to the view that destinoDe gives for
 * its type.
 */
import { useShallow } from "zustand/react/shallow";
import { Avisos } from "../../notificaciones/Avisos";
import { destinoDe } from "../../notificaciones/destinos";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { cambiar, raiz, useRaiz } from "../estado/raiz";
import { categoriaRol, configuraCajas, entradaOperativa } from "../estado/sesion";
import { usuarioActual } from "../estado/usuarioActual";
import { manejadoresMapa } from "../manejadores/mapa";
import { irA } from "../navegacion/irA";
import styles from "./Marco.module.css";

/** Notifications and activities of whoever has no menu to open them from: over his one screen. */
export default function PanelDeAvisos() {
  // The selector returns a new object each time, so it needs the shallow comparison to avoid
  // needless renders.
  const { usuarioId, personas, clientes, enRuta, conCajas } = useRaiz(
    useShallow((actual) => ({
      usuarioId: usuarioActual(actual).id,
      personas: actual.personas.usuarios,
      clientes: actual.bases.clientes,
      enRuta: categoriaRol(actual) === "entregador" && entradaOperativa(actual) === null,
      conCajas: configuraCajas(actual),
    })),
  );
  function aperturaDe(tipo: string | undefined) {
    const { entregador, mostrador } = destinoDe(tipo);
    // The screen under the panel is already the one for deliveries, so closing is all that opening
    // takes.
    if (enRuta && entregador) return cerrar;
    // Undefined for a type that leads nowhere for this person.
    return conCajas && mostrador ? () => abrirMostrador(mostrador) : undefined;
  }
  return (
    <SidePanelDialog title="Notificaciones" onClose={cerrar}>
      <div className={styles.enPanel}>
        <Avisos
          usuarioId={usuarioId}
          personas={personas}
          clientes={clientes}
          aperturaDe={({ tipo }) => aperturaDe(tipo)}
          onViewLocation={manejadoresMapa.onViewLocation}
        />
      </div>
    </SidePanelDialog>
  );
}

function cerrar(): void {
  cambiar("menu", { avisos: false });
}

function abrirMostrador(donde: "CAJAS" | "CAJA"): void {
  cerrar();
  // The count goes up, say from 2 to 3, so the state changes even when the settings are already
  // showing.
  if (donde === "CAJA") irA({ modoPuntoVenta: "OPERACION" });
  else irA({ modoPuntoVenta: "CONFIGURACION", vecesEnCajas: raiz().vistas.vecesEnCajas + 1 });
}
