/*
 * Sets up three tills and three offers in a given shop and returns that same shop. The tills go
 * from one without control settings to one with nearly everything switched on. They are configured
 * one after the other, and then the supervisor saves the offers.
 */
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import type { Mostrador } from "./mostrador";

/** Three tills that work differently, and offers of several kinds. */
export async function conTresCajas(tienda: Mostrador): Promise<Mostrador> {
  const estricta = {
    conteoApertura: true,
    conteoCierre: true,
    arqueoCiego: true,
    cuadreMedios: true,
    relevo: true,
    diferenciaMaxima: 1_000,
    aprobarDiferencias: true,
    denominaciones: [0.01, 1_000],
    topeEfectivo: 50_000,
    entregaCierre: true,
    cuentaEntrega: "1105",
    contabilizarDiferencias: true,
    cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
    cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
  };
  // Shared by the first two tills; the third is set up without goals.
  const metas = {
    DIARIO: { activo: true, metrica: "IMPORTE" as const, meta: 100_000 },
    SEMANAL: { activo: true, metrica: "UNIDADES" as const, meta: 100 },
  };
  await tienda.configurar({ nombre: "Simple", configuracion: { metas } });
  await tienda.configurar({
    nombre: "Estricta",
    cuentaEfectivo: "110511",
    configuracion: { metas, controlCaja: estricta },
  });
  // Asks for a handover and books differences, but none of the other controls of the strict till
  // are named.
  await tienda.configurar({
    nombre: "Con relevo",
    cuentaEfectivo: "110512",
    configuracion: {
      controlCaja: {
        relevo: true,
        diferenciaMaxima: 2_000,
        contabilizarDiferencias: true,
        ...CUENTAS_DE_AJUSTE,
      },
    },
  });
  const reto = { activo: true, metrica: "IMPORTE" as const, meta: 50_000 };
  // The constants used here stand below the function. That works because it runs after the module
  // has loaded; a call during loading would fail.
  for (const campos of [
    {
      clase: "DESCUENTO" as const,
      skus: ["ARROZ"],
      porcentaje: 12.5,
      maxPedidos: 8,
      retos: { cajero: reto, cliente: reto },
    },
    { clase: "BONIFICACION" as const, sku: "JABON", skuRegalo: "JABON", cadaUnidades: 3, maxDia: 25 },
    { clase: "COMBO" as const, precioCombo: 11_333.33, componentes: COMBO },
  ]) {
    // The order of the spreads matters: the defaults of a new offer come first and the fields of
    // this one replace them. The name is simply the kind.
    await tienda.operar(tienda.supervisora, {
      accion: "GUARDAR_OFERTA_POS",
      revision: 0,
      ...ofertaPosNueva(Date.now()),
      nombre: campos.clase,
      ...campos,
    });
  }
  return tienda;
}

const CUENTAS_DE_AJUSTE = {
  cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
  cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
};
const COMBO = [
  { sku: "ACEITE", cantidad: 1 },
  { sku: "ARROZ", cantidad: 0.5 },
];
