/*
 * Shows invoices or credit limits, for one client or for all, around one invoice list that is read
 * here and handed down. The place in the context decides what appears: `seccion` chooses between
 * the two, `clienteId` adds the history and `abonando` opens the payment form.
 */
import { usePermissions } from "../auth";
import { mensajeErrorCartera } from "../services/cartera/errores";
import { Falla } from "../ui/lists/Falla";
import styles from "./cartera.module.css";
import { AbonoFactura } from "./cobros/AbonoFactura";
import { HistorialCartera } from "./cobros/HistorialCartera";
import { useListaCartera } from "./consultas";
import { CupoCliente } from "./cupos/CupoCliente";
import { CuposDeClientes } from "./cupos/CuposDeClientes";
import { ListaFacturas } from "./facturas/ListaFacturas";
import { useMesa } from "./mesa";

/** What clients owe invoice by invoice, or what credit they have; and for one client his history. */
export function FacturasYCupos({ busqueda }: { busqueda: string }) {
  const { lugar, ocupado, abonoPendiente } = useMesa();
  const { ready } = usePermissions();
  const { seccion, clienteId, estado, destino, abonando, escrito } = lugar;
  const enFacturas = seccion === "FACTURAS";
  const pedidoId = destino?.pedidoId ?? "";
  // There are no arguments, and so nothing to ask, until the rights are known, nor for the limits
  // of all clients, which don't use the list. With one client the list is needed outside FACTURAS
  // as well: its first page carries the account that `CupoCliente` shows.
  const lista = useListaCartera(
    "facturas",
    ready && (enFacturas || clienteId) ? (cursor) => [clienteId, cursor, estado, pedidoId] : null,
    ({ facturas, siguiente }) => ({ filas: facturas, siguiente }),
  );
  return (
    <>
      {lista.error !== undefined && (
        <Falla
          texto={mensajeErrorCartera(lista.error)}
          boton="Reintentar consulta"
          ocupado={ocupado}
          alReintentar={lista.retry}
        />
      )}
      {!enFacturas &&
        (clienteId ? (
          <CupoCliente key={`cupo ${clienteId}`} cuenta={lista.primera?.cliente} />
        ) : (
          <CuposDeClientes busqueda={busqueda} />
        ))}
      {abonando && (
        <div className={styles.seccion} inert={abonoPendiente !== null}>
          <AbonoFactura key={`abono ${abonando.id}`} factura={abonando} inicial={escrito} />
        </div>
      )}
      {enFacturas && <ListaFacturas lista={lista} />}
      {clienteId && <HistorialCartera key={`historial ${clienteId}`} clienteId={clienteId} />}
    </>
  );
}
