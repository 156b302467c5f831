/**
 * Texts of the messages that tell why something failed; `{0}` is the reason. A company begins with them and may write
 * its own; a page goes by them until it has heard from the server, which may be the very thing that fails.
 */
export const MENSAJES: Readonly<Record<string, string>> = {
  SIN_INTERNET: "{0}",
  "SESIÓN VENCIDA": "{0}",
  ERROR_GUARDANDO_ENTREGA: "No se pudo guardar la entrega: {0}",
  VISITA_IMAGEN_SUBIDA_ERROR: "La visita quedó guardada sin su imagen: {0}",
  PEDIDO_NUEVO_ERROR_NO_NUMERACION: "No hay una numeración activa. Revisa los Ajustes.",
  COMENTARIO_NUEVO_EXITO: "Comentario agregado a {0}.",
  COMENTARIO_NUEVO_ERROR: "No se pudo agregar el comentario: {0}",
  COMENTARIO_ELIMINADO_EXITO: "Comentario eliminado.",
  COMENTARIO_ELIMINADO_ERROR: "No se pudo eliminar el comentario: {0}",
  VISITA_ELIMINAR_CONFIRMAR: "¿Eliminar esta visita? Esta acción no se puede deshacer.",
  GENERIC_SUCCESS_ELIMINAR: "{0}",
  GENERIC_ERROR_ELIMINAR: "Error al eliminar: {0}",
  FACTURA_COMPRA_ELIMINAR_ERROR: "No se pudo eliminar la factura de compra: {0}",
  CONFIRMAR_ELIMINACIÓN: "{0}",
  ELIMINACIÓN_EXITOSA: "{0}",
  ERROR_DE_ELIMINACIÓN: "No se pudo eliminar: {0}",
  "FINALIZAR JORNADA": "¿Finalizar la jornada? El manifiesto quedará cerrado.",
  "JORNADA FINALIZADA": "Jornada finalizada.",
  ALERTA: "Ocurrió un aviso sin texto. Intenta nuevamente.",
};
