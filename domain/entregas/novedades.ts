import type { CausaNovedad } from "./registros";

/** Why an order comes back: it goes out again another day, or it is void. */
export type TipoNovedad = "REENVIO" | "ANULAR";

interface MotivoNovedad {
  motivo: string;
  /** What it counts as on every line of the record. */
  causa: CausaNovedad;
}

/** The reasons that a delivery person chooses from, in the order shown. */
const MOTIVOS_NOVEDAD: Readonly<Record<TipoNovedad, readonly MotivoNovedad[]>> = {
  REENVIO: [
    { motivo: "Local Cerrado", causa: "CERRADO_AUSENTE" },
    { motivo: "Cliente Ausente / No Contesta", causa: "CERRADO_AUSENTE" },
    { motivo: "Cliente Sin Dinero", causa: "CLIENTE_SIN_DINERO" },
    { motivo: "Dirección Errada / No Ubicada", causa: "CERRADO_AUSENTE" },
    { motivo: "Falta de Tiempo / Tráfico", causa: "AVERIA_RUTA" },
    { motivo: "Lluvia / Clima", causa: "AVERIA_RUTA" },
    { motivo: "Vehículo Varado", causa: "AVERIA_RUTA" },
  ],
  ANULAR: [
    { motivo: "Cliente Desiste del Pedido", causa: "CLIENTE_NO_PIDIO" },
    { motivo: "Local Cerrado", causa: "CERRADO_AUSENTE" },
    { motivo: "Cliente Sin Dinero", causa: "CLIENTE_SIN_DINERO" },
    { motivo: "Pedido Duplicado", causa: "CLIENTE_NO_PIDIO" },
    { motivo: "Precio no Acordado", causa: "PRECIO_NO_ACORDADO" },
    { motivo: "Pedido Mal Generado", causa: "MAL_EMPACADO" },
    { motivo: "Cliente Compró a Competencia", causa: "CLIENTE_NO_PIDIO" },
  ],
};

export const motivosReenvio: readonly string[] = MOTIVOS_NOVEDAD.REENVIO.map(({ motivo }) => motivo);
export const motivosAnulacion: readonly string[] = MOTIVOS_NOVEDAD.ANULAR.map(({ motivo }) => motivo);

/** A reason that stands in both lists has one cause. */
export const causaPorMotivo: ReadonlyMap<string, CausaNovedad> = new Map(
  [...MOTIVOS_NOVEDAD.REENVIO, ...MOTIVOS_NOVEDAD.ANULAR].map(({ motivo, causa }) => [motivo, causa]),
);

/** How a novelty begins the record's remarks; readers split them at the colon that follows. */
export const PALABRA_NOVEDAD: Readonly<Record<TipoNovedad, string>> = {
  REENVIO: "Reprogramación",
  ANULAR: "Anulación",
};

/** The cause that a line takes when its quantity first drops below the one asked for. */
export const CAUSA_FALTANTE_INICIAL: CausaNovedad = "NO_SALIO_BODEGA";

/** Why a line was delivered short, as offered at the client. */
export const CAUSAS_FALTANTE: readonly { causa: CausaNovedad; label: string }[] = [
  { causa: "CLIENTE_SIN_DINERO", label: "No alcanza dinero" },
  { causa: "NO_SALIO_BODEGA", label: "No salió de bodega" },
  { causa: "MAL_EMPACADO", label: "Mal empacado" },
  { causa: "AVERIA_RUTA", label: "Avería" },
  { causa: "CLIENTE_NO_PIDIO", label: "No pidió" },
  { causa: "PRECIO_NO_ACORDADO", label: "Precio mal" },
];

export const CAUSAS_NOVEDAD: readonly CausaNovedad[] = [
  "OK",
  ...CAUSAS_FALTANTE.map(({ causa }) => causa),
  "CERRADO_AUSENTE",
];
