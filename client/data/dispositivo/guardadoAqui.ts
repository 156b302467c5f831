/** Where each kind of work keeps on the device what its person hasn't finished. Nothing that tidies up takes it away. */
export const GUARDADO_AQUI = {
  pedidos: "vendedor_pedidos_en_curso_v1",
  noVentas: "vendedor_no_ventas_por_enviar_v1",
  clientes: "vendedor_clientes_por_crear_v1",
  /** The merchandiser's visits that a seller has asked for. */
  visitas: "vendedor_visitas_por_pedir_v1",
  cobros: "entregas_sin_finalizar_v1",
  informes: "informes_de_visita_v1",
  comentarios: "comentarios_sin_enviar_v1",
  /** That a report of money waits, which itself lies under its session. */
  dinero: "dinero_por_reportar_v1",
  /** A sale at the till whose answer hasn't come. It names its cashier: the next one has no list of people. */
  ventaDeCaja: "caja_venta_sin_confirmar_v1",
} as const;

const NOMBRES: ReadonlySet<string> = new Set(Object.values(GUARDADO_AQUI));
let asked = false;

/** A browser that runs short of space clears what it wasn't asked to keep. From the first work that waits here it is. */
export function keepFromClearing(name: string): void {
  if (asked || !NOMBRES.has(name)) return;
  asked = true;
  // Some ask their person, and some refuse: then the work waits as before.
  void Promise.resolve(navigator.storage?.persist?.()).catch(() => undefined);
}
