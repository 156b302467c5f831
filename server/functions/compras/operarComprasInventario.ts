/*
 * Saves or deletes one purchase invoice and then carries the change over to stock and product
 * costs. A save passes the permission and expectation checks, is merged with what was stored, gets
 * written, and ends in asentarCompra. A deletion branches off to eliminar and ends in the same
 * asentarCompra. The steps share the pair antes and despues: a null antes means a new invoice, a
 * null despues a deleted one. The refusals thrown here all come before the first write.
 */
import { z } from "zod";
import { costosDeCompra, lineasDeCompra, skusConOtroCosto } from "#domain/compras/costos";
import { estaAnulada, type FacturaCompra, mercanciaRecibida } from "#domain/compras/facturaCompra";
import {
  bodegaDeCompra,
  deltaPorSku,
  diaDeCompra,
  exigirCompraEsperada,
  exigirTotalVerosimil,
  mismasLineas,
  movimientosDeCompra,
  pagadoDeCompra,
  saldosDeCompra,
} from "#domain/compras/guardado";
import { formatCop } from "#domain/dinero";
import { claveSku } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { DIA_LEJANO, diaEnBogota, esDiaLejano } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { actualizarCostos } from "../../steps/costos";
import { leerProductos, productosGuardados } from "../../steps/inventario";
import { type Call, defineFunction } from "../function";
import { facturaSchema, lineaCompraSchema } from "./compra";
import { costosDichos } from "./costosDichos";
import { comprasDelMismoPapel, recordarEliminada } from "./mismoPapel";
import { recibirMercancia } from "./recibirMercancia";

type Compra = FacturaCompra & { id: string };

/**
 * Both actions extend this, so a deletion states what it expects just as a save does. The id is
 * trimmed before its length is checked, so one made of spaces is refused.
 */
const esperadaSchema = z.object({
  requestId: z.string(),
  facturaId: z.string().trim().min(1),
  expectedFacturaExists: z.boolean().nullish(),
  expectedPreviousLineas: z.array(lineaCompraSchema).nullish(),
  expectedTotal: z.number().nullish(),
  expectedBodegaId: z.string().nullish(),
});

/** Saves and deletes purchase invoices, with the goods that they bring and the costs that they tell. */
export const operarComprasInventario = defineFunction({
  name: "operarComprasInventario",
  permission: ["compras:crear", "compras:editar", "compras:eliminar", "compras:recibir_mercancia"],
  payload: z.discriminatedUnion("accion", [
    esperadaSchema.extend({ accion: z.literal("GUARDAR_COMPRA"), factura: facturaSchema }),
    esperadaSchema.extend({ accion: z.literal("ELIMINAR_COMPRA") }),
  ]),
  async run(call, operacion) {
    const { facturaId } = operacion;
    const guardada = await call.get("facturas_compra", facturaId);
    const antes = guardada && comoRegistro<FacturaCompra>(facturaId, guardada);
    exigirPermiso(call, operacion, antes);
    if (operacion.accion === "ELIMINAR_COMPRA") return eliminar(call, operacion, antes);
    // A deletion makes this check inside eliminar, after the invoice was found, so that a missing
    // one is answered with not-found.
    exigirEsperada(antes, operacion);

    const despues = await compraPorGuardar(call, facturaId, antes, operacion.factura);
    // Must come before the write: the search doesn't leave out the invoice's own id, so once
    // stored it could count as its own duplicate. A repeated paper only warns and doesn't stop the
    // save.
    const repetidas = antes ? [] : await avisarRepetida(call, despues);
    call.set("facturas_compra", facturaId, despues);
    const factura = { ...(await call.get("facturas_compra", facturaId)), id: facturaId };
    const { advertencias, ...asentada } = await asentarCompra(call, antes, despues);
    const avisos = [...repetidas, ...avisarLoPagado(antes, despues), ...advertencias];
    return { ...asentada, advertencias: avisos, facturaId, factura };
  },
});

/** Two people may have entered one paper at the same moment, and none of them saw the other's. */
async function avisarRepetida(call: Call, nueva: Compra): Promise<string[]> {
  const { numeroFactura } = nueva;
  // An annulled invoice is no duplicate, since entering its paper again is how it gets corrected.
  // Without a number the search finds nothing, so there is no warning.
  const hay = (await comprasDelMismoPapel(call, nueva)).some((otra) => !estaAnulada(otra));
  return hay
    ? [`Ya había una factura ${numeroFactura} de este proveedor. Si es la misma, elimina una de las dos.`]
    : [];
}

/** Nobody owes an annulled invoice, so nobody would think of the money that the provider has. */
function avisarLoPagado(antes: Compra | null, despues: Compra): string[] {
  const pagado = pagadoDeCompra(despues);
  // Warns on the save that annuls the invoice. Later saves of one that was already annulled stay
  // silent.
  if (pagado === 0 || !estaAnulada(despues) || (antes && estaAnulada(antes))) return [];
  return [
    `${despues.proveedor || "El proveedor"} ya recibió ${formatCop(pagado)} por esta factura. Acuerda con él cómo los devuelve.`,
  ];
}

function exigirPermiso(
  { actor }: Call,
  operacion: { accion: string; factura?: FacturaCompra },
  antes: Compra | null,
): void {
  const { factura } = operacion;
  const yaRecibida = antes !== null && mercanciaRecibida(antes);
  // The sent fields are laid over the stored ones, so this is true only for the save that turns
  // goods from not received into received. Sending the mark again for goods already in gives
  // false.
  const recibe = factura !== undefined && mercanciaRecibida({ ...antes, ...factura }) && !yaRecibida;
  if (recibe) actor.require(["compras:recibir_mercancia"]);
  // Receiving alone needs no right to edit. If a second person reports the same truck, recibe is
  // false, and without that right they are told that the goods are already in, not that they lack
  // a permission.
  if (antes && factura && !estaAnulada(antes) && soloRecibe(factura)) {
    if (recibe) return;
    if (!actor.holds("compras:editar")) {
      throw new Refusal("failed-precondition", "La mercancía de esta factura ya se recibió.");
    }
  }
  const guardar = antes ? "compras:editar" : "compras:crear";
  // A save that receives goods and also changes other fields gets here too, so it needs both
  // permissions.
  actor.require([operacion.accion === "ELIMINAR_COMPRA" ? "compras:eliminar" : guardar]);
}

const DE_LA_RECEPCION = ["mercanciaRecibida", "fechaRecepcion"];

/** Who unloads a truck says that all has come, and changes nothing of the paper. */
function soloRecibe(factura: FacturaCompra): boolean {
  // Any other key, even with an unchanged value, makes the save an ordinary edit.
  return mercanciaRecibida(factura) && Object.keys(factura).every((campo) => DE_LA_RECEPCION.includes(campo));
}

function exigirEsperada(antes: Compra | null, operacion: z.infer<typeof esperadaSchema>): void {
  // Null and missing both become undefined, while a total of 0 or an expected false is kept and
  // compared.
  exigirCompraEsperada(antes, {
    existe: operacion.expectedFacturaExists ?? undefined,
    lineas: operacion.expectedPreviousLineas ?? undefined,
    total: operacion.expectedTotal ?? undefined,
    bodegaId: operacion.expectedBodegaId ?? undefined,
  });
}

async function eliminar(call: Call, operacion: z.infer<typeof esperadaSchema>, antes: Compra | null) {
  const { facturaId } = operacion;
  if (!antes) throw new Refusal("not-found", "La factura de compra ya no existe.");
  exigirEsperada(antes, operacion);
  // A paid invoice can't be deleted, but it can be annulled, and avisarLoPagado then tells of the
  // money.
  if (pagadoDeCompra(antes) > 0) {
    throw new Refusal("failed-precondition", "La factura tiene pagos registrados.");
  }
  call.delete("facturas_compra", facturaId);
  // Reconciling the orders falls back on this record once the invoice is gone, and a new entry of
  // the same paper can find it as the one that it corrects.
  recordarEliminada(call, facturaId, antes);
  return { ...(await asentarCompra(call, antes, null)), facturaId, facturaEliminada: facturaId };
}

/** What the page hasn't sent stays as it was stored: devices don't hold every field. */
async function compraPorGuardar(
  call: Call,
  id: string,
  antes: Compra | null,
  { items, ...enviada }: FacturaCompra,
): Promise<Compra> {
  // An empty list that was sent counts as sent and replaces the stored lines; only a missing or
  // null one falls through.
  const lineas = [...(enviada.lineas ?? items ?? lineasDeCompra(antes ?? {}))];
  // The stored items are dropped because lineas now holds the lines, and two lists could disagree.
  // The id comes last, so no sent field replaces it.
  const { items: _anteriores, ...compra }: Compra = { ...antes, ...enviada, lineas, id };
  const productos = await leerProductos(
    call,
    lineas.map(({ sku }) => claveSku(sku)),
  );
  const bodegaId = bodegaDeCompra(compra);
  const bodega = await call.get("inventario_bodegas", bodegaId);
  const conocidos = lineas.every(({ sku }) => productos.has(claveSku(sku)));
  // Goods that a warehouse received before it closed can still be corrected, and taken back.
  const seguiaAhi = antes !== null && bodegaDeCompra(antes) === bodegaId;
  // Only an explicit false closes a warehouse. An invoice already in a closed one may stay there,
  // but none can be moved into it.
  if (!conocidos || !bodega || (bodega.activa === false && !seguiaAhi)) {
    throw new Refusal("invalid-argument", "Revisa los productos y la bodega de la compra.");
  }
  exigirTotalVerosimil(antes, compra);
  const hoy = diaEnBogota(call.now);
  const fecha = diaDeCompra(compra) || hoy;
  if (esDiaLejano(fecha, hoy)) throw new Refusal("invalid-argument", DIA_LEJANO);
  const { userId, nombre } = call.actor;
  const { creadoPor = nombre, creadoPorId = userId, creadoPorNombre = nombre } = antes ?? {};
  // Later entries win, so balances, warehouse, day, costs and authors worked out here replace sent
  // fields of the same name. The amount paid is taken from the stored invoice, and is 0 for a new
  // one.
  return {
    ...compra,
    ...saldosDeCompra(compra, antes ? pagadoDeCompra(antes) : 0),
    bodegaId,
    fecha,
    ...(await costosDichos(call, antes, compra, productos)),
    creadoPor,
    creadoPorId,
    creadoPorNombre,
    updatedBy: nombre,
    updatedById: userId,
  };
}

/** What follows from a purchase that was saved or deleted: its goods move, and its products cost what the newest says. */
async function asentarCompra(call: Call, antes: Compra | null, despues: Compra | null) {
  const movimientos = movimientosDeCompra(antes, despues);
  const { bodegas, advertencias } = await recibirMercancia(call, movimientos, despues ?? antes ?? { id: "" });
  const lineas = [antes, despues].map((compra) => (compra ? lineasDeCompra(compra) : []));
  const [anteriores = [], nuevas = []] = lineas;
  // Products from both sides: lines A and B changed to B and C give A, B and C, so the answer also
  // covers the product that was taken off.
  const skus = [...new Set(lineas.flat().map(({ sku }) => claveSku(sku)))];
  const dichos = costosDeCompra(antes);
  // Only products whose cost this invoice didn't tell before: if it told A and now tells A and B,
  // this holds B.
  const nuevos = new Map([...costosDeCompra(despues)].filter(([sku]) => !dichos.has(sku)));
  await actualizarCostos(call, skusConOtroCosto(antes, despues), nuevos);
  // Built after goods and costs were updated, so that the products in the answer can reflect both.
  return {
    repetido: false,
    updatedAtMs: call.moment,
    productos: await productosGuardados(call, skus),
    bodegas,
    inventoryChanged: movimientos.length > 0,
    lineasChanged: !antes || !despues || !mismasLineas(anteriores, nuevas),
    deltaBySku: deltaPorSku(movimientos),
    // Pages would work out the costs of these themselves.
    skusSinCompraActual: [],
    advertencias,
  };
}
