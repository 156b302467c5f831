/*
 * Turns the flat record of the offer editor into the record of an offer, without its id and
 * revision. The class picks a strategy id and the benefit fields that go with it, the four limits
 * become a list of rules, and the rest is copied or fixed. Nothing is checked here: numbers and
 * SKUs pass as they were entered.
 */
import type { OfertaPos } from "../ofertas/ofertaPos";
import type { BeneficioComercial, LimiteUso } from "../ofertas/registros";
import type { OfertaPosEditada } from "./ofertaEditada";

/**
 * An offer as the engine reads it, from the fields of its editor. It never has an extra benefit: the cart sells several
 * combos at once, but would give the gift of one of them only.
 */
export function estrategiaDeOferta(editada: OfertaPosEditada) {
  const { nombre, descripcion, clase, activo, combinable, fecha_inicio, fecha_fin } = editada;
  const { cajasIds, listasPreciosIds, retos } = editada;
  // `parametros` is the edited record itself, not a copy, so it also keeps the fields of the other
  // classes, and a later change to that object would show here.
  return {
    nombre,
    descripcion,
    clase,
    activo,
    combinable,
    fecha_inicio,
    fecha_fin,
    cajasIds,
    listasPreciosIds,
    retos,
    parametros: editada,
    ...mecanica(editada),
    publicada: true,
    estado: "ACTIVA",
    prioridad: 100,
    regla_activacion: [],
    modo_concurrencia: combinable ? "MEJOR_PRECIO" : "EXCLUSIVA",
    limite_uso: limites(editada),
  } satisfies Omit<OfertaPos, "id" | "revision">;
}

/**
 * Only the fields of the chosen class reach `beneficio`; what the editor still holds for another
 * class stays out.
 */
function mecanica(editada: OfertaPosEditada): { estrategia_id: string; beneficio: BeneficioComercial } {
  const { nombre, descripcion, sku, skuRegalo, porcentaje, componentes, precioCombo } = editada;
  switch (editada.clase) {
    case "DESCUENTO":
      return {
        estrategia_id: "REMATAZO",
        beneficio: {
          skus_remate: editada.skus,
          descuento_agresivo: porcentaje,
          motivo_remate: "Oferta POS",
        },
      };
    case "VOLUMEN":
      return {
        estrategia_id: "ESCALERA_VOL",
        beneficio: { tiers: editada.niveles, alcance_escalera: "PRODUCTO", sku_escalera: sku },
      };
    case "BONIFICACION":
      return {
        estrategia_id: "DOCENA_13",
        beneficio: {
          sku_lider: sku,
          sku_bonificado: skuRegalo,
          cada_unidades: editada.cadaUnidades,
          bonificacion_cantidad: editada.unidadesRegalo,
        },
      };
    case "COMBO":
      return {
        estrategia_id: "COMBO_CANDADO",
        beneficio: { productos_combo: componentes, modo_combo: "precio", precio_combo: precioCombo },
      };
    case "KIT":
      // The 1 comes after the spread and so wins: a part entered with `cantidad` 3 goes into the
      // kit with 1, whereas a combo keeps its 3.
      return {
        estrategia_id: "KIT_PRO",
        beneficio: {
          productos_kit: componentes.map((parte) => ({ ...parte, cantidad: 1 })),
          precio_kit: precioCombo,
          temporada: editada.temporada || "POS",
        },
      };
    case "MADRUGON":
      return {
        estrategia_id: "MADRUGON",
        beneficio: { hora_limite: editada.horaLimite, beneficio_porcentaje: porcentaje },
      };
    case "REACTIVACION":
      // A description of nothing but spaces counts as none, and the name takes its place.
      return {
        estrategia_id: "BARRIDO",
        beneficio: {
          dias_sin_compra: editada.diasSinCompra,
          descuento_reactivacion: porcentaje,
          oferta_reactivacion: descripcion.trim() || nombre,
        },
      };
  }
}

function limites({ maxCliente, maxPedidos, maxDia, presupuesto }: OfertaPosEditada): LimiteUso[] {
  const valores = {
    MAX_CLIENTE: maxCliente,
    MAX_PEDIDOS: maxPedidos,
    MAX_POR_DIA: maxDia,
    MAX_TOTAL_COPS: presupuesto,
  };
  // Null drops the limit, but 0 stays as a rule "<= 0". With `maxCliente` 2 and the others null,
  // the list is one entry: MAX_CLIENTE, "<=", 2.
  return Object.entries(valores).flatMap(([criterio, valor]) =>
    valor === null ? [] : [{ criterio, operador: "<=" as const, valor }],
  );
}
