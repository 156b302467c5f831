import { aTexto, enMayusculas } from "../../texto";
import { indicadorOfrecido } from "../constructores/indicadoresOfrecidos";
import { resumenDeInicio, withInicioSummaryDefinitions } from "../definiciones/inicio";
import { isTruthyFlag, leerTarjeta } from "../definiciones/lectura";
import {
  applyViewPresentation,
  VISTAS_DE_GRAFICOS,
  VISTAS_KPI,
  type VistaKpi,
  viewOrderOf,
} from "../definiciones/presentacion";
import type { DefinicionKpi, KpiCardDefinition } from "../definiciones/tarjeta";
import { type ChartDetailCategory, getChartMetricCategory } from "../indicadores";
import { esRankingDeVendedores } from "../tarjetas/graficoDeTarjeta";

/** Which cards a dashboard shows, and in which order. */

/** A client's figures stand in his kardex. */
export type ContextoDeTablero = "GLOBAL" | "USER" | "PROVIDER";
export type AmbitoDeVista = "PERSONAL" | "GLOBAL";

export interface TarjetaDeTablero {
  /** As the view presents it. */
  definicion: DefinicionKpi;
  tarjeta: KpiCardDefinition;
}

export interface SituacionDeVista {
  /** The view whose cards, places and looks are shown. */
  vista: VistaKpi;
  contexto: ContextoDeTablero;
  ambito: AmbitoDeVista;
  /** The view was fixed by whoever opened the dashboard. */
  vistaFija: VistaKpi | undefined;
  puedeEditar: boolean;
  /** The cards are being arranged. */
  editando: boolean;
  enCelular: boolean;
  /** For whom cards of certain people are. */
  usuarioId: string;
}

export function vistaInicial(vistaFija: VistaKpi | undefined, contexto: ContextoDeTablero): VistaKpi {
  if (vistaFija === "CHARTS" || vistaFija === "INICIO" || vistaFija === "VENTAS") return vistaFija;
  switch (contexto) {
    case "USER":
      return "vendedor";
    case "PROVIDER":
      return "PROVIDER";
    case "GLOBAL":
      return "INICIO";
  }
}

const leidas = new WeakMap<DefinicionKpi, Map<string, TarjetaDeTablero>>();

/** The same record for the same card in the same view: a new one would draw its card again. */
export function presentarTarjeta(
  definicion: DefinicionKpi,
  vista: VistaKpi,
  enCelular: boolean,
): TarjetaDeTablero {
  const conocidas = leidas.get(definicion) ?? new Map<string, TarjetaDeTablero>();
  leidas.set(definicion, conocidas);
  const clave = `${vista}:${enCelular}`;
  const conocida = conocidas.get(clave);
  if (conocida) return conocida;
  const presentada = applyViewPresentation(definicion, vista, enCelular);
  const tarjeta = { definicion: presentada, tarjeta: leerTarjeta(presentada) };
  conocidas.set(clave, tarjeta);
  return tarjeta;
}

export function selectDashboardCards(
  definiciones: readonly DefinicionKpi[],
  situacion: SituacionDeVista,
): TarjetaDeTablero[] {
  const { vista, enCelular } = situacion;
  const candidatas = vista === "INICIO" ? conResumenes(definiciones) : definiciones;
  return candidatas
    .map((definicion) => presentarTarjeta(definicion, vista, enCelular))
    .filter(({ definicion }) => definicion.active !== false && seMuestra(definicion, situacion))
    .sort((a, b) => porLugar(a.definicion, b.definicion, vista, enCelular));
}

const resumenes = new WeakMap<readonly DefinicionKpi[], DefinicionKpi[]>();

function conResumenes(definiciones: readonly DefinicionKpi[]): DefinicionKpi[] {
  const conocidas = resumenes.get(definiciones) ?? withInicioSummaryDefinitions(definiciones);
  resumenes.set(definiciones, conocidas);
  return conocidas;
}

function seMuestra(definicion: DefinicionKpi, situacion: SituacionDeVista): boolean {
  const { vista, enCelular, puedeEditar, contexto, editando } = situacion;
  // Otherwise nobody could put it into a view again, or delete it.
  if (editando && vista === "INICIO" && !seEncuentra(definicion)) return true;
  if (!isTruthyFlag(definicion[campoDeVista(situacion)])) return false;
  if (vista === "CHARTS" && !cabeEnGraficos(definicion)) return false;
  const { specificUserIds } = definicion;
  const personas: readonly unknown[] = Array.isArray(specificUserIds) ? specificUserIds : [];
  if (!puedeEditar && personas.length > 0 && !personas.includes(situacion.usuarioId)) return false;
  if (isTruthyFlag(definicion[enCelular ? "hideOnMobile" : "hideOnDesktop"])) return false;
  const rol = enMayusculas(definicion.targetRole) || "ALL";
  return rol === "ALL" || (puedeEditar && contexto === "GLOBAL") || rol === ROL_DE_CONTEXTO[contexto];
}

/** Whether a card stands in any view, on any device. */
export function seEncuentra(definicion: DefinicionKpi): boolean {
  if (isTruthyFlag(definicion.hideOnMobile) && isTruthyFlag(definicion.hideOnDesktop)) return false;
  return VISTAS_DE_GRAFICOS.some(
    (vista) =>
      isTruthyFlag(definicion[VISTAS_KPI[vista].campo]) && (vista !== "CHARTS" || cabeEnGraficos(definicion)),
  );
}

/** There each card stands with others of its kind, drawn from its points. A single figure has none. */
function cabeEnGraficos({ fieldKey }: DefinicionKpi): boolean {
  const clave = aTexto(fieldKey).trim();
  const esUnaCifra = indicadorOfrecido(clave) !== undefined && !esRankingDeVendedores(clave);
  return !esUnaCifra && getChartMetricCategory(clave) !== "general";
}

const ROL_DE_CONTEXTO = {
  GLOBAL: "ADMIN",
  USER: "VENDEDOR",
  PROVIDER: "PROVIDER",
} as const;

function campoDeVista({ vista, puedeEditar, contexto, vistaFija, ambito }: SituacionDeVista): string {
  if (vista === "vendedor" || (puedeEditar && contexto !== "USER")) return VISTAS_KPI[vista].campo;
  if (vistaFija) return VISTAS_KPI[vistaFija].campo;
  if (contexto === "PROVIDER") return VISTAS_KPI.PROVIDER.campo;
  return VISTAS_KPI[contexto === "USER" && ambito === "PERSONAL" ? "vendedor" : "VENTAS"].campo;
}

function porLugar(a: DefinicionKpi, b: DefinicionKpi, vista: VistaKpi, enCelular: boolean): number {
  const campo = enCelular ? "mobileOrder" : "order";
  const diferencia = viewOrderOf(a, vista, campo) - viewOrderOf(b, vista, campo);
  if (diferencia !== 0) return diferencia;
  const propio = (definicion: DefinicionKpi) => definicion.viewPresentation?.[vista]?.[campo] !== undefined;
  // Without a place of their own two cards stay as they came.
  if (vista !== "INICIO" && !propio(a) && !propio(b)) return 0;
  const [idA, idB] = [aTexto(a.id), aTexto(b.id)];
  return idA < idB ? -1 : Number(idA > idB);
}

export type CategoriaDeGraficos = Exclude<ChartDetailCategory, "general">;

/** The parts of the view of charts. */
export const CATEGORIAS_DE_GRAFICOS = [
  { clave: "ventas", nombre: "Ventas", color: "#10b981" },
  { clave: "clientes", nombre: "Clientes", color: "#3b82f6" },
  { clave: "segmentos", nombre: "Segmentos", color: "#0ea5e9" },
  { clave: "productos", nombre: "Productos", color: "#f59e0b" },
  { clave: "vendedores", nombre: "Vendedores", color: "#8b5cf6" },
  { clave: "rutas", nombre: "Rutas", color: "#06b6d4" },
  { clave: "entregas", nombre: "Entregas", color: "#ef4444" },
  { clave: "pdv", nombre: "PDV", color: "#6366f1", nombreLargo: "Punto de Venta" },
] as const satisfies readonly {
  clave: CategoriaDeGraficos;
  nombre: string;
  color: string;
  nombreLargo?: string;
}[];

export function deCategoria(categoria: CategoriaDeGraficos): (tarjeta: TarjetaDeTablero) => boolean {
  return ({ tarjeta }) => getChartMetricCategory(tarjeta.fieldKey) === categoria;
}

/** Who reads the dashboard and of what, as its heading says. */
export interface EncabezadoDeTablero {
  titulo: string;
  subtitulo: string;
  acento: string;
  icono: "graficos" | "inicio" | "cliente" | "dinero" | "vendedor" | "empresa";
}

export function encabezadoDeTablero({
  vistaFija,
  elegida,
  contexto,
  ambito,
  puedeEditar,
  nombre,
  acentoDeInicio,
}: {
  vistaFija: VistaKpi | undefined;
  /** The view that is chosen in the menu. */
  elegida: VistaKpi;
  contexto: ContextoDeTablero;
  ambito: AmbitoDeVista;
  puedeEditar: boolean;
  /** Of the provider or person whose figures they are. */
  nombre: string;
  /** The colour of the first card of the home view; empty for none. */
  acentoDeInicio: string;
}): EncabezadoDeTablero {
  const es = (vista: VistaKpi) => vistaFija === vista || elegida === vista;
  const personal = contexto === "USER" && ambito === "PERSONAL";
  return {
    titulo: titulo(),
    subtitulo: subtitulo(),
    ...aspecto(),
  };

  function aspecto(): Pick<EncabezadoDeTablero, "acento" | "icono"> {
    if (es("CHARTS")) return { acento: "#8B5CF6", icono: "graficos" };
    if (es("INICIO")) return { acento: acentoDeInicio || "#06B6D4", icono: "inicio" };
    if (es("CLIENT")) return { acento: "#4F46E5", icono: "cliente" };
    if (contexto === "PROVIDER" || es("PROVIDER")) return { acento: "#7C3AED", icono: "dinero" };
    if (es("VENTAS")) return { acento: "#10B981", icono: "dinero" };
    if (es("vendedor") || personal) return { acento: "#3B82F6", icono: "vendedor" };
    return { acento: "#2563EB", icono: "empresa" };
  }

  function titulo(): string {
    if (vistaFija === "CHARTS" || vistaFija === "INICIO") return VISTAS_KPI[vistaFija].nombre;
    if (contexto === "PROVIDER") return nombre ? `Proveedor · ${nombre}` : "Vista Proveedor";
    if (contexto === "GLOBAL") return puedeEditar ? VISTAS_KPI[elegida].nombre : "Vista Ventas";
    return personal ? "Mi Desempeño" : "Vista Ventas";
  }

  function subtitulo(): string {
    if (vistaFija === "CHARTS") return "Visualización y análisis de métricas";
    return personal ? `Usuario: ${nombre || "Yo"}` : "Toda la compañía";
  }
}

/** Only a colour that the company has set for the first card. */
export function acentoDePrimera(primera: TarjetaDeTablero | undefined, deResumen: unknown): string {
  if (!primera) return "";
  const color = resumenDeInicio(primera.definicion) ? deResumen : primera.definicion.cardIconColor;
  return typeof color === "string" && /^#[0-9a-f]{6}$/i.test(color) ? color : "";
}
