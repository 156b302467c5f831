import { randomUUID } from "node:crypto";
import type { MovimientoSaldoFavor } from "#domain/cartera/registros";
import type { Cliente } from "#domain/clientes/cliente";
import { canjearRecompensa } from "#domain/fidelizacion/canje";
import { cuentaNueva, idDeCuenta } from "#domain/fidelizacion/cuenta";
import { revisarPrograma } from "#domain/fidelizacion/programa";
import type { CuentaFidelizacion, ProgramaFidelizacion } from "#domain/fidelizacion/registros";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { anotarMovimiento, inscribir } from "../steps/cuentasFidelizacion";
import { cambiarSaldoFavor } from "../steps/saldoFavor";
import type { Empresa } from "./empresa";

/** What single clients may pay with besides money, each made when its order needs it. */

/** A client pays in advance. */
export async function recibirAnticipo(empresa: Empresa, clienteId: string, anticipo: number): Promise<void> {
  await empresa.escribir(empresa.usuario("saldos"), async (call) => {
    call.create("saldos_favor_movimientos", randomUUID(), {
      ...{ clienteId, anticipo, delta: anticipo, tipo: "ANTICIPO" },
      ...{ motivo: "Anticipo del cliente", motivoTipo: "ANTICIPO", explicacion: "", documentoOrigen: "" },
      ...{ pedidoId: "", anulado: false, version: 1 },
      ...{ createdBy: call.actor.userId, createdByName: call.actor.nombre },
    } satisfies MovimientoSaldoFavor);
    await cambiarSaldoFavor(call, clienteId, anticipo);
  });
}

const PROGRAMA = "club-ocobo";
const RECOMPENSA = "descuento-10";

/** The programme in which clients earn points with what is delivered to them. */
export async function abrirPrograma(empresa: Empresa, clientes: readonly string[]): Promise<void> {
  await empresa.escribir(empresa.usuario("administrador"), async (call) => {
    const hoy = diaEnBogota(call.moment);
    const programa = revisarPrograma({
      ...{ nombre: "Club Ocobo", estado: "ACTIVO", periodoNivel: "HISTORICO", compraMinima: 0, skus: [] },
      ...{ fechaInicio: hoy, fechaFin: sumarDias(empresa.hoy, 240) },
      acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 10_000, puntos: 1, caducidadDias: 365 },
      niveles: [
        { id: "plata", nombre: "Plata", umbral: 0, multiplicador: 1 },
        { id: "oro", nombre: "Oro", umbral: 500, multiplicador: 1.2 },
      ],
      recompensas: [
        {
          ...{ id: RECOMPENSA, nombre: "$ 10.000 de descuento", tipo: "DESCUENTO_FIJO", puntos: 50 },
          ...{ valor: 10_000, tope: 10_000, alcance: "FACTURA", vigenciaDias: 30, combinarOfertas: true },
        },
      ],
      ...{ maxCanjesCliente: 0, maxCanjesPrograma: 0, presupuestoMaximo: 0, inscripcion: "MANUAL" },
    });
    const guardado: ProgramaFidelizacion = { ...programa, id: PROGRAMA, version: 1, presupuestoReservado: 0 };
    call.create("fidelizacion_programas", PROGRAMA, guardado);
    call.create("fidelizacion_movimientos", randomUUID(), {
      ...{ clienteId: "", programaId: PROGRAMA, tipo: "PROGRAMA", puntos: 0, detalle: "", pedidoId: "" },
      ...{ codigo: "", version: 1, programaSnapshot: guardado },
      ...{ createdBy: call.actor.userId, createdByName: call.actor.nombre },
    });
    for (const codigo of clientes) {
      const cliente = comoRegistro<Cliente>(codigo, (await call.get("clientes", codigo)) ?? {});
      await inscribir(call, cuentaNueva(PROGRAMA, codigo, cliente, hoy));
    }
  });
}

/** Turns a client's points into a coupon; answers its code. */
export async function canjear(empresa: Empresa, clienteId: string): Promise<string> {
  const codigo = "OCQ7KM3XRA";
  await empresa.escribir(empresa.usuario("vendedor"), async (call) => {
    const cuentaId = idDeCuenta(PROGRAMA, clienteId);
    const programa = await call.get("fidelizacion_programas", PROGRAMA);
    const guardada = await call.get("fidelizacion_cuentas", cuentaId);
    const canje = canjearRecompensa({
      programa: programa && comoRegistro<ProgramaFidelizacion>(PROGRAMA, programa),
      cuenta: guardada && comoRegistro<CuentaFidelizacion>(cuentaId, guardada),
      recompensaId: RECOMPENSA,
      canjes: { cliente: 0, programa: 0, clienteEnPeriodo: 0, programaEnPeriodo: 0 },
      ...{ codigo, hoy: diaEnBogota(call.moment) },
    });
    const { cupon } = canje;
    call.update("fidelizacion_cuentas", cuentaId, canje.cuenta);
    call.update("fidelizacion_programas", PROGRAMA, canje.programa);
    call.create("fidelizacion_cupones", codigo, cupon);
    const detalle = cupon.recompensa.nombre;
    const programaId = PROGRAMA;
    anotarMovimiento(
      call,
      { clienteId, programaId },
      { tipo: "CANJE", puntos: -cupon.puntos, detalle, codigo },
    );
  });
  return codigo;
}
