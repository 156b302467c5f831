import type { Seccion } from "./lugar";

export interface OpcionSeccion {
  id: Seccion;
  etiqueta: string;
}

const SECCIONES: readonly OpcionSeccion[] = [
  { id: "RESUMEN", etiqueta: "Resumen" },
  { id: "CLIENTES", etiqueta: "Clientes" },
  { id: "FACTURAS", etiqueta: "Facturas" },
  { id: "COBROS", etiqueta: "Cobros" },
  { id: "GESTIONES", etiqueta: "Cobranza" },
  { id: "SALDOS", etiqueta: "Saldos a favor" },
];

/** What somebody may open. About one client there is no summary, and his credit stands in the place of the list. */
export function seccionesVisibles({
  puedeVer,
  puedeSaldos,
  clienteFijo,
}: {
  puedeVer: boolean;
  puedeSaldos: boolean;
  clienteFijo: boolean;
}): OpcionSeccion[] {
  return SECCIONES.filter(({ id }) => {
    if (id === "SALDOS") return puedeSaldos;
    return puedeVer && !(clienteFijo && id === "RESUMEN");
  }).map((opcion) =>
    clienteFijo && opcion.id === "CLIENTES" ? { ...opcion, etiqueta: "Cupo y plazo" } : opcion,
  );
}
