import { beneficioAdicionalDe, productosKit } from "./beneficioAdicional";
import { normalizarBilletePremio, recursosActividad } from "./beneficiosAcuerdo";
import { estaLleno, leerTextos, type PorLeer } from "./lectura";
import { politicaDeEstrategia } from "./politicas";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";
import { beneficioDe } from "./validacion";

type Beneficio = PorLeer<BeneficioComercial>;

/** The settings of an offer of any age in the form that they have now: they mean what they meant. */
export function beneficioActual(oferta: EstrategiaComercial): Beneficio {
  const beneficio = beneficioDe(oferta);
  switch (politicaDeEstrategia(oferta)?.estrategia) {
    case "DOCENA_13":
      return conLideres(beneficio);
    case "ESCALERA_VOL":
      return { ...beneficio, alcance_escalera: alcanceDe(beneficio) };
    case "COMBO_CANDADO":
      return {
        ...beneficio,
        dar_beneficio_adicional_combo: beneficioAdicionalDe(beneficio, "COMBO_CANDADO") !== null,
      };
    case "KIT_PRO":
      return {
        ...beneficio,
        productos_kit: productosKit(beneficio),
        dar_beneficio_adicional_kit: beneficioAdicionalDe(beneficio, "KIT_PRO") !== null,
      };
    case "TOMA_BARRIO":
      return {
        ...beneficio,
        recursos_actividad: recursosActividad(beneficio),
        dar_beneficio_cliente: beneficio.dar_beneficio_cliente ?? Boolean(beneficio.cumplimiento),
      };
    case "BILLETE_PREM":
      return normalizarBilletePremio(beneficio);
    case "EXHIBICION":
      return conCumplimiento(beneficio, beneficio.bonificacion_exhibicion);
    case "ARRIENDO_ESP":
      return conCumplimiento(beneficio, beneficio.bonificacion_mensual);
    default:
      return beneficio;
  }
}

/** One leader is a sum of one. */
function conLideres(beneficio: Beneficio): Beneficio {
  const { modo_aplicacion: modo, sku_lider: lider } = beneficio;
  if (modo === "suma" || modo === "independiente") return beneficio;
  return { ...beneficio, modo_aplicacion: "suma", skus_lider: leerTextos([lider]) };
}

/** A category that was chosen once limits the discount also where the whole order is named. */
function alcanceDe({ alcance_escalera: alcance, categoria_escalera: categoria }: Beneficio): unknown {
  if (alcance && alcance !== "PEDIDO") return alcance;
  return estaLleno(categoria) ? "CATEGORIA" : "PEDIDO";
}

/** Older agreements name an amount and no more. */
function conCumplimiento(beneficio: Beneficio, monto: unknown): Beneficio {
  if (beneficio.cumplimiento || !monto) return beneficio;
  return { ...beneficio, cumplimiento: { tipo: "DINERO", monto, formaDinero: "SALIDA" } };
}
