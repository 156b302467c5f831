/*
 * Plays the steps of the receivables table in the late afternoon of their day, and saves the
 * collection automation after the last one. `dar` sends each step to the method for its kind,
 * which looks up what the client owes now, works out an amount from a percentage and calls a
 * server function by name. Amounts are never fixed in the table for invoices, so they follow
 * whatever earlier steps have left unpaid. Steps can depend on one another: a group payment may
 * name a promise made before.
 */
import { importeCobrable } from "#domain/cartera/cobros";
import { MOTIVOS_SALDO_FAVOR } from "#domain/cartera/motivosSaldoFavor";
import type { FacturaCredito } from "#domain/cartera/registros";
import { cents, sumarPesos } from "#domain/dinero";
import { comoRegistro } from "#domain/registro";
import { type MetodoDeCobro, medioDe } from "#domain/tesoreria/medios";
import { diaEnBogota, diasEntre, sumarDias } from "#domain/tiempo";
import { horaDe } from "../calendario";
import type { CrearCapitulo } from "../capitulo";
import type { PasoCartera } from "../datos/cartera";
import type { Empresa } from "../empresa";

const BANCO = "Bancolombia";

/** Who pays what is owed, who promises to, and what is done about the others. */
export const cartera: CrearCapitulo = (empresa) => {
  // One object serves all days, because the ids of promises are kept in it from the day they are
  // made until a later payment names them.
  const cobranza = new Cobranza(empresa);
  return {
    jornada(dia) {
      const hace = diasEntre(dia, empresa.hoy);
      // The steps of a day keep their order in the table and start at 16:10, seven minutes apart:
      // the third has `i` 2, which is minute 984, or 16:24.
      return empresa.datos.cartera
        .filter((paso) => paso.hace === hace)
        .map((paso, i) => ({ hora: horaDe(16 * 60 + 10 + i * 7), ocurrir: () => cobranza.dar(paso) }));
    },
    async cerrar() {
      // A company without receivables gets no automation either.
      if (empresa.datos.cartera.length === 0) return;
      await empresa.llamar(cobranza.contadora, "guardarAutomatizacionCartera", {
        activa: false,
        dias: [1, 7, 15],
        responsable: cobranza.contadora,
        hora: "09:00",
        version: 0,
      });
    },
  };
};

class Cobranza {
  readonly contadora: string;
  readonly #empresa: Empresa;
  /** The id of each action by its name in the table. */
  readonly #gestiones = new Map<string, string>();

  constructor(empresa: Empresa) {
    this.#empresa = empresa;
    // With an empty table the administrator stands in, so that a company without steps is not
    // asked for an accountant. This runs as soon as the chapter is created.
    this.contadora = empresa.usuario(empresa.datos.cartera.length > 0 ? "contabilidad" : "administrador");
  }

  async dar(paso: PasoCartera): Promise<void> {
    switch (paso.que) {
      case "abono":
        return this.#abonar(paso);
      case "grupo":
        return this.#cobrarGrupo(paso);
      case "reporte":
        return this.#reportar(paso);
      case "gestion":
        return this.#gestionar(paso);
      case "saldo":
        return this.#dejarSaldo(paso);
    }
  }

  async #abonar(paso: Extract<PasoCartera, { que: "abono" }>): Promise<void> {
    // The payment goes to the invoice that fell due first. A client who owes nothing makes the
    // whole step pass without effect.
    const [factura] = await this.#facturas(paso.cliente);
    if (!factura) return;
    const { abonoId } = await this.#llamar("registrarAbonoCliente", {
      pedidoId: factura.id,
      importe: parteDe(importeCobrable(factura), paso.parte),
      ...medio(paso.metodo),
    });
    const id = String(abonoId);
    if (paso.despues === "anular") {
      await this.#llamar("anularAbonoCliente", { id, motivo: "Se registró en la factura equivocada." });
    }
    if (paso.despues !== "editar") return;
    // The payment is read back because the edit has to send its stored revision, and because half
    // of the amount is taken from what was saved.
    const abono = await this.#empresa.store.get("cartera_abonos", id);
    if (!abono) return;
    await this.#llamar("editarAbonoCliente", {
      id,
      revision: abono.revision,
      revisionCobro: 0,
      importe: cents(abono.importe / 2),
      ...medio(paso.metodo),
      motivo: "El comprobante era por la mitad.",
    });
  }

  async #cobrarGrupo(paso: Extract<PasoCartera, { que: "grupo" }>): Promise<void> {
    const facturas = await this.#facturas(paso.cliente);
    if (facturas.length === 0) return;
    // One request pays the same share of every open invoice. A promise is found by its name in the
    // table, so the `gestion` step with that name must have run before; otherwise `promesaId` is
    // undefined.
    await this.#llamar("registrarCobroGrupo", {
      clienteId: paso.cliente,
      ...(paso.promesa && { promesaId: this.#gestiones.get(paso.promesa) }),
      ...medio(paso.metodo),
      aplicaciones: facturas.map((factura) => ({
        pedidoId: factura.id,
        importe: parteDe(importeCobrable(factura), paso.parte),
      })),
    });
    if (!paso.anularUno) return;
    // The newest payment of the client is taken as one of those just registered, so this has to
    // follow the group payment directly.
    const [recibo] = await this.#empresa.store.query({
      collection: "cartera_abonos",
      filters: [{ field: "clienteId", operator: "==", value: paso.cliente }],
      orderBy: { field: "createdAt", direction: "desc" },
      limit: 1,
    });
    if (!recibo) return;
    await this.#llamar("anularAbonoCliente", { id: recibo.id, motivo: "Esa factura la paga otro negocio." });
  }

  async #reportar(paso: Extract<PasoCartera, { que: "reporte" }>): Promise<void> {
    const { store } = this.#empresa;
    const [factura] = await this.#facturas(paso.cliente);
    const vendedor = String((await store.get("clientes", paso.cliente))?.vendedor_id);
    if (!factura) return;
    // The client's own seller reports the payment, while the accountant resolves it below. This is
    // the one call here that is not made in her name.
    await this.#llamar(
      "reportarCobroCliente",
      {
        pedidoId: factura.id,
        clienteId: paso.cliente,
        importe: parteDe(importeCobrable(factura), paso.parte),
        ...medio(paso.metodo),
      },
      vendedor,
    );
    if (!paso.despues) return;
    // The pending report is looked up by client and state, not by an id from the call above. A
    // second pending report of the same client would make it unclear which one is resolved.
    const [reporte] = await store.query({
      collection: "cartera_reportes",
      filters: [
        { field: "clienteId", operator: "==", value: paso.cliente },
        { field: "estado", operator: "==", value: "PENDIENTE" },
      ],
    });
    const motivo = paso.despues === "RECHAZAR" ? "El banco no muestra esa consignación." : "";
    await this.#llamar("resolverReporteCobro", { id: reporte?.id, accion: paso.despues, motivo });
  }

  async #gestionar(paso: Extract<PasoCartera, { que: "gestion" }>): Promise<void> {
    const { historia } = this.#empresa;
    // A promise is a share of the whole debt, not of one invoice: 50 with invoices of 80,000 and
    // 40,000 gives 60,000. Without `prometido` the amount is 0.
    const deuda = sumarPesos((await this.#facturas(paso.cliente)).map(importeCobrable));
    const { id } = await this.#llamar("guardarGestionCartera", {
      version: 0,
      clienteId: paso.cliente,
      tipo: paso.tipo,
      estado: "PENDIENTE",
      detalle: paso.detalle,
      responsable: this.contadora,
      importe: paso.prometido ? parteDe(deuda, paso.prometido) : 0,
      proximaFecha: sumarDias(diaEnBogota(historia.now), paso.dentroDe),
      proximaHora: "09:00",
    });
    // Kept under the name in the table so that a later `grupo` step can refer to it. A repeated
    // name replaces the earlier id.
    this.#gestiones.set(paso.nombre, String(id));
  }

  async #dejarSaldo(paso: Extract<PasoCartera, { que: "saldo" }>): Promise<void> {
    const motivo = MOTIVOS_SALDO_FAVOR.find(({ id }) => id === paso.motivoTipo);
    // Held in a variable because a cancellation sends the same fields again, together with the
    // movement that it cancels.
    const saldo = {
      clienteId: paso.cliente,
      anticipo: paso.importe,
      motivo: motivo?.nombre,
      motivoTipo: motivo?.id,
      explicacion: paso.explicacion,
      documentoOrigen: "",
    };
    await this.#llamar("registrarSaldoFavorCliente", saldo);
    if (!paso.anular) return;
    // The newest movement of the client is the one just made; its version goes along with the
    // cancellation, or 0 if it has none.
    const [movimiento] = await this.#empresa.store.query({
      collection: "saldos_favor_movimientos",
      filters: [{ field: "clienteId", operator: "==", value: paso.cliente }],
      orderBy: { field: "createdAt", direction: "desc" },
      limit: 1,
    });
    await this.#llamar("corregirSaldoFavorCliente", {
      ...saldo,
      accion: "ANULAR",
      movimientoId: movimiento?.id,
      version: Number(movimiento?.data.version ?? 0),
    });
  }

  /** What a client still has to pay, the oldest first. */
  async #facturas(clienteId: string): Promise<(FacturaCredito & { id: string })[]> {
    // The query asks by client alone; what is still payable is computed by `importeCobrable`, so
    // paid invoices are dropped afterwards. The order matters, as single payments and reports take
    // the first.
    const guardadas = await this.#empresa.store.query({
      collection: "cartera_facturas",
      filters: [{ field: "clienteId", operator: "==", value: clienteId }],
    });
    return guardadas
      .map(({ id, data }) => comoRegistro<FacturaCredito>(id, data))
      .filter((factura) => importeCobrable(factura) > 0)
      .sort((a, b) => (a.vencimiento < b.vencimiento ? -1 : 1));
  }

  /**
   * Each call gets a new `requestId`, so a payment and its cancellation are separate requests. A
   * `requestId` inside `solicitud` would win, since it is spread last.
   */
  #llamar(funcion: string, solicitud: object, quien = this.contadora) {
    return this.#empresa.llamar(quien, funcion, { requestId: this.#empresa.id("cobro"), ...solicitud });
  }
}

const medio = (metodo: MetodoDeCobro) => ({
  metodo,
  banco: medioDe(metodo).pideBanco ? BANCO : "",
  observacion: "",
});

/** Nobody pays in odd pesos. */
function parteDe(deuda: number, parte: number): number {
  // A full payment is exact, so no small rest stays open. A share is rounded down to a multiple of
  // 500: half of 123,400 is 61,700 and becomes 61,500. Half of 800 would round down to 0 and
  // becomes 100.
  return parte === 100 ? deuda : Math.max(100, Math.floor((deuda * parte) / 100 / 500) * 500);
}
