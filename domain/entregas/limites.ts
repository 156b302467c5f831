/** What a route holds at most. */
export const MAX_PEDIDOS_RUTA = 150;
/** Each kilometre is paid: one digit too many would be a fortune. */
export const MAX_KM_RUTA = 5000;
