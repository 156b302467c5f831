/*
 * Adds a till to the test company: a client for sales over the counter, two cashiers, two
 * supervisors, and a typed way to act at a register. A test opens it with `openMostrador`, makes a
 * register with `configurar`, and passes the id it gets to further calls of `operar`. Both go
 * through the one server function `operarPuntoVenta`. The helpers at the end build what a page
 * would send: the form of a register, a line of the cart and a payment.
 */
import { randomUUID } from "node:crypto";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { PERMISOS_DE_COBRO } from "#domain/permisos/permisos";
import { cajaVacia, type DatosCaja } from "#domain/punto-venta/caja";
import type {
  AccionPuntoVenta,
  PagoEnviado,
  RespuestaPuntoVenta,
  SolicitudPuntoVenta,
} from "#domain/punto-venta/funciones";
import { NADA } from "#domain/punto-venta/medios";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { type Distribuidora, openDistribuidora, type PRECIOS, unaLinea } from "./distribuidora";
import type { Person, TestCompany } from "./testCompany";

/** What a cashier may do in tests. */
export const DERECHOS_DE_CAJERO: readonly string[] = [
  "pos:ver",
  "pos:vender",
  "pos:abrir",
  "pos:cerrar",
  "pos:ingresos",
  "pos:retiros",
  "pos:devolver",
  "pos:historial",
  "pos:reimprimir",
  ...PERMISOS_DE_COBRO,
];

/** The same company with a till, and with people who work at it. */
export interface Mostrador extends Distribuidora {
  cajera: Person;
  otraCajera: Person;
  supervisora: Person;
  otraSupervisora: Person;
  /** Does something at a till as that person; writes get an id of their own unless they bring one. */
  operar<Accion extends AccionPuntoVenta>(
    quien: Person | null,
    solicitud: Enviada<Accion>,
  ): Promise<RespuestaPuntoVenta<Accion>>;
  /** Makes a register; answers its id. */
  configurar(datos?: CambiosDeCaja): Promise<string>;
}

/**
 * The request of one action, with `requestId` made optional. `accion` is taken out and put back as
 * the bare type parameter, so that the action a test writes decides the other fields and the type
 * of the answer.
 */
type Enviada<Accion extends AccionPuntoVenta> = { accion: Accion; requestId?: string } & Omit<
  SolicitudPuntoVenta<Accion>,
  "requestId" | "accion"
>;

/**
 * Partial on two levels, so a test names just the one setting it is about; `unaCaja` fills in the
 * rest.
 */
export type CambiosDeCaja = Partial<Omit<DatosCaja, "configuracion">> & {
  configuracion?: {
    [Seccion in keyof DatosCaja["configuracion"]]?: Partial<DatosCaja["configuracion"][Seccion]>;
  };
};

export async function openMostrador(empty?: TestCompany): Promise<Mostrador> {
  const empresa = await openDistribuidora(empty);
  const { write, call } = empresa;
  // `unaCaja` names this id as the default client of a register, so the two have to change
  // together.
  await write("clientes", "MOSTRADOR", { codigo: "MOSTRADOR", nombre: "Consumidor final", activo: true });
  const rol = { tipo: "POS", posVersion: 2, descuentoMaximo: 10 };
  const cajera = await empresa.addPerson({
    userId: "caro",
    roleId: "cajero",
    permissions: DERECHOS_DE_CAJERO,
    rol,
  });
  // Shares the role of the first cashier; permissions and `rol` are passed only with that first
  // call, which therefore comes before this one. The supervisors are added in the same way.
  const otraCajera = await empresa.addPerson({ userId: "cira", roleId: "cajero" });
  // Has all that a cashier may do and two permissions more, but the same maximum discount of 10.
  const supervisora = await empresa.addPerson({
    userId: "sara",
    roleId: "jefe-caja",
    rol,
    permissions: [...DERECHOS_DE_CAJERO, "pos:administrar", "pedidos:editar_descuentos"],
  });
  const otraSupervisora = await empresa.addPerson({ userId: "sol", roleId: "jefe-caja" });

  async function operar<Accion extends AccionPuntoVenta>(
    quien: Person | null,
    solicitud: Enviada<Accion>,
  ): Promise<RespuestaPuntoVenta<Accion>> {
    // The request is spread over the new id, so a test that brings its own can repeat a request. A
    // `requestId` that is present but undefined would win as well.
    const respuesta = await call(quien, "operarPuntoVenta", { requestId: randomUUID(), ...solicitud });
    // As a page does: the server keeps its side of the table.
    return respuesta as unknown as RespuestaPuntoVenta<Accion>;
  }

  return {
    ...empresa,
    cajera,
    otraCajera,
    supervisora,
    otraSupervisora,
    operar,
    async configurar(datos = {}) {
      // Sent by the supervisor, since "pos:administrar" isn't among the cashiers' permissions. The
      // empty `cajaId` stands for a register that doesn't exist yet; the answer brings its id.
      const { cajaId = "" } = await operar(supervisora, {
        accion: "CONFIGURAR",
        cajaId: "",
        ...unaCaja(datos),
      });
      return cajaId;
    },
  };
}

/** What the form of a register sends. */
export function unaCaja({ configuracion = {}, ...datos }: CambiosDeCaja = {}): DatosCaja {
  const vacia = cajaVacia.configuracion;
  // Later spreads win: the empty register, then the defaults for tests, then the caller's values.
  // `configuracion` is kept out of `datos`, or a partial one would replace all sections. With
  // `pagos: { tarjeta: false }` cards are off, and transfers stay on. A section that is added to
  // the type needs a line of its own here, or changes to it are dropped.
  return {
    ...cajaVacia,
    nombre: "Caja 1",
    cuentaEfectivo: CUENTAS_DEL_MOSTRADOR.caja,
    cuentaTransferencia: "1110",
    cuentaTarjeta: CUENTAS_DEL_MOSTRADOR.tarjeta,
    ...datos,
    configuracion: {
      ...vacia,
      ventas: { ...vacia.ventas, clientePredeterminadoId: "MOSTRADOR", ...configuracion.ventas },
      pagos: { ...vacia.pagos, transferencia: true, tarjeta: true, ...configuracion.pagos },
      metas: { ...vacia.metas, ...configuracion.metas },
      facturacion: { ...vacia.facturacion, ...configuracion.facturacion },
      controlCaja: { ...vacia.controlCaja, ...configuracion.controlCaja },
      impresion: { ...vacia.impresion, ...configuracion.impresion },
    },
  };
}

/** A line of the cart as the till has priced it. */
export function unaVenta(
  sku: keyof typeof PRECIOS,
  unidades: number,
  campos: Partial<LineaPedido> = {},
): LineaPedido {
  // `campos` comes last, so a test can replace the name and both discounts.
  return unaLinea(sku, unidades, { nombre: sku, descuento_manual: 0, descuento: 0, ...campos });
}

/** Paid in cash, to the peso. */
export function enEfectivo(efectivo: number, pago: Partial<PagoEnviado> = {}): PagoEnviado {
  // What is handed over equals what is paid unless `pago` says otherwise: 18,000 with `entregado:
  // 20_000` leaves 2,000 to give back.
  return { ...NADA, efectivo, entregado: efectivo, referencia: "", ...pago };
}
