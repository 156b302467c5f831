/*
 * Holds the state of a product picker: the text, the category, the ticked SKUs and whether its
 * panel is open. The catalogue is first reduced to what can be offered and then searched, and the
 * matches go to one of two panels, chosen by the width of the viewport. Both panels change the
 * state through the same four actions. Adding turns the ticked SKUs into order lines, and either
 * all of these lines reach `onAdd` or none does.
 */
import {
  type ReactNode,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from "react";
import { formatCop } from "#domain/dinero";
import { lineaDeProducto } from "#domain/pedidos/composicion";
import { faltaPrecio, motivoSinPrecio } from "#domain/pedidos/lineas";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { ConfiguracionEmpaque } from "#domain/pedidos/precios";
import { unlessForbidden } from "#domain/ruleFailure";
import { useBackCloses } from "../../ui/floating/useBackCloses";
import { useDismissal } from "../../ui/floating/useDismissal";
import { joinClasses } from "../../ui/joinClasses";
import { showError, showWarning } from "../../ui/notifier";
import { CampoBusqueda } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./buscador.module.css";
import {
  buscarEnCatalogo,
  ofrecerCatalogo,
  type ProductoDeCatalogo,
  SIN_CATALOGO,
  sinExistencias,
} from "./catalogo";
import { type AccionesBuscador, CERRAR_SUGERENCIAS, composicion, SOLO_TEXTO } from "./escritura";
import type { VarianteBuscador } from "./gesto";
import { Panel } from "./Panel";
import { PanelTelefono } from "./PanelTelefono";
import { useAlineacion } from "./useAlineacion";

export interface BuscadorProductosProps {
  /** Receives the chosen products as lines of an order, all at once. */
  onAdd: (lineas: LineaPedido[]) => void;
  loading?: boolean;
  catalogo: readonly ProductoDeCatalogo[];
  listaPrecios?: string;
  /** All of the company's by name, in their order. */
  listasEnOrden?: readonly string[];
  empaques?: readonly string[];
  empaquesConfig?: readonly ConfiguracionEmpaque[];
  puedeEditarPrecios?: boolean;
  /** The phone's search has the screen or gives it back; `progreso` tells how far a finger has dragged it away. */
  onMobileSearchFocusChange?: (abierto: boolean, progreso?: number) => void;
  variante?: VarianteBuscador;
}

/** Closing gives the focus back to the page, which some phones hand to the field again. */
const REPOSO_TRAS_CERRAR_MS = 350;

/** Finds products, ticks several and adds them to an order at once. */
export function BuscadorProductos(props: BuscadorProductosProps): ReactNode {
  const { onAdd, loading = false, catalogo, variante = "vendedor" } = props;
  const { listaPrecios: lista = "", empaquesConfig = [], listasEnOrden, puedeEditarPrecios = false } = props;
  const telefono = useViewportBelow(769);
  // Turned on by the first focus or typing and not turned off again. A picker that nobody touches
  // doesn't prepare the catalogue, and one that was closed opens again with it ready.
  const [enUso, setEnUso] = useState(false);
  const [abierto, setAbierto] = useState(false);
  const [consulta, setConsulta] = useState("");
  const [categoria, setCategoria] = useState("");
  // SKUs and not products, so that a tick outlives another search and a catalogue that is replaced
  // meanwhile.
  const [elegidos, setElegidos] = useState<ReadonlySet<string>>(new Set());
  const campo = useRef<HTMLInputElement>(null);
  const raiz = useRef<HTMLDivElement>(null);
  // The moment, in milliseconds, before which a focus doesn't open the panel at once. It is a ref
  // because nothing drawn depends on it.
  const reposoHasta = useRef(0);
  const componiendo = useRef(false);
  const alinear = useAlineacion(raiz);

  // A list of thousands that changes while somebody types must not hold his key.
  const reciente = useDeferredValue(catalogo);
  const ofrecido = useMemo(() => (enUso ? ofrecerCatalogo(reciente) : SIN_CATALOGO), [enUso, reciente]);
  const resultados = useMemo(
    () => buscarEnCatalogo(ofrecido, { consulta, categoria }),
    [ofrecido, consulta, categoria],
  );

  const ocupaPantalla = abierto && telefono;
  // An effect event sees the newest callback of the parent without being a dependency. Otherwise a
  // parent that passes a new function on each render would have the screen given back and taken
  // again each time.
  const informar = useEffectEvent((tomada: boolean, progreso: number) => {
    alinear(tomada ? "abrir" : "cerrar");
    props.onMobileSearchFocusChange?.(tomada, progreso);
  });
  // The cleanup gives the screen back on closing, on growing past the phone's width and on
  // unmounting while open. Opening reports progress 0, and giving back reports 1.
  useEffect(() => {
    if (!ocupaPantalla) return;
    informar(true, 0);
    return () => informar(false, 1);
  }, [ocupaPantalla]);

  // Serves focus and click alike, because a click on a field that already has the focus brings no
  // new focus event. If the picker was closed at 1000 ms and the focus returns at 1100, the rest
  // lasts until 1350: after 250 ms the panel opens, but only if the field still has the focus.
  function abrir() {
    setEnUso(true);
    const espera = reposoHasta.current - Date.now();
    if (espera <= 0) setAbierto(true);
    else setTimeout(() => campo.current === document.activeElement && setAbierto(true), espera);
  }

  // The rest period starts before the blur, so that it already holds when the focus moves. Without
  // `olvidar` the text, the category and the ticks wait for the next opening.
  function cerrar({ olvidar }: { olvidar: boolean }) {
    reposoHasta.current = Date.now() + REPOSO_TRAS_CERRAR_MS;
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    setAbierto(false);
    if (!olvidar) return;
    setConsulta("");
    setCategoria("");
    setElegidos(new Set());
  }

  // For leaving by the back action: the seller's variant starts afresh next time, the other keeps
  // what was typed and ticked.
  const alSoltar = () => cerrar({ olvidar: variante === "vendedor" });
  useBackCloses(ocupaPantalla, alSoltar);
  // On a wide screen these only hide the panel. They don't go through `cerrar`, so no rest period
  // begins and a click on the field opens it again immediately.
  useDismissal({
    open: abierto && !telefono,
    inside: [raiz],
    onPressOutside: () => setAbierto(false),
    onEscape: () => setAbierto(false),
  });
  // The listener below is registered once, yet must know whether the panel is open now. Reading
  // `abierto` directly inside that effect would keep the value of the first render.
  const alPedirCierre = useEffectEvent(() => abierto && cerrar({ olvidar: false }));
  useEffect(() => {
    const alOir = () => alPedirCierre();
    window.addEventListener(CERRAR_SUGERENCIAS, alOir);
    return () => window.removeEventListener(CERRAR_SUGERENCIAS, alOir);
  }, []);

  // Typing opens the panel without waiting for the rest period, since a key press can't be a focus
  // that was merely handed back.
  function escribir(texto: string) {
    setEnUso(true);
    setAbierto(true);
    setConsulta(texto);
  }

  // `delete` returns false when the SKU wasn't ticked, and then it is added. The copy is needed
  // because React skips an update that returns the same Set.
  function alternar(sku: string) {
    setElegidos((antes) => {
      const despues = new Set(antes);
      if (!despues.delete(sku)) despues.add(sku);
      return despues;
    });
  }

  // Looks the SKUs up in the whole warehouse map and not in the results, so ticks hidden by the
  // current search are added too. They keep the order in which they were ticked, and a SKU that
  // has left the catalogue is passed over.
  function agregar() {
    const productos = [...elegidos].flatMap((sku) => ofrecido.porSku.get(sku) ?? []);
    if (productos.length === 0) return showWarning("No hay productos seleccionados para agregar.");
    // Stock is checked before any line is made: one product without a whole unit stops them all,
    // and the ticks stay for a correction.
    const falta = sinExistencias(productos);
    if (falta) {
      return showError(`Stock insuficiente para "${falta.nombre}". No se agregarán productos.`);
    }
    const lineas = productos.map((producto) =>
      unlessForbidden(() => lineaDeProducto(producto, lista, empaquesConfig, listasEnOrden)),
    );
    // Packagings that are set up wrongly give no price: then nothing is added, and the choice stays.
    if (!lineas.every((linea) => linea !== null)) return;
    // Whoever may set prices writes them on the lines.
    const regalada = puedeEditarPrecios ? undefined : lineas.find(faltaPrecio);
    if (regalada) {
      const motivo = motivoSinPrecio(regalada.nombre ?? regalada.sku, { puedeEditarPrecios });
      return showError(`${motivo} No se agregarán productos.`);
    }
    // Here the choice is forgotten in both variants, so that a second press can't add the same
    // products again.
    onAdd(lineas);
    cerrar({ olvidar: true });
  }

  // Builds the same line as `agregar`, so the price in the row is the price that gets added. The
  // function keeps its identity while the price list and packagings keep theirs, which lets the
  // memoised results skip a redraw.
  const precioDe = useMemo(
    () => (producto: ProductoDeCatalogo) => {
      const linea = unlessForbidden(() => lineaDeProducto(producto, lista, empaquesConfig, listasEnOrden));
      if (!linea) return "—";
      return faltaPrecio(linea) ? "Sin precio" : formatCop(linea.precio);
    },
    [lista, empaquesConfig, listasEnOrden],
  );
  const acciones = useAcciones({ escribir, alternar, agregar, cerrar });
  const busqueda = {
    loading,
    consulta,
    categoria,
    elegidos,
    resultados,
    precioDe,
    acciones,
    componiendo,
    categorias: ofrecido.categorias,
    // Pressing the active category again clears it, so no separate button for all categories is
    // needed.
    elegirCategoria: (clave: string) => setCategoria((antes) => (antes === clave ? "" : clave)),
  };
  const textoVacio = loading ? "Cargando catálogo..." : "Buscar";
  return (
    <div ref={raiz} className={joinClasses("qv-product-search", styles.buscador)}>
      <div className="qv-product-search-entry">
        <div
          className={joinClasses("search-container qv-product-search-container", styles.contenedor)}
          data-floating-open={ocupaPantalla || undefined}
        >
          <CampoBusqueda
            {...SOLO_TEXTO}
            ref={campo}
            data-control-size="search"
            className={joinClasses(
              "qv-control-search-field qv-control-search-gray qv-product-search-input",
              styles.campo,
            )}
            aria-label="Buscar productos"
            placeholder={textoVacio}
            value={consulta}
            onFocus={abrir}
            onClick={abrir}
            onChange={({ target }) => escribir(target.value)}
            onClear={() => setConsulta("")}
            {...composicion(componiendo)}
          />
          {abierto && !telefono && <Panel {...busqueda} />}
        </div>
      </div>
      {ocupaPantalla && (
        <PanelTelefono
          {...busqueda}
          raiz={raiz}
          campo={campo}
          variante={variante}
          informar={props.onMobileSearchFocusChange}
        />
      )}
    </div>
  );
}

/** The same functions as long as the picker lives, so that rows aren't drawn again for their sake. */
function useAcciones(vigentes: AccionesBuscador): AccionesBuscador {
  // The effect has no dependency list and therefore stores the newest functions after each render.
  const ultimas = useRef(vigentes);
  useEffect(() => {
    ultimas.current = vigentes;
  });
  // These wrappers are made once and look into the ref only when called. Handing out the first
  // functions themselves would freeze their state: `agregar` would go on seeing the empty choice
  // of the first render.
  const [estables] = useState<AccionesBuscador>(() => ({
    escribir: (texto) => ultimas.current.escribir(texto),
    alternar: (sku) => ultimas.current.alternar(sku),
    agregar: () => ultimas.current.agregar(),
    cerrar: (como) => ultimas.current.cerrar(como),
  }));
  return estables;
}
