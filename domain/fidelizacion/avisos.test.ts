import { expect, test } from "vitest";
import { type AvisosHechos, avisoDeNivel, avisosPendientes, tocaAvisar } from "./avisos";
import { cuentaNueva } from "./cuenta";
import type { LotePuntos } from "./registros";

const automatizacion = {
  activa: true,
  responsable: "ana",
  hora: "09:00",
  diasVencimiento: 5,
  diasInactividad: 30,
  avisarNivel: true,
};
const club = {
  id: "prog",
  nombre: "Club",
  estado: "ACTIVO" as const,
  fechaInicio: "2026-01-01",
  fechaFin: "2026-12-31",
  acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 1, puntos: 1, caducidadDias: 60 } as const,
  automatizacion,
};
const cuenta = cuentaNueva("prog", "C1", { nombre: "Ana" }, "2026-01-01");
const lote = (vence: string): LotePuntos => ({ vence, puntos: 7 });

test("calls begin at their hour, while the programme runs", () => {
  expect(["08:59", "09:00"].map((hora) => tocaAvisar(club, "2026-12-31", hora))).toEqual([false, true]);
  expect(tocaAvisar(club, "2027-01-01", "09:00")).toBe(false);
  expect(avisoDeNivel(club, cuenta, "Oro", "2026-03-10").descripcion).toBe("Club. Alcanzó el nivel Oro.");
});

type Caso = {
  caso: string;
  /** Days of March on which the job ran. */
  corre: number[];
  lotes?: LotePuntos[];
  ultimaCompra?: string;
  caducidadDias?: number;
  /** From this day on the rules are these. */
  desde?: number;
  reglas?: Partial<typeof automatizacion>;
  llamadas: string[];
};

test.each<Caso>([
  {
    caso: "each day",
    corre: [9, 10, 11, 12],
    lotes: [lote("2026-03-15")],
    ultimaCompra: "2026-02-09",
    llamadas: ["10: VENCIMIENTO 2026-03-10", "11: INACTIVIDAD 2026-03-11"],
  },
  {
    caso: "the server was off for three days",
    corre: [9, 13, 14],
    lotes: [lote("2026-03-15")],
    ultimaCompra: "2026-02-09",
    llamadas: ["13: VENCIMIENTO 2026-03-10", "13: INACTIVIDAD 2026-03-11"],
  },
  {
    caso: "points that expired meanwhile are no reason to call",
    corre: [9, 16],
    lotes: [lote("2026-03-15")],
    llamadas: [],
  },
  {
    caso: "two lots, the second behind the first",
    corre: [9, 10, 11, 12, 13],
    lotes: [lote("2026-03-15"), lote("2026-03-17")],
    llamadas: ["10: VENCIMIENTO 2026-03-10", "12: VENCIMIENTO 2026-03-12"],
  },
  {
    caso: "who left long ago, before the rule was there",
    corre: [9, 10, 11],
    ultimaCompra: "2025-06-01",
    llamadas: ["9: INACTIVIDAD 2025-07-01"],
  },
  {
    caso: "a rule that was switched on later than the other",
    corre: [9, 10, 11],
    ultimaCompra: "2025-06-01",
    desde: 10,
    reglas: { diasInactividad: 0 },
    llamadas: ["10: INACTIVIDAD 2025-07-01"],
  },
  {
    caso: "another number of days doesn't call the same client again",
    corre: [9, 10, 11, 12],
    lotes: [lote("2026-03-15")],
    ultimaCompra: "2026-02-01",
    desde: 12,
    reglas: { diasVencimiento: 6, diasInactividad: 20 },
    llamadas: ["9: VENCIMIENTO 2026-03-09", "9: INACTIVIDAD 2026-02-21"],
  },
  {
    caso: "points that live no longer than the warning goes ahead",
    corre: [10, 11, 12],
    lotes: [lote("2026-03-15")],
    caducidadDias: 5,
    llamadas: ["10: VENCIMIENTO 2026-03-10"],
  },
])("$caso: once", ({ corre, desde = 0, reglas, caducidadDias = 60, llamadas, ...campos }) => {
  let hechos: AvisosHechos | null = null;
  const hechas = new Map<string, number>();
  for (const dia of corre) {
    const hoy = `2026-03-${String(dia).padStart(2, "0")}`;
    const vigentes = { ...automatizacion, ...(dia < desde && reglas) };
    const programa = {
      ...club,
      acumulacion: { ...club.acumulacion, caducidadDias },
      automatizacion: vigentes,
    };
    for (const { id } of avisosPendientes(programa, [{ ...cuenta, ...campos }], hoy, hechos)) {
      if (!hechas.has(id)) hechas.set(id, dia);
    }
    hechos = { dia: hoy, ...vigentes };
  }
  const textos = [...hechas].map(([id, dia]) => `${dia}: ${id.replace("prog_C1_", "").replace("_", " ")}`);
  expect(textos).toEqual(llamadas);
});

test("calls that an older version has made are known by their ids", () => {
  const pendientes = avisosPendientes(club, [{ ...cuenta, lotes: [lote("2026-03-15")] }], "2026-03-11", {
    dia: "2026-03-10",
  });
  expect(pendientes.map(({ id }) => id)).toEqual(["prog_C1_VENCIMIENTO_2026-03-10"]);
});
