/*
 * Lists collection actions page by page and opens the forms that belong to them. The place in the
 * shared desk decides whose actions are listed and which one opens by itself; what somebody opens
 * or closes afterwards is local state of the list. An action is only edited within its own client,
 * so choosing one from the list of all clients first moves the desk there. Permissions decide
 * separately who may edit and who may collect.
 */
import { useState } from "react";
import type { GestionCartera } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { useTodayKey } from "../../data";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { Estado } from "../../ui/lists/Estado";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion } from "../../ui/toolbar";
import { useConsultaCartera, useListaCartera } from "../consultas";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { nombreDeUsuario } from "../piezas/usuarios";
import { FormularioGestion } from "./FormularioGestion";
import styles from "./gestiones.module.css";
import { Recordatorios } from "./Recordatorios";

/** Calls, visits and promises: what was agreed with clients, and what comes next. */
export function Gestiones() {
  const { lugar } = useMesa();
  const gestionId = lugar.destino?.gestionId ?? "";
  // The key throws the local state away when client or target changes. Going from "C1:" to "C1:G1"
  // mounts a new agenda, so a form that was closed before can't keep G1 from opening.
  return <Agenda key={`${lugar.clienteId}:${gestionId}`} clienteId={lugar.clienteId} gestionId={gestionId} />;
}

/** `gestionId` names the action that somebody came for: it opens as soon as it is there. */
function Agenda({ clienteId, gestionId }: { clienteId: string; gestionId: string }) {
  const { adminUsers, clienteFijo, ocupado, ir } = useMesa();
  const { has } = usePermissions();
  const hoy = useTodayKey();
  // Null means that nobody has chosen yet, which lets `gestionId` open its action. "ninguna" means
  // closed on purpose, and has to differ from null, or the target would open again at once.
  const [elegida, setElegida] = useState<GestionCartera | "nueva" | "ninguna" | null>(null);
  const [configurando, setConfigurando] = useState(false);
  // `filas` is missing until a first page has arrived, which is why its uses below allow for that.
  const lista = useListaCartera(
    "gestiones",
    (cursor) => [clienteId, cursor, gestionId],
    ({ gestiones, siguiente }) => ({ filas: gestiones, siguiente }),
  );
  // With a fixed client there are no arguments to ask with, and the button for reminders isn't
  // drawn either. Otherwise that button waits for this data, because its form starts from the
  // stored configuration.
  const automatizacion = useConsultaCartera("automatizacion", clienteFijo ? null : []);
  const { filas, loading } = lista;
  // Guards the form as well as the buttons: a link to an action opens nothing for somebody without
  // this permission.
  const puedeGestionar = has("contabilidad:gestionar_cobranza");
  // Somebody who comes for G7 has null here, so G7 opens once its row is loaded. Closing sets
  // "ninguna", which stops the fallback. Until the rows arrive nothing is open.
  const abierta = elegida ?? filas?.find(({ id }) => id === gestionId) ?? "ninguna";

  // Opens a row at once if the list is already that of its client. In the list of all clients
  // `clienteId` is "", which matches no client's row, so a row of C1 sends the desk to C1 with its
  // id; the agenda is mounted again under a new key and opens the row itself.
  function gestionar(gestion: GestionCartera) {
    if (gestion.clienteId === clienteId) return setElegida(gestion);
    const { clienteId: suyo, id } = gestion;
    ir({ tipo: "destino", destino: { vista: "GESTIONES", clienteId: suyo, gestionId: id } });
  }

  const columnas: Columna<GestionCartera>[] = [
    ...columnasDeGestion(adminUsers, hoy),
    {
      titulo: "Acción",
      acciones: true,
      // The two buttons hang on different permissions, so either can appear alone. Only a promise
      // that isn't fulfilled yet can be collected; its id goes along to the section for
      // collections.
      celda: (gestion) => (
        <>
          {puedeGestionar && (
            <BotonAccion disabled={ocupado} onClick={() => gestionar(gestion)}>
              Gestionar
            </BotonAccion>
          )}
          {gestion.tipo === "PROMESA" &&
            gestion.estadoPago !== "CUMPLIDA" &&
            has("contabilidad:registrar_cobros") && (
              <BotonAccion
                disabled={ocupado}
                onClick={() =>
                  ir({
                    tipo: "destino",
                    destino: { vista: "COBROS", clienteId: gestion.clienteId, promesaId: gestion.id },
                  })
                }
              >
                Registrar cobro
              </BotonAccion>
            )}
        </>
      ),
    },
  ];

  // Errors stand above the rows and don't replace them, so a failed further page leaves what was
  // loaded in view. The form is keyed by action, so that choosing another one starts with fresh
  // state, and it needs a client because a new action takes its client from the desk.
  return (
    <Apartado
      titulo="Agenda y compromisos de pago"
      acciones={
        puedeGestionar && (
          <>
            {!clienteFijo && (
              <BotonAccion
                aria-label="Configurar recordatorios de cobranza"
                disabled={ocupado || !automatizacion.data}
                onClick={() => setConfigurando(true)}
              >
                Recordatorios
              </BotonAccion>
            )}
            {clienteId && (
              <BotonAccion principal tono="morado" disabled={ocupado} onClick={() => setElegida("nueva")}>
                Nueva gestión
              </BotonAccion>
            )}
          </>
        )
      }
    >
      {lista.error !== undefined && (
        <Falla
          texto={mensajeErrorOperacion(lista.error)}
          boton="Reintentar consulta"
          alReintentar={lista.retry}
        />
      )}
      {automatizacion.error !== undefined && (
        <Falla
          texto="No pudimos actualizar la configuración de avisos."
          boton="Reintentar configuración"
          ocupado={automatizacion.loading}
          alReintentar={automatizacion.retry}
        />
      )}
      {loading && !filas && <Vacia>Consultando las gestiones…</Vacia>}
      {filas?.length === 0 && <Vacia>No hay gestiones registradas.</Vacia>}
      {filas && filas.length > 0 && (
        <Tabla etiqueta="Gestiones de cobranza" columnas={columnas} filas={filas} />
      )}
      <VerMas texto="Más gestiones" lista={lista} bloqueado={ocupado} />
      {abierta !== "ninguna" && clienteId && puedeGestionar && (
        <FormularioGestion
          key={abierta === "nueva" ? abierta : abierta.id}
          gestion={abierta === "nueva" ? null : abierta}
          alCerrar={() => setElegida("ninguna")}
        />
      )}
      {configurando && automatizacion.data && (
        <Recordatorios config={automatizacion.data.config} alCerrar={() => setConfigurando(false)} />
      )}
    </Apartado>
  );
}

function columnasDeGestion(
  usuarios: Parameters<typeof nombreDeUsuario>[0],
  hoy: string,
): Columna<GestionCartera>[] {
  return [
    {
      titulo: "Próxima fecha",
      principal: true,
      // An action without an hour is shown at 09:00, the hour that a new one starts with.
      celda: ({ proximaFecha, proximaHora }) =>
        `${diaEscrito(proximaFecha)} ${horaEscrita(proximaHora || "09:00")}`,
    },
    { titulo: "Cliente", sola: true, celda: ({ clienteNombre }) => clienteNombre },
    { titulo: "Tipo", sola: true, celda: ({ tipo }) => tipo },
    {
      titulo: "Responsable",
      // Where no name is found for the stored value, the value itself is shown, not an empty cell.
      celda: ({ responsable }) => nombreDeUsuario(usuarios, responsable) || responsable,
    },
    {
      titulo: "Compromiso",
      derecha: true,
      // Zero is what an action without a promised amount carries, so it gets a dash.
      celda: ({ importe }) => (importe === 0 ? "—" : formatCopCentavos(importe)),
    },
    {
      titulo: "Estado",
      sola: true,
      // Overdue is worked out here and not stored; only the look changes, and the text stays
      // "PENDIENTE". The days are compared as text, which works for year, month and day with
      // leading zeros: "2026-05-12" is before "2026-05-13". An action due today is not overdue
      // yet.
      celda: ({ estado, proximaFecha }) => (
        <Estado estado={estado === "PENDIENTE" && proximaFecha < hoy ? "VENCIDA" : estado}>{estado}</Estado>
      ),
    },
    {
      titulo: "Detalle",
      celda: ({ detalle, resultado }) => (
        <div className={styles.detalle}>
          {detalle}
          {resultado && <p>Resultado en CRM: {resultado}</p>}
        </div>
      ),
    },
  ];
}
