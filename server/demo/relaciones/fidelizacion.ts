import type {
  CuentaFidelizacion,
  CuponFidelizacion,
  MovimientoFidelizacion,
  ProgramaFidelizacion,
} from "#domain/fidelizacion/registros";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { iguales, type Relacion, sumarPor } from "./libros";

/** Points come from the movements of their account, and coupons hold the budget of their programme. */
export const puntos: Relacion = async (libros) => {
  const movimientos = await libros.todos<MovimientoFidelizacion>("fidelizacion_movimientos");
  const programas = await libros.todos<ProgramaFidelizacion>("fidelizacion_programas");
  const vencen = new Set(
    programas.filter(({ acumulacion }) => acumulacion.caducidadDias > 0).map(({ id }) => id),
  );
  const ganados = sumarPor(
    movimientos,
    ({ programaId, clienteId }) => `${programaId}_${clienteId}`,
    (movimiento) => movimiento.puntos,
  );
  const porPedido = sumarPor(
    movimientos.filter(({ tipo }) => tipo === "ACUMULACION" || tipo === "REVERSION"),
    ({ programaId, pedidoId, clienteId }) => `${programaId} a ${clienteId} por ${pedidoId}`,
    (movimiento) => movimiento.puntos,
  );
  const rotas: string[] = [];
  for (const cuenta of await libros.todos<CuentaFidelizacion>("fidelizacion_cuentas")) {
    const enLotes = cuenta.lotes.reduce((suma, lote) => suma + lote.puntos, 0) - cuenta.ajustePendiente;
    const segunHistorial = ganados.get(cuenta.id) ?? 0;
    // Expired points leave no movement: such an account may only hold less than its history says.
    const cuadra =
      iguales(enLotes, segunHistorial) || (vencen.has(cuenta.programaId) && enLotes < segunHistorial);
    if (!cuadra) rotas.push(`La cuenta ${cuenta.id} tiene ${enLotes} puntos, historial ${segunHistorial}.`);
  }
  const cupones = await libros.todos<CuponFidelizacion>("fidelizacion_cupones");
  const llevados = new Map(
    cupones.filter(({ estado }) => estado === "APLICADO").map(({ codigo, pedidoId }) => [pedidoId, codigo]),
  );
  for (const { id, clienteId, fidelizacionPuntos = {}, fidelizacionCupon = "" } of await libros.todos<Pedido>(
    "pedidos",
  )) {
    if (fidelizacionCupon !== (llevados.get(id) ?? "")) {
      rotas.push(`El pedido ${id} lleva el cupón "${fidelizacionCupon}", y lo tiene "${llevados.get(id)}".`);
    }
    llevados.delete(id);
    for (const [programaId, anotado] of Object.entries(fidelizacionPuntos)) {
      const clave = `${programaId} a ${clienteId} por ${id}`;
      const segunHistorial = porPedido.get(clave) ?? 0;
      porPedido.delete(clave);
      if (anotado.puntos !== segunHistorial) {
        rotas.push(`El pedido anota ${anotado.puntos} puntos de ${clave}, historial ${segunHistorial}.`);
      }
    }
  }
  for (const [clave, sobran] of porPedido) {
    if (sobran !== 0) rotas.push(`Sobran ${sobran} puntos de ${clave}.`);
  }
  for (const [id, codigo] of llevados)
    rotas.push(`El cupón ${codigo} está en el pedido ${id}, que no existe.`);
  const reservado = sumarPor(
    cupones.filter(({ estado }) => estado !== "ANULADO"),
    ({ programaId }) => programaId,
    ({ recompensa }) => recompensa.tope,
  );
  for (const { id, presupuestoReservado } of programas) {
    if (!iguales(aNumero(presupuestoReservado), reservado.get(id) ?? 0)) {
      rotas.push(`El programa ${id} reserva ${presupuestoReservado}, sus cupones ${reservado.get(id) ?? 0}.`);
    }
  }
  return rotas;
};
