/*
 * Finds the client's invoices that still hold goods to give back and leads from one of them to the
 * form for its products. Orders come from the hook, are narrowed to the exact client code, and
 * become pairs of invoice and returnable products. One pair opens the form at once; several show a
 * list first, with a button to go back to it. The lines that the form builds are passed on with
 * the id of the invoice they come from. Orders not yet delivered are only named in a note below.
 */
import { ArrowLeft } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { formatCop, getNetOrderTotal } from "#domain/dinero";
import { estaPorLlegar } from "#domain/pedidos/devoluciones";
import { claseDeLinea } from "#domain/pedidos/lineas";
import { type ProductoPorDevolver, productosPorDevolver } from "#domain/pedidos/porDevolver";
import { diaEscrito } from "#domain/tiempo";
import { usePedidosDeCliente } from "../../clientes/usePedidosDeCliente";
import { type LocalOrder, porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { AdminModal } from "../../ui/frames/AdminModal";
import { BotonAccion } from "../../ui/toolbar";
import type { ProductoDeCatalogo } from "../buscador/catalogo";
import { FormularioVuelta } from "./FormularioVuelta";
import { sustitutosDe } from "./sustitutos";
import type { VueltaEnPedido } from "./vuelta";
import styles from "./vueltas.module.css";

const TEXTOS = {
  incompleto: "Los pedidos del cliente aún se están preparando.",
  fallo: "[Pedidos] No se pudieron leer las facturas del cliente:",
};

const TITULOS = { devolucion: "Devolución", cambio: "Cambio" };

/** Goods that the client gives back: from which invoice, which of them and why. */
export default function DialogoVuelta(props: VueltaEnPedido): ReactNode {
  const { tipo, clienteId, pedidoId, origenId, lineas, catalogo, alCerrar } = props;
  const { pedidos } = usePedidosDelDispositivo();
  const { resultado, fallo } = usePedidosDeCliente(pedidos, [clienteId], TEXTOS);
  // A client whose code differs in its signs alone is found as well.
  const suyos = useMemo(
    () => resultado?.pedidos.filter((pedido) => pedido.clienteId === clienteId) ?? null,
    [resultado, clienteId],
  );
  // Serves both the invoices and the substitutes. If a sku is repeated in the catalogue, the last
  // product with it counts.
  const porSku = useMemo(() => new Map(catalogo.map((producto) => [producto.sku, producto])), [catalogo]);
  // The id of the invoice picked from the list; it stays empty when there is only one, which needs
  // no picking.
  const [elegida, setElegida] = useState("");
  // Stays null while the orders are unread, which the list tells apart from an empty result.
  const facturas = useMemo(
    () => suyos && facturasConMercancia(suyos, { pedidoId, origenId, lineas }, (sku) => porSku.get(sku)),
    [suyos, pedidoId, origenId, lineas, porSku],
  );
  // These can't be chosen above, so the note explains where they went. The order being edited is
  // left out, and so are orders that sell nothing. Until the orders are read the list is empty and
  // no note appears.
  const porEntregar = useMemo(
    () =>
      (suyos ?? []).filter((pedido) => pedido.id !== pedidoId && estaPorLlegar(pedido) && !soloTrae(pedido)),
    [suyos, pedidoId],
  );
  const hayVarias = facturas !== null && facturas.length > 1;
  // The id is looked up again on each render, so an invoice that has dropped out of several leaves
  // this undefined and the list returns. With no invoices at all it is undefined too.
  const factura = hayVarias ? facturas.find(({ pedido }) => pedido.id === elegida) : facturas?.[0];
  return (
    <AdminModal
      open
      onClose={alCerrar}
      title={TITULOS[tipo]}
      subtitle={factura ? `Factura ${numeroDe(factura.pedido)}` : "¿De qué factura viene la mercancía?"}
      maxWidth="560px"
      headerActions={
        factura &&
        hayVarias && (
          <BotonAccion icono={<ArrowLeft size={14} />} onClick={() => setElegida("")}>
            Otra factura
          </BotonAccion>
        )
      }
    >
      {factura ? (
        <FormularioVuelta
          {...props}
          productos={factura.productos}
          sustitutosDe={(producto) => sustitutosDe(producto, props, porSku)}
          alAgregar={(nuevas) => props.alAgregar(nuevas, factura.pedido.id)}
        />
      ) : (
        <Facturas facturas={facturas} fallo={fallo} hayOrigen={origenId !== ""} alElegir={setElegida} />
      )}
      {porEntregar.length > 0 && (
        <p className={styles.porEntregar}>
          Sin entregar todavía: {nombrar(porEntregar)}. Lo que no se ha entregado se quita editando el pedido.
        </p>
      )}
    </AdminModal>
  );
}

interface FacturaConMercancia {
  pedido: LocalOrder;
  productos: ProductoPorDevolver[];
}

/**
 * Pairs each eligible invoice with what can still come back from it, and drops those with nothing
 * left. The order being edited is never its own source, and once `origenId` is set that invoice
 * alone remains.
 */
function facturasConMercancia(
  pedidos: readonly LocalOrder[],
  { pedidoId, origenId, lineas }: Pick<VueltaEnPedido, "pedidoId" | "origenId" | "lineas">,
  producto: (sku: string) => ProductoDeCatalogo | undefined,
): FacturaConMercancia[] {
  return pedidos
    .filter(({ id }) => id !== pedidoId && (origenId === "" || id === origenId))
    .map((pedido) => {
      // Other orders that refer to this invoice. They are sought among all of the client's orders,
      // not just the eligible ones. The stored copy of the order being edited is left out because
      // its present lines are handed over separately.
      const documentos = pedidos.filter((otro) => otro.pedidoOrigenId === pedido.id && otro.id !== pedidoId);
      // The lines being edited belong to one invoice, so they are set against that one and no
      // other.
      const enCurso = pedido.id === origenId ? lineas : [];
      return { pedido, productos: productosPorDevolver(pedido, documentos, enCurso, producto) };
    })
    .filter(({ productos }) => productos.length > 0);
}

/** The newest ones: where nobody notes deliveries there are hundreds. */
function nombrar(facturas: readonly LocalOrder[]): string {
  const nombradas = facturas.slice(0, 5).map(numeroDe).join(", ");
  // With 7 orders, five are named and "y 2 más" follows; with 5 this is 0 and with 3 it is -2, and
  // neither adds anything.
  const otras = facturas.length - 5;
  return otras > 0 ? `${nombradas} y ${otras} más` : nombradas;
}

/** Units of one product that cost differently stand apart in the form, and are one name here. */
function nombresDe(productos: readonly ProductoPorDevolver[]): string {
  return [...new Set(productos.map(({ nombre }) => nombre))].join(" · ");
}

/** Nothing is sold on it. */
function soloTrae({ items = [] }: LocalOrder): boolean {
  // An order without lines counts as selling nothing as well.
  return !items.some((linea) => claseDeLinea(linea) === "venta");
}

function numeroDe({ facturaNum, id }: LocalOrder): string {
  // An empty invoice number falls back to the id too, which `??` would not do.
  return facturaNum || id;
}

function Facturas({
  facturas,
  fallo,
  hayOrigen,
  alElegir,
}: {
  /**
   * Null means not read yet; an empty list means read, with nothing to give back.
   */
  facturas: readonly FacturaConMercancia[] | null;
  fallo: boolean;
  /** Something on the order comes from an invoice already, and no other one counts. */
  hayOrigen: boolean;
  alElegir: (id: string) => void;
}) {
  // The hook has to run before the early returns below, so that its place among the hooks is the
  // same on each render.
  const nuncaLlegan = porQueNoLlegan(usePedidosDelDispositivo());
  if (!facturas) {
    // A reason why the orders won't arrive takes precedence over both the failure text and the
    // searching text, which would suggest waiting or trying again.
    if (nuncaLlegan) return <p className={styles.vacio}>{nuncaLlegan}</p>;
    return (
      <p role="status" className={styles.vacio}>
        {fallo
          ? "No se pudieron leer las facturas del cliente. Ciérralo e inténtalo de nuevo."
          : "Buscando facturas…"}
      </p>
    );
  }
  // With an origin already fixed, only that invoice was considered, so the text speaks of it and
  // not of all the client's invoices.
  if (facturas.length === 0) {
    return (
      <p className={styles.vacio}>
        {hayOrigen
          ? "De esa factura ya no queda mercancía por devolver. Lo que venga de otra va en un pedido aparte."
          : "El cliente no tiene facturas con mercancía por devolver."}
      </p>
    );
  }
  return (
    <ul className={styles.facturas}>
      {facturas.map(({ pedido, productos }) => (
        <li key={pedido.id}>
          <button
            type="button"
            data-control-size="custom"
            className={styles.factura}
            onClick={() => alElegir(pedido.id)}
          >
            <strong>{numeroDe(pedido)}</strong>
            <span>{diaEscrito(pedido.fecha)}</span>
            <span className={styles.importe}>{formatCop(getNetOrderTotal(pedido))}</span>
            <span className={styles.contenido}>{nombresDe(productos)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
