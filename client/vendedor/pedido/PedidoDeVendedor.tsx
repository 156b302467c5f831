/*
 * Chooses what the order screen shows from abierto in the draft store. With null it offers the
 * clients to sell to; with a clienteId it opens a new order; with a pedidoId it reads the stored
 * invoice and opens it for reading or correcting. Choosing a client or discarding a draft only
 * writes to that store, and this component renders again from it. Both kinds of order end in
 * MesaDePedido, which gets the props read here.
 */
import { useEffect, useMemo } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import { FilasDeClientes } from "../../clientes/lista/FilasDeClientes";
import { porNombreALaVista } from "../../clientes/lista/orden";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { usePedidosDelDispositivo } from "../../data/pedidos";
import { useLecturaDePedido } from "../../pedidos/usePedidoAlDia";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { BotonAccion } from "../../ui/toolbar";
import { abrirPedido, claveDe, olvidarBorrador, usePedidosEnCurso } from "./borradores";
import { MesaDePedido, type PropsMesa, useDatosDeMesa } from "./MesaDePedido";
import styles from "./pedido.module.css";

/** The order that the seller has opened; without one he chooses whom to sell to. */
export default function PedidoDeVendedor() {
  const props = useDatosDeMesa();
  const abierto = usePedidosEnCurso((enCurso) => enCurso.abierto);
  const clave = abierto ? claveDe(abierto) : "";
  // biome-ignore lint/correctness/useExhaustiveDependencies: an order starts at its top, however far down its client stood.
  useEffect(resetViewScroll, [clave]);
  if (abierto === null) return <ElegirCliente clientes={props.clientes} />;
  // The two kinds of opening are told apart by their field. The key on the element below makes
  // another client mount a new MesaDePedido, so no local state of the previous order carries over.
  if ("clienteId" in abierto) {
    const { clienteId } = abierto;
    const { clientes } = props;
    // Not finding him counts as deleted only when the list has clients; an empty list proves
    // nothing.
    const cliente = clientes.find(({ codigo }) => codigo === clienteId);
    return (
      <>
        {clientes.length > 0 && !cliente && <SinCliente clave={clave} />}
        {cliente?.activo === false && (
          <p role="status" className={styles.vacio}>
            Este cliente está inactivo: no se le vende, pero puede devolver lo que compró.
          </p>
        )}
        <MesaDePedido key={clienteId} {...props} apertura={abierto} clienteId={clienteId} original={null} />
      </>
    );
  }
  // Keyed by the order, so another invoice also starts with fresh state.
  return <Factura key={abierto.pedidoId} {...props} pedidoId={abierto.pedidoId} />;
}

function ElegirCliente({ clientes }: Pick<PropsMesa, "clientes">) {
  // Only activo === false excludes a client; one without the field is offered. Those that are only
  // contacts are left out.
  const posibles = useMemo(
    () => porNombreALaVista(clientes.filter((uno) => uno.activo !== false && !esSoloContacto(uno))),
    [clientes],
  );
  // An empty choice opens nothing. This takes a codigo, while the selector reports an id: its
  // handler looks up the client and falls back on the value itself if none matches.
  const abrir = (clienteId: string) => clienteId !== "" && abrirPedido({ clienteId });
  return (
    <div className={styles.elegir}>
      <SelectorClienteBuscable
        incluirTodos={false}
        clientes={posibles}
        onChange={(id) => abrir(posibles.find((cliente) => cliente.id === id)?.codigo ?? id)}
      />
      <FilasDeClientes clientes={posibles} onAbrir={abrir} />
    </div>
  );
}

function Factura({ pedidoId, ...props }: PropsMesa & { pedidoId: string }) {
  const { pedidos } = usePedidosDelDispositivo();
  const { data, loading, retry } = useLecturaDePedido(pedidoId);
  // Data comes first, so an invoice already at hand stays on screen while a newer reading is under
  // way.
  if (data) {
    return <MesaDePedido {...props} apertura={{ pedidoId }} clienteId={data.clienteId} original={data} />;
  }
  // Not found may be said only after the device's orders have loaded and the reading has ended;
  // before that it would be a false alarm.
  if (pedidos === null || loading) {
    return (
      <p role="status" className={styles.vacio}>
        Abriendo la factura…
      </p>
    );
  }
  return <SinFactura pedidoId={pedidoId} alReintentar={retry} />;
}

/** The office may have deleted it: what was being corrected on it can't be saved any more, and would stand there for ever. */
function SinFactura({ pedidoId, alReintentar }: { pedidoId: string; alReintentar: () => void }) {
  const clave = claveDe({ pedidoId });
  // Discarding is offered only if a draft exists under this key; without one there is just the
  // retry.
  const corregida = usePedidosEnCurso(({ borradores }) => borradores[clave] !== undefined);
  return (
    <div role="status" className={styles.vacio}>
      No se encontró la factura en este teléfono.
      {corregida && " Si la oficina la eliminó, descarta los cambios que empezaste."}
      <BotonAccion onClick={alReintentar}>Reintentar</BotonAccion>
      {corregida && <Descartar clave={clave} texto="Descartar los cambios" />}
    </div>
  );
}

/** The office has deleted him. What was typed stays in sight: perhaps it goes to another client. */
function SinCliente({ clave }: { clave: string }) {
  return (
    <div role="status" className={styles.vacio}>
      La oficina eliminó este cliente: su pedido no se puede enviar. Si compra con otro código, tómalo allí.
      <Descartar clave={clave} texto="Descartar el pedido" />
    </div>
  );
}

function Descartar({ clave, texto }: { clave: string; texto: string }) {
  return (
    <BotonAccion
      peligro
      onClick={() => {
        // The draft goes first; then nothing is open and the screen returns to choosing a client.
        olvidarBorrador(clave);
        abrirPedido(null);
      }}
    >
      {texto}
    </BotonAccion>
  );
}
