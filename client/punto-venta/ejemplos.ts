/*
 * Builds whole records of the till from fixed defaults, over which the caller's fields are spread
 * last and so win. The defaults fit together: shift s1 and the movement belong to register c1 and
 * user ana, and unEstado takes its register and shift from the builders here. The spread is
 * shallow, so a list or nested record passed in replaces the default whole.
 */
import { type Caja, cajaVacia } from "#domain/punto-venta/caja";
import type { EstadoDeCaja, ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import type { MovimientoCaja, SesionCaja } from "#domain/punto-venta/turno";
import { SIN_MOVIMIENTOS } from "#domain/punto-venta/turnoAbierto";

/** Records for tests: each names only what its test is about. */

export function unaCaja(campos: Partial<Caja> = {}): Caja {
  return {
    ...cajaVacia,
    id: "c1",
    nombre: "Mostrador",
    cuentaEfectivo: "110505",
    revision: 1,
    sesionActual: null,
    ...campos,
  };
}

export function unaSesion(campos: Partial<SesionCaja> = {}): SesionCaja {
  // base comes after SIN_MOVIMIENTOS, so 100_000 stands even if that spread carries a base too.
  return {
    id: "s1",
    revision: 1,
    cajaId: "c1",
    estado: "ABIERTA",
    usuarioId: "ana",
    usuarioNombre: "Ana",
    openedAt: "2026-10-05T08:00:00.000-05:00",
    ...SIN_MOVIMIENTOS,
    base: 100_000,
    ...campos,
  };
}

export function unMovimiento(id: string, campos: Partial<MovimientoCaja> = {}): MovimientoCaja {
  return {
    id,
    cajaId: "c1",
    cajaNombre: "Mostrador",
    sesionId: "s1",
    tipo: "VENTA",
    importe: 1000,
    fecha: "2026-10-05T09:00:00.000-05:00",
    usuarioId: "ana",
    usuarioNombre: "Ana",
    ...campos,
  };
}

export function unEstado(campos: Partial<EstadoDeCaja> = {}): EstadoDeCaja {
  // Another cajaId alone leaves cajas and sesion at c1; a test that needs them to agree passes all
  // three.
  return {
    versionControl: 1,
    companyId: "default",
    cajaId: "c1",
    cajas: [unaCaja()],
    sesion: unaSesion(),
    cuentas: [],
    cuentasAjuste: [],
    ocupada: false,
    movimientos: [],
    siguiente: null,
    ...campos,
  };
}

export function unResultado(campos: Partial<ResultadoPuntoVenta> = {}): ResultadoPuntoVenta {
  return { updatedAtMs: 1000, repetido: false, cajaId: "c1", ...campos };
}
