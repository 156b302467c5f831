/*
 * Passes offers in older shapes through beneficioActual and checks two things: the result holds
 * the expected present settings, and the offer that carries them passes validarEstrategia without
 * errors.
 */
import { expect, test } from "vitest";
import { beneficioActual } from "./beneficioActual";
import type { EstrategiaComercial } from "./registros";
import { validarEstrategia } from "./validacion";

/**
 * Names no modo_aplicacion, so the one leader has to come out as a sum with skus_lider ["A"],
 * while cada_unidades stays 12.
 */
const docena = { sku_lider: "A", sku_bonificado: "B", cada_unidades: 12, bonificacion_cantidad: 1 };

test.each<[EstrategiaComercial, object]>([
  [
    { estrategia_id: "DOCENA_13", parametros_mecanica: docena },
    { modo_aplicacion: "suma", skus_lider: ["A"], cada_unidades: 12 },
  ],
  [
    { estrategia_id: "ESCALERA_VOL", beneficio: { tiers: [{ cantidad: 5, descuento: 3 }] } },
    { alcance_escalera: "PEDIDO" },
  ],
  [
    {
      estrategia_id: "ESCALERA_VOL",
      beneficio: {
        tiers: [{ cantidad: 5, descuento: 3 }],
        alcance_escalera: "PEDIDO",
        categoria_escalera: "Granos",
      },
    },
    { alcance_escalera: "CATEGORIA" },
  ],
  [
    { estrategia_id: "KIT_PRO", beneficio: { skus_kit: ["A", "B"], precio_kit: 900, temporada: "Escolar" } },
    { productos_kit: [{ sku: "A", cantidad: 1 }, expect.anything()], dar_beneficio_adicional_kit: false },
  ],
  [
    {
      estrategia_id: "EXHIBICION",
      beneficio: { tipo_exhibicion: "Góndola", metros_cuadrados: 2, bonificacion_exhibicion: 50_000 },
    },
    { cumplimiento: { tipo: "DINERO", monto: 50_000 } },
  ],
])("an older offer keeps its meaning in the present form: %o", (oferta, esperado) => {
  const beneficio = beneficioActual(oferta);
  expect(beneficio).toMatchObject(esperado);
  // The old settings are taken out so that the validation judges the converted ones in beneficio,
  // not the source they came from.
  const { parametros_mecanica: _antes, ...resto } = oferta;
  expect(validarEstrategia({ ...resto, beneficio: { ...beneficio } } as EstrategiaComercial).errores).toEqual(
    [],
  );
});
