import type { FilaFactura, MedioCobro } from "#domain/cartera/consultas";
import type { EstadoFacturaCredito } from "#domain/cartera/facturaCredito";

export type Seccion = "RESUMEN" | "CLIENTES" | "FACTURAS" | "COBROS" | "GESTIONES" | "SALDOS";

/** Where a figure, a row or a promise leads. */
export interface DestinoCartera {
  vista: Exclude<Seccion, "SALDOS">;
  clienteId: string;
  /** An invoice to show. */
  pedidoId?: string;
  /** A collection action to open. */
  gestionId?: string;
  /** A promise to collect. */
  promesaId?: string;
}

export type AbonoEscrito = MedioCobro & { importe: number };

/** Where somebody is in the receivables, and what he has open there. */
export interface Lugar {
  seccion: Seccion;
  /** Empty for all clients. */
  clienteId: string;
  /** Empty for what is pending or reserved. */
  estado: EstadoFacturaCredito | "TODAS" | "";
  destino: DestinoCartera | null;
  /** The invoice whose payment form is open. */
  abonando: FilaFactura | null;
  /** What stands in that form from its beginning: a payment that the server refused when it was verified. */
  escrito: AbonoEscrito | null;
  /** How many payments were registered here: with each one the history begins at its top again. */
  abonos: number;
}

export type Paso =
  | { tipo: "seccion"; seccion: Seccion }
  | { tipo: "cliente"; clienteId: string }
  | { tipo: "destino"; destino: DestinoCartera }
  | { tipo: "estado"; estado: Lugar["estado"] }
  | { tipo: "abonar"; factura: FilaFactura }
  /** `abonado`: the form closes because the money is booked. */
  | { tipo: "terminarAbono"; abonado?: true }
  /** A payment that had been left without an answer is booked, or refused. */
  | { tipo: "abonoVerificado" }
  | { tipo: "abonoRechazado"; factura: FilaFactura; escrito: AbonoEscrito };

/** What is open belongs to its client and section: with another of either it closes. */
export function darPaso(lugar: Lugar, paso: Paso): Lugar {
  switch (paso.tipo) {
    case "seccion":
      return paso.seccion === lugar.seccion
        ? { ...lugar, destino: null }
        : { ...lugar, seccion: paso.seccion, destino: null, abonando: null };
    case "cliente":
      return { ...lugar, clienteId: paso.clienteId, destino: null, abonando: null };
    case "destino": {
      const { vista: seccion, clienteId, pedidoId } = paso.destino;
      const estado = pedidoId ? "TODAS" : "";
      return { ...lugar, seccion, clienteId, estado, destino: paso.destino, abonando: null };
    }
    case "estado":
      return { ...lugar, estado: paso.estado, destino: null };
    case "abonar":
      // List and history turn to the client who pays.
      return { ...lugar, clienteId: paso.factura.clienteId, abonando: paso.factura, escrito: null };
    case "terminarAbono":
      return { ...lugar, abonando: null, abonos: lugar.abonos + (paso.abonado ? 1 : 0) };
    case "abonoVerificado":
      return { ...lugar, abonos: lugar.abonos + 1 };
    case "abonoRechazado": {
      const { factura, escrito } = paso;
      // Whoever is about something else by now keeps that.
      const sigueAhi = lugar.abonando === null && lugar.clienteId === factura.clienteId;
      return sigueAhi && cobraFacturas(lugar.seccion) ? { ...lugar, abonando: factura, escrito } : lugar;
    }
  }
}

/** Whoever left something unverified comes back to where it was, and sees there what became of it. */
export function lugarInicial({
  clienteFijoId,
  abono,
  cobro,
}: {
  clienteFijoId: string;
  abono: { clienteId: string; factura: FilaFactura } | null;
  cobro: { clienteId: string } | null;
}): Lugar {
  const sinPendiente = clienteFijoId ? "FACTURAS" : "RESUMEN";
  return {
    seccion: abono ? "FACTURAS" : cobro ? "COBROS" : sinPendiente,
    clienteId: clienteFijoId || ((abono ?? cobro)?.clienteId ?? ""),
    estado: "",
    destino: null,
    abonando: null,
    escrito: null,
    abonos: 0,
  };
}

/** Where payments on single invoices are made. */
export function cobraFacturas(seccion: Seccion): boolean {
  return seccion === "FACTURAS" || seccion === "CLIENTES";
}

/** Where somebody is, and the places through which he came: back leads to them. */
export interface Camino {
  aqui: Lugar;
  /** How far he has gone down here: the same one while he stays. */
  altura: { scrolled: number };
  /** The last one last. */
  anteriores: readonly Pick<Camino, "aqui" | "altura">[];
}

const PASOS_RECORDADOS = 20;

export function andar(camino: Camino, paso: Paso | { tipo: "volver" }): Camino {
  const { aqui, altura, anteriores } = camino;
  if (paso.tipo === "volver") {
    const antes = anteriores.at(-1);
    if (!antes) return camino;
    return { ...antes, aqui: { ...antes.aqui, abonos: aqui.abonos }, anteriores: anteriores.slice(0, -1) };
  }
  const siguiente = darPaso(aqui, paso);
  const seVa = paso.tipo === "seccion" || paso.tipo === "cliente" || paso.tipo === "destino";
  // As with a filter, or the answer to what another window had left open: there is nothing to go back to.
  if (!seVa && esElMismo(aqui, siguiente)) return { ...camino, aqui: siguiente };
  const recorridos = [...anteriores, { aqui: { ...aqui, abonando: null }, altura }];
  // One who closes a form stands where he opened it: a step back to there would do nothing.
  while (esElMismo(recorridos.at(-1)?.aqui, siguiente)) recorridos.pop();
  return {
    aqui: siguiente,
    altura: seVa ? { scrolled: 0 } : altura,
    anteriores: recorridos.slice(-PASOS_RECORDADOS),
  };
}

function esElMismo(uno: Lugar | undefined, otro: Lugar): boolean {
  return (
    uno?.seccion === otro.seccion &&
    uno.clienteId === otro.clienteId &&
    uno.destino === otro.destino &&
    uno.abonando?.id === otro.abonando?.id
  );
}
