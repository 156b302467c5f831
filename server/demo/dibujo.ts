/*
 * Paints a shelf picture point by point and encodes it as a PNG without an image library.
 * dibujarEstante fills rows of palette indexes, later paint covering earlier, and png wraps those
 * rows into the chunks that trozo builds. Sizes and colours are chosen by the Azar passed in, so
 * the order of its calls is part of the result.
 */
import { crc32, deflateSync } from "node:zlib";
import type { Azar } from "./azar";

const ANCHO = 480;
const ALTO = 360;
const ESTANTES = 3;
/**
 * These four are positions in COLORES; packages take their colours from 4 on, so reordering the
 * palette repaints everything.
 */
const PARED = 0;
const TABLA = 1;
const SOMBRA = 2;
const ETIQUETA = 3;

/** Wall, board, shadow, label, and the colours of packages. */
const COLORES = ["e9e4da", "8a6a4a", "cfc6b6", "fafafa", "c8402f", "2f6db3", "e3a72f", "3f8f5b", "7b4fa0"];

/** A shelf as a merchandiser photographs it: boards with packages side by side, some places empty. */
export function dibujarEstante(azar: Azar): Buffer {
  const filas = Array.from({ length: ALTO }, () => new Uint8Array(ANCHO).fill(PARED));
  const pintar = (x: number, y: number, ancho: number, alto: number, color: number) => {
    for (const fila of filas.slice(Math.max(0, y), y + alto)) fila.fill(color, x, x + ancho);
  };
  const altura = Math.floor(ALTO / ESTANTES);
  for (let estante = 1; estante <= ESTANTES; estante += 1) {
    const suelo = estante * altura - 14;
    let x = 10;
    while (x < ANCHO - 50) {
      const ancho = azar.entre(22, 44);
      // With shelves 120 high, the first floor is at 106 and the tallest package, 94, reaches up
      // to 12.
      const alto = azar.entre(48, altura - 26);
      const color = azar.entre(4, COLORES.length - 1);
      // The same product stands there several times.
      for (let pieza = azar.entre(2, 4); pieza > 0 && x + ancho < ANCHO - 10; pieza -= 1) {
        pintar(x + 3, suelo - alto + 3, ancho, alto - 3, SOMBRA);
        pintar(x, suelo - alto, ancho, alto, color);
        pintar(x + 4, suelo - Math.floor(alto * 0.65), ancho - 8, Math.floor(alto * 0.3), ETIQUETA);
        x += ancho + 4;
      }
      if (azar.ocurre(25)) x += azar.entre(20, 60);
    }
    pintar(0, suelo, ANCHO, 8, TABLA);
  }
  return png(filas);
}

function png(filas: readonly Uint8Array[]): Buffer {
  const cabecera = Buffer.alloc(13);
  cabecera.writeUInt32BE(ANCHO, 0);
  cabecera.writeUInt32BE(ALTO, 4);
  // Eight bits a point, each an index into the palette.
  cabecera.set([8, 3, 0, 0, 0], 8);
  // Each row is preceded by its filter type, 0 for none, which makes 481 bytes a row.
  const puntos = Buffer.concat(filas.flatMap((fila) => [Buffer.from([0]), fila]));
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    trozo("IHDR", cabecera),
    trozo("PLTE", Buffer.from(COLORES.join(""), "hex")),
    trozo("IDAT", deflateSync(puntos)),
    trozo("IEND", Buffer.alloc(0)),
  ]);
}

function trozo(tipo: string, datos: Buffer): Buffer {
  const cuerpo = Buffer.concat([Buffer.from(tipo, "latin1"), datos]);
  const largo = Buffer.alloc(4);
  largo.writeUInt32BE(datos.length);
  const suma = Buffer.alloc(4);
  // The checksum covers type and data, but the length counts the data alone.
  suma.writeUInt32BE(crc32(cuerpo));
  return Buffer.concat([largo, cuerpo, suma]);
}
