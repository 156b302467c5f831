/*
 * Draws the delivery zones and the sellers' routes once the clients are complete. Both start from
 * the same list of clients, without suppliers: zones pick theirs by position on the map, routes by
 * the route name the client carries. Everything is written as the administrator.
 */
import { isPointInPolygon } from "#domain/mapas/poligono";
import { aNumero, sumaDe } from "#domain/numero";
import { sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { type FilaRutaComercial, RUTAS_COMERCIALES, ZONAS } from "../datos/rutas";
import type { Empresa } from "../empresa";
import { type ClienteDemo, leerClientes } from "../visita";

/** Where the sellers go today, and the areas in which the company delivers. */
export const rutasComerciales: CrearCapitulo = (empresa) => ({
  async cerrar() {
    const clientes = (await leerClientes(empresa)).filter(({ es_proveedor }) => es_proveedor !== true);
    const autor = empresa.usuario("administrador");
    for (const [i, [nombre, color, puntos]] of ZONAS.entries()) {
      const coordenadas = puntos.map(([lat, lng]) => ({ lat, lng }));
      // Membership is fixed at this moment and stored as a list of ids. Zones are tested one by
      // one, so a client in two overlapping areas is listed in both.
      const dentro = clientes.filter(({ gps_lat, gps_lon }) =>
        isPointInPolygon({ lat: aNumero(gps_lat), lng: aNumero(gps_lon) }, coordenadas),
      );
      await empresa.escribirDirecto(autor, {
        type: "create",
        collection: "zonas_distribucion",
        id: `zona-${i + 1}`,
        data: { nombre, color, coordenadas, clientes_incluidos: dentro.map(({ id }) => id) },
      });
    }
    for (const [i, fila] of RUTAS_COMERCIALES.entries()) {
      // The two last numbers cut a piece out of the route's clients, the end not included: 0 and
      // 10 take the first ten, 10 and 20 the next. A piece with nobody in it makes no route, and
      // its number stays unused.
      const suyos = clientes.filter(({ ruta }) => ruta === fila[1]).slice(fila[4], fila[5]);
      if (suyos.length > 0) await trazar(empresa, `ruta-${i + 1}`, fila, suyos);
    }
  },
});

async function trazar(
  empresa: Empresa,
  id: string,
  [nombre_ruta, , dias, estado]: FilaRutaComercial,
  suyos: readonly ClienteDemo[],
): Promise<void> {
  const fecha = sumarDias(empresa.hoy, dias);
  const repaso = nombre_ruta.startsWith("Repaso");
  // The first client decides the seller for the whole route, so a row should cover clients of one
  // seller.
  const vendedor_id = suyos[0]?.vendedor_id ?? "";
  const ventas = suyos.map(({ ticket_promedio }) => aNumero(ticket_promedio));
  // Distance and time grow with the number of clients: ten give 14 km and an estimate of 220.
  const resumen = {
    nombre_ruta,
    estado,
    fecha,
    fecha_vigencia: fecha,
    tipo_ruta: repaso ? "REPASO" : "NORMAL",
    es_repaso: repaso,
    activa: !["COMPLETADA", "FINALIZADA"].includes(estado),
    vendedor_id,
    vendedor_asignado: empresa.datos.personas[vendedor_id]?.nombre ?? "",
    metricas: {
      total_clientes: suyos.length,
      km_totales: suyos.length * 1.4,
      tiempo_estimado: suyos.length * 22,
    },
    venta_proyectada: sumaDe(ventas),
  };
  const clientes_ordenados = suyos.map((cliente, i) => {
    const { codigo, nombre_negocio, ciudad, barrio, direccion, celular, ticket_promedio = 0 } = cliente;
    return {
      id: cliente.id,
      codigo,
      nombre_negocio,
      orden: i + 1,
      ciudad,
      barrio,
      direccion,
      celular,
      ticket_promedio,
    };
  });
  // The full route and its summary share id and fields and go out in one call. The summary leaves
  // out the clients, so a change to one must be made to the other.
  await empresa.escribirDirecto(
    empresa.usuario("administrador"),
    { type: "create", collection: "rutas_optimizadas", id, data: { ...resumen, clientes_ordenados } },
    { type: "create", collection: "rutas_optimizadas_resumen", id, data: resumen },
  );
}
