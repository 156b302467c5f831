import { plegar, primerTexto } from "../../texto";
import { type Dia, esDia } from "../../tiempo";
import { abreviaturaDeMes } from "../calendario/periodos";
import { presentacionAnotada } from "../lectura/lineas";
import { type Agrupacion, diaAlComienzo, diasDeCubeta, type RangoGrafico } from "./periodosGrafico";
import { type ChartDataPoint, comienzoDePunto, IDS_DE_PUNTO, primerDetalle } from "./punto";

/** What stands under bars and beside rows, whole or short enough for its place. */

const MESES = ["ene", "feb", "mar", "abr", "may", "jun", "jul", "ago", "sep", "oct", "nov", "dic"];

const diaDeSemana = formato({ weekday: "short", day: "2-digit", month: "2-digit" });
const mesLargo = formato({ month: "long", year: "numeric" });
const fechaCorta = formato({ day: "2-digit", month: "short", year: "numeric" });
const fechaLarga = formato({ day: "numeric", month: "long", year: "numeric" });

function formato(partes: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  return new Intl.DateTimeFormat("es-CO", { timeZone: "UTC", ...partes });
}

/** The name of a group of days. A week at the edge of the period names only the days that belong to it. */
export function etiquetaDeCubeta(clave: Dia, agrupacion: Agrupacion, rango: RangoGrafico): string {
  switch (agrupacion) {
    case "DAY":
      return diaDeSemana.format(new Date(clave)).replace(".", "");
    case "MONTH":
      return `${abreviaturaDeMes(clave).toLowerCase()} ${clave.slice(0, 4)}`;
    case "WEEK": {
      const { start, end } = diasDeCubeta(clave, agrupacion, rango);
      return `Sem. ${diaYMes(start)}–${diaYMes(end)}`;
    }
  }
}

function diaYMes(dia: Dia): string {
  return `${dia.slice(8, 10)}/${dia.slice(5, 7)}`;
}

const SEMANA = /^sem\.\s*(\d{2})\/(\d{2})\s*[–-]\s*(\d{2})\/(\d{2})$/i;

/** "vie, 15/01": by its last two digits every Friday of January would be the first. */
const DIA_DE_SEMANA = /^(\p{L}{3,}),? (\d{2})\/\d{2}$/u;

/** A period on an axis: "03–09 FEB", "ENE-25", "VIE-15", "07/03". */
export function shortPeriodLabel(label: string): string {
  const texto = label.trim();
  const semana = SEMANA.exec(texto);
  if (semana) {
    const [, dia, mes, hastaDia, hastaMes] = semana;
    if (mes === hastaMes) return `${dia}–${hastaDia} ${mesEnMayusculas(mes)}`;
    return `${dia} ${mesEnMayusculas(mes)}–${hastaDia} ${mesEnMayusculas(hastaMes)}`;
  }
  if (/^semana/i.test(texto)) return `S${texto.slice(6).trimStart()}`.slice(0, 6);
  if (/^\d{4}-\d{2}-\d{2}$/.test(texto)) return diaYMes(texto);
  const [, deSemana = "", delMes = ""] = DIA_DE_SEMANA.exec(texto) ?? [];
  if (delMes !== "") return `${deSemana.slice(0, 3).toUpperCase()}-${delMes}`;
  const [primera = "", segunda] = texto.split(/\s+/);
  if (segunda !== undefined && primera.length >= 3) {
    const cifras = segunda.replace(/\D/g, "").slice(-2);
    const letras = primera.slice(0, 3).toUpperCase();
    return cifras === "" ? letras : `${letras}-${cifras}`;
  }
  return texto.length > 8 ? `${texto.slice(0, 8)}...` : texto;
}

function mesEnMayusculas(numero = ""): string {
  return MESES[Number(numero) - 1]?.toUpperCase() ?? numero;
}

const MES_Y_ANO = /([a-z]{3,})[\s/-]+(\d{2,4})/;

/** A month in full: "Agosto de 2024". What names no month stays. */
export function monthLabelEsCo(label: string): string {
  const texto = label.trim();
  if (/^\d{4}-\d{2}$/.test(texto) && esDia(`${texto}-01`)) return enLargo(mesLargo, `${texto}-01`);
  if (esDia(texto)) return enLargo(fechaLarga, texto);
  const [, palabra = "", ano = ""] = MES_Y_ANO.exec(plegar(texto)) ?? [];
  const mes = MESES.indexOf(palabra.slice(0, 3)) + 1;
  if (mes === 0) return texto;
  const anoCompleto = Number(ano) + (Number(ano) < 100 ? 2000 : 0);
  return enLargo(mesLargo, `${String(anoCompleto).padStart(4, "0")}-${String(mes).padStart(2, "0")}-01`);
}

/** A day as a tile names it: "07 de mar de 2026". What holds no day stays. */
export function formatDayLabel(valor: string): string {
  const dia = diaAlComienzo(valor);
  return esDia(dia) ? fechaCorta.format(new Date(dia)) : valor;
}

function enLargo(formatoLargo: Intl.DateTimeFormat, dia: Dia): string {
  const texto = formatoLargo.format(new Date(dia));
  return texto.charAt(0).toUpperCase() + texto.slice(1);
}

/** The month that a label such as "Ene 25" names, YYYY-MM; empty for any other label. */
export function mesDeEtiqueta(label: string): string {
  const [palabra = "", ano = ""] = label.split(" ");
  const mes = MESES.indexOf(palabra.slice(0, 3).toLowerCase()) + 1;
  const cifras = Number.parseInt(ano, 10);
  if (mes === 0 || Number.isNaN(cifras)) return "";
  return `${cifras < 100 ? cifras + 2000 : cifras}-${String(mes).padStart(2, "0")}`;
}

/** "NOR.GRA", "BARRA.": where many bars share the width. */
export function abbreviateCategoryLabel(label: string): string {
  const texto = label.trim().replace(/\s+/g, " ");
  if (texto.length <= 6) return texto;
  const palabras = texto.split(" ");
  if (palabras.length === 1) return `${texto.slice(0, 5).toUpperCase()}.`;
  return palabras
    .slice(0, 2)
    .map((palabra) => palabra.slice(0, 3).toUpperCase())
    .join(".");
}

/** The text in lines of at most so many characters. Only a word that is longer than a line is cut. */
export function wrapLabelLines(texto: string, maximo: number): string[] {
  const lineas: string[] = [];
  let linea = "";
  for (const palabra of texto.split(/\s+/)) {
    for (const trozo of trozos(palabra, maximo)) {
      if (linea !== "" && linea.length + 1 + trozo.length > maximo) {
        lineas.push(linea);
        linea = "";
      }
      linea = linea === "" ? trozo : `${linea} ${trozo}`;
    }
  }
  if (linea !== "") lineas.push(linea);
  return lineas.length > 0 ? lineas : [texto];
}

function trozos(palabra: string, maximo: number): string[] {
  return palabra.match(new RegExp(`.{1,${maximo}}`, "gsu")) ?? [];
}

/** A product's name and, unless the name says it already, how it is packed. */
export function productLabelParts(punto: ChartDataPoint): {
  name: string;
  presentation: string;
  displayLabel: string;
} {
  const name = punto.label.trim() || "Producto sin nombre";
  const empaque = presentacionAnotada(primerDetalle(punto));
  const presentation = plegar(name).includes(plegar(empaque)) ? "" : empaque;
  return { name, presentation, displayLabel: presentation === "" ? name : `${name} · ${presentation}` };
}

/** Two points are the same one when their keys are: labels alone may repeat. */
export function pointKey(punto: ChartDataPoint | null | undefined): string {
  if (!punto) return "";
  const detalle = primerDetalle(punto);
  return JSON.stringify([
    punto.label,
    comienzoDePunto(detalle),
    primerTexto(detalle, ["periodEnd"]),
    primerTexto(detalle, IDS_DE_PUNTO),
  ]);
}

/** The keys of a list, each once: two clients may have one name and nothing that tells them apart. */
export function clavesDePuntos(puntos: readonly ChartDataPoint[]): string[] {
  const veces = new Map<string, number>();
  return puntos.map((punto) => {
    const clave = pointKey(punto);
    const vez = (veces.get(clave) ?? 0) + 1;
    veces.set(clave, vez);
    return vez === 1 ? clave : `${clave} ${vez}`;
  });
}
