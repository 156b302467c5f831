import { sumarPesos } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import type { Caja, ControlCaja } from "./caja";
import { MEDIOS_DE_PAGO, porMedio } from "./medios";
import type { ConteoDenominacion, RecepcionTurno, SesionCaja } from "./turno";

const IMPORTES = [
  "base",
  "ingresos",
  "retiros",
  "totalVentas",
  "totalDevoluciones",
  ...MEDIOS_DE_PAGO.flatMap(({ medio, devoluciones }) => [medio, devoluciones]),
] as const;

type ImportesTurno = Record<(typeof IMPORTES)[number] | "ventas", number>;

/** A shift in which nothing has happened. One that was opened before there was some means has none of it. */
export const SIN_MOVIMIENTOS: Readonly<ImportesTurno> = {
  base: 0,
  ingresos: 0,
  retiros: 0,
  totalVentas: 0,
  totalDevoluciones: 0,
  ventas: 0,
  ...porMedio(MEDIOS_DE_PAGO, "medio", () => 0),
  ...porMedio(MEDIOS_DE_PAGO, "devoluciones", () => 0),
};

/** A shift as the server keeps it: nothing in it is hidden from anybody. */
export type Turno = SesionCaja & ImportesTurno & { controlCaja: ControlCaja };

export interface Apertura {
  id: string;
  caja: Pick<Caja, "id" | "nombre">;
  controlCaja: ControlCaja;
  cajero: { id: string; nombre: string };
  base: number;
  /** What the last close had left there; null where it left nothing that the base has to be. */
  conservada: number | null;
  conteo?: ConteoDenominacion[] | undefined;
  recepcion?: RecepcionTurno | undefined;
  openedAt: string;
}

export function abrirTurno({
  id,
  caja,
  controlCaja,
  cajero,
  base,
  conservada,
  conteo,
  recepcion,
  openedAt,
}: Apertura): Turno {
  return conAlerta({
    id,
    revision: 1,
    cajaId: caja.id,
    cajaNombre: caja.nombre,
    estado: "ABIERTA",
    openedAt,
    usuarioId: cajero.id,
    usuarioNombre: cajero.nombre,
    controlCaja,
    ...SIN_MOVIMIENTOS,
    base,
    ...(conservada !== null && { baseConservada: conservada }),
    ...(conteo && { conteoApertura: conteo }),
    ...(recepcion && { recepcion }),
  });
}

/** The shift after something that changed its money. */
export function sumarAlTurno(turno: Turno, sumas: Partial<ImportesTurno>): Turno {
  const sumado = { ...turno, revision: turno.revision + 1, ventas: turno.ventas + (sumas.ventas ?? 0) };
  for (const importe of IMPORTES) sumado[importe] = sumarPesos([turno[importe], sumas[importe] ?? 0]);
  return conAlerta(sumado);
}

/** The shift with the base that there really was: all that has happened since adds up from there. */
export function corregirBase({ conteoApertura: _equivocado, ...turno }: Turno, base: number): Turno {
  const corregido = sumarAlTurno(turno, { base: sumarPesos([base, -turno.base]) });
  // Who counts blind hands out the notes that he sees, also more than there were by the books.
  if (base > turno.base || turno.controlCaja.arqueoCiego || efectivoEnCaja(corregido) >= 0) return corregido;
  throw new RuleFailure("Con esa base habría salido más efectivo del que había en la caja. Revísala.");
}

function conAlerta(turno: Turno): Turno {
  const { topeEfectivo } = turno.controlCaja;
  return { ...turno, alertaEfectivo: topeEfectivo !== null && efectivoEnCaja(turno) > topeEfectivo };
}

/** The cash that should be in the drawer, for the server's own decisions. */
export function efectivoEnCaja(turno: Turno): number {
  const { base, efectivo, ingresos, retiros, devolucionesEfectivo } = turno;
  return sumarPesos([base, efectivo, ingresos, -retiros, -devolucionesEfectivo]);
}

/**
 * Whether so much cash may leave the drawer. Who counts blind could find out what should be there by trying amounts: he
 * hands out the notes that he sees, and the count tells whether there were more than sold for.
 */
export function alcanzaElEfectivo(
  turno: Turno,
  importe: number,
  { supervisa }: { supervisa: boolean },
): boolean {
  const aCiegas = turno.controlCaja.arqueoCiego && !supervisa;
  return aCiegas || importe <= efectivoEnCaja(turno);
}
