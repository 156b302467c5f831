import { diaEnBogota, sumarDias } from "#domain/tiempo";
import type { Empresa } from "./empresa";

/** What single clients may pay with besides money, each made when its order needs it. */

/** A client pays in advance. */
export async function recibirAnticipo(empresa: Empresa, clienteId: string, anticipo: number): Promise<void> {
  await empresa.llamar(empresa.usuario("saldos"), "registrarSaldoFavorCliente", {
    ...{ clienteId, anticipo, motivo: "Anticipo recibido", motivoTipo: "ANTICIPO" },
    ...{ explicacion: "", documentoOrigen: "", requestId: empresa.id("saldo") },
  });
}

const RECOMPENSA = "descuento-10";

/** The programme in which clients earn points with what is delivered to them. */
export async function abrirPrograma(empresa: Empresa, clientes: readonly string[]): Promise<void> {
  const administrador = empresa.usuario("administrador");
  const programa = {
    ...{ nombre: "Club Ocobo", estado: "ACTIVO", periodoNivel: "HISTORICO", compraMinima: 0, skus: [] },
    ...{ fechaInicio: diaEnBogota(empresa.historia.now), fechaFin: sumarDias(empresa.hoy, 240) },
    acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 10_000, puntos: 1, caducidadDias: 365 },
    niveles: [
      { id: "plata", nombre: "Plata", umbral: 0, multiplicador: 1 },
      { id: "oro", nombre: "Oro", umbral: 500, multiplicador: 1.2 },
    ],
    recompensas: [
      {
        ...{ id: RECOMPENSA, nombre: "$ 10.000 de descuento", tipo: "DESCUENTO_FIJO", puntos: 50 },
        ...{ valor: 10_000, tope: 10_000, alcance: "FACTURA", vigenciaDias: 30, combinarOfertas: true },
      },
    ],
    ...{ maxCanjesCliente: 0, maxCanjesPrograma: 0, presupuestoMaximo: 0, inscripcion: "MANUAL" },
  };
  const guardar = { version: 0, programa, requestId: empresa.id("programa") };
  const { id } = await empresa.llamar(administrador, "guardarProgramaFidelizacion", guardar);
  await empresa.llamar(administrador, "inscribirGrupoFidelizacion", { programaId: id, clientes });
}

/** Turns a client's points into a coupon; answers its code. */
export async function canjear(empresa: Empresa, clienteId: string): Promise<string> {
  const [programa] = await empresa.store.query({ collection: "fidelizacion_programas", limit: 1 });
  const solicitud = {
    ...{ clienteId, programaId: programa?.id, recompensaId: RECOMPENSA },
    requestId: empresa.id("canje"),
  };
  const vendedor = empresa.usuario("vendedor");
  const { codigo } = await empresa.llamar(vendedor, "canjearRecompensaFidelizacion", solicitud);
  return String(codigo);
}
