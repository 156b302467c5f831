/*
 * Checks that opening a card in its editor and saving it without changes alters nothing that
 * people read on it. The cases cross the cards of two companies with desktop and mobile. For each
 * one guardarSinCambios takes the card through presenting, editing and saving, and loQueDice
 * calculates the full reading of the card before and after. Both readings use the same generated
 * orders, products and sellers, so a difference can only come from the saved definition.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { WriteFields } from "#domain/documents";
import { resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import { cerrarGrafico, normalizeChartConfig } from "#domain/kpi/constructores/graficoEnEdicion";
import { abrirTarjeta, cerrarTarjeta } from "#domain/kpi/constructores/tarjetaEnEdicion";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { VISTAS_DE_GRAFICOS, VISTAS_KPI, type VistaKpi } from "#domain/kpi/definiciones/presentacion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { calculateMetric } from "#domain/kpi/motor";
import { type Dispositivo, prepararGuardado } from "#domain/kpi/tablero/edicion";
import { medirTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { metasDeTarjeta } from "#domain/kpi/tablero/metas";
import { contextoDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { type Pregunta, preguntasDeTarjeta } from "#domain/kpi/tablero/preguntas";
import { presentarTarjeta } from "#domain/kpi/tablero/tarjetasDeVista";
import { barraDeMeta, barraDeReto } from "#domain/kpi/tarjetas/barras";
import { cuerpoDeTarjeta } from "#domain/kpi/tarjetas/cuerpo";
import { modeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { sumarDias } from "#domain/tiempo";
import { FIRST_CARDS } from "../../start/firstCards";
import { HOY, pedidoAlAzar, productoAlAzar } from "../../testing/empresaAlAzar";
import { tarjetasDeDemo } from "./indicadores";

/** The 12th of the month, after a Saturday: the day's goal and the pay until today go by the working days. */
const hoy = sumarDias(HOY, -3);
/**
 * A fixed seed gives the same data on every run. Orders and products draw from this one source in
 * turn, so changing the number of orders also changes the products.
 */
const azar = azarCon(60);
/**
 * The id lies outside the generated fields and is added last, so it wins over one among them.
 */
const pedidos = Array.from({ length: 200 }, (_, numero): WriteFields => {
  const [, id, data] = pedidoAlAzar(azar, numero);
  const campos: WriteFields = data ?? {};
  return { ...campos, id };
});
const catalogo = Array.from({ length: 4 }, (_, numero) => ({ ...productoAlAzar(azar, numero)[2] }));
const PAGO = { roleId: "vendedor", baseSalary: 1_500_000, salesQuota: 14_000_000, ordersQuota: 40 };
const VENDEDORA: UsuarioKpi = { id: "v1", username: "v1", commissionTiers: [], ...PAGO };
/**
 * The second seller differs only in identity, so company figures cover more people than the
 * seller's own.
 */
const adminUsers = [VENDEDORA, { ...VENDEDORA, id: "v2", username: "v2" }];

const EMPRESAS = {
  "a new company": FIRST_CARDS,
  "the demo company": tarjetasDeDemo(hoy, "administrador"),
};
/**
 * Every card appears twice, once per device: ten cards make twenty cases. The whole list of its
 * company travels along because saving a card and finding the commercial cycle both need it.
 */
const TARJETAS = Object.entries(EMPRESAS).flatMap(([empresa, tarjetas]) => {
  const lista = Object.entries(tarjetas).map(
    ([id, datos]): DefinicionKpi => ({ ...datos, id }) as DefinicionKpi,
  );
  return lista.flatMap((definicion) =>
    (["desktop", "mobile"] as const).map(
      (dispositivo) => [String(definicion.label), empresa, dispositivo, definicion, lista] as const,
    ),
  );
});

// The three placeholders take the first three values of a case: label, company and device.
test.each(TARJETAS)(
  "%s of %s, opened and saved unchanged on a %s, says the same in the same drawing",
  (_nombre, _empresa, dispositivo, definicion, lista) => {
    // The card is tested in the first chart view that it is switched on for, and otherwise on the
    // home view.
    const vista = VISTAS_DE_GRAFICOS.find((una) => definicion[VISTAS_KPI[una].campo] === true) ?? "INICIO";
    const guardada = guardarSinCambios(definicion, lista, vista, dispositivo);
    expect(loQueDice(guardada, lista, vista)).toEqual(loQueDice(definicion, lista, vista));
  },
);

function guardarSinCambios(
  definicion: DefinicionKpi,
  lista: readonly DefinicionKpi[],
  vista: VistaKpi,
  dispositivo: Dispositivo,
): DefinicionKpi {
  // The editor receives the card as the chosen device presents it, so the mobile case also covers
  // what presenting does to the definition before it is saved.
  const abierta = presentarTarjeta(definicion, vista, dispositivo === "mobile").definicion;
  // Charts and ordinary cards have separate editors, and each is opened and closed with no edit in
  // between.
  const editada = abierta.isChart
    ? cerrarGrafico(normalizeChartConfig(abierta), 0)
    : cerrarTarjeta(abrirTarjeta(abierta, vista));
  return prepararGuardado({ lista, editada, vista, elegida: vista, dispositivo }).tarjeta;
}

/** What the company and a seller read on the card, at a desk and on a phone. */
function loQueDice(definicion: DefinicionKpi, lista: readonly DefinicionKpi[], vista: VistaKpi) {
  // The card under test takes the place of its namesake in the list. Otherwise the cycle would be
  // worked out from the old definition even when reading the saved one.
  const kpis = lista.map((una) => (una.id === definicion.id ? definicion : una));
  const ciclo = resolveCommercialCycle(kpis, hoy);
  // Two readers on two screens give four readings per card; null stands for the whole company.
  return [null, VENDEDORA].flatMap((usuario) =>
    [false, true].map((enCelular) => {
      const presentada = presentarTarjeta(definicion, vista, enCelular);
      const { plan } = medirTarjeta(presentada, {
        hoy,
        ciclo,
        usuario,
        remuneracionRules: [],
        ambito: usuario ? "VENDOR" : "GLOBAL",
        conResumenes: false,
        conContadores: false,
        incentivos: [],
        enAnalisis: false,
      });
      // A seller's own orders are narrowed down here, while globalPeds keeps those of everybody.
      const contexto = contextoDeTarjeta(plan, ciclo, {
        hoy,
        adminUsers,
        catalogo,
        userContext: usuario,
        globalPeds: pedidos,
        peds: usuario ? pedidos.filter(({ vendedorId }) => vendedorId === usuario.id) : pedidos,
      });
      const { valor, reto, secundarias, antes } = preguntasDeTarjeta(plan, ciclo, contexto);
      // Each question brings its own context, which may differ from that of the card.
      const responder = ({ clave, contexto: suyo }: Pregunta) => calculateMetric(clave, suyo);
      const val = responder(valor);
      // The goals need the value of the card and the earlier figures as numbers, so those
      // questions are answered first.
      const metas = metasDeTarjeta(plan, {
        contexto,
        ciclo,
        valor: val,
        antes: Object.fromEntries(
          Object.entries(antes).map(([meta, pregunta]) => [meta, Number(responder(pregunta))]),
        ),
        calcular: calculateMetric,
      });
      // The challenge figure is added only if the card asks for one; otherwise the field is
      // absent, not zero.
      const modelo = modeloDeTarjeta(
        plan.tarjeta,
        { ...metas, val, ...(reto && { challengeVal: responder(reto) }) },
        hoy,
      );
      const barras = [barraDeReto(modelo), barraDeMeta(modelo)];
      // A bar that doesn't apply is null, and the body is told whether at least one is drawn.
      const conBarras = barras.some((barra) => barra !== null);
      // Only what can be seen is compared. The definitions themselves may differ after saving, as
      // long as texts, figures, bars and drawing agree.
      return {
        titulo: plan.tarjeta.label,
        cifra: modelo.texto,
        secundarias: secundarias.map(responder),
        meta: modelo.meta,
        porcentaje: modelo.porcentaje,
        barras,
        dibujo: cuerpoDeTarjeta({ modelo, conBarras, cargando: false, enAnalisis: vista === "CHARTS" }),
        grafico: plan.tarjeta.chartDisplayType,
      };
    }),
  );
}
