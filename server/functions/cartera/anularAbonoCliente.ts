import { z } from "zod";
import { revisarMotivo } from "#domain/cartera/cobros";
import { anularAbono, leerAbonoVigente } from "../../steps/abonos";
import { defineFunction } from "../function";

/** Voids a payment. It stays in the history, and the client owes the money again. */
export const anularAbonoCliente = defineFunction({
  name: "anularAbonoCliente",
  permission: ["contabilidad:anular_cobros"],
  payload: z.object({ id: z.string(), motivo: z.string() }),
  async run(call, { id, motivo }) {
    const explicado = revisarMotivo(motivo);
    await anularAbono(call, await leerAbonoVigente(call, id, "El abono ya está anulado."), explicado);
    return {};
  },
});
