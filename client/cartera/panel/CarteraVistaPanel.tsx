import { Cobros } from "../cobros/Cobros";
import { Gestiones } from "../gestiones/Gestiones";
import { useMesa } from "../mesa";
import type { PeriodoResumen } from "./periodo";
import { Resumen } from "./Resumen";

/** The work of every day: how the debts stand, who pays, and whom to talk to. */
export function CarteraVistaPanel({ periodo }: { periodo: PeriodoResumen }) {
  const { seccion } = useMesa().lugar;
  switch (seccion) {
    case "RESUMEN":
      return <Resumen periodo={periodo} />;
    case "COBROS":
      return <Cobros />;
    case "GESTIONES":
      return <Gestiones />;
    default:
      return null;
  }
}
