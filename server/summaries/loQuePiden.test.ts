/*
 * Checks that a dashboard card's declared needs match what its figures really read. For made-up
 * companies, an indicator is computed from all records and again from only the orders and lists
 * that the card names, with the rest in their not yet loaded form; both must draw the same. In the
 * other direction, a named list is taken away alone and must change the figures of its indicator
 * at least once in the whole run. The two sets that gather those names span all companies, so they
 * are compared only after the loops.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { Coleccion, Colecciones } from "#domain/colecciones";
import { sameValue } from "#domain/documents";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import {
  calculadorDe,
  canonicalMetricKey,
  KPI_METRIC_KEYS,
  type ListaDeKpi,
  SNAPSHOT_METRIC_KEYS,
} from "#domain/kpi/indicadores";
import { clientesEnRuta } from "#domain/kpi/lectura/clientes";
import { esVisitaDePersona } from "#domain/kpi/lectura/personas";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import { calculateMetric } from "#domain/kpi/motor";
import { medirTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { contextoDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { type Pregunta, preguntasDeTarjeta, todasLasPreguntas } from "#domain/kpi/tablero/preguntas";
import { esRankingDeVendedores, parseChartResultText } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { HOY, incentivoAlAzar, rutaCerradaAlAzar, semanasAlAzar } from "../testing/empresaAlAzar";
import { CICLO, consultar, PERIODOS } from "../testing/tarjetasDePrueba";

/** All that a dashboard may know of a company, and what it has in place of a list that hasn't come. */
function companiaAlAzar(seed: number) {
  const azar = azarCon(seed);
  const cambios = semanasAlAzar(azar).flat();
  const leer = <C extends Coleccion>(coleccion: C) => {
    // A later change of the same id replaces the earlier one, so a record stands here as its last
    // change left it.
    const registros = new Map(cambios.flatMap(([de, id, data]) => (de === coleccion ? [[id, data]] : [])));
    return [...registros].map(([id, data]) => comoRegistro(id, data as Colecciones[C]));
  };
  const clientes = leer("clientes");
  const usuarios: UsuarioKpi[] = leer("usuarios");
  const rutas = leer("rutas_optimizadas").map(({ id, ...data }) => ({ id, data }));
  // Seeds 1 and 3 get 12 incentives, seeds 2 and 4 none. Of the 12, numbers 0, 4 and 8 count
  // visits with a target of 4, whatever was drawn for them.
  const todo = {
    peds: leer("pedidos"),
    visits: leer("clientes_visitas"),
    clientes: clientesEnRuta(clientes, rutas),
    adminUsers: usuarios,
    catalogo: leer("productos"),
    zonasDistribucion: leer("zonas_distribucion"),
    allComentarios: leer("clientes_comentarios"),
    gastos: leer("gastos_generales"),
    auditorias: leer("registros_auditorias"),
    routeAssignments: rutas,
    manifiestos: Array.from({ length: 3 }, () => rutaCerradaAlAzar(azar)),
    achievements: Array.from({ length: 12 * (seed % 2) }, (_, numero) => ({
      ...incentivoAlAzar(azar, numero),
      ...(numero % 4 === 0 && { metricType: "VISITS_COUNT" as const, targetValue: 4 }),
    })),
  };
  // A list that hasn't come isn't simply empty everywhere: without routes the clients stand as
  // stored, not as clientesEnRuta returns them, and without pay data the people stay known but
  // lose salary, tiers and bonus. The type wants an entry for each list, so a new one doesn't
  // compile until it is given here.
  const sin: { readonly [Lista in ListaDeKpi]: Partial<KpiMetricContext> } = {
    visitas: { visits: [], globalVisits: [] },
    zonas: { zonasDistribucion: [] },
    rutas: { routeAssignments: [], clientes },
    manifiestos: { manifiestos: [] },
    auditorias: { auditorias: [] },
    incentivos: { achievements: [] },
    pagos: {
      adminUsers: usuarios.map(({ baseSalary, commissionTiers, manualBonus, ...persona }) => persona),
    },
    comentarios: { allComentarios: [] },
    catalogo: { catalogo: [] },
    gastos: { gastos: [] },
  };
  return { todo, sin };
}

type Compania = ReturnType<typeof companiaAlAzar>;

const CLAVES = KPI_METRIC_KEYS.filter((clave) => calculadorDe(clave) && canonicalMetricKey(clave) === clave);

/** Each indicator, over each period, also where its chart has the view to itself. */
const TARJETAS = CLAVES.flatMap((fieldKey) =>
  PERIODOS.flatMap((periodo) =>
    (fieldKey.startsWith("chart_") ? [false, true] : [false]).map((enAnalisis) => ({
      fieldKey,
      periodo,
      enAnalisis,
    })),
  ),
);

/** What a card asks for, and its figures from all records but some. */
function leerCon(
  { todo, sin }: Compania,
  usuario: UsuarioKpi | null,
  { fieldKey, periodo, enAnalisis }: (typeof TARJETAS)[number],
) {
  const definicion = { ...periodo, fieldKey };
  // With summaries and counters switched off, the measure has to name the records themselves,
  // which is what the test is about.
  const { plan, necesidades } = medirTarjeta(
    { definicion, tarjeta: leerTarjeta(definicion) },
    {
      hoy: HOY,
      ciclo: CICLO,
      usuario,
      remuneracionRules: [],
      ambito: usuario ? "VENDOR" : "GLOBAL",
      conResumenes: false,
      conContadores: false,
      incentivos: todo.achievements,
      enAnalisis,
    },
  );
  const { peds, visits } = todo;
  const suyos = {
    peds: usuario ? filterOrdersBySeller(peds, aTexto(usuario.id)) : peds,
    visits: usuario ? visits.filter((visita) => esVisitaDePersona(visita, usuario)) : visits,
  };
  const cifras = (registros: Partial<KpiMetricContext>) => {
    // Later spreads win, so registros comes last and a list taken away by the caller stays away.
    // For a snapshot key the routes are gone even from the complete figures; if such a key named
    // them, taking them away would change nothing and the test would fail.
    const contexto = contextoDeTarjeta(plan, CICLO, {
      ...todo,
      ...suyos,
      hoy: HOY,
      userContext: usuario,
      chartAnalysis: enAnalisis,
      globalPeds: peds,
      globalVisits: visits,
      // The published sums know the route that a client's record names. What they answer, too, goes by it everywhere.
      ...(SNAPSHOT_METRIC_KEYS.has(fieldKey) && sin.rutas),
      ...registros,
    });
    return todasLasPreguntas(preguntasDeTarjeta(plan, CICLO, contexto)).map(dibujada);
  };
  // The card's one query narrows both sets, the orders in its scope and those of the whole
  // company.
  const pedidos = {
    peds: consultar(suyos.peds, necesidades.pedidos),
    globalPeds: consultar(peds, necesidades.pedidos),
  };
  return { cifras, pedidos, listas: necesidades.listas };
}

/** What is drawn of a figure. What stands behind the points of a chart may come later. */
function dibujada({ clave, contexto }: Pregunta) {
  const valor = calculateMetric(clave, contexto);
  if (typeof valor === "number" || !valor.includes("::") || esRankingDeVendedores(clave)) return valor;
  return parseChartResultText(valor).allDataPoints.map(({ label, numericValue }) => [label, numericValue]);
}

/**
 * A card loads what it names, and waits for no more. What it forgets is 0 or has a code for its name, unless another card
 * happens to load it.
 */
test("a card asks for all records that its figures are computed from, and for no others", () => {
  const nombradas = new Set<string>();
  const leidas = new Set<string>();
  for (let seed = 1; seed <= 4; seed++) {
    const compania = companiaAlAzar(seed);
    // Here null is the whole company. The slice adds the first person, or nobody if there are no
    // users.
    for (const usuario of [null, ...compania.todo.adminUsers.slice(0, 1)]) {
      for (const tarjeta of TARJETAS) {
        const { fieldKey, periodo } = tarjeta;
        const { cifras, pedidos, listas } = leerCon(compania, usuario, tarjeta);
        const completas = cifras({});
        let pedidas: Partial<KpiMetricContext> = pedidos;
        for (const [lista, vacia] of Object.entries(compania.sin)) {
          const nombrada = `${fieldKey}: ${lista}`;
          // A list that isn't marked "cifra" is taken away, also when it is named with another
          // mark, so pedidas ends up with no more than the figure waits for.
          if (listas.get(lista as ListaDeKpi) !== "cifra") pedidas = { ...pedidas, ...vacia };
          else if (!leidas.has(nombrada)) {
            nombradas.add(nombrada);
            // All else is complete here, so a difference can come from this list alone. One case
            // is proof enough: a pair that was seen to matter isn't tried again.
            if (!sameValue(cifras(vacia), completas)) leidas.add(nombrada);
          }
        }
        const caso = `${fieldKey} of ${usuario ? "a seller" : "all"}, ${periodo.period}, company ${seed}`;
        expect.soft(cifras(pedidas), caso).toEqual(completas);
      }
    }
  }
  // A pair that was named but never read is a list that the card waits for in vain.
  expect([...leidas].sort()).toEqual([...nombradas].sort());
});
