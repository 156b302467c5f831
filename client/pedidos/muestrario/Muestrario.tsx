/*
 * Shows the order card filled with the sample records of datos.ts, set up by the page's query
 * string. The component holds the lines and the comment itself: useComposicion gets the lines
 * together with their setter, and what it returns is spread into the card. The props written after
 * that spread win over any of the same name. Printing, saving and "no sale" are handlers that do
 * nothing, so no order leaves the page.
 */
import { useState } from "react";
import { lineaDeProducto } from "#domain/pedidos/composicion";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { BotonAccion } from "../../ui/toolbar";
import { PedidoFacturaCard } from "../tarjeta/PedidoFacturaCard";
import { useComposicion } from "../useComposicion";
import { CATALOGO, CLIENTE, EMPAQUES, OFERTAS } from "./datos";

const LISTAS = [{ id: "general", nombre: "General" }];
const NOMBRES_DE_EMPAQUES = EMPAQUES.map(({ nombre }) => nombre);

/** `?lineas=100`: an order that begins with so many products. `?modo=oficina`, `?modo=leer`: who looks, and how. */
export function Muestrario() {
  // Read on each render, but the number of lines counts only in the initializer below, so a new
  // number needs a new mount.
  const opciones = new URLSearchParams(location.search);
  const modo = opciones.get("modo");
  // Without the parameter the order has four products. A text that is no number becomes NaN, which
  // slice takes as 0: an empty order.
  const [lineas, setLineas] = useState<readonly LineaPedido[]>(() =>
    CATALOGO.slice(0, Number(opciones.get("lineas") ?? 4)).map((producto) =>
      lineaDeProducto(producto, "General", EMPAQUES),
    ),
  );
  const [comentario, setComentario] = useState("");
  const composicion = useComposicion({
    clave: "muestra",
    lineas,
    alCambiar: setLineas,
    cliente: CLIENTE,
    catalogo: CATALOGO,
    ofertas: OFERTAS,
    listasDePrecios: LISTAS,
    empaques: EMPAQUES,
  });
  // Reading sets both the editing and the locked flag, which together lead the card's bar to its
  // read-only buttons. It also gives a numbered invoice, without which there would be no print
  // button.
  const leer = modo === "leer";
  return (
    <main className="global-view-container">
      <PedidoFacturaCard
        {...composicion}
        selected={CLIENTE}
        catalogo={CATALOGO}
        ofertas={OFERTAS}
        empaques={NOMBRES_DE_EMPAQUES}
        empaquesConfig={EMPAQUES}
        facturaNum={leer ? "FV-10481" : "PENDIENTE"}
        isEditingFactura={leer}
        isOrdenLocked={leer}
        isAdminEditMode={modo === "oficina"}
        canEditPrice={modo === "oficina"}
        canEditDiscount
        lineActions={
          <>
            <BotonAccion>Devolución</BotonAccion>
            <BotonAccion>Cambio</BotonAccion>
          </>
        }
        visitaComentario={comentario}
        setVisitaComentario={setComentario}
        onNoSaleClick={() => undefined}
        handlePrintFactura={() => undefined}
        handleGuardarPedido={async () => undefined}
        {...(leer && { documentoElectronico: DOCUMENTO })}
      />
    </main>
  );
}

/**
 * Declared below the component that uses it: this works because it is read at render, after the
 * module has run. The amounts agree: 50,420 + 9,580 = 60,000.
 */
const DOCUMENTO = {
  numero: "SETP990000214",
  cufe: "9f2c41".repeat(16),
  baseTotal: 50_420,
  ivaTotal: 9_580,
  total: 60_000,
  notaCreditoNumero: "NC118",
  notaCreditoTotal: 6_000,
  notaCreditoEstado: "EMITIDA",
};
