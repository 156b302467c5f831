import { formatCopExacto } from "#domain/dinero";
import { calcularTotalACobrar, importesDeRecaudo } from "#domain/entregas/recaudo";
import { loQueQuedo, type Visita } from "#domain/entregas/visitas";
import type { Pedido } from "#domain/pedidos/pedido";
import { DineroRecibido, loQueFaltaRecibir, type Recibido } from "./DineroRecibido";
import styles from "./pedidos.module.css";

interface Props {
  pedido: Pedido;
  /** Its client may buy on credit. */
  conCupo: boolean;
  /** By which it was delivered; none: by the office. */
  visita: Visita | undefined;
  recibido: Recibido;
  alCambiar: (recibido: Recibido) => void;
}

/** What the client has paid of an order that the office books as delivered. */
export function CobroDeOficina({ pedido, visita, conCupo, recibido, alCambiar }: Props) {
  const porCobrar = totalPorCobrar(pedido, visita);
  const enParte = visita !== undefined && loQueQuedo(pedido, visita) === visita.items;
  if (porCobrar === 0) return <p className={styles.nota}>No hay nada por cobrar.</p>;
  return (
    <>
      <p className={styles.nota}>
        {enParte && "El cliente se quedó con una parte, y la factura queda por ella. "}
        Por cobrar: {formatCopExacto(porCobrar)}.{" "}
        {pedido.creditoUsar
          ? "Escribe lo que pagó el cliente; el resto lo queda debiendo."
          : `Escribe cómo lo pagó el cliente. Si queda debiendo, ${conCupo ? "edita antes" : "dale antes un cupo en Cartera, edita"} el pedido y márcalo como venta a crédito.`}
      </p>
      <DineroRecibido recibido={recibido} alCambiar={alCambiar} />
    </>
  );
}

function totalPorCobrar(pedido: Pedido, visita: Visita | undefined): number {
  return calcularTotalACobrar(pedido, loQueQuedo(pedido, visita));
}

/** Proposes the money that was collected on that visit: as a rule nobody has given it back. */
export function recibidoEn({ recaudo }: Visita): Recibido {
  return { ...importesDeRecaudo(recaudo), banco: recaudo.banco ?? "" };
}

/** Why the payment can't be booked as it stands; empty when it can. */
export function loQueFaltaCobrar(pedido: Pedido, visita: Visita | undefined, recibido: Recibido): string {
  const acordado = { totalACobrar: totalPorCobrar(pedido, visita), aCredito: pedido.creditoUsar === true };
  return loQueFaltaRecibir(recibido, acordado);
}
