import { actividadDeGestion, partesDeAbono, pideDinero } from "#domain/cartera/gestiones";
import { sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { iguales, type Relacion } from "./libros";

/** What was collected of a promise is the payments in force that keep it, and only who owes an invoice is asked for it. */
export const promesas: Relacion = async (libros) => {
  const abonos = (await libros.todos("cartera_abonos")).filter(({ anulado }) => !anulado);
  const cobrado = sumarPor(
    abonos.flatMap(partesDeAbono),
    ({ promesaId }) => promesaId,
    ({ importe }) => importe,
  );
  const facturas = await libros.porId("cartera_facturas");
  return (await libros.todos("cartera_gestiones")).flatMap((gestion) => {
    const { id, estado, clienteId, pedidoId, importeCumplido } = gestion;
    const suyo = cobrado.get(id) ?? 0;
    const deudor = facturas.get(pedidoId)?.clienteId ?? clienteId;
    return [
      ...(iguales(importeCumplido, suyo)
        ? []
        : [`De la promesa ${id} se cobraron ${suyo}, no ${importeCumplido}.`]),
      ...(estado === "PENDIENTE" && pideDinero(gestion) && deudor !== clienteId
        ? [`La gestión ${id} le pide a ${clienteId} lo que debe ${deudor}.`]
        : []),
    ];
  });
};

/**
 * Whoever follows up has in his calendar what the office still sees open. While money waits to be counted, an action may
 * be open without anybody having to ask for it.
 */
export const agendaDeCobranza: Relacion = async (libros) => {
  const actividades = await libros.porId("crm_actividades");
  const facturas = await libros.porId("cartera_facturas");
  return (await libros.todos("cartera_gestiones")).flatMap(({ id, estado, pedidoId }) => {
    const actividad = actividades.get(actividadDeGestion(id));
    const abierta = actividad !== undefined && actividad.completada !== true;
    const espera = aNumero(facturas.get(pedidoId)?.reportadoPendiente) > 0;
    const debida = estado === "PENDIENTE";
    if (!actividad || abierta === debida || (espera && debida)) return [];
    return [`La gestión ${id} está ${estado}, y en el calendario ${abierta ? "por hacer" : "hecha"}.`];
  });
};

/** Nobody is told that his money is missing, or another amount, once it was found as he had reported it. */
export const avisosDeReportes: Relacion = async (libros) => {
  const reportes = await libros.porId("cartera_reportes");
  const abonos = await libros.porId("cartera_abonos");
  const sinLeer = (await libros.todos("crm_notificaciones")).filter(
    ({ tipo, read }) => tipo === "COBRO_RECHAZADO" && read !== true,
  );
  return sinLeer.flatMap(({ id, reporteId = "" }) => {
    const reporte = reportes.get(reporteId);
    if (!reporte) return [];
    const contado = abonos.get(reporte.abonoId)?.importe;
    const falta = reporte.estado === "RECHAZADO" ? !reporte.repetidoEn : contado !== reporte.importe;
    return falta ? [] : [`El aviso ${id} echa de menos dinero que ya apareció.`];
  });
};

/** A receipt says what its payments do, also after they were corrected or voided: the client has it in his hand. */
export const recibos: Relacion = async (libros) => {
  const abonos = await libros.porId("cartera_abonos");
  return (await libros.todos("cartera_recibos")).flatMap(({ numero, aplicaciones, ...recibo }) => {
    const suma = (cuales: typeof aplicaciones) => cuales.reduce((total, { importe }) => total + importe, 0);
    const anuladas = aplicaciones.filter(({ anulado }) => anulado);
    const cuadra =
      iguales(recibo.importe, suma(aplicaciones)) && iguales(recibo.importeAnulado, suma(anuladas));
    const distintas = aplicaciones.filter(({ abonoId, importe, anulado }) => {
      const abono = abonos.get(abonoId);
      if (abono?.importe !== importe || abono.anulado !== anulado) return true;
      return !anulado && (abono.metodo !== recibo.metodo || abono.banco !== recibo.banco);
    });
    return [
      ...(cuadra ? [] : [`El recibo ${numero} no suma lo que dicen sus facturas.`]),
      ...distintas.map(({ abonoId }) => `El recibo ${numero} dice otra cosa que su abono ${abonoId}.`),
    ];
  });
};

/** Whoever opens an order reads what is still owed for it, and until when, as accounting does. */
export const deudasEnPedidos: Relacion = async (libros) => {
  const facturas = await libros.porId("cartera_facturas");
  return (await libros.todos("pedidos")).flatMap((pedido) => {
    const { id, creditoSaldoPendiente, creditoVencimiento = "" } = pedido;
    const factura = facturas.get(id);
    const { saldoPendiente = 0, vencimiento = "" } = factura?.estado === "CANCELADO" ? {} : (factura ?? {});
    if (iguales(aNumero(creditoSaldoPendiente), saldoPendiente) && creditoVencimiento === vencimiento) {
      return [];
    }
    return [`El pedido ${id} debe ${saldoPendiente} hasta el ${vencimiento}, y dice otra cosa.`];
  });
};
