/*
 * Draws product changes at random and carries them out against a test company. The draw is plain
 * data: its `nombre` equals the name of one of the two functions below, and its `solicitud` holds
 * the fields that function takes. One saves a single product directly in the store's collections,
 * the other sends a table to a server function twice, first to review it and then to load it. Both
 * read the stock first and add a small difference to it, and both end in a RuleFailure when the
 * change is refused.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import { encodeValue, recordsIn, Timestamp } from "#domain/documents";
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { CambioInventario } from "#domain/inventario/registros";
import { aNumero, enCifras } from "#domain/numero";
import { aplicarEdicion } from "#domain/productos/edicionGuardada";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto } from "#domain/texto";
import { serverTime } from "../serverClock";
import type { Distribuidora } from "./distribuidora";
import type { Operacion } from "./operacionesAlAzar";
import { oneOf } from "./randomRecords";

/** What the office does in the form of a product: it is switched off and soon on again, costed, and counted. */
export function operacionDeProductoAlAzar(azar: ReturnType<typeof azarCon>): Operacion {
  // One draw in four loads a list. The differences run from -4 to 4 and the cost from 0 to 3900 in
  // hundreds.
  if (azar(4) === 0) {
    const solicitud = { sobran: [azar(9) - 4, azar(9) - 4], costo: 100 * azar(40) };
    return { quien: "admin", nombre: "cargarLista", solicitud };
  }
  // All three changes are drawn although one is used, so the number of draws doesn't depend on the
  // choice. A product is switched off in one draw of twelve.
  const cambios = [{ activo: azar(12) > 0 }, { costo: 100 * azar(40) }, { sobran: azar(9) - 4 }];
  const solicitud = {
    sku: oneOf(azar, ["ARROZ", "ACEITE", "JABON"]),
    bodegaId: oneOf(azar, ["principal", "norte"]),
    ...oneOf(azar, cambios),
  };
  return { quien: "admin", nombre: "guardarProducto", solicitud };
}

/** The fields of the form hold no more. */
const loQueCabe = (valor: unknown) => aNumero(valor) % 1_000_000;

/** As the form does it: what was typed is applied to the product as it is stored then. */
export async function guardarProducto(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  { sku, bodegaId, activo, costo, sobran }: Operacion["solicitud"],
): Promise<unknown> {
  const id = aTexto(sku);
  const leer = async () => {
    const guardado = await empresa.store.get("productos", id);
    return guardado && comoRegistro<Producto>(id, guardado);
  };
  // What the form showed when it was opened. A missing product counts as an empty one here.
  const visto = (await leer()) ?? {};
  // The request holds a difference, the form a count: with 12 in that warehouse and `sobran` -3, 9
  // were counted.
  const contada = getWarehouseStock(visto, aTexto(bodegaId)) + loQueCabe(sobran);
  // What the request leaves out stays out of `datos` and `contadas`, so that the edit doesn't
  // touch it.
  const edicion = {
    id,
    sku: id,
    esNuevo: false,
    datos: {
      ...(typeof activo === "boolean" && { activo }),
      ...(costo !== undefined && { costo: loQueCabe(costo) }),
    },
    contadas: sobran === undefined ? {} : { [aTexto(bodegaId)]: contada },
    contadoEn: serverTime(),
    visto,
  };
  // Read again, because others may have written since `visto`; the edit is applied to this state,
  // with `visto` to compare.
  const guardado = await leer();
  // Movements of this product later than the moment of counting, which the count can't have
  // included.
  const movidos = await empresa.store.query({
    collection: "historial_cambios_inventario",
    filters: [
      { field: "sku", operator: "==", value: id },
      { field: "createdAt", operator: ">", value: encodeValue(Timestamp.fromMillis(edicion.contadoEn)) },
    ],
  });
  const aplicada = aplicarEdicion(
    guardado,
    edicion,
    movidos.map((uno) => comoRegistro<CambioInventario>(uno.id, uno.data)),
  );
  if (!aplicada) throw new RuleFailure("Las existencias cambiaron mientras contabas.");
  // The product and its movements go out as one batch; random ids keep the new movements apart.
  return empresa.writeAs(
    empresa[quien],
    { type: "update", collection: "productos", id, data: aplicada.campos },
    ...aplicada.movimientos.map((data) => ({
      type: "create" as const,
      collection: "historial_cambios_inventario",
      id: randomUUID(),
      data,
    })),
  );
}

/** Somebody has counted products into a spreadsheet, reads what loading it does, and loads it, while others go on. */
export async function cargarLista(
  { store, call, ...empresa }: Distribuidora,
  quien: Operacion["quien"],
  { sobran, costo }: Operacion["solicitud"],
): Promise<void> {
  // No more than two, as there are two products to pair them with below.
  const contadas = Object.values(sobran ?? {})
    .slice(0, 2)
    .map(loQueCabe);
  const filas = await Promise.all(
    contadas.map(async (unidades, i) => {
      const sku = ["ARROZ", "JABON"][i] ?? "";
      const hay = getWarehouseStock((await store.get("productos", sku)) ?? {});
      return {
        linea: i + 2,
        celdas: [sku, enCifras(hay + unidades), enCifras(loQueCabe(costo))],
      };
    }),
  );
  const tabla = { titulos: ["Código", "Existencias", "Costo"], filas };
  const pedida = { requestId: randomUUID(), lista: "PRODUCTOS", tabla };
  // Reviewing comes first: `habia` and `revisadaEn` from its answer go back with the same request
  // id and table when it is loaded.
  const { habia, revisadaEn } = await call(empresa[quien], "cargarListaSeguro", {
    ...pedida,
    soloRevisar: true,
  });
  const { errores } = await call(empresa[quien], "cargarListaSeguro", { ...pedida, habia, revisadaEn });
  // The first error stands for all of them.
  const [error] = recordsIn(errores);
  if (error) throw new RuleFailure(aTexto(error.motivo));
}
