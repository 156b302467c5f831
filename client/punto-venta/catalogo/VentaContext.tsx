/*
 * Works out what a register can sell and what the current sale costs, and shares both through two
 * nested contexts. The outer one joins catalogue, buyer and available offers; the inner one prices
 * the cart with them. They are apart so that a change of the cart renders the readers of prices
 * without renewing the assortment. Prices depend on the counter's relojVenta, which a timer moves
 * on when the next offer is due to change.
 */
import { createContext, type ReactNode, useContext, useEffect, useMemo } from "react";
import type { ListaPrecios } from "#domain/configuracion/maestros";
import type { LineaOferta, ResultadoOfertas } from "#domain/ofertas/motor";
import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import { bodegaDeCaja } from "#domain/punto-venta/caja";
import { totalDeVenta, valorarVenta } from "#domain/punto-venta/ventaConOfertas";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { cajaElegida, configuracionDe, ofertasVigentes } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { proximoCambioDeOfertas } from "./relojVenta";
import { type Comprador, compradorDeVenta, ofertasDisponiblesPos, type Surtido, surtirCaja } from "./surtido";

/** What can be sold, to whom and with which offers. Putting a product into the sale changes nothing of it. */
interface OfertaDeVenta {
  surtido: Surtido;
  comprador: Comprador;
  disponibles: readonly OfertaPos[];
}

/** The sale with its prices, discounts and gifts. */
export interface VentaValorada extends ResultadoOfertas {
  /**
   * Includes lines that the cashier never entered, such as gifts and kits.
   */
  lineas: LineaOferta[];
  total: number;
}

/**
 * Null stands for a missing provider, so that the hooks can fail with a clear message instead of
 * pricing against nothing.
 */
const SurtidoContext = createContext<OfertaDeVenta | null>(null);
const ValoradaContext = createContext<VentaValorada | null>(null);

export function useSurtido(): OfertaDeVenta {
  const contexto = useContext(SurtidoContext);
  if (!contexto) throw new Error("A sale is put together inside the till.");
  return contexto;
}

/** The products are on their way to this device: that there are none yet says nothing. */
export function useCatalogoEnCamino(): boolean {
  return usePos().datos.porLlegar.productos;
}

/** The price list of a sale over the counter, if it isn't the register's own: it stays for the next customer. */
export function useListaDistinta(): ListaPrecios | undefined {
  const { registrado, lista } = useSurtido().comprador;
  const deLaCaja = useMostrador((estado) => configuracionDe(cajaElegida(estado)).ventas.listaPrecioId);
  // Undefined as well for a registered client, whatever his list. Only a list chosen for an
  // unregistered buyer is reported.
  return registrado || lista?.id === deLaCaja ? undefined : lista;
}

export function useVentaValorada(): VentaValorada {
  const valorada = useContext(ValoradaContext);
  if (!valorada) throw new Error("A sale is put together inside the till.");
  return valorada;
}

/**
 * The order of nesting matters: the inner provider reads the assortment and would throw outside
 * the outer one.
 */
export function ProveedorVenta({ children }: { children: ReactNode }) {
  return (
    <ProveedorSurtido>
      <ProveedorValorada>{children}</ProveedorValorada>
    </ProveedorSurtido>
  );
}

function ProveedorSurtido({ children }: { children: ReactNode }) {
  const { catalogo, clientes, listasDePrecios } = usePos().datos;
  const enCamino = useCatalogoEnCamino();
  const cajaId = useMostrador((estado) => estado.cajaId);
  // The empty object stands in while no register is chosen.
  const bodegaId = useMostrador((estado) => bodegaDeCaja(cajaElegida(estado) ?? {}));
  // As text: the register's record comes anew with every answer, what it says hardly ever changes.
  const permitidas = useMostrador((estado) =>
    JSON.stringify(configuracionDe(cajaElegida(estado)).ventas.categoriasPermitidas),
  );
  const mostradorId = useMostrador(
    (estado) => configuracionDe(cajaElegida(estado)).ventas.clientePredeterminadoId,
  );
  const productosPos = useMostrador((estado) => estado.comercial?.productos);
  const ofertas = useMostrador(ofertasVigentes);
  const clienteId = useMostrador(({ venta }) => venta.clienteId);
  const listaId = useMostrador(({ venta }) => venta.listaId);
  // Which offers are available is asked by the day in Bogotá; the exact moment goes to the pricing
  // below.
  const hoy = useMostrador(({ relojVenta }) => diaEnBogota(relojVenta));

  const surtido = useMemo(() => {
    // Parsed inside the memo: outside it, each render would yield a new array and build the
    // assortment again.
    const categoriasPermitidas: string[] = JSON.parse(permitidas);
    return surtirCaja(catalogo, { bodegaId, categoriasPermitidas }, productosPos ?? []);
  }, [catalogo, bodegaId, permitidas, productosPos]);
  const comprador = useMemo(
    () => compradorDeVenta({ clienteId, listaId, mostradorId }, clientes, listasDePrecios),
    [clienteId, listaId, mostradorId, clientes, listasDePrecios],
  );
  // While products are still arriving the SKUs are passed as null, which keeps "not known yet"
  // apart from a register that sells nothing.
  const disponibles = useMemo(
    () =>
      ofertasDisponiblesPos(ofertas ?? [], comprador, {
        cajaId,
        hoy,
        skusEnVenta: enCamino ? null : surtido.skusEnVenta,
      }),
    [ofertas, comprador, cajaId, hoy, surtido, enCamino],
  );
  // Gets the offers before they are narrowed to this buyer, so the clock doesn't depend on who is
  // buying.
  useRelojDeOfertas(ofertas);
  // Keeps the same object while its three parts are the same; a new one on every render would wake
  // all readers of the context.
  const contexto = useMemo(() => ({ surtido, comprador, disponibles }), [surtido, comprador, disponibles]);
  return <SurtidoContext value={contexto}>{children}</SurtidoContext>;
}

/**
 * Lets the timer ring just after the change and not on its edge, where the offer might still count
 * as it did before.
 */
const MARGEN_MS = 50;
/**
 * Keeps a change that is already past from ringing at once over and over: 3 seconds late gives 50
 * − 3000 = −2950 ms, which becomes 100.
 */
const ESPERA_MINIMA_MS = 100;

function useRelojDeOfertas(ofertas: readonly OfertaPos[] | undefined): void {
  const { despachar } = usePos().mostrador;
  const reloj = useMostrador(({ relojVenta }) => relojVenta);
  const pagando = useMostrador(({ operacion }) => operacion?.tipo === "PAGAR");
  useEffect(() => {
    // No timer runs during payment, so this clock can't change the amount while the customer pays.
    // The effect runs again once pagando turns false.
    if (pagando) return;
    // From where the clock stands: an hour may have come while somebody paid.
    const espera = proximoCambioDeOfertas(ofertas ?? [], reloj) - serverNow() + MARGEN_MS;
    // One timer at a time: the dispatched hour moves relojVenta, which is a dependency, and so the
    // wait for the following change is set.
    const aviso = setTimeout(
      () => despachar({ tipo: "horaLlegada", ahora: serverNow() }),
      Math.max(ESPERA_MINIMA_MS, espera),
    );
    // Drops the pending timer when offers, clock or payment change, and on leaving the till.
    return () => clearTimeout(aviso);
  }, [ofertas, reloj, pagando, despachar]);
}

function ProveedorValorada({ children }: { children: ReactNode }) {
  const { surtido, comprador, disponibles } = useSurtido();
  const lineas = useMostrador(({ venta }) => venta.lineas);
  const ofertasElegidas = useMostrador(({ venta }) => venta.ofertas);
  const unidadesDeCombo = useMostrador(({ venta }) => venta.unidadesDeCombo);
  const reloj = useMostrador(({ relojVenta }) => relojVenta);
  // Buying a product changes only lineas here, while surtido, comprador and disponibles keep their
  // identity.
  const valorada = useMemo(() => {
    const { registrado, mostrador, lista } = comprador;
    // A price list is passed only for an unregistered buyer; for a registered one it is left
    // undefined.
    const resultado = valorarVenta({
      lineas,
      ofertasElegidas,
      unidadesDeCombo,
      ofertas: disponibles,
      catalogo: surtido.enVenta,
      cliente: { registrado, mostrador },
      lista: registrado ? undefined : lista,
      ahora: reloj,
    });
    // Summed from the very lines that are shown, so that rows and total come from one calculation.
    return { ...resultado, total: totalDeVenta(resultado.lineas) };
  }, [lineas, ofertasElegidas, unidadesDeCombo, disponibles, surtido, comprador, reloj]);
  return <ValoradaContext value={valorada}>{children}</ValoradaContext>;
}
