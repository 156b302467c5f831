/*
 * Shows a seller the orders he has begun and not finished, and gives other screens the row and the
 * client lists that follow from the same store. The drafts come from usePedidosEnCurso; those with
 * lines that aren't waiting for the network become rows, which open an order through alAbrir or
 * drop it through olvidarBorrador after a question. Two hooks read the same drafts from the other
 * side: they collect the clients whose orders do wait, for today or for a given day.
 */
import { useMemo } from "react";
import { contar } from "#domain/numero";
import { seTomoEl } from "#domain/pedidos/pedido";
import type { Dia } from "#domain/tiempo";
import { showConfirm } from "../../ui/notifier";
import { FilaEnMano } from "../FilaEnMano";
import styles from "../inicio.module.css";
import type { PorEnviar } from "../ruta/useResultadosDeHoy";
import {
  type Apertura,
  type BorradorPedido,
  claveDe,
  olvidarBorrador,
  usePedidosEnCurso,
} from "./borradores";

interface Props {
  alAbrir: (apertura: Apertura) => void;
}

/** What the seller has in hand: nothing that was begun is forgotten, least of all what came back. */
export function PedidosEnCurso({ alAbrir }: Props) {
  // The selector narrows the subscription: opening or closing an order, which changes only
  // abierto, doesn't render this list again.
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  // A draft without lines has nothing to lose and isn't shown; one with porEnviar goes by itself
  // and has its row in PorEnviarSolo.
  const enSuMano = Object.values(borradores).filter(
    ({ lineas, porEnviar }) => lineas.length > 0 && !porEnviar,
  );
  if (enSuMano.length === 0) return null;
  return (
    <section>
      <h2 className={styles.titulo}>Pedidos sin terminar</h2>
      <ul className={`${styles.lista} ${styles.pendientes}`}>
        {enSuMano.map((borrador) => (
          <FilaDePedido key={borrador.requestId} borrador={borrador} alAbrir={alAbrir}>
            {comoEsta(borrador)}
          </FilaDePedido>
        ))}
      </ul>
    </section>
  );
}

/** Begun for the wrong client, it would have to be emptied line by line. What may have arrived isn't his to forget. */
function descartar(borrador: BorradorPedido) {
  const { clienteId, clienteNombre, pedidoId, enviado, porEnviar, lineas } = borrador;
  // Without a result the row gets no quitar. Dropping such a draft would also lose its request id,
  // under which it has to be sent again.
  if (enviado || porEnviar) return undefined;
  const cliente = clienteNombre || clienteId;
  // Nothing is forgotten until the question is confirmed. With a pedidoId only the changes on this
  // device are dropped, hence the other wording.
  const onClick = () =>
    showConfirm(
      pedidoId
        ? `${cliente}: la factura queda como estaba.`
        : `${cliente}: ${contar(lineas.length, "producto")} sin enviar.`,
      () => olvidarBorrador(claveDe(aperturaDe(borrador))),
      [],
      pedidoId ? "¿Descartar los cambios?" : "¿Descartar el pedido?",
    );
  return { nombre: `Descartar lo que empezaste para ${cliente}`, onClick };
}

function comoEsta({ devuelto, enviado }: BorradorPedido): string {
  // The reason for a return goes first: an order that came back may also have enviado set, and the
  // general text would hide why.
  if (devuelto) return devuelto;
  return enviado ? "Enviado sin respuesta: ábrelo y vuelve a enviarlo" : "Sin enviar";
}

/**
 * A correction carries its client too, so pedidoId decides: C1 with P1 leads to the key pedido:P1,
 * C1 with an empty pedidoId to cliente:C1.
 */
function aperturaDe({ clienteId, pedidoId }: BorradorPedido): Apertura {
  return pedidoId ? { pedidoId } : { clienteId };
}

/**
 * Also used by PorEnviarSolo. There porEnviar is set, so descartar yields nothing and the row can
 * only be opened, which takes the order back.
 */
export function FilaDePedido({
  borrador,
  alAbrir,
  children,
}: Props & { borrador: BorradorPedido; children: string }) {
  return (
    <FilaEnMano
      lugar={borrador.lineas.length}
      nombre={borrador.clienteNombre || borrador.clienteId}
      alAbrir={() => alAbrir(aperturaDe(borrador))}
      quitar={descartar(borrador)}
    >
      {children}
    </FilaEnMano>
  );
}

/** The clients that count as seen although the company doesn't know their orders yet. */
export function usePorEnviar(hoy: Dia): PorEnviar {
  const { borradores, llegados } = usePedidosEnCurso();
  // flatMap drops an entry by returning an empty array and keeps a client id whole, since it
  // flattens arrays and not strings. The day is compared because a page may stay open past
  // midnight: an arrival of 2026-03-11 no longer counts when hoy is 2026-03-12.
  return useMemo(
    () => ({
      porEnviar: Object.values(borradores).flatMap(({ porEnviar, clienteId }) =>
        porEnviar ? clienteId : [],
      ),
      llegados: (llegados ?? []).flatMap(({ clienteId, dia }) => (dia === hoy ? clienteId : [])),
    }),
    [borradores, llegados, hoy],
  );
}

/** The clients who bought on this day, and whose orders still wait. */
export function usePorEnviarDe(dia: Dia): PorEnviar {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  return useMemo(() => {
    // A draft still in the seller's hand is left out even if its day fits: it must have porEnviar
    // as well.
    const suyos = Object.values(borradores).filter((uno) => uno.porEnviar && seTomoEl(dia, uno));
    return { porEnviar: suyos.map(({ clienteId }) => clienteId), llegados: [] };
  }, [borradores, dia]);
}
