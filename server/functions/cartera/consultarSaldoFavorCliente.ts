import { z } from "zod";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import { comoRegistro } from "#domain/registro";
import { aTextoIso } from "#domain/tiempo";
import { leerPagina } from "../../steps/pagina";
import { defineFunction } from "../function";
import { REGISTRAR_SALDOS, saldoActual } from "./saldosFavor";
import { textoSchema } from "./solicitud";

/** Devices keep no longer first page. */
const MOVIMIENTOS_POR_PAGINA = 20;

/** What a client has to his credit and how it came about, the last movement first. */
export const consultarSaldoFavorCliente = defineFunction({
  name: "consultarSaldoFavorCliente",
  readOnly: true,
  permission: REGISTRAR_SALDOS,
  payload: z.object({ clienteId: z.string(), cursor: textoSchema }),
  async run(call, { clienteId, cursor }) {
    const filters = [{ field: "clienteId", operator: "==", value: clienteId } as const];
    const orderBy = { field: "createdAt", direction: "desc" } as const;
    const query = { collection: "saldos_favor_movimientos" as const, filters, orderBy };
    // The balance first: a page that is older than its balance would never be asked for again.
    const saldo = await saldoActual(call, clienteId);
    const { documentos, siguiente } = await leerPagina(call, query, cursor, MOVIMIENTOS_POR_PAGINA);
    const movimientos = documentos.map(({ id, data }) => {
      const movimiento = comoRegistro<MovimientoSaldoFavor>(id, data);
      const { tipo, anticipo, delta, motivo, motivoTipo, explicacion, documentoOrigen } = movimiento;
      const { pedidoId, anulado, version, createdBy = "", createdByName = "", createdAt } = movimiento;
      return {
        id,
        tipo,
        anticipo,
        delta,
        motivo,
        motivoTipo,
        explicacion,
        documentoOrigen,
        pedidoId,
        anulado,
        version,
        createdAt: aTextoIso(createdAt),
        createdBy,
        createdByName,
      };
    });
    return { ...saldo, movimientos, siguiente };
  },
});
