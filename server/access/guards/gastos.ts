import { esPagoEntregador, type GastoGeneral } from "#domain/gastos/gasto";
import { comoRegistro } from "#domain/registro";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

const PAY_FIELDS = new Set([
  "monto",
  "cuentaContable",
  "nombreCuentaContable",
  "codigoCuentaContable",
  "categoriaGastoOriginal",
  "concepto",
  "observacion",
  "updatedAt",
]);

/** Pages send the expense rows of a route's pay after computing it anew; the server has stored the right ones. */
export const gastos: WriteGuard = ({ id, before, after, sent }, context) => {
  const actor = requireActor(context);
  const paysRoute = before?.manifiestoId && esPagoEntregador(comoRegistro<GastoGeneral>(id, before));
  if (!paysRoute || !after || ![...sent].every((field) => PAY_FIELDS.has(field))) {
    throw new Refusal("permission-denied", NO_PERMISSION);
  }
  actor.require(["pedidos:cambiar_estado", "entregas:editar"]);
  return undefined;
};
