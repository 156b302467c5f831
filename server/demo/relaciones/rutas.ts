/*
 * Checks delivery routes from three sides: which orders they hold while open, what cash they
 * closed with, and what their driver earns. The first compares manifests with orders, the second
 * follows treasury movements through visits to the closed route, and the third works from the
 * figures on the manifest alone. Each answers a sentence for every mismatch, with none when the
 * records agree.
 */
import { sumarPor } from "#domain/kpi/sumas";
import { CUENTA_CAJA_GENERAL } from "#domain/tesoreria/registros";
import { aMilisegundosExactos } from "#domain/tiempo";
import { iguales, type Relacion } from "./libros";

/** An open route holds exactly the orders that name it, for its own delivery person, who drives one route at a time. */
export const rutas: Relacion = async (libros) => {
  const pedidos = await libros.todos("pedidos");
  const manifiestos = await libros.todos("manifiestos_entrega");
  const rotas: string[] = [];
  const enCurso = new Set<string>();
  for (const manifiesto of manifiestos.filter(({ estado }) => estado !== "FINALIZADO")) {
    const { id, pedidosIds = [], entregadorId = "" } = manifiesto;
    const suyos = pedidos.filter(({ manifiestoId }) => manifiestoId === id);
    // Sorted and joined, the two lists agree whatever their order, but a repeated id still shows:
    // "a,a,b" is not "a,b". The manifest's list is copied first because sort reorders an array in
    // place.
    if (
      suyos
        .map((pedido) => pedido.id)
        .sort()
        .join() !== [...pedidosIds].sort().join()
    ) {
      rotas.push(`El manifiesto ${id} no tiene los pedidos que lo nombran.`);
    }
    for (const pedido of suyos) {
      if (pedido.entregadorAsignadoId !== entregadorId) {
        rotas.push(`El pedido ${pedido.id} no es del entregador de su manifiesto.`);
      }
    }
    // A route that is open but not yet started may wait beside another of the same person; from
    // here on only those under way count.
    if (manifiesto.estado !== "EN_CURSO") continue;
    if (enCurso.has(entregadorId)) rotas.push(`El entregador ${entregadorId} tiene dos rutas en curso.`);
    enCurso.add(entregadorId);
  }
  // Closed routes are known too: an order may go on naming a route that has ended.
  const conocidas = new Set(manifiestos.map(({ id }) => id));
  for (const { id, manifiestoId = "" } of pedidos) {
    if (manifiestoId !== "" && !conocidas.has(manifiestoId)) {
      rotas.push(`El pedido ${id} nombra una ruta que no existe.`);
    }
  }
  return rotas;
};

/** The cash of a closed route is what its delivery person had collected, as it was in force when the route ended. */
export const efectivoDeRutas: Relacion = async (libros) => {
  const manifiestos = await libros.todos("manifiestos_entrega");
  const cerradas = new Map(
    manifiestos.filter(({ estado }) => estado === "FINALIZADO").map((una) => [una.id, una]),
  );
  const visitas = await libros.todos("registros_entregas");
  // A visit leads to a closed route only when the route's own delivery person made it; visits by
  // others, or on open routes, are left out.
  const rutaDeVisita = new Map(
    visitas.flatMap(({ id, manifiestoId, entregadorId }) => {
      const ruta = cerradas.get(manifiestoId);
      return ruta?.entregadorId === entregadorId ? [[id, ruta]] : [];
    }),
  );
  // Money moved after the route ended doesn't change what it closed with; a movement at the very
  // moment of closing still counts.
  const hastaElCierre = (await libros.todos("tesoreria_movimientos")).filter(
    ({ documentoId, createdAt }) =>
      aMilisegundosExactos(createdAt) <=
      aMilisegundosExactos(rutaDeVisita.get(documentoId)?.fechaFinalizacion),
  );
  // Cash that enters the general cash account adds and cash that leaves it subtracts: 50000 in and
  // 20000 out make 30000. Movements that don't touch the account add 0, and those without a closed
  // route gather under "", which isn't looked up below.
  const efectivo = sumarPor(
    hastaElCierre,
    ({ documentoId }) => rutaDeVisita.get(documentoId)?.id ?? "",
    ({ cuentaDebe, cuentaHaber, importe }) => {
      if (cuentaDebe === CUENTA_CAJA_GENERAL) return importe;
      return cuentaHaber === CUENTA_CAJA_GENERAL ? -importe : 0;
    },
  );
  return [...cerradas.values()].flatMap(({ id, recaudoEfectivoTotal = 0 }) => {
    const cobrado = efectivo.get(id) ?? 0;
    return iguales(cobrado, recaudoEfectivoTotal)
      ? []
      : [`La ruta ${id} cerró con ${recaudoEfectivoTotal} en efectivo, y eran ${cobrado}.`];
  });
};

/** Whoever drove a route earns for the money that he collected on it, for its doors and its kilometres, and no others. */
export const pagoDeRutas: Relacion = async (libros) => {
  const manifiestos = await libros.todos("manifiestos_entrega");
  return manifiestos
    .filter(({ estado }) => estado === "FINALIZADO")
    .flatMap((ruta) => {
      const { recaudoTotal = 0, porcentajeRecaudo = 0, puntosEntrega = 0, valorPunto = 0 } = ruta;
      const { kmRuta = 0, valorKm = 0, pagoBase = 0, bonoDispersionAplicado = 0, tarifaBase = 0 } = ruta;
      // A VIAJERO route pays by the kilometre, any other a fixed base.
      const porIr = ruta.tipoDespacho === "VIAJERO" ? Math.round(kmRuta * valorKm) : pagoBase;
      // Rounded by itself, before the sum: 3 percent of 1250050 is 37501.5, which makes 37502.
      // With 104 km at 500 and 10 doors at 1500, and no bonus, the route pays 52000 + 37502 +
      // 15000 = 104502.
      const porCobrar = Math.round((recaudoTotal * porcentajeRecaudo) / 100);
      const ganado = porIr + porCobrar + puntosEntrega * valorPunto + bonoDispersionAplicado;
      return iguales(ganado, tarifaBase)
        ? []
        : [`La ruta ${ruta.id} se paga con ${tarifaBase}, y son ${ganado}.`];
    });
};
