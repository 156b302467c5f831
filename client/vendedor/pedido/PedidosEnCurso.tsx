import { Trash2 } from "lucide-react";
import { useMemo } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { formatCopExacto } from "#domain/dinero";
import { contar } from "#domain/numero";
import { seTomoEl } from "#domain/pedidos/pedido";
import type { Dia } from "#domain/tiempo";
import { useReporteEnEspera } from "../../services/cartera/reporteDinero";
import { showConfirm } from "../../ui/notifier";
import styles from "../inicio.module.css";
import type { PorEnviar } from "../ruta/useResultadosDeHoy";
import {
  type Apertura,
  type BorradorPedido,
  claveDe,
  olvidarBorrador,
  usePedidosEnCurso,
} from "./borradores";
import { noVentas, ofrecerQuitar } from "./noVentas";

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

/** Begun for the wrong client, it would have to be emptied line by line. What may have arrived isn't his to forget. */
function Descartar({ borrador }: { borrador: BorradorPedido }) {
  const { clienteId, clienteNombre, pedidoId, enviado, lineas } = borrador;
  if (enviado) return null;
  const cliente = clienteNombre || clienteId;
  const descartar = () =>
    showConfirm(
      pedidoId
        ? `${cliente}: la factura queda como estaba.`
        : `${cliente}: ${contar(lineas.length, "producto")} sin enviar.`,
      () => olvidarBorrador(claveDe(aperturaDe(borrador))),
      [],
      pedidoId ? "¿Descartar los cambios?" : "¿Descartar el pedido?",
    );
  return <Quitar nombre={`Descartar lo que empezaste para ${cliente}`} onClick={descartar} />;
}

function Quitar({ nombre, onClick }: { nombre: string; onClick: () => void }) {
  return (
    <button
      type="button"
      data-control-size="custom"
      className={styles.quitar}
      aria-label={nombre}
      onClick={onClick}
    >
      <Trash2 size={18} aria-hidden />
    </button>
  );
}

function comoEsta({ devuelto, enviado }: BorradorPedido): string {
  if (devuelto) return devuelto;
  return enviado ? "Enviado sin respuesta: ábrelo y vuelve a enviarlo" : "Sin enviar";
}

/** What goes by itself as soon as there is a network. Below the route, which would move when it goes. */
export function PorEnviarSolo({ alAbrir, clientes }: Props & { clientes: readonly ClienteConId[] }) {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  const sinVenta = noVentas.useLista();
  const dinero = useReporteEnEspera();
  const pedidos = Object.values(borradores).filter(({ porEnviar }) => porEnviar);
  if (pedidos.length + sinVenta.length === 0 && !dinero) return null;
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
        {sinVenta.map((noVenta) => (
          <li key={noVenta.requestId} className={styles.conSalida}>
            <div className={styles.visita}>
              <span className={styles.lugar}>–</span>
              <span className={styles.nombre}>{noVenta.clienteNombre || noVenta.clienteId}</span>
              <span className={styles.detalle}>No venta por enviar: {noVenta.motivo}</span>
            </div>
            <Quitar
              nombre={`Quitar la no venta de ${noVenta.clienteNombre || noVenta.clienteId}`}
              onClick={() => ofrecerQuitar(noVenta)}
            />
          </li>
        ))}
        {dinero && (
          <li className={styles.conSalida}>
            <div className={styles.visita}>
              <span className={styles.lugar}>$</span>
              <span className={styles.nombre}>
                {nombreALaVista(clientes.find(({ id }) => id === dinero.clienteId) ?? {}, dinero.clienteId)}
              </span>
              <span className={styles.detalle}>
                Dinero recibido por reportar: {formatCopExacto(dinero.importe)}
              </span>
            </div>
          </li>
        )}
      </ul>
    </section>
  );
}

function aperturaDe({ clienteId, pedidoId }: BorradorPedido): Apertura {
  return pedidoId ? { pedidoId } : { clienteId };
}

function Fila({ borrador, alAbrir, children }: Props & { borrador: BorradorPedido; children: string }) {
  const { clienteId, clienteNombre, porEnviar, lineas } = borrador;
  return (
    <li className={styles.conSalida}>
      <button
        type="button"
        data-control-size="custom"
        className={styles.visita}
        onClick={() => alAbrir(aperturaDe(borrador))}
      >
        <span className={styles.lugar}>{lineas.length}</span>
        <span className={styles.nombre}>{clienteNombre || clienteId}</span>
        <span className={styles.detalle}>{children}</span>
      </button>
      {!porEnviar && <Descartar borrador={borrador} />}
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
