import { z } from "zod";
import { Refusal } from "../refusal";
import { defineUnlistedFunction } from "./function";

/** Names that older and coming versions of the application know. None of their screens calls them yet. */
const RESERVED = [
  "reintegrarPedidoEntregaSeguro",
  "guardarComentarioPedidoSeguro",
  "reabrirNovedadesPedidoSeguro",
  "eliminarGestionPedidoSeguro",
  "guardarConfiguracionTarifasEntregaSeguro",
  "registrarPagoCompraSeguro",
  "guardarGastoGeneralSeguro",
  "migrarNumeracionGastosExistentes",
  "guardarNumeracionesGastosSeguro",
  "migrarPagosProveedoresExistentes",
  "importarPedidosMasivosSeguro",
  "publicarEstrategiaComercial",
];

export const reservedFunctions = RESERVED.map((name) =>
  defineUnlistedFunction({
    name,
    readOnly: true,
    payload: z.unknown(),
    run: async () => {
      throw new Refusal("failed-precondition", "Esta operación no está disponible.");
    },
  }),
);
