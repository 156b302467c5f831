/*
 * Offers to delete the marked orders together, or to take their marks off. The marks belong to the
 * parent; only whether a deletion is running is held here, and it disables both buttons meanwhile.
 * Deleting asks first, and the confirmation starts the call. Whether that succeeds or fails,
 * alTerminar follows, and the parent then clears the marks.
 */
import { useState } from "react";
import { contar } from "#domain/numero";
import type { PropsAdministracion } from "../../app/modulos";
import type { LocalOrder } from "../../data/pedidos";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { PedidosElegidos } from "../Marco";

interface Props extends Pick<PropsAdministracion, "onDeletePedidos"> {
  pedidos: readonly LocalOrder[];
  alTerminar: () => void;
}

const NOMBRADOS = 8;

/** What can be done with the orders that are marked in the list, also with those that a filter hides by now. */
export function PedidosMarcados({ pedidos, onDeletePedidos, alTerminar }: Props) {
  const [eliminando, setEliminando] = useState(false);
  const cuantos = contar(pedidos.length, "pedido");

  async function eliminar() {
    setEliminando(true);
    try {
      await onDeletePedidos(pedidos.map(({ id }) => id));
      showSuccess(`${cuantos} ${pedidos.length === 1 ? "eliminado" : "eliminados"}.`);
    } catch (error) {
      showError(mensajeDeError(error));
    }
    setEliminando(false);
    alTerminar();
  }

  function preguntar() {
    // With 10 orders the question names the first 8 and adds "y 2 más"; with 8 or fewer nothing is
    // added. An order without a number goes by its id.
    const numeros = pedidos.slice(0, NOMBRADOS).map(({ facturaNum, id }) => facturaNum || id);
    const otros = pedidos.length - numeros.length;
    const nombrados = numeros.join(", ") + (otros > 0 ? ` y ${otros} más` : "");
    showConfirm(
      `¿Seguro que quieres eliminar ${cuantos} PERMANENTEMENTE? ${nombrados}`,
      () => void eliminar(),
    );
  }

  return (
    <PedidosElegidos cuantos={cuantos}>
      <BotonAccion disabled={eliminando} onClick={alTerminar}>
        Quitar marcas
      </BotonAccion>
      <BotonAccion peligro disabled={eliminando} onClick={preguntar}>
        {eliminando ? "Eliminando…" : "Eliminar"}
      </BotonAccion>
    </PedidosElegidos>
  );
}
