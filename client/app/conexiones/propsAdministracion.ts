/*
 * Puts together all that a screen of the office can ask for and makes the hook that hands it out
 * by name. The data come from `propsOficina`, the ways to change them from the order editor's
 * setters and the shared handlers. A setter writes to the root, and the root then draws the
 * screens whose named properties changed.
 */
import { rutaSugeridaDeHoy } from "../estado/derivados";
import { cambiar, type Raiz, raiz } from "../estado/raiz";
import { manejadores } from "../manejadores";
import { conOtroCliente } from "../manejadores/clienteDelPedido";
import type { CambiosEditorPedido } from "../propiedades";
import { datosCon } from "./datosCon";
import { propsOficina } from "./propsOficina";

/**
 * Made once for the module, so the setters keep their identity and never cause a draw by
 * themselves.
 */
const CAMBIOS: CambiosEditorPedido = {
  // Reads the editor at the moment of the call, so the change starts from the present order and
  // not from the one last drawn.
  elegirClienteDePedido: (codigo, repreciadas) =>
    cambiar("editorPedido", conOtroCliente(raiz().editorPedido, codigo, repreciadas)),
  setEditingPedidoCreadoPor: (editingPedidoCreadoPor) => cambiar("editorPedido", { editingPedidoCreadoPor }),
  setOrdenActual: (ordenActual) => cambiar("editorPedido", { ordenActual }),
  setVisitaComentario: (visitaComentario) => cambiar("editorPedido", { visitaComentario }),
  // Takes a part of the conditions and lays it over the present ones; passing `cambios` alone
  // would drop the fields that it doesn't name.
  setCondicionesPedido: (cambios) =>
    cambiar("editorPedido", {
      condicionesPedido: { ...raiz().editorPedido.condicionesPedido, ...cambios },
    }),
};

/**
 * The first is taken out to be given below under another name; the second stays out of what the
 * office gets.
 */
const { onSaveCliente, onUpsertVisitaLocal: _local, ...deOficina } = manejadores;

/** What the office shows, and how it changes it. */
export function propsAdministracion(actual: Raiz) {
  return {
    ...propsOficina(actual),
    ...CAMBIOS,
    ...deOficina,
    handleSaveCliente: onSaveCliente,
    displayedRoute: rutaSugeridaDeHoy(actual),
  };
}

/** What a screen of the office takes of the root, by name. */
export const useOficina = datosCon(propsAdministracion);
