/*
 * Makes up client records by drawing from short lists of names and places with a seeded generator.
 * The record's number gives the code, the mail address and the base of the NIT, so these differ
 * from client to client, while names and places repeat.
 */
import { azarCon } from "#domain/azar";
import type { ClienteConId } from "#domain/clientes/kardex/indice";

/** Shops as the company serves them, as many as asked, the same every time. */

const TIPOS = [
  "Tienda",
  "Minimercado",
  "Autoservicio",
  "Droguería",
  "Panadería",
  "Supermercado",
  "Cigarrería",
];
const NOMBRES = [
  "La Esquina",
  "San Martín",
  "El Portal",
  "Santa Ana",
  "Doña Rosa",
  "El Progreso",
  "Los Ocobos",
  "La Economía",
  "Nueva Ibagué",
  "El Salado",
  "Villa Ángela",
];
const PERSONAS = ["José Peña", "Luz Marina Ñáñez", "Andrés Gutiérrez", "Yolanda Cárdenas", "Óscar Bermúdez"];
const CIUDADES = ["Ibagué", "El Espinal", "Melgar", "Honda", "Chaparral", "Líbano"];
const BARRIOS = ["Centro", "Belén", "La Pola", "Ambalá", "Picaleña"];
/**
 * The same names as the routes offered in Muestrario's MAESTROS; change both together.
 */
const RUTAS = ["Centro", "Jordán", "Salado", "Picaleña"];

export function clientesDeMuestra(cuantos: number): ClienteConId[] {
  // The fixed seed makes the draws repeatable. They are taken in the order of the fields below, so
  // adding, removing or moving a draw changes the values after it, in later clients too.
  const azar = azarCon(7);
  const uno = (valores: readonly string[]) => valores[azar(valores.length)] ?? "";
  return Array.from({ length: cuantos }, (_, i) => {
    // Index 1 gives C0002, the client that the sample history is about. Padding sets a least
    // width, not a greatest: index 9999 gives C10000.
    const codigo = `C${String(i + 1).padStart(4, "0")}`;
    return {
      id: codigo,
      codigo,
      nombre: uno(PERSONAS),
      nombre_negocio: `${uno(TIPOS)} ${uno(NOMBRES)}`,
      nit: `${900_100_000 + i * 37}-${azar(10)}`,
      celular: `31${azar(10)} 555 ${1000 + azar(9000)}`,
      correo: `pedidos${i + 1}@example.com`,
      direccion: `Carrera ${azar(40) + 1} # ${azar(60) + 5}-${azar(80) + 10}`,
      barrio: uno(BARRIOS),
      ciudad: uno(CIUDADES),
      ruta: uno(RUTAS),
      canal: uno(["POTENCIAL", "INTERMEDIO", "ESPECIALIZADO"]),
      segmento: uno(["TIENDA A TIENDA", "MAYORISTA"]),
      lista_precios: "lp-1",
      vendedor: "u-ana",
      exige: "Remision",
      horario_recepcion: "8-12 y 2-6",
      encargado_compras: uno(PERSONAS),
      ultimo_visita: "2026-02-18",
      frecuencia_dias: 15,
      ticket_promedio: 185_000,
      activo: true,
    };
  });
}
