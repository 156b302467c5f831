/** What reached the page at one moment: the character of a key, or a whole text that was put into a field at once. */
export interface Golpe {
  texto: string;
  momento: number;
  /** No field was there to take it: whoever types a product's code at a button means the product. */
  suelto?: boolean;
}

const LARGO_MINIMO = 4;
const ENTRE_TECLAS_MS = 50;
const HASTA_ENTER_MS = 100;
/** So long a busy machine may hold up a scanner in the middle of a code. */
const TROPIEZO_MS = 150;

/** Some scanners type as slowly as people do. Theirs is only what is a product's code to the last character. */
const LARGO_MINIMO_LENTO = 8;
const LARGO_MAXIMO = 48;
const ENTRE_TECLAS_LENTAS_MS = 500;

interface Momento {
  momento: number;
}

/** Whether `siguiente` may still belong to what was typed before it, be it by a slow scanner. */
export function sigue(anterior: Momento, siguiente: Momento): boolean {
  return pausa(anterior, siguiente) <= ENTRE_TECLAS_LENTAS_MS;
}

/** Whether nobody types so fast. */
export function vaDeprisa(anterior: Momento, siguiente: Momento): boolean {
  return pausa(anterior, siguiente) <= ENTRE_TECLAS_MS;
}

function pausa(anterior: Momento, siguiente: Momento): number {
  return siguiente.momento - anterior.momento;
}

/**
 * Where in what was typed a scanned code begins, if the Enter at `enter` ends one; -1 when a person has typed. What she
 * typed right before the scanner came is hers.
 */
export function comienzoDeLectura(
  golpes: readonly Golpe[],
  enter: number,
  esCodigo: (texto: string) => boolean,
): number {
  const ultimo = golpes.at(-1);
  if (!ultimo || !sigue(ultimo, { momento: enter })) return -1;
  const enSeguida = enter - ultimo.momento <= HASTA_ENTER_MS;
  // People choose whole words, too, which their keyboard or browser proposes.
  if (ultimo.texto.length >= LARGO_MINIMO) {
    return enSeguida && esCodigo(ultimo.texto) ? golpes.length - 1 : -1;
  }
  const rapido = comienzoDelTramo(golpes, vaDeprisa);
  const esRapido = enSeguida && golpes.length - rapido >= LARGO_MINIMO;
  if (esRapido && esCodigo(textoDesde(golpes, rapido))) return rapido;
  const primero = Math.max(comienzoDelTramo(golpes, sigue), golpes.length - LARGO_MAXIMO);
  for (let desde = primero; golpes.length - desde >= LARGO_MINIMO; desde += 1) {
    const parte = golpes.slice(desde);
    const posible =
      parte.length >= LARGO_MINIMO_LENTO || soloTropieza(parte) || parte.every(({ suelto }) => suelto);
    if (posible && esCodigo(textoDesde(parte, 0))) return desde;
  }
  if (!esRapido) return -1;
  // Of a code that nobody knows the first characters must not stay behind.
  const tropezado = comienzoDelTramo(
    golpes,
    (anterior, siguiente) => pausa(anterior, siguiente) <= TROPIEZO_MS,
  );
  return soloTropieza(golpes.slice(tropezado)) ? tropezado : rapido;
}

/** Whether most of it came as fast as ever. */
function soloTropieza(golpes: readonly Golpe[]): boolean {
  const rapidos = golpes.filter((golpe, i) => {
    const anterior = golpes[i - 1];
    return anterior && vaDeprisa(anterior, golpe);
  });
  return rapidos.length > (golpes.length - 1) / 2;
}

/** What kind of code it is, as many scanners say, and the zeros that a longer code of the same product begins with. */
const PREFIJO = /^(\][A-Za-z]\d)?0*$/;

/**
 * Where the scanner began whose code begins at `desde`. What it puts before a code is no part of it, and none of what a
 * person has typed either: a zero that stayed behind would make ten times the cash.
 */
export function comienzoDelEscaner(golpes: readonly Golpe[], desde: number): number {
  const anteriores = golpes.slice(0, desde + 1);
  const comienzo = comienzoDelTramo(anteriores, vaDeprisa);
  return PREFIJO.test(textoDesde(anteriores.slice(0, -1), comienzo)) ? comienzo : desde;
}

export function textoDesde(golpes: readonly Golpe[], desde: number): string {
  return golpes
    .slice(desde)
    .map(({ texto }) => texto)
    .join("");
}

/** Where the last characters begin that belong together. */
function comienzoDelTramo(golpes: readonly Golpe[], vanJuntos: typeof sigue): number {
  const corte = golpes.findLastIndex((golpe, i) => {
    const anterior = golpes[i - 1];
    return !anterior || !vanJuntos(anterior, golpe);
  });
  return Math.max(0, corte);
}
