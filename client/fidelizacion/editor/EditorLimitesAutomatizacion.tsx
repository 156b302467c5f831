/*
 * Draws two sections of the programme form: redemption limits per period, and automatic CRM
 * follow-up. The component keeps no state. It reads both blocks from the draft, puts the defaults
 * of SIN_NADA where one is missing, and answers each edit with a new draft through onChange. The
 * parent must hand that draft back for the fields to show the change. The people offered as
 * responsible pass through trabajaAqui first.
 */
import { normalizarExtensionPrograma } from "#domain/fidelizacion/beneficioFidelizacion";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import type { AutomatizacionPrograma, LimitesPeriodo } from "#domain/fidelizacion/registros";
import { opcionesDePersonas, type Usuario } from "#domain/identidad/usuario";
import { CampoHora } from "../../ui/fields/CampoHora";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { Seccion } from "./Bloque";
import { CampoEntero, CampoOpcion, SI_O_NO } from "./campos";
import styles from "./editor.module.css";

/**
 * Normalising an empty extension yields the default blocks. It is done once when the module loads,
 * so each render falls back on the same objects.
 */
const SIN_NADA = normalizarExtensionPrograma({});

interface Props {
  draft: BorradorPrograma;
  onChange: (draft: BorradorPrograma) => void;
  users: readonly Usuario[];
}

/** How often rewards may be redeemed, and who calls the clients about their points. */
export function EditorLimitesAutomatizacion({ draft, onChange, users }: Props) {
  // The defaults step in only for undefined. Showing them does not write them: a draft without
  // these blocks stays so until a field is edited.
  const { limitesPeriodo = SIN_NADA.limitesPeriodo, automatizacion = SIN_NADA.automatizacion } = draft;
  // Lays the change over the whole block, not over the draft alone, so the other limits survive.
  // If the draft has no limits yet and programa is set to 5, the stored block is the defaults with
  // programa 5.
  const limitar = (cambios: Partial<LimitesPeriodo>) =>
    onChange({ ...draft, limitesPeriodo: { ...limitesPeriodo, ...cambios } });
  // Works as limitar does, on the other block. Each edit starts from the draft of this render, so
  // two calls within one render would not add up: the second would replace the first.
  const automatizar = (cambios: Partial<AutomatizacionPrograma>) =>
    onChange({ ...draft, automatizacion: { ...automatizacion, ...cambios } });
  // The responsible person is required only while automatizacion.activa is true; switched off, the
  // empty choice passes the browser's validation. The two yes/no choices travel as SI and NO and
  // are turned back into booleans by comparing with "SI".
  return (
    <>
      <Seccion titulo="Límites de canje por periodo">
        <div className={styles.campos}>
          <CampoOpcion
            etiqueta="Periodo"
            value={limitesPeriodo.periodo}
            opciones={{
              TOTAL: "Todo el programa",
              DIA: "Día calendario · Bogotá",
              MES: "Mes calendario · Bogotá",
            }}
            onValueChange={(periodo) => limitar({ periodo })}
          />
          <CampoEntero
            etiqueta="Máximo por cliente y periodo"
            value={limitesPeriodo.porCliente}
            onValueChange={(porCliente) => limitar({ porCliente })}
          />
          <CampoEntero
            etiqueta="Máximo del programa y periodo"
            value={limitesPeriodo.programa}
            onValueChange={(programa) => limitar({ programa })}
          />
        </div>
      </Seccion>
      <Seccion titulo="Seguimiento asignado en CRM">
        <div className={styles.campos}>
          <CampoOpcion
            etiqueta="Actividades automáticas"
            value={SI_O_NO(automatizacion.activa)}
            opciones={{ NO: "Desactivadas", SI: "Activadas" }}
            onValueChange={(valor) => automatizar({ activa: valor === "SI" })}
          />
          <CampoSeleccion
            etiqueta="Responsable"
            required={automatizacion.activa}
            opciones={[
              { valor: "", etiqueta: "Seleccionar responsable" },
              ...opcionesDePersonas(users.filter(trabajaAqui)),
            ]}
            value={automatizacion.responsable}
            onValueChange={(responsable) => automatizar({ responsable })}
          />
          <CampoHora
            etiqueta="Hora de inicio · Bogotá"
            value={automatizacion.hora}
            onValueChange={(hora) => automatizar({ hora })}
          />
          <CampoEntero
            etiqueta="Avisar antes del vencimiento · días"
            max={365}
            value={automatizacion.diasVencimiento}
            onValueChange={(diasVencimiento) => automatizar({ diasVencimiento })}
          />
          <CampoEntero
            etiqueta="Sin compras que generen puntos · días"
            max={365}
            value={automatizacion.diasInactividad}
            onValueChange={(diasInactividad) => automatizar({ diasInactividad })}
          />
          <CampoOpcion
            etiqueta="Aviso de nivel"
            value={SI_O_NO(automatizacion.avisarNivel)}
            opciones={{ NO: "Sin aviso", SI: "Crear actividad al alcanzar un nivel" }}
            onValueChange={(valor) => automatizar({ avisarNivel: valor === "SI" })}
          />
        </div>
      </Seccion>
    </>
  );
}

function trabajaAqui(usuario: Usuario & { deletedAt?: unknown }): boolean {
  // A user without the activo field counts as active, since only an explicit false excludes him.
  // Any truthy deletedAt excludes him too, even when activo is true.
  return usuario.activo !== false && !usuario.deletedAt;
}
