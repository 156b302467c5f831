/*
 * Lets the cashier settle who buys and at which price list, and locks both once the cart has
 * products and a buyer. A change of client or list is dispatched together with the cart's lines,
 * already repriced by useLineasPara, so the state doesn't hold a new buyer with the old prices.
 * The buyer shown is the comprador derived in useSurtido: a registered client brings his own list,
 * otherwise the list is chosen here. On a narrow screen a settled sale shrinks to one line of
 * text.
 */
import { useMemo } from "react";
import { nombreALaVista, seLeVende } from "#domain/clientes/cliente";
import { usePermissions } from "../../auth";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { SelectorLista } from "../../ui/menus/SelectorLista";
import { BotonAccion } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { cajaElegida, configuracionDe, ventaBloqueada } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { clienteRetirado, SIN_CLIENTE } from "../cobro/revisionCobro";
import { Tecla } from "../teclado/Tecla";
import { repreciar } from "./carrito";
import styles from "./catalogo.module.css";
import { type ClienteDeLista, compradorDeVenta } from "./surtido";
import { enfocarBuscador } from "./useAccionesDeVenta";
import { useListaDistinta, useSurtido } from "./VentaContext";

/** Who buys, and by which price list. Both are settled before the first product, unless there is nobody yet. */
export function ClienteDeVenta() {
  const { mostrador, datos } = usePos();
  const { has } = usePermissions();
  const { comprador } = useSurtido();
  const { registrado, seRetiro } = comprador;
  // Nobody valid to sell to: the chosen client was withdrawn, or there is neither a registered
  // client nor one for the counter.
  const faltaQuien = seRetiro || (!registrado && !comprador.mostrador);
  // With three lines in the cart and a valid buyer the choice is locked. With the same three lines
  // and the buyer missing it stays open, as the sale could otherwise never get one. A blocked sale
  // is locked in either case.
  const fijo = useMostrador(
    (estado) => ventaBloqueada(estado) || (estado.venta.lineas.length > 0 && !faltaQuien),
  );
  const conProductos = useMostrador(({ venta }) => venta.lineas.length > 0);
  const estrecha = useViewportBelow(769);
  const clienteId = useMostrador(({ venta }) => venta.clienteId);
  const elegibles = useMemo(() => datos.clientes.filter(seLeVende), [datos.clientes]);
  const lineasPara = useLineasPara();
  const elegir = (elegido: string) => {
    // As a registered client he would collect points, and use up offers, for all who buy without a name.
    const id = elegido === comprador.mostrador?.id ? "" : elegido;
    // Client and lines go in one action. Two would leave a moment in which the new client stands
    // beside prices of the previous one.
    mostrador.despachar({ tipo: "clienteElegido", clienteId: id, lineas: lineasPara({ clienteId: id }) });
    // This tests elegido, not id: picking the counter's own client stores "" but is still a
    // choice, so the cashier goes on to the search field. After clearing the client the focus
    // stays where it is, to pick another.
    if (elegido !== "") enfocarBuscador(mostrador);
  };
  // Without a registered client and without a list the cashier still has to choose one, so the
  // short form below must not take the selector away, even with products in the cart.
  const sinPrecios = !registrado && !comprador.lista;
  if (estrecha && conProductos && !faltaQuien && !sinPrecios) return <ClienteFijo />;
  return (
    <div className={styles.cliente}>
      <div className={styles.encabezadoCliente}>
        <span>
          Cliente <Tecla nombre="F4" />
        </span>
        {registrado && (
          <BotonAccion disabled={fijo} onClick={() => elegir("")}>
            Mostrador
          </BotonAccion>
        )}
        {datos.onSaveCliente && has("clientes:crear") && (
          <BotonAccion
            disabled={fijo}
            onClick={() => mostrador.despachar({ tipo: "clienteNuevo", abierto: true })}
          >
            Nuevo cliente
          </BotonAccion>
        )}
      </div>
      <SelectorClienteBuscable
        clientes={elegibles}
        value={clienteId}
        disabled={fijo}
        onChange={elegir}
        atajo="F4"
      />
      {seRetiro && <p className={styles.avisoCliente}>{clienteRetirado(comprador)}</p>}
      {registrado ? <ListaDelCliente cliente={registrado} /> : <ListaDeMostrador />}
    </div>
  );
}

/** On a phone, where neither can be changed any more, the room belongs to what is sold. */
function ClienteFijo() {
  // Here mostrador is the client set for the counter, not the store that usePos returns under the
  // same name. If there is no list, filter drops it and the name stands alone, without the dot.
  const { registrado, mostrador, lista } = useSurtido().comprador;
  const quien = registrado ?? mostrador;
  const nombre = quien ? nombreALaVista(quien) : "Mostrador";
  return (
    <p className={`${styles.cliente} ${styles.clienteFijo}`}>
      {[nombre, lista?.nombre].filter(Boolean).join(" · ")}
    </p>
  );
}

/** What the cart would cost somebody else, or at another list. */
function useLineasPara() {
  // Returns a function that reads the sale when it is called, not when it was rendered, so the
  // lines repriced are those in the cart at the moment of choosing. It only computes; the caller
  // has to dispatch the result.
  const { mostrador, datos } = usePos();
  const { surtido } = useSurtido();
  return (elegido: { clienteId?: string; listaId?: string }) => {
    const { clienteId, listaId, lineas } = mostrador.estado().venta;
    // What is given in elegido comes last and wins over the sale; the rest stays. With { listaId:
    // "B" } the list is replaced and the client kept.
    const comprador = compradorDeVenta(
      { clienteId, listaId, mostradorId: "", ...elegido },
      datos.clientes,
      datos.listasDePrecios,
    );
    return repreciar(lineas, surtido, comprador);
  };
}

function ListaDelCliente({ cliente }: { cliente: ClienteDeLista }) {
  const { lista } = useSurtido().comprador;
  // Tells two cases apart when no list was found: the client names one that can't be had, or he
  // has none at all.
  const sinLista = cliente.lista_precios ? "Lista no disponible" : "Sin lista asignada";
  const nombre = lista?.nombre ?? sinLista;
  return (
    <p className={styles.datosCliente}>
      <span title={nombre}>{nombre}</span>
      <span>{cliente.codigo}</span>
    </p>
  );
}

function ListaDeMostrador() {
  const { mostrador, datos } = usePos();
  const { mostrador: cliente, lista } = useSurtido().comprador;
  const lineasPara = useLineasPara();
  // A client who was switched off may leave a sale behind that has no list.
  const fija = useMostrador(
    (estado) => ventaBloqueada(estado) || (estado.venta.lineas.length > 0 && lista !== undefined),
  );
  const listaId = useMostrador(({ venta }) => venta.listaId);
  const distinta = useListaDistinta();
  // Said only if other lists are there. While listasDePrecios is empty, a chosen id can't be found
  // either, which doesn't prove that the list was deleted.
  const eliminada = !lista && listaId !== "" && datos.listasDePrecios.length > 0;
  const hayClientes = datos.clientes.length > 0;
  // Asks for a client only once a register is chosen. If that register has a default client but
  // the client list is empty, nothing is said, since the default can't be looked up in it.
  const faltaCliente = useMostrador((estado) => {
    const caja = cajaElegida(estado);
    return caja !== undefined && (hayClientes || configuracionDe(caja).ventas.clientePredeterminadoId === "");
  });
  // Only an explicit false hides a list; one without the flag counts as active.
  const opciones = useMemo(
    () =>
      datos.listasDePrecios
        .filter(({ activa }) => activa !== false)
        .map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
    [datos.listasDePrecios],
  );
  return (
    <>
      <SelectorLista
        opciones={opciones}
        value={listaId}
        onChange={(id) =>
          mostrador.despachar({ tipo: "listaElegida", listaId: id, lineas: lineasPara({ listaId: id }) })
        }
        etiquetaAccesible="Lista de precios de la venta"
        conMayusculas
        placeholder="Lista de precio"
        disabled={fija}
        wrapperStyle={{ width: "100%" }}
      />
      {distinta && <p className={styles.avisoCliente}>Esta lista sigue elegida hasta que la cambies.</p>}
      {eliminada && <p className={styles.avisoCliente}>La lista de esta venta ya no existe. Elige otra.</p>}
      {cliente && (
        <p className={styles.datosCliente}>
          <span>Mostrador · {nombreALaVista(cliente)}</span>
        </p>
      )}
      {!cliente && faltaCliente && <p className={styles.avisoCliente}>{SIN_CLIENTE}</p>}
    </>
  );
}
