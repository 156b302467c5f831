/** What people write when they have been at a client. */

export const COMENTARIOS_VENTA = [
  "Pidió ver precios de la lista nueva.",
  "Le interesa la promoción de aceite, volver el viernes.",
  "Tiene poco espacio en la nevera; ofrecer presentaciones pequeñas.",
  "La dueña está de viaje, atiende el hijo hasta fin de mes.",
  "Solicita que la entrega sea antes de las 10.",
  "Compara precios con el mayorista de la plaza.",
  "Quiere crédito; enviarle los requisitos.",
  "Reclama por una caja de galletas rota, ya se cambió.",
  "Amplió el local, cabe un exhibidor en la entrada.",
  "Cambió de teléfono, actualizar los datos.",
  "Muy contento con el servicio de entrega.",
  "Pide etiquetas de precio para los estantes.",
] as const;

/**
 * Told from the company's side, about work at the shelf rather than about what the client wants.
 * Quantities such as the three facings of rice or the two units taken away are fixed words,
 * counted from no stock and no order, and no client is named, so a line isn't tied to one of them.
 * With as const the list is a readonly tuple of literal texts: the compiler refuses a push, though
 * nothing is frozen at run time.
 */
export const COMENTARIOS_MERCADEO = [
  "Estante surtido y etiquetado. Quedaron tres caras de arroz.",
  "Se retiraron dos unidades próximas a vencer.",
  "Exhibición montada en la entrada con la oferta del mes.",
  "La competencia ocupó nuestro espacio; se recuperó una bandeja.",
  "Se capacitó a la vendedora sobre los productos nuevos.",
] as const;

/**
 * These endings don't mean the same: the first says that an order was taken, the last that the
 * client has yet to confirm, and the one about the catalogue says nothing of an order. Whoever
 * puts one beside a recorded visit has to mind which it is, as the text follows from no data. The
 * literal type is derived from the list, so a new entry widens it by itself.
 */
export const CIERRES_VISITA = [
  "Se tomó el pedido.",
  "Revisó el inventario y pidió lo que faltaba.",
  "Se mostró el catálogo.",
  "Quedó de confirmar por teléfono.",
] as const;

/** [kind, title, what about, for whom, days from today, whether it is done] */
export const TAREAS: readonly (readonly [string, string, string, string, number, boolean])[] = [
  ["LLAMADA", "Llamar a Granero San José", "Confirmar el pedido grande de fin de mes.", "vendedor", 0, false],
  ["LLAMADA", "Ofrecer exhibidor a Autoservicio Niño", "Tiene espacio en la entrada.", "vendedor", 1, false],
  ["LLAMADA", "Recuperar a Salsamentaria El Buen Corte", "No compra hace tres meses.", "vendedor", 2, false],
  [
    "COBRANZA",
    "Recordar pago a Casino Empresarial Buen Gusto",
    "La factura vence esta semana.",
    "cobranza",
    0,
    false,
  ],
  ["COBRANZA", "Acordar cuotas con Merkafácil del Sur", "Está cerca del cupo.", "cobranza", 3, false],
  [
    "LLAMADA",
    "Enviar lista de precios a Estadero Puerto Arena",
    "La pidió por correo.",
    "vendedor",
    -1,
    true,
  ],
  [
    "LLAMADA",
    "Confirmar horario de Hotel y Restaurante Los Arrayanes",
    "Solo reciben en la mañana.",
    "asistente",
    -2,
    true,
  ],
  [
    "LLAMADA",
    "Actualizar teléfonos de la ruta Norte",
    "Hay tres clientes sin celular.",
    "asistente",
    4,
    false,
  ],
  ["COBRANZA", "Verificar consignación de Supertienda Espinal", "Dice que pagó ayer.", "cobranza", -3, true],
  [
    "LLAMADA",
    "Agendar degustación en Autoservicio La Despensa Andina",
    "Café y chocolate de mesa.",
    "supervisor",
    6,
    false,
  ],
];
