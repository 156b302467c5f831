import { randomUUID } from "node:crypto";
import { type Distribuidora, unaLinea, unPedido } from "./distribuidora";
import type { Person } from "./testCompany";

/** A company that sells on credit, with people who collect. */
export interface Cartera extends Distribuidora {
  /** Collects, corrects, voids and follows up. */
  contadora: Person;
  /** Makes an invoice on credit of whole thousands of pesos and delivers it; answers its id. */
  vender(
    miles: number,
    venta?: { clienteId?: string; alRecibir?: object; entregada?: boolean },
  ): Promise<string>;
  abonar(pedidoId: string, importe: number, campos?: object): Promise<string>;
}

export const ACREDITADOS = ["CREDITO", "OTRO"] as const;

export async function conCartera(empresa: Distribuidora): Promise<Cartera> {
  const contadora = await empresa.addPerson({
    userId: "conta",
    roleId: "contabilidad",
    permissions: [
      "ver_cartera",
      "registrar_cobros",
      "editar_cobros",
      "anular_cobros",
      "gestionar_cobranza",
      "gestionar_creditos",
      "registrar_saldos_favor",
    ].map((permiso) => `contabilidad:${permiso}`),
  });
  for (const id of ACREDITADOS) {
    await empresa.write("clientes", id, {
      codigo: id,
      nombre: `Dueño de ${id}`,
      nombre_negocio: `Tienda ${id}`,
      lista_precios: "General",
    });
    const credito = { clienteId: id, habilitado: true, cupo: 10_000_000, dias: 30, version: 0 };
    await empresa.call(contadora, "configurarCreditoCliente", credito);
  }
  return {
    ...empresa,
    contadora,
    async vender(miles, { clienteId = "CREDITO", alRecibir, entregada = true } = {}) {
      const solicitud = unPedido([unaLinea("ARROZ", miles / 2)], { clienteId, creditoUsar: true });
      const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud);
      if (entregada) await empresa.mover(String(pedidoId), "ENTREGADO", alRecibir && { recaudo: alRecibir });
      return String(pedidoId);
    },
    async abonar(pedidoId, importe, campos = {}) {
      const solicitud = { ...unAbono(importe), pedidoId, ...campos };
      return String((await empresa.call(contadora, "registrarAbonoCliente", solicitud)).abonoId);
    },
  };
}

/** Cash, with an id of its own. */
export function unAbono(importe: number) {
  return { importe, metodo: "EFECTIVO", banco: "", observacion: "", requestId: randomUUID() };
}

/** Money that a client leaves with the company for what he will buy. */
export function unAnticipo(clienteId: string, anticipo: number) {
  return {
    clienteId,
    anticipo,
    motivoTipo: "ANTICIPO",
    motivo: "Anticipo recibido",
    explicacion: "",
    documentoOrigen: "",
    requestId: randomUUID(),
  };
}
