import { useMemo } from "react";
import { seTomoEl } from "#domain/pedidos/pedido";
import type { Dia } from "#domain/tiempo";
import styles from "../inicio.module.css";
import type { PorEnviar } from "../ruta/useResultadosDeHoy";
import { type Apertura, type BorradorPedido, usePedidosEnCurso } from "./borradores";
import { ofrecerQuitar, useNoVentas } from "./noVentas";

interface Props {
  alAbrir: (apertura: Apertura) => void;
}

/** What the seller has in hand: nothing that was begun is forgotten, least of all what came back. */
export function PedidosEnCurso({ alAbrir }: Props) {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  const enSuMano = Object.values(borradores).filter(
    ({ lineas, porEnviar }) => lineas.length > 0 && !porEnviar,
  );
  if (enSuMano.length === 0) return null;
  return (
    <section>
      <h2 className={styles.titulo}>Pedidos sin terminar</h2>
      <ul className={`${styles.lista} ${styles.pendientes}`}>
        {enSuMano.map((borrador) => (
          <Fila key={borrador.requestId} borrador={borrador} alAbrir={alAbrir}>
            {comoEsta(borrador)}
          </Fila>
        ))}
      </ul>
    </section>
  );
}

function comoEsta({ devuelto, enviado }: BorradorPedido): string {
  if (devuelto) return devuelto;
  return enviado ? "Enviado sin respuesta: ábrelo y vuelve a enviarlo" : "Sin enviar";
}

/** What goes by itself as soon as there is a network. Below the route, which would move when it goes. */
export function PorEnviarSolo({ alAbrir }: Props) {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  const { porEnviar: noVentas } = useNoVentas();
  const pedidos = Object.values(borradores).filter(({ porEnviar }) => porEnviar);
  if (pedidos.length + noVentas.length === 0) return null;
  return (
    <section aria-label="Por enviar">
      <h2 className={styles.titulo}>
        Por enviar
        <span>Se envía solo cuando haya señal</span>
      </h2>
      <ul className={`${styles.lista} ${styles.enEspera}`}>
        {pedidos.map((borrador) => (
          <Fila key={borrador.requestId} borrador={borrador} alAbrir={alAbrir}>
            Pedido por enviar: llevará la fecha en que llegue
          </Fila>
        ))}
        {noVentas.map((noVenta) => (
          <li key={noVenta.requestId}>
            <button
              type="button"
              data-control-size="custom"
              className={styles.visita}
              onClick={() => ofrecerQuitar(noVenta)}
            >
              <span className={styles.lugar}>–</span>
              <span className={styles.nombre}>{noVenta.clienteNombre || noVenta.clienteId}</span>
              <span className={styles.detalle}>No venta por enviar: {noVenta.motivo}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

function Fila({ borrador, alAbrir, children }: Props & { borrador: BorradorPedido; children: string }) {
  const { clienteId, clienteNombre, pedidoId, lineas } = borrador;
  return (
    <li>
      <button
        type="button"
        data-control-size="custom"
        className={styles.visita}
        onClick={() => alAbrir(pedidoId ? { pedidoId } : { clienteId })}
      >
        <span className={styles.lugar}>{lineas.length}</span>
        <span className={styles.nombre}>{clienteNombre || clienteId}</span>
        <span className={styles.detalle}>{children}</span>
      </button>
    </li>
  );
}

/** The clients that count as seen although the company doesn't know their orders yet. */
export function usePorEnviar(hoy: Dia): PorEnviar {
  const { borradores, llegados } = usePedidosEnCurso();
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
    const suyos = Object.values(borradores).filter((uno) => uno.porEnviar && seTomoEl(dia, uno));
    return { porEnviar: suyos.map(({ clienteId }) => clienteId), llegados: [] };
  }, [borradores, dia]);
}
