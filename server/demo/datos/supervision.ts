/** [question, weight, whether it is answered with yes or no] */
export const PREGUNTAS: readonly (readonly [string, number, boolean])[] = [
  ["¿Hay producto en el estante principal?", 30, true],
  ["¿Los precios están a la vista?", 20, true],
  ["¿La oferta del mes está exhibida?", 20, true],
  ["Orden y limpieza del espacio", 15, false],
  ["Trato del vendedor según el cliente", 15, false],
];

/** What the business registry would answer. */
// biome-ignore format: a table
export const MUESTRAS_REGISTRO = [
  { tipoDocumento: "NIT", identificacion: "901000111", razonSocial: "Abastecedora del Centro S.A.S.", nombre: "", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "NIT", identificacion: "901000222", razonSocial: "Mercados La Esperanza Ltda.", nombre: "", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "NIT", identificacion: "901000333", razonSocial: "Comercial El Bosque S.A.S.", nombre: "", estadoMatricula: "CANCELADA" },
  { tipoDocumento: "NIT", identificacion: "900000444", razonSocial: "Restaurantes del Tolima S.A.S.", nombre: "", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "NIT", identificacion: "900000555", razonSocial: "Fundación Manos Unidas del Combeima", nombre: "", estadoMatricula: "" },
  { tipoDocumento: "CEDULA", identificacion: "38000111", razonSocial: "", nombre: "Luz Marina Cárdenas Peña", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "CEDULA", identificacion: "93000222", razonSocial: "", nombre: "Jorge Enrique Ñáñez Ruiz", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "CEDULA", identificacion: "14000333", razonSocial: "", nombre: "Álvaro Triana Lozano", estadoMatricula: "CANCELADA" },
  { tipoDocumento: "CEDULA", identificacion: "65000444", razonSocial: "", nombre: "Yenny Paola Rondón", estadoMatricula: "ACTIVA" },
  { tipoDocumento: "CEDULA", identificacion: "28000555", razonSocial: "", nombre: "Rosa Elvira Guzmán", estadoMatricula: "ACTIVA" },
];
