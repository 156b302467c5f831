import { Check, CheckCheck, History } from "lucide-react";
import { useState } from "react";
import { momentoEscrito } from "#domain/tiempo";
import { type Notificacion, useNotifications } from "../../services";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { Marco } from "../Marco";
import styles from "../oficina.module.css";

const POR_VEZ = 60;

/** What others have done and this person should know. */
export default function Notificaciones() {
  const { notificaciones, noLeidasCount, loading, ...avisos } = useNotifications();
  const [conHistorial, setConHistorial] = useState(false);
  const columnas: Columna<Notificacion>[] = [
    {
      titulo: "Aviso",
      principal: true,
      celda: ({ titulo, mensaje, read }) => (
        <span className={read === true ? styles.leida : undefined}>
          {titulo}
          <small>{mensaje}</small>
        </span>
      ),
    },
    {
      titulo: "Cuándo",
      celda: ({ createdAt }) => momentoEscrito(createdAt),
    },
    {
      titulo: "Acciones",
      acciones: true,
      celda: ({ id, titulo, read }) => (
        <>
          {read !== true && (
            <BotonIcono
              etiquetaAccesible={`Marcar como leída: ${titulo}`}
              onClick={() => void intentar(avisos.marcarComoLeida(id))}
            >
              <Check size={15} aria-hidden />
            </BotonIcono>
          )}
          <BotonIcono
            peligro
            tono="neutro"
            etiquetaAccesible={`Eliminar: ${titulo}`}
            onClick={() => void intentar(avisos.eliminarNotificacion(id))}
          />
        </>
      ),
    },
  ];
  return (
    <Marco
      modulo="CRM"
      titulo="Notificaciones"
      subtitulo={noLeidasCount === 0 ? "Estás al día" : `${noLeidasCount} sin leer`}
      acciones={
        <>
          {!conHistorial && (
            <BotonAccion
              icono={<History size={15} />}
              onClick={() => void intentar(avisos.cargarHistorial().then(() => setConHistorial(true)))}
            >
              Ver anteriores
            </BotonAccion>
          )}
          <BotonAccion
            icono={<CheckCheck size={15} />}
            disabled={noLeidasCount === 0}
            onClick={() => void intentar(avisos.marcarTodasComoLeidas())}
          >
            Marcar leídas
          </BotonAccion>
        </>
      }
    >
      <Tabla
        etiqueta="Notificaciones"
        columnas={columnas}
        filas={notificaciones}
        tramo={POR_VEZ}
        vacia={loading ? "Buscando avisos…" : "No tienes avisos sin leer."}
      />
    </Marco>
  );
}

async function intentar(trabajo: Promise<void>): Promise<void> {
  try {
    await trabajo;
  } catch (fallo) {
    showError(mensajeDeError(fallo));
  }
}
