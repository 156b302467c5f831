/*
 * Shows the log of one client, with a box for a new comment above the entries where the reader may
 * write. One hook delivers the entries and the invoices that go with them, another holds the
 * comment being written, and the reader's rights decide on the box and on each delete button. Both
 * hooks run before the log is known to be ready, so a comment outlives a spell in which only the
 * waiting text is shown. Another client code mounts everything anew.
 */
import { ArrowLeft } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { indiceDeAutores } from "#domain/clientes/bitacora/bitacora";
import { puedeComentar, puedeEliminarEntrada } from "#domain/clientes/bitacora/derechos";
import type { EntradaBitacoraCliente, PedidoConId } from "#domain/clientes/bitacora/reconstruccion";
import type { Usuario } from "#domain/identidad/usuario";
import type { ComentarioCliente } from "#domain/visitas/registros";
import { usePermissions } from "../../auth";
import type { LocalFirstOrders } from "../../data/pedidos";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { BotonAccion } from "../../ui/toolbar";
import { useOnceSaved } from "../../ui/unsavedWork";
import styles from "./bitacora.module.css";
import { NuevoComentario, useComentarioNuevo } from "./NuevoComentario";
import { TarjetaActividadBitacora } from "./TarjetaActividadBitacora";
import { useBitacora } from "./useBitacora";

export interface ClienteComentariosProps {
  /**
   * Trimmed, it is the key of the mounted log and of the kept draft, so "C1" and "C1 " are one
   * client there. A new entry carries it untrimmed.
   */
  clientCodigo: string;
  clientNombre: string;
  /** Stores the entry and says how it went; rejects when it isn't stored. */
  onAddComentario: (
    comentario: EntradaBitacoraCliente & { clienteCodigo: string },
    imagen?: File,
  ) => Promise<unknown>;
  /**
   * Reaches only the cards of entries that were stored and that this reader may delete; the others
   * get no handler at all.
   */
  onDeleteComentario: (id: string) => unknown;
  /** The stored ones, of all clients. */
  allComentarios: readonly (ComentarioCliente & { id: string })[];
  currentUser: Usuario;
  /**
   * Serves to name the authors of entries and to find the fuller record of whoever writes.
   */
  adminUsers?: readonly Usuario[];
  /** Of all clients, for a host that holds them. */
  allPedidos?: readonly PedidoConId[];
  localFirstOrders?: LocalFirstOrders | null;
  localFirstEnabled?: boolean;
  historicalDataReady?: boolean;
  onBack: () => void;
}

/**
 * One array for all renders: a fresh [] as the default would be another dependency each time, and
 * the index of authors would be built again on every render.
 */
const SIN_PERSONAS: readonly Usuario[] = [];

/** What people wrote about a client, together with what happened to his orders. */
export function ClienteComentarios(props: ClienteComentariosProps): ReactNode {
  // What was begun for one client must not end up with the next.
  return <Bitacora key={props.clientCodigo.trim()} {...props} />;
}

/**
 * Stands apart from the exported component because a key takes effect only on a child: state held
 * above it would stay when the client changes.
 */
function Bitacora(props: ClienteComentariosProps): ReactNode {
  const { adminUsers = SIN_PERSONAS, onDeleteComentario, onBack } = props;
  const bitacora = useBitacora(props);
  // Has to stay above the early return below. Hooks must run in the same order on every render,
  // and what is typed lives on here while the orders are opened again.
  const comentario = useComentarioNuevo(props);
  const { roleId, has } = usePermissions();
  // A user without an id counts as "", so the checks of rights always get a string.
  const lector = { userId: props.currentUser.id ?? "", roleId, permite: has };
  const escribe = useOnceSaved(puedeComentar(lector));
  const autores = useMemo(() => indiceDeAutores(adminUsers), [adminUsers]);
  // Made once for both screens. It leaves through the draft and doesn't call onBack directly, so
  // unsaved work is asked about even on the waiting screen, where the box can't be seen.
  const volver = (
    <BotonAccion icono={<ArrowLeft size={15} />} onClick={() => comentario.dejar(onBack)}>
      Volver
    </BotonAccion>
  );

  // Every state but "lista" ends here: "esperando" shows that it is still syncing, and whatever
  // else there is shows that the log couldn't be read.
  if (bitacora.estado !== "lista") {
    return (
      <div className="global-view-container layout-page layout-stack-lg">
        <div>{volver}</div>
        <p className={styles.espera} role="status">
          {bitacora.estado === "esperando"
            ? "Sincronizando la bitácora completa del cliente…"
            : "No se pudo consultar la bitácora local del cliente."}
        </p>
      </div>
    );
  }

  // Only a log that is ready has these two, which is why they are taken after the check above.
  const { entradas, facturas } = bitacora;
  return (
    <div className="global-view-container layout-page">
      <AdminViewHeader
        title="Bitácora de Clientes"
        subtitle="Gestión y operación del módulo"
        icon={<ModuleIcon name="CRM" />}
        color="#2563EB"
        actions={volver}
      />
      <div className={styles.columnas}>
        {escribe && (
          <NuevoComentario
            comentario={comentario}
            clientNombre={props.clientNombre}
            currentUser={props.currentUser}
          />
        )}
        <section className={styles.actividad} aria-labelledby="actividad-reciente">
          <h2 id="actividad-reciente" className={styles.titulo}>
            Actividad Reciente ({entradas.length})
          </h2>
          {entradas.length === 0 ? (
            <p className={styles.vacia}>No hay comentarios registrados.</p>
          ) : (
            // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable by keyboard
            <ul className={styles.lista} tabIndex={0} aria-labelledby="actividad-reciente">
              {entradas.map((entrada) => (
                <TarjetaActividadBitacora
                  key={entrada.id}
                  entrada={entrada}
                  autores={autores}
                  facturas={facturas}
                  onEliminar={
                    seGuardo(entrada) && puedeEliminarEntrada(entrada, lector)
                      ? onDeleteComentario
                      : undefined
                  }
                />
              ))}
            </ul>
          )}
        </section>
      </div>
    </div>
  );
}

/** What was only rebuilt from orders can't be deleted: it would come back. */
const seGuardo = ({ id }: EntradaBitacoraCliente) => !id.startsWith("rebuild-");
