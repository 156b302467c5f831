import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { DocumentRecord } from "#domain/documents";
import type { Pedido } from "#domain/pedidos/pedido";
import type { Caja } from "#domain/punto-venta/caja";
import { efectivoEnCaja, type Turno } from "#domain/punto-venta/turnoAbierto";
import { comoRegistro } from "#domain/registro";
import { valorarCarrito } from "../demo/carrito";
import { enEfectivo, type Mostrador } from "./mostrador";
import type { Person } from "./testCompany";

type Azar = ReturnType<typeof azarCon>;

/** Something that somebody asks for at a till. */
export interface Operacion {
  quien: Person;
  solicitud: { accion: string; [campo: string]: unknown };
}

interface Vista {
  cajas: Caja[];
  turnos: Map<string, Turno>;
  ventas: (Pedido & { id: string })[];
  ofertas: string[];
}

export async function mirarCajas({ store }: Mostrador): Promise<Vista> {
  const leer = async <Registro extends object>(documentos: Promise<DocumentRecord<Registro>[]>) =>
    (await documentos).map(({ id, data }) => comoRegistro(id, data));
  return {
    cajas: await leer(store.query({ collection: "pos_cajas" })),
    turnos: new Map(
      (await leer(store.query({ collection: "pos_sesiones" }))).map((turno) => [turno.id, turno]),
    ),
    ventas: (await leer(store.query({ collection: "pedidos" }))).filter(({ puntoVenta }) => puntoVenta),
    ofertas: (await leer(store.query({ collection: "pos_ofertas" }))).map(({ id }) => id),
  };
}

/** What may happen next at one of the tills: sensible for the most part, and now and then what must be refused. */
export async function enCajaAlAzar(tienda: Mostrador, vista: Vista, azar: Azar): Promise<Operacion> {
  const caja = vista.cajas[azar(vista.cajas.length)];
  if (!caja) throw new Error("There is no till.");
  const personas = [tienda.cajera, tienda.otraCajera, tienda.supervisora, tienda.otraSupervisora];
  const alguien = personas[azar(personas.length)] ?? tienda.cajera;
  const turno = vista.turnos.get(caja.sesionActual ?? "");
  const suyo = personas.find(({ userId }) => userId === turno?.usuarioId) ?? alguien;
  const quien = azar(10) === 0 ? alguien : suyo;
  const pedir = (accion: string, campos: object, otro = quien): Operacion => ({
    quien: otro,
    solicitud: { accion, requestId: randomUUID(), cajaId: caja.id, ...campos },
  });
  const { controlCaja } = caja.configuracion;
  const contar = (importe: number) => [
    { valor: 0.01, cantidad: Math.round((importe % 1_000) * 100) },
    { valor: 1_000, cantidad: Math.floor(importe / 1_000) },
  ];

  if (!turno) {
    if (caja.relevoPendiente && azar(4) === 0) {
      const sesionAnteriorId = caja.relevoPendiente.sesionId;
      return pedir("CANCELAR_RELEVO", { motivo: "Nadie vino", sesionAnteriorId }, tienda.supervisora);
    }
    const base = caja.basePendiente ?? 1_000 * azar(100);
    return pedir("ABRIR", {
      base: azar(10) === 0 ? base + 500 : base,
      aceptarRelevo: true,
      conteo: contar(base),
    });
  }
  if (turno.cierrePendiente) {
    const { solicitudId } = turno.cierrePendiente;
    const revisora = azar(2) === 0 ? tienda.supervisora : tienda.otraSupervisora;
    return pedir("RESOLVER_CIERRE", { solicitudId, aprobar: azar(3) > 0, motivo: "Revisado" }, revisora);
  }
  const suerte = azar(100);
  if (suerte < 60) {
    const venta = await ventaAlAzar(tienda, vista, caja, azar);
    return pedir("VENDER", venta);
  }
  if (suerte < 72) {
    const deCaja = vista.ventas.filter(({ puntoVenta }) => puntoVenta?.cajaId === caja.id);
    const pedidoId = deCaja[azar(deCaja.length)]?.id ?? "X";
    return pedir("DEVOLVER", { pedidoId, motivo: "Salió malo", confirmarReembolso: true });
  }
  if (suerte < 88) {
    const tipo = azar(2) === 0 ? "INGRESO" : "RETIRO";
    const importe = azar(5_000_000) / 100;
    return pedir("MOVIMIENTO", {
      tipo,
      importe,
      motivo: "Cambio",
      contrapartida: azar(8) === 0 ? "111020" : "1110",
    });
  }
  const falta = azar(3) === 0 ? azar(3_000) : 0;
  const contado = Math.max(0, Math.round((efectivoEnCaja(turno) - falta) * 100) / 100);
  return pedir("CERRAR", {
    contado,
    observacion: "Contado dos veces",
    paraRelevo: controlCaja.relevo && azar(2) === 0,
    baseConservar: Math.min(contado, 20_000),
    conteo: contar(contado),
    cuadres: {
      transferencia: turno.transferencia - turno.devolucionesTransferencia + (azar(4) === 0 ? 100 : 0),
      tarjeta: turno.tarjeta - turno.devolucionesTarjeta,
    },
  });
}

async function ventaAlAzar(
  tienda: Mostrador,
  { ofertas }: Vista,
  { id: cajaId }: Caja,
  azar: Azar,
): Promise<object> {
  const skus = ["ARROZ", "ACEITE", "JABON"].filter(() => azar(2) === 0);
  const lineas = skus.map((sku) => ({ sku, qty: azar(5) === 0 ? (1 + azar(40)) / 8 : 1 + azar(12) }));
  const elegidas = ofertas.filter(() => azar(4) === 0);
  const combos = Object.fromEntries(elegidas.map((id) => [id, 1 + azar(3)]));
  const clienteId = azar(3) === 0 ? `C${1 + azar(3)}` : "";
  const { total, ...venta } = await valorarCarrito(tienda.store, {
    cajaId,
    lineas,
    ofertas: elegidas,
    combos,
    clienteId,
    ahora: Date.now(),
    listaPrecioId: clienteId ? "" : "lista-1",
  });
  const tarjeta = azar(3) === 0 ? Math.round((total * 100) / (1 + azar(3))) / 100 : 0;
  const efectivo = Math.round((total - tarjeta) * 100) / 100;
  const pago = enEfectivo(efectivo, {
    tarjeta,
    referencia: tarjeta > 0 ? "Voucher 55" : "",
    entregado: efectivo > 0 ? efectivo + 1_000 * azar(3) : 0,
  });
  return { ...venta, pago };
}
