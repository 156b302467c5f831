/*
 * Lists everything that waits on the phone to be sent without the seller's doing: orders, new
 * clients, visits without a sale, merchandiser's visits and a report of received money. Each kind
 * comes from its own store or hook, so a row goes away when its entry is forgotten there. Orders
 * and new clients can be opened from here; the two kinds of visits can only be taken back. The
 * section isn't rendered while all the sources are empty.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { formatCopExacto } from "#domain/dinero";
import { useReporteEnEspera } from "../../services/cartera/reporteDinero";
import { FilaDeNuevo } from "../clientes/ClientesDevueltos";
import { type ClienteNuevo, clientesNuevos } from "../clientes/clientesNuevos";
import { FilaEnMano } from "../FilaEnMano";
import styles from "../inicio.module.css";
import { ofrecerQuitarPedida, visitasPedidas } from "../visitas/visitasPedidas";
import { type Apertura, usePedidosEnCurso } from "./borradores";
import { noVentas, ofrecerQuitar } from "./noVentas";
import { FilaDePedido } from "./PedidosEnCurso";

interface Props {
  clientes: readonly ClienteConId[];
  alAbrir: (apertura: Apertura) => void;
  alAbrirNuevo: (nuevo: ClienteNuevo) => void;
}

/** What goes by itself as soon as there is a network. Below the route, which would move when it goes. */
export function PorEnviarSolo({ clientes, alAbrir, alAbrirNuevo }: Props) {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  // A new client with a reason in devuelto was refused and isn't sent by itself, so he doesn't
  // belong under this heading.
  const nuevos = clientesNuevos.useLista().filter(({ devuelto }) => devuelto === "");
  const sinVenta = noVentas.useLista();
  const pedidas = visitasPedidas.useLista();
  const dinero = useReporteEnEspera();
  // The counterpart of the filter in PedidosEnCurso, which leaves out what has porEnviar: no order
  // stands in both lists.
  const pedidos = Object.values(borradores).filter(({ porEnviar }) => porEnviar);
  // This return must stay below the hooks, which React needs in the same order at each render. The
  // money is tested apart because it is a single report and not a list.
  if (pedidos.length + nuevos.length + sinVenta.length + pedidas.length === 0 && !dinero) return null;
  return (
    <section aria-label="Por enviar">
      <h2 className={styles.titulo}>
        Por enviar
        <span>Se envía solo cuando haya señal</span>
      </h2>
      <ul className={`${styles.lista} ${styles.enEspera}`}>
        {pedidos.map((borrador) => (
          <FilaDePedido key={borrador.requestId} borrador={borrador} alAbrir={alAbrir}>
            Pedido por enviar: llevará la fecha en que llegue
          </FilaDePedido>
        ))}
        {nuevos.map((nuevo) => (
          <FilaDeNuevo key={nuevo.requestId} nuevo={nuevo} alAbrir={alAbrirNuevo} />
        ))}
        {sinVenta.map((noVenta) => {
          // An entry may have an empty name; its client id then stands in the row and in the
          // button's label.
          const nombre = noVenta.clienteNombre || noVenta.clienteId;
          const quitar = {
            nombre: `Quitar la no venta de ${nombre}`,
            // The whole entry is handed over, and ofrecerQuitar asks before it removes anything.
            onClick: () => ofrecerQuitar(noVenta),
          };
          return (
            <FilaEnMano key={noVenta.requestId} lugar="–" nombre={nombre} quitar={quitar}>
              No venta por enviar: {noVenta.motivo}
            </FilaEnMano>
          );
        })}
        {pedidas.map((pedida) => {
          // The label names the client, so that someone who hears the buttons read out can tell
          // them apart.
          const quitar = {
            nombre: `Quitar la visita que pediste para ${pedida.clienteNombre}`,
            onClick: () => ofrecerQuitarPedida(pedida),
          };
          // The key is the request id and not the client, so two visits asked for one client would
          // remain two rows.
          return (
            <FilaEnMano key={pedida.requestId} lugar="…" nombre={pedida.clienteNombre} quitar={quitar}>
              Visita de mercaderista por pedir: {pedida.motivo}
            </FilaEnMano>
          );
        })}
        {dinero && (
          <FilaEnMano
            lugar="$"
            nombre={nombreALaVista(
              clientes.find(({ id }) => id === dinero.clienteId),
              dinero.clienteId,
            )}
          >
            Dinero recibido por reportar: {formatCopExacto(dinero.importe)}
          </FilaEnMano>
        )}
      </ul>
    </section>
  );
}
