/*
 * Guards the number by which stored sums are recognised as counted by the current rules. A fixed
 * made-up company is run through the functions that turn orders and visits into contributions, and
 * the digest of the result must equal RULES. When it differs, the failure message names the new
 * value.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { PedidoKpi, VisitaKpi } from "#domain/kpi/contexto";
import { aporteDePedido, aporteDeVisita } from "#domain/kpi/resumenes/aporte";
import { directorioDeAportes } from "#domain/kpi/resumenes/directorio";
import { comoRegistro } from "#domain/registro";
import {
  type Cambio,
  clienteAlAzar,
  pedidoAlAzar,
  productoAlAzar,
  vendedorAlAzar,
  visitaAlAzar,
  zonaAlAzar,
} from "../testing/empresaAlAzar";
import { RULES } from "./publish";

/** What orders and visits of all kinds add to the figures, as one number. */
function digest(): number {
  // One generator serves all the lists in turn, so another count or order of the calls below
  // changes the digest too.
  const azar = azarCon(2026);
  const many = <Record extends object>(
    crear: (azar: ReturnType<typeof azarCon>, numero: number) => Cambio,
    count: number,
  ) =>
    Array.from({ length: count }, (_, numero) => {
      const [, id, data] = crear(azar, numero);
      // The round trip through JSON drops undefined fields.
      return comoRegistro<Record>(id, JSON.parse(JSON.stringify(data)));
    });
  const directory = directorioDeAportes({
    clientes: many(clienteAlAzar, 7),
    usuarios: many(vendedorAlAzar, 4),
    productos: many(productoAlAzar, 4),
    zonas: many(zonaAlAzar, 2),
  });
  const contributions = [
    ...many<PedidoKpi>(pedidoAlAzar, 500).map((pedido) => aporteDePedido(pedido, directory)),
    ...many<VisitaKpi>(visitaAlAzar, 100).map((visita) => aporteDeVisita(visita, directory)),
  ];
  // Seven hex digits are 28 bits, at most 268435455.
  const hash = createHash("sha256").update(JSON.stringify(contributions)).digest("hex");
  // As many digits as the column holds.
  return Number.parseInt(hash.slice(0, 7), 16);
}

test("figures that were counted by other rules begin anew", () => {
  const present = digest();
  expect(RULES, `Orders or visits count in another way now: RULES = 0x${present.toString(16)}`).toBe(present);
});
