/*
 * Builds the catalogue and holds the client, offers and packagings that the sample page passes to
 * the order card. The products are computed from their position alone, with nothing random, so
 * each load gives the same SKU the same name, stock and price. The offers point at products by
 * SKU, and so depend on the order of the names.
 */
import type { Cliente } from "#domain/clientes/cliente";
import type { EstrategiaComercial } from "#domain/ofertas/registros";
import type { Producto } from "#domain/productos/producto";

/** Sample records in the number that a large distributor has. */

const NOMBRES = [
  "Arroz Diana Vitamor 500 g",
  "Aceite Premier girasol 900 ml",
  "Panela pulverizada 1 kg",
  "Café Sello Rojo molido 250 g",
  "Detergente en polvo limón 1 kg",
  "Galletas de vainilla x 12",
  "Jabón en barra azul 300 g",
  "Chocolate de mesa tradicional con clavos y canela 500 g, pasta de 16 porciones",
];
/**
 * Seven categories run against eight names, so the pairing shifts with each round: product 1 is
 * rice in "Granos", product 9 is rice again but in "Aceites".
 */
const CATEGORIAS = ["Granos", "Aceites", "Dulces", "Bebidas", "Aseo", "Galletas", "Aseo personal"];

export type ProductoDeMuestra = Producto & { id: string; sku: string; nombre: string };

export const CATALOGO: readonly ProductoDeMuestra[] = Array.from({ length: 5000 }, (_, i) => {
  // Index 0 gives SKU-0001 and index 4999 gives SKU-5000. The offers below write their SKUs with
  // the same four digits.
  const sku = `SKU-${String(i + 1).padStart(4, "0")}`;
  // The first eight keep the bare name. Index 8 starts again with the first name and adds "ref.
  // 1", which keeps names distinct.
  const nombre = `${NOMBRES[i % NOMBRES.length]}${i < NOMBRES.length ? "" : ` ref. ${Math.floor(i / NOMBRES.length)}`}`;
  // Stock runs from 40 to 939 and the base price stays from 2,000 to below 92,000. Index 66 gives
  // 66 × 1370 = 90,420, which wraps to 420: a price of 2,420.
  return {
    id: sku,
    sku,
    nombre,
    activo: true,
    validar_stock: true,
    stock_disponible: 40 + ((i * 37) % 900),
    categoria: CATEGORIAS[i % CATEGORIAS.length] ?? "",
    presentacion: i % 3 === 0 ? "Paca x 25" : "Unidad",
    precios: { General: { precio_base: 2000 + ((i * 1370) % 90_000) } },
    min_pedido: i % 5 === 0 ? 6 : 1,
  };
});

/**
 * The price list is named here by its id, "general", while the products key their prices by its
 * name, "General". The list in Muestrario.tsx ties the two together.
 */
export const CLIENTE: Cliente & { id: string; codigo: string; nombre: string } = {
  id: "C-001",
  codigo: "C-001",
  nombre: "María Fernanda Ocampo",
  nombre_negocio: "Supermercado El Vergel",
  nit: "65.741.220-1",
  direccion: "Cra 5 # 60-21",
  barrio: "El Vergel",
  ciudad: "Ibagué",
  celular: "3102045501",
  horario_recepcion: "7:00 a. m. a 12:00 m.",
  exige: "Factura electrónica",
  lista_precios: "general",
  saldoFavorDisponible: 25_000,
  creditoComprometido: 350_000,
  creditoConfiguracion: { habilitado: true, cupo: 2_000_000, dias: 30, version: 1 },
};

/**
 * The default order of four lines already holds the products of the first and third offers; the
 * second needs at least five lines. The combo's two products have base prices of 4,740 and 6,110,
 * together 10,850 against the 9,500 asked here.
 */
export const OFERTAS: readonly (EstrategiaComercial & { id: string })[] = [
  {
    id: "docena",
    nombre: "Docena de trece",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: {
      sku_lider: "SKU-0001",
      sku_bonificado: "SKU-0001",
      cada_unidades: 12,
      bonificacion_cantidad: 1,
    },
  },
  {
    id: "aseo",
    nombre: "Semana del aseo",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["SKU-0005", "SKU-0007"], descuento_agresivo: 10, motivo_remate: "Rotación" },
  },
  {
    id: "desayuno",
    nombre: "Combo desayuno",
    activo: true,
    estrategia_id: "COMBO_CANDADO",
    beneficio: {
      productos_combo: [
        { sku: "SKU-0003", cantidad: 1 },
        { sku: "SKU-0004", cantidad: 1 },
      ],
      precio_combo: 9_500,
    },
  },
];

export const EMPAQUES = [
  { nombre: "Unidad", incrementoPrecioPorcentaje: 0 },
  { nombre: "Caja", incrementoPrecioPorcentaje: 10 },
  { nombre: "Obsequio", incrementoPrecioPorcentaje: 0 },
];
