/** What each kind of offer is called, in the order in which they are offered; a company may have names of its own. */
export const NOMBRES_DE_ESTRATEGIA = {
  REMATAZO: "Descuento en productos",
  ESCALERA_VOL: "Escalera por volumen",
  DOCENA_13: "Unidades gratis por comprar",
  COMBO_CANDADO: "Combo",
  KIT_PRO: "Kit",
  TIRA_IMPULSO: "Compra de impulso",
  MADRUGON: "Madrugón",
  BARRIDO: "Reactivación de clientes",
  PASAPORTE: "Pasaporte de compras",
  BLINDAJE: "Concentración de compras",
  PLAN_SEMILLA: "Exhibidor por comprar",
  EXHIBICION: "Exhibición en la tienda",
  ARRIENDO_ESP: "Arriendo de espacio",
  OP_FACHADA: "Fachada de la tienda",
  TOMA_BARRIO: "Actividad en el barrio",
  BILLETE_PREM: "Premio para el equipo de ventas",
} as const;
