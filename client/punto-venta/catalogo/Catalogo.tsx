/*
 * Renders the product side of the sale: search field, category chips, offer chips and the grid of
 * cards. Search text, category, chosen offers and the number of cards to show live in the sale of
 * the counter's state; the parts here read them with useMostrador and change them by dispatching,
 * so they need no props from each other. Catalogo filters the assortment by text and category and
 * hands the whole result to Productos, which cuts it to what is to be seen. Enter in the field
 * takes another path and goes straight to escanear.
 */
import { type KeyboardEvent, type ReactNode, useDeferredValue, useEffect, useMemo, useRef } from "react";
import { precioEnLista } from "#domain/punto-venta/precioVenta";
import { usePermissions } from "../../auth";
import { BotonAccion, CampoBusqueda, MarcoDesplazamiento } from "../../ui/toolbar";
import { useOneTabStop } from "../../ui/useOneTabStop";
import { cajaElegida, configuracionDe, puedeVender, ventaBloqueada } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { Tecla } from "../teclado/Tecla";
import { buscarProductos } from "./busqueda";
import styles from "./catalogo.module.css";
import { fotoDe, minimoDe } from "./surtido";
import { TarjetaProducto } from "./TarjetaProducto";
import { useAccionesDeVenta } from "./useAccionesDeVenta";
import { useCatalogoEnCamino, useSurtido, useVentaValorada } from "./VentaContext";

/** Everything that the register sells, to be searched, scanned or touched. */
export function Catalogo() {
  const { surtido } = useSurtido();
  const busqueda = useMostrador(({ venta }) => venta.busqueda);
  const categoria = useMostrador(({ venta }) => venta.categoria);
  // The field shows each key at once; sixty products may come a moment later.
  const buscado = useDeferredValue(busqueda);
  const enCamino = useCatalogoEnCamino();
  // Filters by the deferred text but by the category as it stands. While "arroz" is being typed,
  // the list may still be the one for "arr"; a touched chip doesn't wait like that.
  const encontrados = useMemo(
    () => buscarProductos(surtido.enVenta, { busqueda: buscado, categoria }),
    [surtido, buscado, categoria],
  );
  const seccion = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is found begins at its top, wherever the list stood
  useEffect(() => {
    // The section itself is scrolled, hence the ref on it. The effect hangs on the deferred text,
    // so the jump to the top comes with the new list and not with the key that was pressed.
    if (seccion.current) seccion.current.scrollTop = 0;
  }, [buscado, categoria]);
  return (
    <section ref={seccion} className={styles.catalogo} aria-label="Catálogo de productos">
      <header className={styles.titular}>
        <h2>Catálogo</h2>
        {!enCamino && <span>{encontrados.length} productos</span>}
      </header>
      <Busqueda />
      <Categorias />
      <FranjaOfertas />
      {enCamino ? (
        <p className={styles.vacio}>Cargando catálogo de productos...</p>
      ) : (
        <Productos encontrados={encontrados} />
      )}
    </section>
  );
}

/**
 * The field is controlled by the counter's state: each key is dispatched and comes back as its
 * value. That is why other parts can empty or replace the text without knowing the field.
 */
function Busqueda() {
  const { mostrador } = usePos();
  const busqueda = useMostrador(({ venta }) => venta.busqueda);
  const { escanear } = useAccionesDeVenta();
  const escribir = (texto: string) => mostrador.despachar({ tipo: "busquedaEscrita", busqueda: texto });

  function alPulsarTecla(event: KeyboardEvent<HTMLInputElement>) {
    // An Enter that only confirms a composition of the input method belongs to the text being
    // written and must not be taken for a scan.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Without this, Enter would also submit a form that the field might stand in.
    event.preventDefault();
    // Of the field itself: fingers may be faster than the state.
    escanear(event.currentTarget.value);
    // What could not be added still stands there: the next code has to take its place, not to follow it.
    event.currentTarget.select();
  }

  return (
    <div className={styles.busqueda}>
      <CampoBusqueda
        ref={(campo) => {
          // Kept on the shared mostrador object and not in the state, so setting it renders
          // nothing. React calls this with null when the field goes away, so whoever uses buscador
          // has to reckon with there being none.
          mostrador.buscador = campo;
        }}
        type="search"
        data-control-size="large"
        data-resting=""
        className={styles.buscador}
        value={busqueda}
        onChange={({ target }) => escribir(target.value)}
        onKeyDown={alPulsarTecla}
        onClear={() => escribir("")}
        aria-label="Buscar o escanear producto"
        aria-keyshortcuts="F2"
        placeholder="Buscar nombre, presentación, SKU o código de barras"
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="done"
      />
      {busqueda === "" && <Tecla nombre="F2" className={styles.teclaDeBusqueda} />}
    </div>
  );
}

/** A row of chips, which goes on to the right where there is no room. */
function Fichas({ etiqueta, children }: { etiqueta: string; children: ReactNode }) {
  const parada = useOneTabStop();
  return (
    <div className={styles.franja}>
      <MarcoDesplazamiento {...parada} className={styles.fichas} role="group" aria-label={etiqueta}>
        {children}
      </MarcoDesplazamiento>
    </div>
  );
}

function Categorias() {
  const { despachar } = usePos().mostrador;
  const { categorias } = useSurtido().surtido;
  const elegida = useMostrador(({ venta }) => venta.categoria);
  // When the assortment changes, the chosen category may be gone from it. With "Bebidas" chosen
  // and only "Granos" left, no chip would be pressed and the list would still be filtered, so the
  // choice goes back to "", the chip "Todas". As "" always counts as valid, the dispatch doesn't
  // set off another.
  useEffect(() => {
    const sigue = elegida === "" || categorias.includes(elegida);
    if (!sigue) despachar({ tipo: "categoriaElegida", categoria: "" });
  }, [categorias, elegida, despachar]);
  return (
    <Fichas etiqueta="Filtrar catálogo por categoría">
      {["", ...categorias].map((categoria) => (
        <button
          key={categoria}
          type="button"
          className={styles.ficha}
          data-control-size="custom"
          aria-pressed={categoria === elegida}
          onClick={() => despachar({ tipo: "categoriaElegida", categoria })}
        >
          {categoria || "Todas"}
        </button>
      ))}
    </Fichas>
  );
}

/**
 * Shows the offers that can be chosen now, followed by those chosen earlier that are no longer
 * among them. Chips of both kinds dispatch the same toggle; pressed means chosen, while "Aplicada"
 * is added only if the valued sale really uses the offer.
 */
function FranjaOfertas() {
  const { despachar } = usePos().mostrador;
  const { has } = usePermissions();
  const { disponibles, comprador } = useSurtido();
  const { ofertasAplicadas } = useVentaValorada();
  const elegidas = useMostrador(({ venta }) => venta.ofertas);
  const vende = useMostrador((estado) => puedeVender(estado, has) && !ventaBloqueada(estado));
  // With neither a registered client nor one for the counter, no available offer can be chosen.
  // The ended ones below ignore this, so they can still be taken back.
  const sinCliente = !comprador.registrado && !comprador.mostrador;
  // The full list of offers, needed for the names of ended ones, which disponibles no longer
  // holds. If the offer is missing here too, the chip just says "Oferta".
  const ofertas = useMostrador((estado) => estado.comercial?.ofertas);
  // One that ended, or was used up, since it was chosen holds the sale up until the cashier takes it back.
  const terminadas = elegidas.filter((id) => !disponibles.some((oferta) => oferta.id === id));
  // The strip stays as long as either kind has an entry. With A and B chosen and only B available,
  // A is the ended one; if B goes as well, both are still shown, as otherwise nobody could take
  // them off. The return has to stay below the hooks, whose order React relies on.
  if (disponibles.length === 0 && terminadas.length === 0) return null;
  return (
    <Fichas etiqueta="Ofertas exclusivas del POS">
      {disponibles.map(({ id, nombre = "" }) => (
        <button
          key={id}
          type="button"
          className={styles.oferta}
          data-control-size="custom"
          aria-pressed={elegidas.includes(id)}
          disabled={!vende || sinCliente}
          onClick={() => despachar({ tipo: "ofertaAlternada", id })}
        >
          {nombre}
          {ofertasAplicadas.includes(id) && " · Aplicada"}
        </button>
      ))}
      {terminadas.map((id) => (
        <button
          key={id}
          type="button"
          className={styles.oferta}
          data-control-size="custom"
          aria-pressed
          disabled={!vende}
          onClick={() => despachar({ tipo: "ofertaAlternada", id })}
        >
          {ofertas?.find((oferta) => oferta.id === id)?.nombre || "Oferta"} · No disponible
        </button>
      ))}
    </Fichas>
  );
}

/**
 * Gets everything that was found, not just the visible part, because the button at the end tells
 * how many there are in all.
 */
function Productos({ encontrados }: { encontrados: ReturnType<typeof buscarProductos> }) {
  const { despachar } = usePos().mostrador;
  const { has } = usePermissions();
  const { surtido, comprador } = useSurtido();
  const { agregar } = useAccionesDeVenta();
  const vende = useMostrador((estado) => puedeVender(estado, has));
  const visibles = useMostrador(({ venta }) => venta.visibles);
  // Two questions that look alike: filtrado, by text or category, decides whether the way back to
  // the whole catalogue is offered; buscando, by text alone, picks the message. An empty category
  // without a text gets the message about the category, and the button too.
  const filtrado = useMostrador(({ venta }) => venta.busqueda !== "" || venta.categoria !== "");
  const buscando = useMostrador(({ venta }) => venta.busqueda !== "");
  const mostrarImagenes = useMostrador(
    (estado) => configuracionDe(cajaElegida(estado)).ventas.mostrarImagenes,
  );
  const mostrarStock = useMostrador((estado) => configuracionDe(cajaElegida(estado)).ventas.mostrarStock);
  // If visibles is 60 and 150 were found, 60 cards are drawn and the button says "60 de 150". Once
  // visibles reaches the number found, slice returns them all and the button disappears.
  const mostrados = encontrados.slice(0, visibles);
  const parada = useOneTabStop<HTMLDivElement>();
  return (
    <div className={styles.productos}>
      <div {...parada} className={styles.rejilla}>
        {mostrados.map((producto) => (
          <TarjetaProducto
            key={producto.id}
            producto={producto}
            precio={precioEnLista(producto, comprador.precios)}
            minimo={minimoDe(producto.sku, surtido)}
            imagenUrl={mostrarImagenes ? fotoDe(producto.sku, surtido) : undefined}
            mostrarStock={mostrarStock}
            puedeVender={vende}
            onAgregar={agregar}
          />
        ))}
      </div>
      {mostrados.length === 0 && (
        <div className={styles.vacio}>
          <p>
            {buscando
              ? "No hay productos que coincidan con la búsqueda."
              : "No hay productos disponibles en esta categoría o bodega."}
          </p>
          {filtrado && (
            <BotonAccion onClick={() => despachar({ tipo: "filtrosQuitados" })}>
              Ver todo el catálogo
            </BotonAccion>
          )}
        </div>
      )}
      {mostrados.length < encontrados.length && (
        <BotonAccion className={styles.mas} onClick={() => despachar({ tipo: "masPedidos" })}>
          Mostrar más productos · {mostrados.length} de {encontrados.length}
        </BotonAccion>
      )}
    </div>
  );
}
