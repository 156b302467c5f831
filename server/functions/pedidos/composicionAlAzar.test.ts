/*
 * Plays random presses on an order card and checks that the server charges the total that the
 * domain functions worked out. A seed drives componer, which changes the lines step by step; the
 * result goes to the server as a new order or as a change of a stored one, and the stored total is
 * compared. Offers and prices shift between changes, so pasarA must store the same Momento that
 * componer works with. The second test takes one offer under many conditions and compares an order
 * changed to 11 units with one made for 11 at once. Both tests share one company, so each first
 * puts back the offers and prices it needs.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { Cliente } from "#domain/clientes/cliente";
import { type Fields, Timestamp } from "#domain/documents";
import {
  type ComprasDeCliente,
  clienteConCompras,
  preguntanPorCompras,
} from "#domain/ofertas/comprasDeCliente";
import { esAgrupada } from "#domain/ofertas/lineaOferta";
import { criteriosMetaCompras } from "#domain/ofertas/metasCompras";
import type { EstrategiaComercial, ReglaActivacion } from "#domain/ofertas/registros";
import { acuerdoDe } from "#domain/pedidos/acuerdo";
import {
  agregarLinea,
  agregarOferta,
  type ContextoComposicion,
  cambiarLinea,
  lineaDeProducto,
  ofertasEn,
  quitarLinea,
  quitarOferta,
  totalDeLineas,
} from "#domain/pedidos/composicion";
import { UNIDAD } from "#domain/pedidos/empaques";
import { esKit } from "#domain/pedidos/lineas";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import type { Producto } from "#domain/productos/producto";
import { aMilisegundos, DIA_MS } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, PRECIOS, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { OFERTAS_DE_PRUEBA, UNA_SOLA_VEZ } from "../../testing/lineasAlAzar";

/** What a seller's screen puts together is what the server would charge: he may not set a price himself. */

type Azar = ReturnType<typeof azarCon>;

/**
 * The same list is written to the company's configuration and handed to each composition, so that
 * both sides know the same packagings.
 */
const EMPAQUES = [
  { id: "u", nombre: UNIDAD, incrementoPrecioPorcentaje: 0 },
  { id: "c", nombre: "Caja", incrementoPrecioPorcentaje: 7.5 },
  { id: "p", nombre: "Paca", incrementoPrecioPorcentaje: 3 },
];
const { beneficio: exhibidor } = UNA_SOLA_VEZ;
/**
 * Besides the shared offers there is a stepped one, whose discount changes at 4 and at 10 units,
 * and one that can't be combined with others.
 */
const OFERTAS: readonly (EstrategiaComercial & { id: string })[] = [
  ...OFERTAS_DE_PRUEBA,
  {
    ...UNA_SOLA_VEZ,
    beneficio: {
      ...exhibidor,
      // All these orders are one client's.
      micro_exhibidor: { ...exhibidor.micro_exhibidor, frecuencia: "CADA_META" },
    },
  },
  {
    id: "escalera",
    nombre: "Escalera",
    activo: true,
    estrategia_id: "ESCALERA_VOL",
    prioridad: 2,
    beneficio: {
      alcance_escalera: "SELECCION",
      skus_escalera: ["ARROZ", "JABON"],
      tiers: [
        { cantidad: 4, descuento: 3 },
        { cantidad: 10, descuento: 8.5 },
      ],
    },
  },
  {
    id: "impulso",
    nombre: "Impulso",
    activo: true,
    estrategia_id: "TIRA_IMPULSO",
    combinable: false,
    beneficio: {
      skus_lider: ["JABON"],
      cada_unidades: 3,
      tipo_beneficio_impulso: "DESCUENTO",
      descuento_impulso: 11,
    },
  },
];
const SKUS = Object.keys(PRECIOS) as (keyof typeof PRECIOS)[];
/**
 * Prices hang under the name General, which is the listaPrecioNombre that the composition contexts
 * give.
 */
const CATALOGO: (Producto & { sku: keyof typeof PRECIOS })[] = SKUS.map((sku) => ({
  sku,
  nombre: sku,
  categoria: "Granos",
  activo: true,
  precios: { General: { precio_base: PRECIOS[sku] } },
}));

const CLIENTE = { codigo: "C1", lista_precios: "lista-1" };

/**
 * Opened once for the file: what one test writes is still there in the next.
 */
const empresa = await forThisFile(openDistribuidora);
await empresa.write("configuracion", "maestroEmpaques", { items: EMPAQUES });
for (const oferta of OFERTAS) await empresa.write("ofertas", oferta.id, oferta);

/**
 * What is on offer, and at which prices, at one time. Screen and server agree on a total only if
 * both have the same one.
 */
interface Momento {
  ofertas: typeof OFERTAS;
  catalogo: typeof CATALOGO;
}

const AL_PRINCIPIO: Momento = { ofertas: OFERTAS, catalogo: CATALOGO };

/** Offers end, are deleted and read otherwise, and prices change, while orders are waiting. */
function unMomento(azar: Azar): Momento {
  // Takes a tenth off, leaves the price or adds a tenth: 2,000 becomes 1,800, 2,000 or 2,200. It
  // starts from PRECIOS each time, so the changes don't pile up.
  const catalogo = CATALOGO.map((producto) => {
    const precio_base = Math.round(PRECIOS[producto.sku] * (1 + (azar(3) - 1) / 10));
    return { ...producto, precios: { General: { precio_base } } };
  });
  const otros = { cada_unidades: 4, descuento_agresivo: 5, precio_combo: 5_500, descuento_reactivacion: 2 };
  const ofertas = OFERTAS.flatMap((oferta) => {
    // Only figures that the offer already has are replaced: "impulso" goes from every 3 units to
    // every 4, while "escalera" has none of these fields and stays as it is.
    const propios = Object.entries(otros).filter(([campo]) => campo in (oferta.beneficio ?? {}));
    const otra = { ...oferta, beneficio: { ...oferta.beneficio, ...Object.fromEntries(propios) } };
    // One chance in five each that the offer is gone, switched off or unchanged, and two in five
    // that its figures differ. The empty list makes flatMap drop it.
    return [[], [{ ...oferta, activo: false }], [otra], [otra], [oferta]][azar(5)] ?? [];
  });
  return { ofertas, catalogo };
}

async function pasarA({ catalogo, ofertas }: Momento): Promise<void> {
  // One transaction, so prices and offers change together.
  await empresa.store.commit(async (tx) => {
    // How much there is, is another question.
    for (const { sku, precios = {} } of catalogo)
      tx.update("productos", sku, { precios, validar_stock: false });
    // Goes through OFERTAS and not through the given offers, so that one which is missing now is
    // deleted and one deleted earlier comes back.
    for (const { id } of OFERTAS) {
      const oferta = ofertas.find((una) => una.id === id);
      if (oferta) tx.set("ofertas", id, oferta);
      else tx.delete("ofertas", id);
    }
  });
}

interface Quien {
  momento?: Momento;
  /** What the client has bought besides; without signal nobody knows. */
  compras?: readonly Pedido[];
  /** The office also sets prices and gives discounts. */
  deOficina?: boolean;
}

/** A few presses on the card. */
function componer(
  azar: Azar,
  guardado: Pedido,
  { momento = AL_PRINCIPIO, compras, deOficina = false }: Quien = {},
) {
  const { ofertas, catalogo } = momento;
  const { items = [] } = guardado;
  // Only an order that already has lines brings an agreement along; a new one is composed without.
  const acuerdo = items.length > 0 ? acuerdoDe(guardado, ofertas) : undefined;
  let elegidas = ofertasEn(items);
  let lineas = [...items];
  // The limit is drawn again before each press: there are at least 3 presses and at most 12, more
  // often few. Drawing it once before the loop would change what each seed composes.
  for (let presion = 0; presion < 3 + azar(10); presion += 1) {
    // Built anew for each press, because elegidas may have changed in the one before.
    const contexto: ContextoComposicion = {
      catalogo,
      ofertas,
      empaques: EMPAQUES,
      elegidas,
      cliente: CLIENTE,
      ...(compras && { historialComprasCliente: compras }),
      fechaHora: Date.now(),
      puedeEditarPrecios: deOficina,
      puedeEditarDescuentos: deOficina,
      acuerdo,
      listaPrecioId: "lista-1",
      listaPrecioNombre: "General",
      producto: (sku) => catalogo.find((uno) => uno.sku === sku),
    };
    // With no lines yet the position is 0 and tocada is undefined, which the branches below have
    // to bear.
    const posicion = azar(Math.max(1, lineas.length));
    // Drawn from all of OFERTAS, so that an offer which has ended by this Momento is pressed as
    // well.
    const oferta = OFERTAS[azar(OFERTAS.length)]?.id ?? "";
    const tocada = lineas[posicion];
    // Gifts, and lines whose sku is no product of PRECIOS, are not edited by hand.
    const esPropia = tocada && !tocada.esBonificacion && tocada.sku in PRECIOS;
    // Roughly a third of the office's presses on such a line set a price from 1,000 to 9,999 or a
    // discount from 0 to 29.
    if (deOficina && esPropia && azar(3) === 0) {
      const cambio =
        azar(2) === 0
          ? ({ campo: "precio", valor: 1_000 + azar(9_000) } as const)
          : ({ campo: "descuento", valor: azar(30) } as const);
      lineas = cambiarLinea(lineas, posicion, cambio, contexto);
      continue;
    }
    // Of seven draws two add a product, two change units, one the packaging, one adds an offer and
    // one removes something.
    switch (azar(7)) {
      case 0:
      case 1: {
        const producto = catalogo[azar(catalogo.length)];
        if (producto) lineas = agregarLinea(lineas, lineaDeProducto(producto, "General", EMPAQUES), contexto);
        break;
      }
      case 2:
      case 3:
        if (esPropia) {
          // From 1 to 14 units, which reaches both steps of "escalera"; zero is left to the
          // removal below.
          lineas = cambiarLinea(lineas, posicion, { campo: "unidades", valor: 1 + azar(14) }, contexto);
        }
        break;
      case 4: {
        const valor = EMPAQUES[azar(EMPAQUES.length)]?.nombre ?? UNIDAD;
        // The packaging is changed only on lines that no offer has taken.
        if (esPropia && !tocada.oferta_aplicada_id) {
          lineas = cambiarLinea(lineas, posicion, { campo: "empaque", valor }, contexto);
        }
        break;
      }
      case 5: {
        // Without a result the offer can't be added, and lines and choices stay as they were.
        const conOferta = agregarOferta(lineas, oferta, contexto);
        // Only what is sold in a combo is paid for besides.
        if (conOferta && !conOferta.some((linea) => esKit(linea) && linea.oferta_aplicada_id === oferta)) {
          expect(totalDeLineas(conOferta)).toBeLessThanOrEqual(totalDeLineas(lineas));
        }
        if (conOferta) {
          lineas = conOferta;
          // Taken out first, so that an offer pressed twice is listed once, as the latest.
          elegidas = [...elegidas.filter((una) => una !== oferta), oferta];
        }
        break;
      }
      default:
        if (azar(2) === 0) {
          // Removing a line of a grouped offer also gives up the choice of that offer. The context
          // of this press still holds the earlier choices; the next one is built without it.
          if (tocada && esAgrupada(tocada)) {
            elegidas = elegidas.filter((una) => una !== tocada.oferta_aplicada_id);
          }
          lineas = quitarLinea(lineas, posicion, contexto);
        } else {
          elegidas = elegidas.filter((una) => una !== oferta);
          lineas = quitarOferta(lineas, oferta, contexto);
        }
    }
  }
  // The quantity sent repeats the units that the card ended with.
  return lineas.map((linea) => ({ ...linea, qty: linea.unidades }));
}

test("whatever is composed and composed anew is taken at the price that the screen showed", async () => {
  let hechos = 0;
  let conOfertas = 0;
  // The seed is named in the messages below, so that a failing order can be composed again
  // exactly.
  for (let seed = 1; seed <= 100; seed += 1) {
    const azar = azarCon(seed);
    // An empty list says that he is known to have bought nothing; leaving compras out, as some
    // changes below do, says that it isn't known.
    const items = componer(azar, {}, { compras: [] });
    if (totalDeLineas(items) <= 0) continue;
    // The seed before may have left other prices and offers in the store.
    await pasarA(AL_PRINCIPIO);
    const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", unPedido(items));
    let guardado = await empresa.read("pedidos", String(pedidoId));
    expect(guardado.total, `order ${seed}`).toBe(totalDeLineas(items));

    for (const vez of [1, 2]) {
      const momento = azar(3) === 0 ? AL_PRINCIPIO : unMomento(azar);
      // Must come before the change is sent: the server has to charge by what componer is about to
      // see.
      await pasarA(momento);
      const deOficina = azar(3) === 0;
      const despues = componer(azar, guardado as Pedido, {
        momento,
        deOficina,
        ...(azar(2) === 0 && { compras: [] }),
      });
      // However often an order is composed anew, it holds one display prize at most.
      const premios = despues.filter((linea) => linea.micro_exhibidor);
      expect(premios.length, `order ${seed}, change ${vez}`).toBeLessThan(2);
      // An order left with nothing to pay isn't sent, and this seed ends there.
      if (totalDeLineas(despues) <= 0) break;
      const cambio = empresa.call(deOficina ? empresa.admin : empresa.vendedora, "editarPedidoSeguro", {
        pedidoId,
        patch: { items: despues, total: totalDeLineas(despues) },
        opciones: { expectedUpdatedAtMs: aMilisegundos(guardado.updatedAt), cambioRelacionadoVersion: 2 },
      });
      await expect(cambio, `order ${seed}, change ${vez}`).resolves.toBeDefined();
      // Read again for its new updatedAt, without which the next change would count as made on an
      // older state.
      guardado = await empresa.read("pedidos", String(pedidoId));
      expect(guardado).toMatchObject({ total: totalDeLineas(despues) });
      hechos += 1;
      // Counts changed orders with at least one offer, not the offers in them.
      conOfertas += Math.min(1, ofertasEn(despues).length);
    }
  }
  // Of 200 possible changes some are skipped; these two bounds see to it that enough orders, and
  // enough with offers, were really compared.
  expect(hechos).toBeGreaterThan(80);
  expect(conOfertas).toBeGreaterThan(30);
  expect(await relacionesRotas(empresa.store)).toEqual([]);
});

/** What an offer can ask of a client that his orders change: each figure true of some clients and not of others. */
const DE_SU_FICHA = {
  CLIENTE_INACTIVO: [0, 1, 30],
  CLIENTE_NUM_FACTURAS: [0, 1, 3],
  CLIENTE_TICKET_PROMEDIO: [0, 9_000, 20_000],
  CLIENTE_ULTIMA_COMPRA_MONTO: [0, 9_000, 20_000],
};
const DE_SUS_COMPRAS = { FACTURAS: [1, 2], IMPORTE: [9_000, 30_000], UNIDADES: [5, 15], PRODUCTOS: [1, 2] };
/**
 * Four criteria with three values and three operators make 36 conditions; each criterion about
 * purchases adds two more, with the figures of its metric.
 */
const CONDICIONES: readonly ReglaActivacion[] = [
  ...Object.entries(DE_SU_FICHA).flatMap(([criterio, valores]) =>
    valores.flatMap((valor) =>
      ([">=", "<=", "="] as const).map((operador) => ({ criterio, operador, valor })),
    ),
  ),
  ...criteriosMetaCompras.flatMap(({ id: criterio, metrica }) =>
    DE_SUS_COMPRAS[metrica].map((cantidad) => ({
      criterio,
      valor: { cantidad, periodo: "HISTORICO", estado: "FACTURADAS" },
    })),
  ),
];

/** What he had bought before: nothing, something in the years before this system, or something here. */
const ANTES: readonly { ficha?: Fields; compra?: number }[] = [
  {},
  {
    ficha: {
      numeroFacturas: 3,
      last_order_date: Timestamp.fromMillis(Date.now() - 40 * DIA_MS),
      last_order_total: 9_000,
    },
  },
  { compra: 10 },
];

// Each condition meets each past with two clients of their own, so that neither order counts in
// the other's history.
test("an order that is changed to so many units costs what a new one would have cost, whatever an offer asks", async () => {
  await pasarA(AL_PRINCIPIO);
  const oferta = {
    id: "condicionada",
    nombre: "Condicionada",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["ARROZ"], descuento_agresivo: 6, motivo_remate: "Prueba" },
  };
  const arroz = (unidades: number) => unaLinea("ARROZ", unidades);
  let rebajados = 0;
  for (const [i, condicion] of CONDICIONES.entries()) {
    const conCondicion = { ...oferta, regla_activacion: [condicion] };
    // Stored under the same id for each condition, in place of the one before, and ahead of the
    // orders that it is to apply to.
    await empresa.write("ofertas", oferta.id, conCondicion);
    for (const [j, { ficha, compra }] of ANTES.entries()) {
      const [nuevo = 0, cambiado = 0] = await Promise.all(
        ["nuevo", "cambiado"].map(async (cual) => {
          const clienteId = `${cual}-${i}-${j}`;
          await empresa.write("clientes", clienteId, {
            ...CLIENTE,
            codigo: clienteId,
            nombre: "Tienda",
            ...ficha,
          });
          // The earlier purchase is sold without the offer, before the card is opened.
          if (compra) await vender(clienteId, [arroz(compra)]);
          const unidades = cual === "nuevo" ? 11 : 8;
          const pedido = await vender(
            clienteId,
            conOferta([arroz(unidades)], await mesaDe(clienteId, conCondicion)),
          );
          if (cual === "nuevo") return pedido.total;
          const contexto = await mesaDe(clienteId, conCondicion, pedido);
          const lineas = cambiarLinea(pedido.items ?? [], 0, { campo: "unidades", valor: 11 }, contexto);
          // The offer is tried once more after the change, as it may be earned only at 11 units;
          // if it is already there or still not due, the lines go as they are.
          return cambiarA(pedido, conOferta(lineas, contexto));
        }),
      );
      expect(cambiado, `${JSON.stringify(condicion)} after ${JSON.stringify(ANTES[j])}`).toBe(nuevo);
      // Eleven units at 2,000 are 22,000, so anything less means that the offer was applied.
      rebajados += Number(nuevo < 22_000);
    }
  }
  // Equal totals would prove little if the offer were never earned. With three pasts for each
  // condition, this asks for more than one case in six.
  expect(rebajados).toBeGreaterThan(CONDICIONES.length / 2);
});

type Guardado = Pedido & { id: string };

/**
 * Reads the order back, because the tests need the total and the updatedAt that the server stored.
 */
async function vender(clienteId: string, items: readonly LineaPedido[]): Promise<Guardado> {
  const solicitud = unPedido(items, { clienteId });
  const { pedidoId } = await empresa.call(empresa.vendedora, "crearPedidoSeguro", solicitud);
  return empresa.pedido(String(pedidoId));
}

async function cambiarA(
  { id, updatedAt }: Guardado,
  items: readonly LineaPedido[],
): Promise<number | undefined> {
  await empresa.call(empresa.vendedora, "editarPedidoSeguro", {
    pedidoId: id,
    patch: { items, total: totalDeLineas(items) },
    opciones: { expectedUpdatedAtMs: aMilisegundos(updatedAt), cambioRelacionadoVersion: 2 },
  });
  return (await empresa.pedido(id)).total;
}

/** The order card with this one offer, as it is opened for a new order or a stored one. */
async function mesaDe(
  clienteId: string,
  oferta: EstrategiaComercial,
  pedido?: Guardado,
): Promise<ContextoComposicion> {
  const cliente: Cliente = (await empresa.store.get("clientes", clienteId)) ?? {};
  const pregunta = { clienteId, pedidoId: pedido?.id ?? "" };
  const respuesta: unknown = await empresa.call(empresa.vendedora, "consultarComprasCliente", pregunta);
  // The history is used only where the offer asks for it, for a new order or for this stored one;
  // otherwise the card works without.
  const compras = preguntanPorCompras([oferta], pedido?.id) ? (respuesta as ComprasDeCliente) : undefined;
  return {
    catalogo: CATALOGO,
    ofertas: [oferta],
    empaques: EMPAQUES,
    elegidas: ofertasEn(pedido?.items ?? []),
    cliente: compras ? clienteConCompras(cliente, compras) : cliente,
    historialComprasCliente: compras?.compras,
    fechaHora: Date.now(),
    acuerdo: pedido && acuerdoDe(pedido, [oferta]),
    listaPrecioId: "lista-1",
    listaPrecioNombre: "General",
    producto: (sku) => CATALOGO.find((uno) => uno.sku === sku),
  };
}

function conOferta(lineas: readonly LineaPedido[], contexto: ContextoComposicion): readonly LineaPedido[] {
  // An offer that can't be added leaves the lines as they are, so the order is sold at its plain
  // price.
  return agregarOferta(lineas, "condicionada", contexto) ?? lineas;
}
