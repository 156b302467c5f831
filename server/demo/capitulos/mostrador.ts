/*
 * Turns the tills of a company into timed events. Founding installs them, the day DIAS before
 * today sets up the counter's products and offers, and from then on the first till trades day by
 * day while the others act today alone. Till actions pass through one private method that calls
 * operarPuntoVenta as a given user; the electronic invoice is the exception and merges into the
 * order directly. The steps share three pieces of state: the installed tills, the offer ids by
 * name and the sales made so far. Installing must therefore come before any day, and selling
 * before a return or an invoice.
 */
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import type { Json } from "#domain/documents";
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { Pedido } from "#domain/pedidos/pedido";
import type { Producto } from "#domain/productos/producto";
import { cajaVacia, type DatosCaja } from "#domain/punto-venta/caja";
import { idProductoPos } from "#domain/punto-venta/catalogo";
import type { AccionPuntoVenta, RespuestaPuntoVenta } from "#domain/punto-venta/funciones";
import { MEDIOS_POR_BANCO, NADA, porMedio } from "#domain/punto-venta/medios";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { comoRegistro } from "#domain/registro";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { type Dia, diasEntre, momentoEnBogota } from "#domain/tiempo";
import { Azar } from "../azar";
import { diaDeSemana, horaDe } from "../calendario";
import type { CrearCapitulo, Suceso } from "../capitulo";
import { type CarritoLleno, valorarCarrito } from "../carrito";
import { articulosDe } from "../datos/catalogo";
import { type FilaCaja, LISTA_DEL_MOSTRADOR, OFERTAS_POS, PRODUCTOS_POS } from "../datos/mostrador";
import type { Empresa } from "../empresa";
import { camposElectronicos } from "../facturaElectronica";

const DIAS = 21;
const BASE = 150_000;
/**
 * Must stay in descending order, because contar takes the largest value first.
 */
const DENOMINACIONES = [50_000, 20_000, 10_000, 5_000, 2_000, 1_000, 500, 200, 100, 50];

/** The tills of the company: three weeks of one of them, and how each stands today. */
export const mostrador: CrearCapitulo = (empresa) => {
  const puesto = new Puesto(empresa);
  return {
    async fundar() {
      for (const fila of empresa.datos.cajas) await puesto.instalar(fila);
    },
    jornada(dia) {
      const hace = diasEntre(dia, empresa.hoy);
      // The oldest day has no trade, just the setup, so the first sales a day later already find
      // the offers. Days further back give nothing.
      if (hace === DIAS) return [{ hora: "06:10", ocurrir: () => puesto.surtir(dia) }];
      const [principal, ...otras] = puesto.cajas;
      if (!principal || hace > DIAS) return [];
      // The first till rests on weekday 0, except when that day is today: the demo needs a till at
      // work whatever the weekday.
      const abre = hace === 0 || diaDeSemana(dia) !== 0;
      const deHoy = hace === 0 ? otras.flatMap((caja) => puesto.dejarComoEsta(caja)) : [];
      return [...(abre ? puesto.jornada(principal, hace) : []), ...deHoy];
    },
  };
};

interface CajaInstalada {
  id: string;
  fila: FilaCaja;
}

/** Who stands at the tills, and what they do there. */
class Puesto {
  readonly cajas: CajaInstalada[] = [];
  readonly #empresa: Empresa;
  /** Of its own: what happens here must not change what happens elsewhere. */
  readonly #azar = new Azar(8);
  /**
   * Offer name to the id the server gave it. Names are the keys #ofrecer looks up, so renaming an
   * offer in the data silently stops it from being offered.
   */
  readonly #ofertas = new Map<string, string>();
  /**
   * Sales in the order they were made, across tills. Returns and invoices search it from the end.
   */
  #ventas: { caja: string; pedidoId: string }[] = [];

  constructor(empresa: Empresa) {
    this.#empresa = empresa;
  }

  async instalar(fila: FilaCaja): Promise<void> {
    const { cajaId = "" } = await this.#operar("administrador", "CONFIGURAR", {
      cajaId: "",
      ...this.#datosDeCaja(fila),
    });
    // Rows are installed one after another, and the first one becomes the main till. Reordering
    // them in the data changes which till gets the three weeks of history.
    this.cajas.push({ id: cajaId, fila });
    // A watched till gets a cashier who may use no other. If the third cashier is the same person
    // as the first, the limit would also bind the one who runs the main till, so it is left out.
    if (!fila.vigilada || this.#cajero(2) === this.#cajero(0)) return;
    const usuarioId = this.#cajero(2);
    const { nombre = "", rol = "" } = this.#empresa.datos.personas[usuarioId] ?? {};
    await this.#operar("administrador", "GUARDAR_CAJERO", {
      usuarioId,
      username: usuarioId,
      displayName: nombre,
      roleId: rol,
      accesoPos: { activo: true, todasCajas: false, cajas: [cajaId] },
    });
  }

  #datosDeCaja(fila: FilaCaja): DatosCaja {
    const { configuracion } = cajaVacia;
    // A goal that is missing counts as 0 and is stored as inactive.
    const meta = (valor = 0) => ({ activo: valor > 0, metrica: "IMPORTE" as const, meta: valor });
    const [diaria, mensual] = fila.metas ?? [];
    const { clientes } = this.#empresa.datos;
    // Without the counter client the first of the list serves, and with no clients at all the id
    // stays empty.
    const cliente = clientes.find(([codigo]) => codigo === CLIENTE_DE_MOSTRADOR) ?? clientes[0];
    return {
      ...cajaVacia,
      nombre: fila.nombre,
      sede: fila.sede,
      cuentaEfectivo: fila.cuentaEfectivo,
      cuentaTransferencia: "111010",
      cuentaTarjeta: CUENTAS_DEL_MOSTRADOR.tarjeta,
      bodegaId: fila.bodegaId ?? cajaVacia.bodegaId,
      activa: fila.hoy !== "inactiva",
      configuracion: {
        ...configuracion,
        facturacion: { numeracionId: fila.numeracionId ?? "" },
        pagos: { ...configuracion.pagos, transferencia: true, tarjeta: true },
        metas: { ...configuracion.metas, DIARIO: meta(diaria), MENSUAL: meta(mensual) },
        ventas: {
          ...configuracion.ventas,
          listaPrecioId: LISTA_DEL_MOSTRADOR.id,
          clientePredeterminadoId: cliente?.[0] ?? "",
        },
        controlCaja: {
          ...configuracion.controlCaja,
          baseSugerida: BASE,
          relevo: fila.relevo === true,
          ...(fila.vigilada && CONTROLES),
        },
      },
    };
  }

  /** What the counter decides of products and offers for itself. */
  async surtir(dia: Dia): Promise<void> {
    // The rows are written for a full catalogue, but a company may sell some categories and not
    // others. Products it lacks are left out here, and offers that need one of them are left out
    // below.
    const hay = new Set(articulosDe(this.#empresa.datos.categorias).map(({ sku }) => sku));
    for (const [sku, minimo, activo] of PRODUCTOS_POS.filter(([uno]) => hay.has(uno))) {
      await this.#operar("administrador", "GUARDAR_PRODUCTO_POS", {
        id: idProductoPos(sku),
        sku,
        minimo,
        activo,
        imagenUrl: "",
        revision: 0,
      });
    }
    for (const oferta of OFERTAS_POS) {
      const { skus = [], sku = "", componentes = [] } = oferta;
      // An offer names its products in up to three ways: a list, the parts of a combo, or a single
      // one. All of them must exist, since half a combo could not be sold.
      const necesarios = [...skus, ...componentes.map((parte) => parte.sku), ...(sku ? [sku] : [])];
      if (!necesarios.every((uno) => hay.has(uno))) continue;
      const { comercial } = await this.#operar("administrador", "GUARDAR_OFERTA_POS", {
        ...ofertaPosNueva(momentoEnBogota(dia)),
        ...oferta,
        revision: 0,
      });
      // An answer without an offer leaves an empty id, which #ofrecer treats like an offer that
      // doesn't exist.
      this.#ofertas.set(oferta.nombre, comercial?.oferta?.id ?? "");
    }
  }

  /** A whole day at one till, from the first coin to the count. */
  jornada(caja: CajaInstalada, hace: number): Suceso[] {
    const ventas = hace === 0 ? 4 : this.#azar.entre(2, 5);
    // Sales start from 8:20 and are 95 minutes apart, plus up to 60 of chance, so they never swap
    // places. The third with 30 extra falls at 500 + 190 + 30 = 720 minutes, which is 12:00. Even
    // a fifth comes by 15:40, before the return, the invoice and the count.
    const horas = Array.from({ length: ventas }, (_, i) =>
      horaDe(8 * 60 + 20 + i * 95 + this.#azar.entre(0, 60)),
    );
    const cajero = this.#cajero(0);
    // The remainders spread the incidents: money comes in 2, 8, 14 and 20 days ago, goes out 5, 11
    // and 17 days ago, and 2,000 are missing 3, 10 and 17 days ago. An incident that falls on a
    // closed day simply doesn't happen. The round of a sale is days ago plus its place in the day,
    // so client, offer and payment vary from one day to the next.
    return [
      { hora: "08:05", ocurrir: () => this.#abrir(caja, cajero) },
      ...horas.map((hora, i) => ({ hora, ocurrir: () => this.#vender(caja, cajero, hace + i) })),
      ...(hace % 6 === 2 ? [{ hora: "11:40", ocurrir: () => this.#mover(caja, "INGRESO", 100_000) }] : []),
      ...(hace % 6 === 5 ? [{ hora: "16:50", ocurrir: () => this.#mover(caja, "RETIRO", 80_000) }] : []),
      ...(hace === 9 ? [{ hora: "17:20", ocurrir: () => this.#devolver(caja) }] : []),
      ...(hace === 0 ? [{ hora: "17:20", ocurrir: () => this.#facturarElectronica(caja) }] : []),
      { hora: "17:50", ocurrir: () => this.#cerrar(caja, cajero, { falta: hace % 7 === 3 ? 2_000 : 0 }) },
    ];
  }

  /**
   * Brings a till to the state its row gives for today: untouched, open, closed or under review.
   * An open one starts at 13:00 and is never counted; the rest start at 8:00, sell at 8:40, 9:30
   * and 10:20 and count at 11:20. The 12,000 missing under review lie above the 5,000 of
   * CONTROLES, unlike the 2,000 of an ordinary bad day.
   */
  dejarComoEsta(caja: CajaInstalada): Suceso[] {
    const { hoy } = caja.fila;
    if (hoy === "inactiva") return [];
    // Position 2 is the cashier whom instalar limits to the watched till; position 1 takes the
    // others, which leaves position 0 to the main till.
    const cajero = this.#cajero(hoy === "en revisión" ? 2 : 1);
    const inicio = hoy === "abierta" ? 13 * 60 : 8 * 60;
    const suceso = (minutos: number, ocurrir: () => Promise<void>) => ({
      hora: horaDe(inicio + minutos),
      ocurrir,
    });
    return [
      suceso(10, () => this.#abrir(caja, cajero)),
      ...[40, 90, 140].map((minutos, i) => suceso(minutos, () => this.#vender(caja, cajero, i))),
      ...(hoy === "abierta"
        ? []
        : [suceso(200, () => this.#cerrar(caja, cajero, { falta: hoy === "en revisión" ? 12_000 : 0 }))]),
    ];
  }

  async #abrir({ id, fila }: CajaInstalada, cajero: string): Promise<void> {
    await this.#operar(cajero, "ABRIR", {
      cajaId: id,
      base: BASE,
      aceptarRelevo: false,
      ...(fila.vigilada && { conteo: contar(BASE) }),
    });
  }

  async #vender({ id, fila }: CajaInstalada, cajero: string, ronda: number): Promise<void> {
    const azar = this.#azar;
    // Stock is read anew for each sale, because earlier sales and the rest of the company's day
    // may have changed it.
    const hay = await this.#existencias(fila.bodegaId);
    const vendibles = articulosDe(this.#empresa.datos.categorias).filter(({ rotacion }) => rotacion >= 6);
    // A till with its own assortment sells from that. Otherwise it takes products with a rotation
    // of 6 or more, without those kept for the offers, so that ordinary lines don't use up what an
    // offer needs.
    const surtido = fila.surtido ?? vendibles.map(({ sku }) => sku).filter((sku) => !APARTE.includes(sku));
    // Quantities are cut to whole units in stock, and a line under 6 is dropped. With 8 in stock a
    // wish for 10 becomes 8; with 4.5 it becomes 4 and disappears.
    const lineas = azar
      .varios(surtido, azar.entre(1, 3))
      .map((sku) => ({ sku, qty: Math.min(azar.entre(6, 10), Math.floor(hay(sku))) }))
      .filter(({ qty }) => qty >= 6);
    // One round in five goes to a known client. The cart then carries his id in place of the
    // counter's price list.
    const cliente = ronda % 5 === 4 ? this.#clienteFrecuente() : undefined;
    const carrito = {
      cajaId: id,
      lineas,
      ahora: this.#empresa.historia.now,
      ...(cliente ? { clienteId: cliente } : { listaPrecioId: LISTA_DEL_MOSTRADOR.id }),
    };
    // Tills with their own assortment make no offers. If no line is left, the sale is skipped
    // without an error.
    const ofrecido = fila.surtido ? carrito : this.#ofrecer(carrito, ronda, hay);
    if (ofrecido.lineas.length > 0) await this.#cobrar(id, cajero, ronda, ofrecido);
  }

  /** What a warehouse holds of each product. */
  async #existencias(bodegaId?: string): Promise<(sku: string) => number> {
    const productos = await this.#empresa.store.query({ collection: "productos" });
    const existencias = new Map(
      productos.map(({ id, data }) => [id, getWarehouseStock(comoRegistro<Producto>(id, data), bodegaId)]),
    );
    return (sku) => existencias.get(sku) ?? 0;
  }

  /** Now and then the cashier offers something. */
  #ofrecer(carrito: CarritoLleno, ronda: number, hay: (sku: string) => number): CarritoLleno {
    const combo = this.#ofertas.get("Combo desayuno");
    // Two combos are sold at once, hence stock for both: 2 of one product and 4 of the other.
    if (ronda % 4 === 1 && combo && hay("BEB-001") >= 2 && hay("GRA-010") >= 4) {
      return { ...carrito, ofertas: [combo], combos: { [combo]: 2 } };
    }
    const agua = this.#ofertas.get("Agua 12 + 1");
    // The line asks for 12, but 13 must be there to cover the one on top. When round, offer or
    // stock don't fit, the cart goes back unchanged.
    if (ronda % 4 !== 3 || !agua || hay("BEB-006") < 13) return carrito;
    return { ...carrito, ofertas: [agua], lineas: [...carrito.lineas, { sku: "BEB-006", qty: 12 }] };
  }

  async #cobrar(caja: string, cajero: string, ronda: number, carrito: CarritoLleno): Promise<void> {
    const { total, ...venta } = await valorarCarrito(this.#empresa.store, carrito);
    // Half goes in cash and the card takes the exact rest, so rounding never changes the sum:
    // 10,001 splits into 5,001 and 5,000.
    const mitad = Math.round(total / 2);
    // Cash is handed over in steps of 10,000, so 43,200 are paid with 50,000. The round picks one
    // of the four ways in turn.
    const pagos = [
      { ...NADA, efectivo: total, entregado: Math.ceil(total / 10_000) * 10_000 },
      { ...NADA, transferencia: total, entregado: 0 },
      { ...NADA, tarjeta: total, entregado: 0 },
      { ...NADA, efectivo: mitad, tarjeta: total - mitad, entregado: mitad },
    ];
    const { pedidoId } = await this.#operar(cajero, "VENDER", {
      cajaId: caja,
      ...venta,
      pago: { ...pagos[ronda % pagos.length], referencia: `Aprobado ${ronda + 4_821}` },
    });
    // Noted after the server has answered, so a sale that fails never becomes a candidate for a
    // return or an invoice.
    this.#ventas.push({ caja, pedidoId });
  }

  async #devolver({ id }: CajaInstalada): Promise<void> {
    // Takes the latest sale of this till, whichever day it was made. A till without sales has
    // nothing to return.
    const pedidoId = this.#ventas.findLast(({ caja }) => caja === id)?.pedidoId;
    if (!pedidoId) return;
    await this.#operar("administrador", "DEVOLVER", {
      cajaId: id,
      pedidoId,
      motivo: "El cliente llevó el producto equivocado.",
      confirmarReembolso: true,
    });
  }

  async #facturarElectronica({ id }: CajaInstalada): Promise<void> {
    const { store, datos } = this.#empresa;
    const pedidoId = this.#ventas.findLast(({ caja }) => caja === id)?.pedidoId;
    if (!pedidoId) return;
    // Reading and merging share one transaction, so the fields are computed from the same order
    // they are added to.
    await store.commit(async (tx) => {
      const pedido = comoRegistro<Pedido>(pedidoId, (await tx.get("pedidos", pedidoId)) ?? {});
      tx.merge("pedidos", pedidoId, camposElectronicos(pedido, datos.ajustes));
    });
  }

  /** Cashiers of this company move no cash themselves. */
  async #mover({ id }: CajaInstalada, tipo: "INGRESO" | "RETIRO", importe: number): Promise<void> {
    const motivo = tipo === "INGRESO" ? "Monedas para dar cambio" : "Retiro de seguridad";
    await this.#operar("administrador", "MOVIMIENTO", {
      cajaId: id,
      tipo,
      importe,
      motivo,
      contrapartida: "1105",
    });
  }

  async #cerrar({ id, fila }: CajaInstalada, cajero: string, { falta }: { falta: number }): Promise<void> {
    // Who counts blind doesn't know what there should be: the office does.
    const { sesion } = await this.#operar("administrador", "ESTADO", { cajaId: id });
    const { base = 0, efectivo = 0, ingresos = 0, retiros = 0, devolucionesEfectivo = 0 } = sesion ?? {};
    // The cash there should be, less what is missing. A base of 150,000 with 90,000 of sales,
    // 100,000 put in and 2,000 missing gives 338,000. Of that BASE stays in the till, or the whole
    // count if it is smaller.
    const contado = base + efectivo + ingresos - retiros - devolucionesEfectivo - falta;
    await this.#operar(cajero, "CERRAR", {
      cajaId: id,
      contado,
      baseConservar: Math.min(contado, BASE),
      paraRelevo: fila.relevo === true,
      observacion: falta > 0 ? "Faltó al contar; posible error al dar cambio." : "Cuadre sin novedad.",
      ...(fila.vigilada && {
        conteo: contar(contado),
        cuadres: porMedio(MEDIOS_POR_BANCO, "medio", ({ medio }) => sesion?.[medio] ?? 0),
      }),
    });
  }

  #clienteFrecuente(): string | undefined {
    // The first match is taken, so it is the same client each time; without one, the sale goes to
    // the counter's price list.
    return this.#empresa.datos.clientes.find(([, , , , , , ritmo]) => ritmo === "frecuente")?.[0];
  }

  #cajero(posicion: number): string {
    return this.#empresa.usuario("cajero", posicion);
  }

  /** `quien` is a person, or a role whose first person does it. */
  async #operar<Accion extends AccionPuntoVenta>(
    quien: string,
    accion: Accion,
    solicitud: object,
  ): Promise<RespuestaPuntoVenta<Accion>> {
    // Ids of persons are tried before roles, so an id spelled like a role would win over it.
    const usuario = quien in this.#empresa.datos.personas ? quien : this.#empresa.usuario(quien);
    // Each call gets its own request id, so two equal actions, such as two identical sales, remain
    // two requests.
    const requestId = this.#empresa.id("pos");
    const respuesta: unknown = await this.#empresa.llamar(usuario, "operarPuntoVenta", {
      accion,
      requestId,
      ...solicitud,
    });
    // As a page does: the server keeps its side of the table.
    return respuesta as RespuestaPuntoVenta<Accion>;
  }
}

/** Sold with an offer, or by other rules. */
const APARTE: readonly string[] = ["BEB-006", "BEB-001", "GRA-010"];

/**
 * Spread last over a watched till's settings, so its values win there, including the handover,
 * whatever the row says. Other tills keep the defaults.
 */
const CONTROLES = {
  conteoApertura: true,
  conteoCierre: true,
  arqueoCiego: true,
  cuadreMedios: true,
  relevo: true,
  diferenciaMaxima: 5_000,
  aprobarDiferencias: true,
  limiteRetiro: 200_000,
  topeEfectivo: 800_000,
  denominaciones: DENOMINACIONES,
  entregaCierre: true,
  baseConservar: BASE,
  cuentaEntrega: "1105",
  contabilizarDiferencias: true,
  cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
  cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
  imprimirCierre: true,
};

/** An amount in as few notes and coins as possible. */
function contar(importe: number): Json {
  let resto = importe;
  // Each value takes as many as fit and passes on the rest. For 338,000 that is 6 of 50,000 and
  // one each of 20,000, 10,000, 5,000, 2,000 and 1,000. Values not needed stay in the list with 0.
  // Amounts are expected in multiples of 50, the smallest coin.
  return DENOMINACIONES.map((valor) => {
    const cantidad = Math.floor(resto / valor);
    resto -= cantidad * valor;
    return { valor, cantidad };
  });
}
