/*
 * Names the six sections of a register's settings and holds the help shown for each. The list of
 * sections is the source of the `SeccionCaja` type, which in turn fixes the keys of the help and
 * the `seccion` that `revisarCaja` returns with a failure. Help for payment methods is taken from
 * the domain's own list, and the rest is written out here. Several texts describe rules that live
 * in code, such as the range of copies or the difference that a review needs, so a change to one
 * of those rules calls for a change to its text.
 */
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";

/** The parts of a register's settings, with what each option does. */
export const seccionesConfiguracionCaja = [
  { id: "GENERAL", etiqueta: "Caja" },
  { id: "VENTAS", etiqueta: "Ventas y catálogo" },
  { id: "PAGOS", etiqueta: "Medios de pago" },
  { id: "CONTROL", etiqueta: "Apertura y cierre" },
  { id: "METAS", etiqueta: "Metas" },
  { id: "IMPRESION", etiqueta: "Comprobantes" },
] as const;

/**
 * The union of the `id` values above: "GENERAL", "VENTAS", "PAGOS", "CONTROL", "METAS" and
 * "IMPRESION". It depends on the `as const` there; without it the ids would widen to string and
 * this type would accept anything. Adding a section to the list makes the help below fail to
 * compile until it has an entry under the same key, and removing one turns its leftover help, or a
 * failure in `revisarCaja` that still points to it, into a type error.
 */
export type SeccionCaja = (typeof seccionesConfiguracionCaja)[number]["id"];

/**
 * Maps each section to title and text pairs, in reading order. The titles are plain strings with
 * no link to the labels of the fields, so renaming a field doesn't rename its help. Under `PAGOS`,
 * the pairs come from `MEDIOS_DE_PAGO`, where `as const` makes each one a tuple instead of an
 * array of strings; the entry after them covers the `mixto` switch that `SeccionPagos` adds
 * itself. Under `CONTROL`, empty and zero mean different things: an empty withdrawal limit is no
 * limit, while zero blocks withdrawals. The one to ten copies match the `min` and `max` in
 * `SeccionImpresion`.
 */
export const ayudaConfiguracionCaja: Readonly<
  Record<SeccionCaja, readonly (readonly [titulo: string, texto: string])[]>
> = {
  GENERAL: [
    [
      "Nombre, sede y estado",
      "Identifican el punto de atención. Una caja inactiva no admite aperturas ni operaciones. Su configuración se modifica con el turno cerrado y sin relevo pendiente.",
    ],
    [
      "Numeración POS",
      "Elige una numeración activa creada en Ajustes. Si usas la numeración general, POS seguirá el consecutivo que esté activo para los pedidos.",
    ],
    [
      "Bodega de inventario",
      "Las ventas y devoluciones de esta caja afectan las existencias de la bodega elegida.",
    ],
    ["Cuenta de efectivo", "Registra el efectivo del POS. Cada caja activa necesita una cuenta propia."],
    [
      "Banco y datáfono",
      "El banco recibe transferencias; la cuenta del datáfono registra cobros pendientes de abono. Al seleccionar estas cuentas se habilita el medio correspondiente, que puedes ajustar en Medios de pago.",
    ],
  ],
  VENTAS: [
    [
      "Lista de precios del POS",
      "Se crea en Ajustes y su utilidad se define en Auditoría / Rentabilidad. Se propone en ventas de mostrador y puede cambiarse desde el POS. Al elegir un cliente, se usa la lista asignada a ese cliente.",
    ],
    [
      "Cliente de mostrador",
      "Identifica las ventas sin seleccionar un cliente. Elige el registro de consumidor final que corresponda; sus datos quedan en el comprobante. Al seleccionar otro cliente en la venta, se factura a ese cliente.",
    ],
    [
      "Descuentos por producto",
      "Habilita descuentos en esta caja. El cajero también necesita el permiso de su perfil; se aplica el menor límite entre caja y perfil.",
    ],
    [
      "Descuento máximo",
      "Se puede editar al activar Descuentos por producto. Define el porcentaje máximo que permite esta caja.",
    ],
    [
      "Mostrar existencias",
      "Muestra el saldo de la bodega en el catálogo. La validación de existencias del producto se conserva aunque este dato no se muestre.",
    ],
    [
      "Mostrar imágenes",
      "Muestra la foto del producto en el catálogo y en la venta actual. Si se desactiva, se ocultan fotos e íconos y se conserva la información del producto.",
    ],
    [
      "Categorías disponibles",
      "Permite vender las categorías seleccionadas. Todas las categorías elimina esa restricción.",
    ],
  ],
  PAGOS: [
    ...MEDIOS_DE_PAGO.map(({ opcion, ayuda }) => [opcion, ayuda] as const),
    [
      "Combinar medios",
      "Permite distribuir una venta entre los medios habilitados. La suma debe cubrir exactamente el total; el cambio se calcula sobre el efectivo entregado.",
    ],
  ],
  CONTROL: [
    [
      "Base sugerida de apertura",
      "Propone el efectivo inicial para dar cambio. Si el cierre anterior conservó una base, el siguiente cajero debe confirmar esa cantidad.",
    ],
    [
      "Límite por retiro",
      "Tope de cada retiro individual. Vacío significa sin límite configurado; cero impide retiros. Tampoco se puede retirar más del efectivo disponible.",
    ],
    [
      "Diferencia máxima al cierre",
      "Tolerancia de faltantes o sobrantes por cada medio verificado. Cero exige cuadre exacto y vacío elimina el límite.",
    ],
    [
      "Conteos por denominaciones",
      "Al activarlos aparecen Billetes y monedas para definir los valores. En apertura o cierre se registra cuántas unidades hay de cada denominación y el sistema calcula el total.",
    ],
    [
      "Arqueo ciego",
      "El cajero registra el conteo sin ver los importes esperados. Un usuario con permiso de administrar POS conserva la consulta de esos importes.",
    ],
    [
      "Revisión de diferencias",
      "Necesita una diferencia máxima definida. Cuando se supera, el turno queda bloqueado hasta que otro supervisor apruebe o solicite un nuevo conteo. Desactivada, una diferencia superior solo la cierra un supervisor, con su observación; el cajero cuenta de nuevo, hasta tres veces.",
    ],
    [
      "Alerta de efectivo",
      "Avisa cuando se supera el tope del turno. Vacío desactiva la alerta. El retiro de seguridad se registra por separado.",
    ],
    [
      "Cuadre por medio de pago",
      "Solicita los importes netos verificados de transferencias y datáfono, descontando sus devoluciones. Registra las diferencias contra las operaciones del turno; no consulta automáticamente al banco.",
    ],
    [
      "Relevo entre cajeros",
      "Permite elegir la entrega a otro cajero al cerrar. El entrante debe ingresar con su propio usuario, tener acceso a la caja y confirmar el efectivo recibido. El saliente no puede recibir su propia entrega.",
    ],
    [
      "Imprimir informe al cerrar",
      "Abre el informe después de confirmar el cierre o su aprobación. El informe también se puede reimprimir desde el historial.",
    ],
    [
      "Entrega de efectivo al cerrar",
      "Al activarla se habilitan la base a conservar y su cuenta de destino. El efectivo entregado es el conteo menos la base conservada.",
    ],
    [
      "Base y cuenta de destino",
      "La base no puede superar el efectivo contado. El destino debe ser otra cuenta activa de caja o banco que no esté asignada a una caja POS activa.",
    ],
    [
      "Faltantes y sobrantes",
      "Al activar esta opción se habilitan sus cuentas y se generan comprobantes en el flujo contable existente. Selecciona cuentas activas de gasto e ingreso que permitan movimientos sin exigir tercero ni centro de costo.",
    ],
    [
      "Período contable",
      "La entrega de efectivo y los ajustes requieren un período abierto. Las cuentas se validan nuevamente al cerrar y al aprobar una diferencia.",
    ],
  ],
  METAS: [
    [
      "Metas del punto",
      "Miden ventas confirmadas, unidades pagadas o importe neto. Día y semana (lunes a domingo) usan la hora de Colombia. Las devoluciones corrigen el período original. Al activar o cambiar una meta, comienza un nuevo acumulado con las ventas siguientes; las ventas anteriores no se importan. Los importes se ocultan al cajero si la caja utiliza arqueo ciego.",
    ],
  ],
  IMPRESION: [
    [
      "Imprimir al confirmar el cobro",
      "Abre la impresión después de confirmar la venta. Si el navegador bloquea la ventana, se puede reimprimir el comprobante sin volver a cobrar.",
    ],
    [
      "Copias por impresión",
      "Permite entre una y diez copias del comprobante de venta. La impresión del informe de cierre se activa en Apertura y cierre.",
    ],
  ],
};
