/*
 * Joins the tables of the neighbouring files into one DatosEmpresa, so that the large company can
 * be read from a single object; only the letterhead and the counts of orders and visits are
 * written here.
 */
import { CARTERA } from "./cartera";
import { CLIENTES, PROVEEDORES } from "./clientes";
import { CREDITOS } from "./creditos";
import type { DatosEmpresa } from "./datos";
import { ENCARGOS, RUTAS_DE_HOY } from "./encargos";
import { FIDELIZACION } from "./fidelizacion";
import { CONTEO, TRASLADOS } from "./inventario";
import { CAJAS } from "./mostrador";
import { PERSONAS } from "./personas";
import { CATEGORIAS } from "./productos";

/**
 * Of the 500 recent orders 23 fall on today and yesterday, and 400 of the 900 are older. The 395
 * days reach past the oldest encargo, 310 days back.
 */
export const COMPLETA: DatosEmpresa = {
  ajustes: {
    companyName: "Distribuidora El Ocobo S.A.S.",
    companyNit: "901.482.337-2",
    companyAddress: "Cra. 1 # 22-60, Ibagué",
    companyPhone: "608 263 4400",
  },
  personas: PERSONAS,
  categorias: CATEGORIAS,
  clientes: CLIENTES,
  proveedores: PROVEEDORES,
  creditos: CREDITOS,
  cartera: CARTERA,
  pedidos: { dias: 395, hoy: 15, ayer: 8, recientes: 500, total: 900 },
  encargos: ENCARGOS,
  rutasDeHoy: RUTAS_DE_HOY,
  traslados: TRASLADOS,
  conteo: CONTEO,
  cajas: CAJAS,
  fidelizacion: FIDELIZACION,
  visitas: 150,
};
