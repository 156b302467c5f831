/*
 * Writes the offers, the incentives and the pay rules after the last day, as the administrator.
 * They are written as plain records with `escribirDirecto`, offers as documents of their own and
 * the other two as lists inside configuration documents. Dates are counted from today and quotas
 * by the order of the sellers, so the tables hold distances and positions. Offers are first
 * checked against the catalogue, since a company may carry just some of the categories.
 */
import type { WriteFields } from "#domain/documents";
import type { ReglaRemuneracion } from "#domain/incentivos/remuneracion";
import { sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { articulosDe } from "../datos/catalogo";
import { CUOTAS, type FilaIncentivo, type FilaOferta, INCENTIVOS, OFERTAS } from "../datos/comercial";
import type { Empresa } from "../empresa";

/** What clients are offered, and what the staff is paid and promised. */
export const comercial: CrearCapitulo = (empresa) => ({
  async cerrar() {
    const administrador = empresa.usuario("administrador");
    const skus = new Set(articulosDe(empresa.datos.categorias).map(({ sku }) => sku));
    // Product codes are searched in the text of the benefit, wherever they are nested. One code
    // that is not sold here, such as BEB-006 without its category, drops the offer; a benefit that
    // names no product passes.
    const vendible = ([, , , , ajustes]: FilaOferta) =>
      (JSON.stringify(ajustes).match(/[A-Z]{3}-\d{3}/g) ?? []).every((sku) => skus.has(sku));
    for (const oferta of OFERTAS.filter(vendible)) {
      await empresa.escribirDirecto(administrador, {
        type: "create",
        collection: "ofertas",
        id: oferta[0],
        data: camposDeOferta(oferta, empresa.hoy),
      });
    }
    // A merge, so that other fields of the same configuration document are kept.
    const configurar = (id: string, data: WriteFields) =>
      empresa.escribirDirecto(administrador, { type: "merge", collection: "configuracion", id, data });
    await configurar("incentivosLista", { items: INCENTIVOS.map((uno) => camposDeIncentivo(uno, empresa)) });
    await configurar("remuneracionRules", { rules: reglasDePago(empresa) });
  },
});

function camposDeOferta(
  [id, nombre, beneficios, estrategia_id, beneficio, desdeHace, faltan, activo]: FilaOferta,
  hoy: string,
): WriteFields {
  // Both distances are positive numbers: 10 for `desdeHace` starts the offer ten days ago, and 10
  // for `faltan` ends it in ten days. A null `faltan` leaves the end date empty.
  return {
    id,
    nombre,
    beneficios_cliente: beneficios,
    descripcion: beneficios,
    estrategia_id,
    beneficio,
    activo,
    publicada: true,
    estado: activo ? "ACTIVA" : "PAUSADO",
    prioridad: 100,
    combinable: true,
    modo_concurrencia: "MEJOR_PRECIO",
    regla_activacion: [],
    limite_uso: [],
    fecha_inicio: sumarDias(hoy, -desdeHace),
    fecha_fin: faltan === null ? "" : sumarDias(hoy, faltan),
  };
}

function camposDeIncentivo(
  [id, title, category, metricType, targetValue, para, desde, hasta, premio, mas = {}]: FilaIncentivo,
  empresa: Empresa,
): WriteFields {
  const userId = para === "ALL" ? para : empresa.usuario(para);
  // Both are added with their sign, unlike the start of an offer: -20 is twenty days ago.
  const fechas = { startDate: sumarDias(empresa.hoy, desde), endDate: sumarDias(empresa.hoy, hasta) };
  const { strategy } = mas;
  // A number as `premio` is a bonus in money, a text is a prize. The colour comes from the last
  // two digits of the id, so 08 gives 2. What is in `mas` overrides the fields before it, and its
  // strategy is written again at the end to carry the same user and dates as the incentive.
  return {
    id,
    title,
    category,
    metricType,
    targetValue,
    assignedUserId: userId,
    winningThreshold: 100,
    ...fechas,
    ...(typeof premio === "number"
      ? { rewardType: "MONEY", bonusAmount: premio, rewardDescription: "" }
      : { rewardType: "PRIZE", bonusAmount: 0, rewardDescription: premio }),
    colorTheme: Number(id.slice(-2)) % 6,
    ...mas,
    ...(strategy && typeof strategy === "object" ? { strategy: { ...strategy, userId, ...fechas } } : {}),
  };
}

/** Each seller has a rule of his own with a goal that was raised once; only the last one has no goals by month. */
function reglasDePago(empresa: Empresa): ReglaRemuneracion[] {
  const { datos, hoy } = empresa;
  // A seller without a profile counts as active; one whose profile says `activo: false` gets no
  // rule.
  const vendedores = Object.entries(datos.personas).filter(
    ([, { rol, perfil }]) => rol === "vendedor" && perfil?.activo !== false,
  );
  // From the oldest month to the current one, because the goals below rise with the position.
  const meses = [5, 4, 3, 2, 1, 0].map((atras) => mesAntes(hoy, atras));
  const propias = vendedores.map(([userId], i): ReglaRemuneracion => {
    const salesQuota = CUOTAS[i] ?? 10_000_000;
    // A seller who is alone keeps his monthly goals, although he is also the last.
    const conMetas = vendedores.length === 1 || i < vendedores.length - 1;
    // With a quota of 10,000,000 the history holds 5,000,000 until the first day of the month
    // three months back. The monthly goals climb from 7,500,000 to the full 10,000,000 in the
    // current month, and the orders from 35 to 45, which is also the general quota.
    return {
      userId,
      roleId: "vendedor",
      baseSalary: 1_750_000,
      salesCommissionRate: 0.01,
      salesQuota,
      ordersQuota: 45,
      manualBonus: 0,
      challengesBonus: 0,
      visitBonus: 0,
      includeSaturdays: true,
      commissionTiers: [
        { minPercentage: 80, rate: 0.015 },
        { minPercentage: 100, rate: 0.025 },
      ],
      quotaHistory: [{ until: `${mesAntes(hoy, 3)}-01`, val: Math.round(salesQuota * 0.5) }],
      excludedDates: [],
      ...(conMetas && {
        monthlyGoals: Object.fromEntries(
          meses.map((mes, n) => [
            mes,
            { salesQuota: Math.round(salesQuota * (0.75 + n * 0.05)), ordersQuota: 35 + n * 2 },
          ]),
        ),
      }),
    };
  });
  return [
    ...propias,
    { roleId: "mercaderista", baseSalary: 1_600_000, visitBonus: 8_000, salesCommissionRate: 0 },
  ];
}

function mesAntes(hoy: string, cuantos: number): string {
  // Months are counted from zero in one running number, so that going back crosses the year: three
  // before 2025-02 is 24,298, which is year 2024 with a rest of 10, or 2024-11.
  const mes = Number(hoy.slice(0, 4)) * 12 + Number(hoy.slice(5, 7)) - 1 - cuantos;
  return `${Math.floor(mes / 12)}-${String((mes % 12) + 1).padStart(2, "0")}`;
}
