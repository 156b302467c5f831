import { z } from "zod";
import type { CuentaPos } from "#domain/punto-venta/caja";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { sesionPara } from "#domain/punto-venta/vista";
import type { CuentaTesoreria } from "#domain/tesoreria/registros";
import type { Call } from "../function";
import { definirAccion } from "./accion";
import {
  ADMINISTRAR,
  type CajaGuardada,
  cajaVisible,
  leerCajas,
  leerTurno,
  puedeVer,
  trabajaEn,
} from "./caja";
import { otrosSupervisores } from "./cierre";
import { cuentasActivas } from "./cuentas";
import { leerMovimientos } from "./historial";

const MOVIMIENTOS = 60;

/** What a till shows when it opens: the registers, and all about the one that it is at. */
export const estado = definirAccion("ESTADO", {
  // The id comes from the device's memory: whatever it is, there has to be a list to choose from.
  solicitud: z.object({ cajaId: z.string().catch(""), cursor: z.string().optional() }),
  async ejecutar(call, { cajaId, cursor }) {
    const [todas, cuentas] = await Promise.all([leerCajas(call), cuentasActivas(call)]);
    const atendidas = await cajasQueAtiende(call, todas);
    // Whoever has lost his register still has its cash, and counts it before he goes.
    const cajas = todas.filter((una) => puedeVer(call, una.id) || atendidas.includes(una));
    const supervisa = call.actor.holds(ADMINISTRAR);
    const caja = cajas.find(({ id }) => id === cajaId) ?? atendidas[0] ?? elegirCaja(call, cajas);
    const turno = caja ? await leerTurno(call, caja) : null;
    const ocupada = turno !== null && turno.usuarioId !== call.actor.userId;
    const historial =
      caja && call.actor.holds("pos:historial")
        ? await leerMovimientos(call, {
            filters: [{ field: "cajaId", operator: "==", value: caja.id }],
            limit: MOVIMIENTOS,
            cursor,
          })
        : { movimientos: [], siguiente: null };
    return {
      // 2 would let a page go by its own copy: it would not see that a colleague has taken the register.
      versionControl: 1,
      companyId: "default",
      cajaId: caja?.id ?? "",
      cajas: cajas.map((una) => cajaVisible(call, una)),
      cuentas: deTipo(cuentas, ...MEDIOS_DE_PAGO.map(({ tipoDeCuenta }) => tipoDeCuenta)),
      cuentasAjuste: supervisa ? deTipo(cuentas, "FALTANTE", "SOBRANTE") : [],
      sesion:
        turno && (!ocupada || supervisa) ? sesionPara(supervisa, await conRevisores(call, turno)) : null,
      ocupada,
      ...historial,
    };
  },
});

/** Whoever could review a count may have come or gone since it was made: nobody waits for somebody who has left. */
async function conRevisores(call: Call, turno: Turno): Promise<Turno> {
  const { cierrePendiente: pendiente } = turno;
  if (pendiente?.solicitadoPorId !== call.actor.userId) return turno;
  const sinOtroRevisor = (await otrosSupervisores(call)).length === 0;
  return { ...turno, cierrePendiente: { ...pendiente, sinOtroRevisor } };
}

/** Where the caller has a shift open. */
async function cajasQueAtiende(call: Call, cajas: readonly CajaGuardada[]): Promise<CajaGuardada[]> {
  const turnos = await call.getMany(
    "pos_sesiones",
    cajas.flatMap(({ sesionActual }) => (sesionActual ? [sesionActual] : [])),
  );
  return cajas.filter(({ sesionActual }) => turnos.get(sesionActual ?? "")?.usuarioId === call.actor.userId);
}

/** The first register that somebody can open, else the first that he may use. */
function elegirCaja(call: Call, cajas: readonly CajaGuardada[]): CajaGuardada | undefined {
  const suyas = cajas.filter(({ id, activa }) => activa && trabajaEn(call, id));
  return suyas.find(({ sesionActual }) => !sesionActual) ?? suyas[0];
}

function deTipo(cuentas: readonly CuentaTesoreria[], ...tipos: string[]): CuentaPos[] {
  return cuentas
    .filter(({ tipo }) => tipos.includes(tipo))
    .map(({ codigo, nombre, tipo }) => ({ codigo, nombre, tipo }));
}
