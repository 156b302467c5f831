/*
 * Compares loyalty records that state the same fact in several places, and returns a sentence for
 * each mismatch. One pass starts from accounts, one from orders and one from programmes; they
 * share no state and read the books on their own. Movements are the measure for points, coupons
 * that for redemptions and reserved budget. The passes build their sums in maps first, then look
 * them up by account, order or programme.
 */
import type { CanjesContados, CuentaFidelizacion, CuponFidelizacion } from "#domain/fidelizacion/registros";
import { revisionesAbiertas } from "#domain/fidelizacion/revisiones";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { haVuelto, volvioTodo } from "#domain/pedidos/devoluciones";
import { aMilisegundos, aMilisegundosExactos, DIA_MS, type Dia, diaEnBogota } from "#domain/tiempo";
import { iguales, type Libros, type Relacion } from "./libros";

/** Points come from the movements of their account, and coupons hold the budget of their programme. */
export const puntos: Relacion = async (libros) => {
  const partes = await Promise.all([cuentas(libros), pedidos(libros), programas(libros)]);
  return partes.flat();
};

const cuponesDe = (libros: Libros) => libros.todos("fidelizacion_cupones");
const movimientosDe = (libros: Libros) => libros.todos("fidelizacion_movimientos");
/**
 * Must give the same text as the id of an account: cuentas looks up its sums by cuenta.id, and
 * with another format each lookup would fall back to 0 or undefined.
 */
const deCuenta = ({ programaId, clienteId }: Pick<CuentaFidelizacion, "programaId" | "clienteId">) =>
  `${programaId}_${clienteId}`;

async function cuentas(libros: Libros): Promise<string[]> {
  const rotas: string[] = [];
  const movimientos = await movimientosDe(libros);
  const ganados = sumarPor(movimientos, deCuenta, (movimiento) => movimiento.puntos);
  // A voided coupon counts neither as points spent nor as a redemption; an applied or expired one
  // still does.
  const vigentes = (await cuponesDe(libros)).filter(({ estado }) => estado !== "ANULADO");
  const canjeados = sumarPor(vigentes, deCuenta, (cupon) => cupon.puntos);
  const canjes = sumarPor(vigentes, deCuenta, () => 1);
  // Sorted into a copy, newest first, as input for revisionesAbiertas.
  const masNuevosPrimero = movimientos.toSorted(
    (uno, otro) => aMilisegundosExactos(otro.createdAt) - aMilisegundosExactos(uno.createdAt),
  );
  const revisiones = sumarPor(revisionesAbiertas(masNuevosPrimero), deCuenta, () => 1);
  for (const cuenta of await libros.todos("fidelizacion_cuentas")) {
    const { id } = cuenta;
    // Points in lots less the adjustment still pending: lots of 30 and 20 with 5 pending give 45,
    // which the movements must add up to.
    const enLotes = cuenta.lotes.reduce((suma, lote) => suma + lote.puntos, 0) - cuenta.ajustePendiente;
    const segunHistorial = ganados.get(id) ?? 0;
    // Points are forgotten a year after they expired, without a movement.
    const vida = aMilisegundos(cuenta.updatedAt) - aMilisegundos(cuenta.createdAt);
    // Excuses only a shortfall, and only where more than 365 days lie between creation and last
    // update. After 400 days, 80 points against a history of 100 pass, but 120 against 100 are
    // reported.
    const olvidados = vida > 365 * DIA_MS && enLotes < segunHistorial;
    if (!iguales(enLotes, segunHistorial) && !olvidados) {
      rotas.push(`La cuenta ${id} tiene ${enLotes} puntos, historial ${segunHistorial}.`);
    }
    if (cuenta.puntosCanjeados !== (canjeados.get(id) ?? 0)) {
      rotas.push(
        `La cuenta ${id} ha canjeado ${cuenta.puntosCanjeados} puntos, sus cupones ${canjeados.get(id)}.`,
      );
    }
    // The > binds tighter than !==, so the flag is compared with whether any review is open. An
    // account without the flag is therefore reported even when none is.
    if (cuenta.requiereRevision !== (revisiones.get(id) ?? 0) > 0) {
      rotas.push(
        `La cuenta ${id} dice ${cuenta.requiereRevision} a revisar, y espera ${revisiones.get(id)}.`,
      );
    }
    rotas.push(...canjesMalContados(`La cuenta ${id}`, cuenta, canjes.get(id)));
    rotas.push(...cuponesMalAnotados(cuenta, vigentes));
  }
  return rotas;
}

/** Coupons that have expired may still stand among those to be used, or not any more. */
function cuponesMalAnotados(cuenta: CuentaFidelizacion, cupones: readonly CuponFidelizacion[]): string[] {
  const { id, cuponesDisponibles } = cuenta;
  if (!cuponesDisponibles) return [];
  // The day of the account's last update is the limit, not today: the list can't know of what
  // expired later. Coupons that expire on that very day still count.
  const hoy = diaEnBogota(aMilisegundos(cuenta.updatedAt));
  // Sorting makes the order of the two lists irrelevant, while a code noted twice still shows as a
  // difference.
  const vigentes = (lista: readonly { codigo: string; vence: Dia }[]) =>
    lista
      .filter(({ vence }) => vence >= hoy)
      .map(({ codigo }) => codigo)
      .sort()
      .join();
  const anotados = vigentes(cuponesDisponibles);
  const libres = vigentes(cupones.filter((cupon) => deCuenta(cupon) === id && cupon.estado === "DISPONIBLE"));
  return anotados === libres ? [] : [`La cuenta ${id} anota los cupones "${anotados}" y son "${libres}".`];
}

/** Old records are counted at their next redemption. */
function canjesMalContados(quien: string, { canjes }: { canjes?: CanjesContados }, cupones = 0): string[] {
  return !canjes || canjes.total === cupones
    ? []
    : [`${quien} cuenta ${canjes.total} canjes y son ${cupones}.`];
}

async function pedidos(libros: Libros): Promise<string[]> {
  const rotas: string[] = [];
  // Sums by programme, client and order, so an accrual of 10 and a reversal of -10 leave 0. The
  // key is also the wording used in the messages, and must be built alike below.
  const porPedido = sumarPor(
    (await movimientosDe(libros)).filter(({ tipo }) => tipo === "ACUMULACION" || tipo === "REVERSION"),
    ({ programaId, pedidoId, clienteId }) => `${programaId} a ${clienteId} por ${pedidoId}`,
    (movimiento) => movimiento.puntos,
  );
  const aplicados = (await cuponesDe(libros)).filter(({ estado }) => estado === "APLICADO");
  const llevados = new Map(aplicados.map(({ codigo, pedidoId }) => [pedidoId, codigo]));
  const todos = await libros.todos("pedidos");
  const devoluciones = agruparPor(todos.filter(haVuelto), ({ pedidoOrigenId = "" }) => pedidoOrigenId);
  for (const pedido of todos) {
    const { id, clienteId, fidelizacionPuntos = {} } = pedido;
    // Who has given all of it back may use the reward again, while the order keeps its terms.
    const esLibre = volvioTodo(pedido, devoluciones.get(id) ?? []);
    // Once everything came back the order counts as having no coupon, so an applied coupon that
    // still names it is reported.
    const fidelizacionCupon = esLibre ? "" : (pedido.fidelizacionCupon ?? "");
    if (fidelizacionCupon !== (llevados.get(id) ?? "")) {
      rotas.push(`El pedido ${id} lleva el cupón "${fidelizacionCupon}", y lo tiene "${llevados.get(id)}".`);
    }
    // Taken out once compared, so that what remains after the loop belongs to orders that don't
    // exist.
    llevados.delete(id);
    for (const [programaId, anotado] of Object.entries(fidelizacionPuntos)) {
      const clave = `${programaId} a ${clienteId} por ${id}`;
      const segunHistorial = porPedido.get(clave) ?? 0;
      // Removed even when the points differ, or the same mismatch would be told again as a
      // surplus.
      porPedido.delete(clave);
      if (anotado.puntos !== segunHistorial) {
        rotas.push(`El pedido anota ${anotado.puntos} puntos de ${clave}, historial ${segunHistorial}.`);
      }
    }
  }
  // Left are movements for which no order notes points. They may stay if they cancel out, as those
  // of a deleted order do once all its points are reversed.
  for (const [clave, sobran] of porPedido) {
    if (sobran !== 0) rotas.push(`Sobran ${sobran} puntos de ${clave}.`);
  }
  for (const [id, codigo] of llevados) {
    rotas.push(`El cupón ${codigo} está en el pedido ${id}, que no existe.`);
  }
  return rotas;
}

async function programas(libros: Libros): Promise<string[]> {
  const vigentes = (await cuponesDe(libros)).filter(({ estado }) => estado !== "ANULADO");
  const dePrograma = ({ programaId }: CuponFidelizacion) => programaId;
  // Each coupon that isn't voided holds the full cap of its reward, used or not: two with a cap of
  // 5000 reserve 10000.
  const reservado = sumarPor(vigentes, dePrograma, ({ recompensa }) => recompensa.tope);
  const canjes = sumarPor(vigentes, dePrograma, () => 1);
  const rotas: string[] = [];
  for (const programa of await libros.todos("fidelizacion_programas")) {
    const { id, presupuestoReservado } = programa;
    if (!iguales(aNumero(presupuestoReservado), reservado.get(id) ?? 0)) {
      rotas.push(`El programa ${id} reserva ${presupuestoReservado}, sus cupones ${reservado.get(id) ?? 0}.`);
    }
    rotas.push(...canjesMalContados(`El programa ${id}`, programa, canjes.get(id)));
  }
  return rotas;
}
