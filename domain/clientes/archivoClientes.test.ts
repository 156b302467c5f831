/*
 * Checks the clients' file as text, with separators, line breaks, quotes and leading zeros in the
 * values.
 */
import { expect, test } from "vitest";
import { clientesEnCsv } from "./archivoClientes";

test("every value arrives whole, whatever people typed into it", () => {
  const [encabezado, ...lineas] = clientesEnCsv([
    { codigo: "C1", nombre: "Tienda Ñandú", direccion: "Cra 5 #10-2,\nlocal 3", exige: 'La "copia"' },
    { codigo: "0045" },
  ]).split("\n");
  // The quoted address holds a line break, so `split` cuts the first client in two. The last,
  // empty piece follows the closing line break.
  expect(encabezado).toBe(
    "codigo;nombre;nombre_negocio;nit;encargado_compras;direccion;celular;correo;vendedor;ciudad;segmento;lista_precios;forma_de_pago_id;horario_recepcion;exige;gps_url;ruta",
  );
  expect(lineas).toEqual([
    'C1;Tienda Ñandú;;;;"Cra 5 #10-2,',
    'local 3";;;;;;;;;"La ""copia""";;',
    '"=""0045""";;;;;;;;;;;;;;;;',
    "",
  ]);
});
