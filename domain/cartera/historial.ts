import type { MovimientoCartera, TipoMovimientoCartera } from "./registros";

const ETIQUETAS_MOVIMIENTO_CREDITO: Readonly<Record<TipoMovimientoCartera, string>> = {
  CONFIGURACION: "Cupo y plazo actualizados",
  RESERVA: "Cupo reservado",
  LIBERACION: "Cupo liberado",
  ENTREGA: "Factura entregada",
  ABONO: "Abono recibido",
  ANULACION_ABONO: "Abono anulado",
  EDICION_ABONO: "Abono editado",
  GESTION: "Gestión de cobranza registrada",
  GESTION_CRM: "Contacto actualizado en CRM",
  GESTION_AUTOMATICA: "Seguimiento programado en CRM",
  POLITICA_COBRANZA: "Política de cobranza actualizada",
};

/** What a line of the credit history is called. A kind that this device doesn't know yet is shown as it is. */
export function etiquetaDeMovimiento({
  tipo,
  abonoAnulado,
}: { tipo: string } & Pick<MovimientoCartera, "abonoAnulado">): string {
  if (tipo === "ABONO" && abonoAnulado) return ETIQUETAS_MOVIMIENTO_CREDITO.ANULACION_ABONO;
  const etiquetas: Readonly<Record<string, string>> = ETIQUETAS_MOVIMIENTO_CREDITO;
  return Object.hasOwn(etiquetas, tipo) ? (etiquetas[tipo] ?? tipo) : tipo;
}
