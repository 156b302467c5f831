import type { Pedido } from "../pedidos/pedido";
import { RuleFailure } from "../ruleFailure";
import { type Dia, diasEntre, sumarDias } from "../tiempo";
import type { LineaFidelizable } from "./lineas";
import { calcularDescuentoRecompensa } from "./recompensa";
import type { CuponFidelizacion, RecompensaFidelizacion } from "./registros";

/** A coupon's state as people see it. That it has expired is never stored: an expired one can still be cancelled. */
export function estadoDeCupon(
  cupon: Pick<CuponFidelizacion, "estado" | "vence">,
  hoy: Dia,
): CuponFidelizacion["estado"] | "VENCIDO" {
  return cupon.estado === "DISPONIBLE" && cupon.vence < hoy ? "VENCIDO" : cupon.estado;
}

/** Without letters and digits that look alike: codes are read out and typed at a counter. */
const ALFABETO = "ABCDEFGHJKMNPQRSTUVWXYZ23456789";

/** `azar` gives a whole number from 0 to below its limit; it must be hard to guess. */
export function codigoDeCupon(azar: (limite: number) => number): string {
  return Array.from({ length: 10 }, () => ALFABETO[azar(ALFABETO.length)]).join("");
}

export function normalizarCodigoCupon(codigo: string): string {
  return codigo.trim().toUpperCase();
}

interface Factura {
  /** Empty while the order doesn't exist yet. */
  pedidoId: string;
  facturaNum?: string;
  clienteId: string;
  lineas: readonly LineaFidelizable[];
  total: number;
}

/**
 * The reward of a coupon, and its discount on an order. One already applied to this very order stays good, also when its
 * last day has passed since.
 */
export function beneficioDeCupon(
  cupon: CuponFidelizacion | null,
  factura: Factura,
  hoy: Dia,
): { descuento: number; recompensa: RecompensaFidelizacion } {
  if (cupon?.clienteId !== factura.clienteId) {
    throw new RuleFailure("El cupón no corresponde a este cliente.");
  }
  const aplicadoAqui =
    cupon.estado === "APLICADO" && factura.pedidoId !== "" && cupon.pedidoId === factura.pedidoId;
  if (!aplicadoAqui) {
    const estado = estadoDeCupon(cupon, hoy);
    if (estado === "VENCIDO") throw new RuleFailure("El cupón venció.");
    if (estado !== "DISPONIBLE") throw new RuleFailure("El cupón no está disponible.");
  }
  const { recompensa } = cupon;
  return { recompensa, descuento: calcularDescuentoRecompensa(recompensa, factura.lineas, factura.total) };
}

type CamposCupon = Required<
  Pick<Pedido, "fidelizacionCupon" | "fidelizacionRecompensa" | "descuentoFidelizacion">
>;

export interface CambioDeCupon {
  codigo: string;
  cambios: Pick<
    CuponFidelizacion,
    "estado" | "pedidoId" | "facturaNum" | "descuentoAplicado" | "aplicadoEl" | "vence"
  >;
}

export interface CuponEnPedido {
  /** What the order takes over. */
  pedido: CamposCupon;
  /** What changes on the coupons: the one released, the one applied. */
  cupones: CambioDeCupon[];
}

/**
 * What becomes of coupons when an order is saved with one, with another or without any. `anterior` is the coupon
 * that the order carried, `cupon` the one it is to carry now: null for none.
 */
export function ponerCuponEnPedido(
  anterior: CuponFidelizacion | null,
  cupon: CuponFidelizacion | null,
  factura: Factura,
  hoy: Dia,
): CuponEnPedido {
  const liberados = anterior && anterior.codigo !== cupon?.codigo ? [liberarCupon(anterior, hoy)] : [];
  if (!cupon) {
    const pedido = { fidelizacionCupon: "", fidelizacionRecompensa: null, descuentoFidelizacion: 0 };
    return { pedido, cupones: liberados };
  }
  const { descuento } = beneficioDeCupon(cupon, factura, hoy);
  return {
    pedido: {
      fidelizacionCupon: cupon.codigo,
      fidelizacionRecompensa: cupon.recompensa,
      descuentoFidelizacion: descuento,
    },
    cupones: [
      ...liberados,
      aplicarCupon(
        cupon,
        { id: factura.pedidoId, facturaNum: factura.facturaNum, descuentoFidelizacion: descuento },
        hoy,
      ),
    ],
  };
}

export function aplicarCupon(
  { codigo, estado, aplicadoEl, vence }: Cupon,
  { id, facturaNum = "", descuentoFidelizacion = 0 }: Pedido & { id: string },
  hoy: Dia,
): CambioDeCupon {
  const desde = (estado === "APLICADO" && aplicadoEl) || hoy;
  return {
    codigo,
    cambios: {
      estado: "APLICADO",
      pedidoId: id,
      facturaNum,
      descuentoAplicado: descuentoFidelizacion,
      aplicadoEl: desde,
      vence,
    },
  };
}

/**
 * Back to the client, with as many whole days as he had left when he used it: he has paid for it, and nothing came of his
 * order.
 */
export function liberarCupon({ codigo, aplicadoEl = "", vence }: Cupon, hoy: Dia): CambioDeCupon {
  const dias = aplicadoEl === "" ? 0 : diasEntre(aplicadoEl, hoy);
  return {
    codigo,
    cambios: {
      estado: "DISPONIBLE",
      pedidoId: "",
      facturaNum: "",
      descuentoAplicado: 0,
      aplicadoEl: "",
      vence: dias > 0 ? sumarDias(vence, dias + 1) : vence,
    },
  };
}

type Cupon = Pick<CuponFidelizacion, "codigo" | "estado" | "aplicadoEl" | "vence">;
