/*
 * Draws the buttons beside an order that is being read: back, print, correct and edit. Permissions
 * decide whether a button appears; the reasons from the domain decide whether it can be pressed,
 * and become its tooltip when it can't. Editing and printing are handed to the parent, while
 * correcting opens a dialog held in local state.
 */
import { useState } from "react";
import { motivoParaNoEditar } from "#domain/pedidos/cambios";
import { motivoParaNoCorregir } from "#domain/pedidos/correccion";
import { haLlegado } from "#domain/pedidos/devoluciones";
import { usePermissions } from "../../auth";
import type { LocalOrder } from "../../data/pedidos";
import { BotonAccion } from "../../ui/toolbar";
import { Corregir } from "./Corregir";

interface Props {
  pedido: LocalOrder;
  alVolver: () => void;
  /** Absent: its client isn't on this device, and a document names him. */
  alImprimir: (() => void) | undefined;
  alEditar: () => void;
}

/** What can be done with an order that somebody reads. */
export function AccionesDePedido({ pedido, alVolver, alImprimir, alEditar }: Props) {
  const { has } = usePermissions();
  const [corrigiendo, setCorrigiendo] = useState(false);
  // Both reasons are texts, and the empty one means that nothing prevents it. Hence the comparison
  // with "" for `disabled` and the `||` that falls back to the usual title.
  const sinEdicion = motivoParaNoEditar(pedido);
  const sinCorreccion = motivoParaNoCorregir(pedido);
  const puedeEditar = has("pedidos:editar");
  // Correcting touches both the lines and the state, so it asks for both permissions, on an order
  // that has arrived and wasn't sold at the point of sale.
  const seCorrige = puedeEditar && has("pedidos:cambiar_estado") && haLlegado(pedido) && !pedido.puntoVenta;
  return (
    <>
      <BotonAccion onClick={alVolver}>Volver</BotonAccion>
      {alImprimir && has("pedidos:imprimir") && <BotonAccion onClick={alImprimir}>Imprimir</BotonAccion>}
      {seCorrige && (
        <BotonAccion
          disabled={sinCorreccion !== ""}
          title={sinCorreccion || "Corregir lo que costó, se entregó o se cobró"}
          onClick={() => setCorrigiendo(true)}
        >
          Corregir
        </BotonAccion>
      )}
      {puedeEditar && (
        <BotonAccion
          principal
          tono="azul"
          disabled={sinEdicion !== ""}
          title={sinEdicion || "Editar"}
          onClick={alEditar}
        >
          Editar
        </BotonAccion>
      )}
      {corrigiendo && <Corregir pedido={pedido} alCerrar={() => setCorrigiendo(false)} />}
    </>
  );
}
