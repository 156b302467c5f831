/*
 * Checks a till's cart before payment and then sells it. Both actions read the till through
 * leerCajaPropia, load customer, prices and offers with abrirTienda, and work out the uses of each
 * offer with usosDeVenta. The sale then goes on in a fixed order, because each step feeds the
 * next: shift, agreed review, payment, offers, invoice number, goals, order, shift totals, till
 * movement. Amounts come from the reviewed sale, so the total charged is the one worked out here.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { nombreALaVista } from "#domain/clientes/cliente";
import type { Fields } from "#domain/documents";
import type { Pedido } from "#domain/pedidos/pedido";
import { claveSku } from "#domain/productos/producto";
import { beneficioDeOferta } from "#domain/punto-venta/avance";
import { bodegaDeCaja, normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { MEDIOS_DE_PAGO, porMedio } from "#domain/punto-venta/medios";
import { cuentaDeMedio, importesDePago, nombreDePago, revisarPago } from "#domain/punto-venta/pago";
import { clavesDePrecio, precioEnLista } from "#domain/punto-venta/precioVenta";
import { listaDeVenta, revisarVenta, type VentaRevisada } from "#domain/punto-venta/revisionVenta";
import type { PagoPos, PagoPuntoVenta } from "#domain/punto-venta/turno";
import { sumarAlTurno, type Turno } from "#domain/punto-venta/turnoAbierto";
import { comoRegistro } from "#domain/registro";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { aMilisegundos, diaEnBogota, horaEnBogota, instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { productosGuardados } from "../../steps/inventario";
import { numerarFactura } from "../../steps/numeracion";
import { guardarPedido } from "../../steps/pedidos";
import { exigirUsos, usarOfertas } from "../../steps/usosDeOfertas";
import { avisarEnCajas } from "../../steps/ventasDeCaja";
import type { Call } from "../function";
import { idOpcional, idSchema } from "../payload";
import { definirAccion } from "./accion";
import { momentosDeVenta, revisarAcordada } from "./acordada";
import {
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  exigirTurno,
  guardarTurno,
  leerCajaPropia,
} from "./caja";
import { anotarTraslados } from "./diferencias";
import { importePos } from "./esquemas";
import { recordarVenta } from "./lecturasDeVenta";
import { avanzarMetas } from "./metas";
import { abrirTienda, type TiendaAbierta } from "./tienda";
import { seguirTope } from "./tope";
import { retomarTurnoContado } from "./turnoContado";

const REVISA = "Revisa los productos de la venta.";
const numero = z.number(REVISA);

/** Only what the cashier has chosen is read of a line, and what he was shown: the rest is worked out here. */
const linea = z.object(
  {
    sku: idSchema,
    nombre: z.string().optional(),
    precio: numero,
    unidades: numero,
    descuento_manual: numero.optional(),
    subtotal: numero,
    esBonificacion: z.boolean().optional(),
    oferta_aplicada_id: idOpcional.optional(),
    oferta_nombre: z.string().optional(),
    componentes: z
      .array(z.object({ sku: idSchema, nombre: z.string().optional() }), REVISA)
      .max(200, REVISA)
      .optional(),
  },
  REVISA,
);

/**
 * Shared by both actions, so the cart asked about before payment and the cart sold are parsed by
 * the same rules.
 */
const seleccion = {
  cajaId: idSchema,
  clienteId: idOpcional.optional(),
  listaPrecioId: z.string().max(200).optional(),
  items: z.array(linea, REVISA).max(1000, REVISA),
};

/** What a till asks before the customer pays: others may have bought by the same offer meanwhile. */
export const revisar = definirAccion("REVISAR_VENTA", {
  permisos: ["pos:vender"],
  solicitud: z.object(seleccion),
  // The cart is reviewed as things stand now, with no agreed or paid moment. An empty answer means
  // that nothing along the way refused.
  async ejecutar(call, venta) {
    const tienda = await abrirTienda(call, await leerCajaPropia(call, venta.cajaId), venta);
    const usos = usosDeVenta(call, revisarVenta(venta.items, tienda), tienda);
    await exigirUsos(call, usos, compradorDe(tienda)?.id ?? null);
    return {};
  },
});

/** Sells what is in the cart: the invoice, the goods, the money and all that follows from them, in one go. */
export const vender = definirAccion("VENDER", {
  permisos: ["pos:vender"],
  solicitud: z.object({
    ...seleccion,
    pago: z.object({
      // A page that is older than a means of payment doesn't send it.
      ...porMedio(MEDIOS_DE_PAGO, "medio", () => importePos.default(0)),
      entregado: importePos,
      referencia: z.string().default(""),
    }),
    acordadaMs: z.number().optional(),
    pagadaMs: z.number().optional(),
  }),
  async ejecutar(call, venta) {
    const caja = await leerCajaPropia(call, venta.cajaId);
    // The moment of payment counts first, and the moment of agreement stands in when the page sent
    // none.
    const contado = await retomarTurnoContado(call, caja, venta.pagadaMs ?? venta.acordadaMs);
    // A resumed count brings its own shift, so the checks in exigirTurnoDeVenta, on an active till
    // and on the time of payment, run only when there is none.
    const turno = contado?.turno ?? (await exigirTurnoDeVenta(call, caja, venta.pagadaMs));
    const tiendaDeHoy = await abrirTienda(call, caja, venta);
    const momentos = momentosDeVenta(call, venta, turno);
    // The store that comes back with the review replaces tiendaDeHoy from here on. Offers, prices
    // and customer must be read from the same store the total was reviewed against, or the uses
    // recorded would not match the sale.
    const { tienda, revisada } = await revisarAcordada(call, venta.items, tiendaDeHoy, momentos);
    const { actor } = call;
    // The payment is held against the reviewed total, and the actor's permissions are passed as a
    // function for revisarPago to ask as needed.
    const pago = revisarPago(venta.pago, revisada.total, { caja, puede: (permiso) => actor.holds(permiso) });
    const usos = usosDeVenta(call, revisada, tienda);
    await usarOfertas(call, usos, compradorDe(tienda)?.id ?? null, momentos.acordada);

    const numeracion = normalizarConfiguracionCaja(caja).facturacion.numeracionId;
    // Taken after the cart, the payment and the offers have passed, so a refusal in those steps
    // comes before a number is asked for. Both the order and the till movement carry it.
    const { facturaNum, numeraciones } = await numerarFactura(call, numeracion);
    // Has to run before the order is built, since the order keeps these advances in puntoVenta.
    const avances = await avanzarMetas(call, {
      caja,
      items: revisada.items,
      ofertas: usos.map(({ oferta }) => oferta),
      cliente: compradorDe(tienda),
      hoy: diaEnBogota(call.now),
    });
    recordarVenta(caja.id, { sesionId: turno.id, avances });
    const puntoVenta: PagoPuntoVenta = {
      cajaId: caja.id,
      cajaNombre: caja.nombre,
      sesionId: turno.id,
      pago,
      usuarioId: actor.userId,
      usuarioNombre: actor.nombre,
      bodegaId: bodegaDeCaja(caja),
      cuentas: porMedio(MEDIOS_DE_PAGO, "medio", (fila) => cuentaDeMedio(caja, fila)),
      mostrador: tienda.cliente.registrado === null,
      avances,
      usos: usos.map(({ oferta: _oferta, ...uso }) => uso),
    };
    // Must precede the till movement and the answer, which use the saved order's id, customer name
    // and inventarioFuera.
    const pedido = await guardarPedido(
      call,
      null,
      {
        ...pedidoDeVenta(call, revisada, tienda),
        facturaNum,
        puntoVenta,
        formaDePagoNombre: nombreDePago(pago),
      },
      { origen: "POS", exigirExistencias: false },
    );
    const despues = cobrar(call, turno, pago, revisada.total);
    // In a resumed count the movement is dated one millisecond before the call, so it sorts ahead
    // of anything stamped with the call's own time.
    const movimiento = anotarEnCaja(call, caja, {
      tipo: "VENTA",
      sesionId: turno.id,
      importe: revisada.total,
      pedidoId: pedido.id,
      facturaNum,
      clienteNombre: pedido.clienteNombre ?? "",
      ...(contado && { fecha: instanteEnBogota(call.now - 1) }),
    });
    anotarTraslados(call, movimiento, entradas(caja, pago));
    // A resumed count is squared again with the new totals and may hand back another state of till
    // and shift. Otherwise the till stays as read and only the shift has changed.
    const cambios = contado ? await contado.cuadrar(despues) : { caja, sesion: despues };
    // Compares the shift before and after the sale, so turno must still hold the totals from
    // before cobrar.
    if (!contado) await seguirTope(call, caja, { antes: turno, despues });
    await avisarEnCajas(call, cambios.caja, cambios.sesion);
    return {
      ...confirmar(call, { ...cambios, movimiento }),
      ...(await registrosCambiados(call, pedido.id, pedido.inventarioFuera ?? {})),
      numeraciones,
      pedidoId: pedido.id,
      numeroFactura: facturaNum,
    };
  },
});

/** A page's clock may be a little behind the server's. */
const MARGEN_MS = 60_000;

/**
 * Without a time of payment the sale counts as paid now.
 */
async function exigirTurnoDeVenta(call: Call, caja: CajaGuardada, pagadaMs = call.now): Promise<Turno> {
  if (!caja.activa) throw new Refusal("failed-precondition", "Esta caja está inactiva.");
  const turno = await exigirTurno(call, caja, {
    sinTurno: "Abre la caja antes de vender.",
    tambienSupervisor: false,
  });
  // Its money was left over in an earlier count, and would be missing in this one.
  if (pagadaMs < aMilisegundos(turno.openedAt) - MARGEN_MS) {
    // The comparison is strict, so exactly one minute early still passes: a shift opened at
    // 10:00:00 takes a payment from 9:59:00 and refuses one from 9:58:59.
    throw new Refusal("failed-precondition", "Esta venta se pagó en un turno anterior, que ya se contó.");
  }
  return turno;
}

/** What the sale takes of each of its offers. */
function usosDeVenta(call: Call, { items, ofertas }: VentaRevisada, tienda: TiendaAbierta) {
  const claves = clavesDePrecio(listaDeVenta(tienda), tienda.listas);
  // A product absent from the store is priced from an empty record instead of breaking the
  // calculation.
  const precioDe = (sku: string) => precioEnLista(tienda.productos.get(claveSku(sku)) ?? {}, claves);
  return ofertas.flatMap(({ id }) => {
    const oferta = tienda.ofertas.get(id);
    const suyas = items.filter((item) => item.oferta_aplicada_id === id);
    const beneficio = beneficioDeOferta(suyas, precioDe);
    // An offer the store doesn't hold yields an empty array, which flatMap drops, so it leaves no
    // use. The day is that of the call in Bogotá, even for a sale agreed earlier.
    return oferta ? [{ ofertaId: id, dia: diaEnBogota(call.now), beneficio, oferta }] : [];
  });
}

/**
 * Null for a counter sale: the counter customer is no buyer to count offers or goals against,
 * though pedidoDeVenta does put it on the order.
 */
function compradorDe({ cliente: { registrado } }: TiendaAbierta): { id: string; nombre: string } | null {
  return registrado && { id: registrado.id, nombre: nombreALaVista(registrado) };
}

/** Paid and taken away: it waits for no delivery and owes nothing. */
function pedidoDeVenta(
  { actor, now }: Call,
  { items, total }: VentaRevisada,
  { cliente: { registrado, mostrador } }: TiendaAbierta,
): Pedido & { id: string } {
  // With neither a registered nor a counter customer, the id, channel and city are left as empty
  // strings.
  const cliente = registrado ?? mostrador;
  return {
    id: randomUUID(),
    items,
    total,
    estado: "ENTREGADO",
    num_ediciones: 0,
    clienteId: cliente?.id ?? "",
    clienteNombre: nombreALaVista(cliente ?? {}),
    canal: cliente?.canal ?? "",
    ciudad: cliente?.ciudad ?? "",
    vendedorId: actor.userId,
    creadoPorId: actor.userId,
    userId: actor.userId,
    vendedorNombre: actor.nombre,
    creadoPor: actor.nombre,
    creadoPorNombre: actor.nombre,
    fecha: diaEnBogota(now),
    hora: horaEnBogota(now),
  };
}

function cobrar(call: Call, turno: Turno, pago: PagoPos, total: number): Turno {
  // These are increments, not new totals: a sale of 50000 goes in as totalVentas 50000 and ventas
  // 1, beside the amounts of each means of payment.
  const sumado = sumarAlTurno(turno, { ...importesDePago(pago), totalVentas: total, ventas: 1 });
  const despues = { ...sumado, ultimaVentaMs: call.moment };
  guardarTurno(call, despues);
  return despues;
}

function entradas(caja: CajaGuardada, pago: PagoPos) {
  const importes = importesDePago(pago);
  // Gives one entry for each means of payment, without filtering by amount. A sale of 50000 paid
  // as 30000 and 20000 debits those sums to the accounts of their two means, both against
  // CUENTA_CLIENTES.
  return MEDIOS_DE_PAGO.map((fila) => ({
    cuentaDebe: cuentaDeMedio(caja, fila),
    cuentaHaber: CUENTA_CLIENTES,
    importe: importes[fila.medio],
  }));
}

/** The order, and the products whose stock it has moved, whole: tills take them over as they are. */
export async function registrosCambiados(
  call: Call,
  pedidoId: string,
  movidos: { [sku: string]: unknown },
): Promise<{ pedido: Pedido & { id: string }; productos: { id: string; data: Fields }[] }> {
  // Read by id after the save, so the till receives the stored record and not the object built for
  // the sale. Of movidos only the keys matter: they are the SKUs whose products are sent back, and
  // an empty object asks for none.
  const pedido = await call.get("pedidos", pedidoId);
  return {
    pedido: comoRegistro<Pedido>(pedidoId, pedido ?? {}),
    productos: await productosGuardados(call, Object.keys(movidos)),
  };
}
