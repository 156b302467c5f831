/*
 * Saves an offer of the counter, new or edited, after checking it in layers. The schema checks the
 * shape of the fields, exigirClase the values that the chosen class uses, exigirProductos the
 * goods behind an active offer, and validarEstrategia whether the engine accepts the result. A
 * revision number keeps two editors from overwriting each other. What is stored also carries the
 * mark of a used-up offer, the versions of its challenges and its recent former states, for sales
 * agreed before the change.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { esImporte } from "#domain/dinero";
import { CLASES_OFERTA_POS } from "#domain/ofertas/ofertaPos";
import { validarEstrategia } from "#domain/ofertas/validacion";
import { VENTA_EN_CAMINO_MS } from "#domain/productos/preciosAnteriores";
import { claveSku } from "#domain/productos/producto";
import { estrategiaDeOferta } from "#domain/punto-venta/estrategiaDeOferta";
import type { MetaPos } from "#domain/punto-venta/metas";
import type { OfertaPosEditada } from "#domain/punto-venta/ofertaEditada";
import { esDia, esHora } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { leerProductos } from "../../steps/inventario";
import { agotamiento } from "../../steps/usosDeOfertas";
import type { Call } from "../function";
import { idSchema } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR, leerRegistro } from "./caja";
import { metaSchema } from "./configurar";
import type { OfertaGuardada } from "./ofertaGuardada";

const NOMBRE = "El nombre de la oferta debe tener entre 2 y 100 caracteres.";
const PRODUCTOS = "Selecciona los productos de la oferta.";
/**
 * These messages are shared between the schema and the checks further down, so a wrong value reads
 * the same wherever it is caught.
 */
const LIMITES = "Revisa los límites de la oferta.";
const CANTIDADES = "Revisa las cantidades y los valores de la oferta.";

/** Ten years. */
const DIAS_MAXIMOS = 3650;

const CLASES = CLASES_OFERTA_POS.map(({ id }) => id);
/**
 * An empty string passes, because the editor also sends the product fields that its class doesn't
 * use.
 */
const sku = z.string(PRODUCTOS).max(200, PRODUCTOS);
const numero = z.number(CANTIDADES);
/**
 * null passes as no limit; a number has to be whole and at least 1, so 0 is refused.
 */
const veces = z.number(LIMITES).int(LIMITES).min(1, LIMITES).nullable();

/** The editor sends all its fields whatever the class: only those of the class are looked at, below. */
const solicitud = z.object({
  id: idSchema.optional(),
  revision: z.number().default(0),
  nombre: z.string(NOMBRE).trim().min(2, NOMBRE).max(100, NOMBRE),
  descripcion: z.string().max(500, "La descripción no puede tener más de 500 caracteres."),
  activo: z.boolean(),
  combinable: z.boolean(),
  clase: z.enum(CLASES, "Selecciona el tipo de oferta."),
  fecha_inicio: z.string().refine(esDia, "Selecciona la fecha de inicio."),
  fecha_fin: z.string().refine((dia) => dia === "" || esDia(dia), "Selecciona la fecha final."),
  skus: z.array(sku, PRODUCTOS).max(500, PRODUCTOS),
  sku,
  skuRegalo: sku,
  porcentaje: numero,
  cadaUnidades: numero,
  unidadesRegalo: numero,
  niveles: z.array(z.object({ cantidad: numero, descuento: numero }), CANTIDADES).max(100, CANTIDADES),
  componentes: z.array(z.object({ sku, cantidad: numero }), PRODUCTOS).max(100, PRODUCTOS),
  precioCombo: numero,
  horaLimite: z.string(),
  diasSinCompra: numero,
  temporada: z.string().default("POS"),
  cajasIds: z.array(idSchema),
  listasPreciosIds: z.array(z.string()),
  maxCliente: veces,
  maxPedidos: veces,
  maxDia: veces,
  presupuesto: z.number(LIMITES).min(0.01, LIMITES).nullable(),
  retos: z.object({ cajero: metaSchema, cliente: metaSchema }),
});

export const guardarOferta = definirAccion("GUARDAR_OFERTA_POS", {
  permisos: [ADMINISTRAR],
  solicitud,
  async ejecutar(call, { id: editada, revision, ...enviada }) {
    // Without an id the offer is new and gets a random one; with an id it has to exist already.
    const id = editada ?? randomUUID();
    const guardada = editada ? await call.get("pos_ofertas", editada) : null;
    if (editada && !guardada) throw new Refusal("not-found", "La oferta ya no existe.");
    const antes = guardada && leerRegistro<OfertaGuardada>(id, guardada);
    // A new offer has to come with revision 0, an edited one with the stored number. If two
    // editors open revision 1, the first save makes it 2 and the second, still sending 1, is
    // refused.
    if (revision !== (antes?.revision ?? 0)) {
      throw new Refusal("failed-precondition", "Esta oferta cambió mientras la editabas. Ábrela de nuevo.");
    }
    exigirClase(enviada);
    // One whose products were withdrawn can at least be switched off.
    if (enviada.activo) await exigirProductos(call, enviada);
    // From here on the stored form is used, not what the editor sent.
    const estrategia = estrategiaDeOferta(enviada);
    // Asked with the new limits and the id under which uses are counted, so an edit can itself use
    // up an offer or open it again.
    const agotada = await agotamiento(call, { ...estrategia, id });
    const oferta = { revision: revision + 1, ...estrategia, agotada };
    const { errores } = validarEstrategia({ ...oferta, id });
    // The engine leaves out what it can't apply, without a word: then nobody would know why there is no discount.
    if (errores[0]) throw new Refusal("failed-precondition", errores[0]);

    const versionesRetos = {
      cajero: versionDeReto(antes, enviada.retos.cajero, "cajero"),
      cliente: versionDeReto(antes, enviada.retos.cliente, "cliente"),
    };
    // A limit that is reached by this change is so from now on: whoever was told his price before still pays it.
    const agotadaMs = antes?.agotada === agotada ? antes.agotadaMs : call.now;
    // agotadaMs is stored only beside a mark. While the mark stays the same its first moment is
    // kept, so saving again doesn't move it forward. A new offer has no former states to keep.
    call.set("pos_ofertas", id, {
      ...oferta,
      versionesRetos,
      ...(agotada !== null && agotadaMs !== undefined && { agotadaMs }),
      ...(antes && { anteriores: anterioresCon(antes, call.now) }),
    });
    return { comercial: { oferta: { ...oferta, id } }, updatedAtMs: call.moment, repetido: false };
  },
});

/** Every till loads them: no more are kept than somebody saves while a customer pays. */
const ANTERIORES = 5;

function anterioresCon(
  { anteriores = [], parametros: _delEditor, ...oferta }: OfertaGuardada,
  hastaMs: number,
): NonNullable<OfertaGuardada["anteriores"]> {
  // A former state is of use only as long as a sale agreed under it can still be on its way; older
  // ones are dropped at each save.
  const recientes = anteriores.filter((una) => una.hastaMs > hastaMs - VENTA_EN_CAMINO_MS);
  // The state being replaced goes last, so the cut drops the oldest: five recent ones and this one
  // make six, and the first goes. Its own anteriores were taken out above, or the history would
  // nest deeper with each save.
  return [...recientes, { hastaMs, oferta }].slice(-ANTERIORES);
}

function exigirClase(oferta: OfertaPosEditada): void {
  const exigir = (cumple: boolean, mensaje: string) => {
    if (!cumple) throw new Refusal("invalid-argument", mensaje);
  };
  const { niveles, porcentaje, fecha_inicio: inicio, fecha_fin: fin } = oferta;
  // Days are compared as text, year first. An empty end means no end, and an offer may start and
  // end on the same day.
  exigir(fin === "" || fin >= inicio, "La fecha final no puede ser anterior a la de inicio.");
  const conPorcentaje = ["DESCUENTO", "MADRUGON", "REACTIVACION"].includes(oferta.clase);
  // Written as "not of this class, or in order", so leftovers in fields of other classes refuse
  // nothing.
  exigir(!conPorcentaje || (porcentaje >= 0.01 && porcentaje <= 100), "El descuento va de 0,01 a 100 %.");
  exigir(oferta.clase !== "MADRUGON" || esHora(oferta.horaLimite), "Selecciona la hora límite.");
  exigir(!["COMBO", "KIT"].includes(oferta.clase) || esImporte(oferta.precioCombo), CANTIDADES);
  const dias = oferta.diasSinCompra;
  exigir(oferta.clase !== "REACTIVACION" || (Number.isInteger(dias) && dias <= DIAS_MAXIMOS), CANTIDADES);
  // Equal quantities collapse in the set: levels at 6 and 6 give size 1 against 2 levels, and the
  // offer is refused.
  const cantidades = new Set(niveles.map(({ cantidad }) => cantidad));
  exigir(
    oferta.clase !== "VOLUMEN" || cantidades.size === niveles.length,
    "Cada nivel necesita una cantidad distinta.",
  );
}

/** The products that an offer of its class rests on. */
function productosDeClase({
  clase,
  skus,
  sku: comprado,
  skuRegalo,
  componentes,
}: OfertaPosEditada): string[] {
  switch (clase) {
    case "DESCUENTO":
      return skus;
    case "VOLUMEN":
      return [comprado];
    case "BONIFICACION":
      // A gift may be more of the same.
      return comprado === skuRegalo ? [comprado] : [comprado, skuRegalo];
    case "COMBO":
    case "KIT":
      return componentes.map((parte) => parte.sku);
    // These two hang on the hour or on the client, not on products, so an empty list is right for
    // them.
    case "MADRUGON":
    case "REACTIVACION":
      return [];
  }
}

async function exigirProductos(call: Call, oferta: OfertaPosEditada): Promise<void> {
  // Keys are normalised before they are compared, so "ARROZ" and "arroz" count as the same product
  // twice and are refused.
  const skus = productosDeClase(oferta).map(claveSku);
  const productos = await leerProductos(call, skus);
  // A product without the activo field counts as sellable; only an explicit false rules it out.
  // every is also true for an empty list, hence the separate check for a discount without
  // products.
  const vendibles = skus.every((uno) => productos.has(uno) && productos.get(uno)?.activo !== false);
  const faltan = skus.length === 0 && oferta.clase === "DESCUENTO";
  if (vendibles && !faltan && new Set(skus).size === skus.length) return;
  throw new Refusal("failed-precondition", PRODUCTOS);
}

/** A challenge that is switched on or changed counts from there on. */
function versionDeReto(antes: OfertaGuardada | null, nuevo: MetaPos, quien: "cajero" | "cliente"): number {
  // A new offer has no old challenge to equal, so it starts at version 1. Going from 10 to 12
  // units raises the number and progress starts over; changing only the percentage of the offer
  // leaves it alone.
  const version = antes?.versionesRetos?.[quien] ?? 0;
  const viejo = antes?.retos?.[quien];
  const igual =
    viejo?.activo === nuevo.activo && viejo.metrica === nuevo.metrica && viejo.meta === nuevo.meta;
  return igual ? version : version + 1;
}
