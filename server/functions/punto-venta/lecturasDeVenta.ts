import { claveSku } from "#domain/productos/producto";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Need } from "../../documents/transaction";

/** What a sale is going to read, as far as it can be told before its turn. Nothing goes wrong where this is mistaken. */
export function lecturasDeVenta(venta: unknown): Need[] {
  if (!esRegistro(venta) || !Array.isArray(venta.items)) return [];
  const cajaId = aTexto(venta.cajaId);
  const lineas = venta.items.filter(esRegistro);
  const componentes = lineas.flatMap(({ componentes: partes }) => (Array.isArray(partes) ? partes : []));
  const productos = [...lineas, ...componentes.filter(esRegistro)];
  return [
    { collection: "clientes", ids: [aTexto(venta.clienteId)] },
    { collection: "productos", ids: productos.map(({ sku }) => claveSku(sku)) },
    { collection: "pos_metas_eventos", ids: [cajaId] },
    ...(anteriores.get(cajaId) ?? []),
  ];
}

/** By register: the next sale is most likely made in the same shift, and advances the same goals. */
const anteriores = new Map<string, Need[]>();

export function recordarVenta(
  cajaId: string,
  { sesionId, avances }: { sesionId: string; avances: readonly { id: string }[] },
): void {
  anteriores.set(cajaId, [
    { collection: "pos_sesiones", ids: [sesionId] },
    { collection: "pos_metas_avance", ids: avances.map(({ id }) => id) },
  ]);
}
