/*
 * Lays out the page of one client: identity, notices about the purchase history, figures, alerts,
 * suggestions, favourites and finally the history in one of two forms. Nothing is fetched here;
 * the sections draw on the same kardex object, and the load state in cargas decides which notice
 * stands above the figures. The chosen tab and the folded state live here, above both histories,
 * so that they outlast a change of tab.
 */
import { useState } from "react";
import type { CrossSellSuggestion } from "#domain/clientes/kardex/historial";
import { porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { MenuTexto } from "../../ui/toolbar";
import { AlertasPrediccion } from "./AlertasPrediccion";
import { KardexDetallado, LineaDeTiempo } from "./HistorialCompras";
import { IdentidadCliente } from "./IdentidadCliente";
import { Indicadores } from "./Indicadores";
import { KardexIcons } from "./iconos";
import { KardexFavoritesSection } from "./KardexFavoritesSection";
import styles from "./kardex.module.css";
import type { Kardex } from "./useKardex";

/**
 * The ids are what MenuTexto hands back through setPestana. "tiempo" is compared by name below,
 * and any other id leads to the detailed table, so a third tab needs a branch of its own.
 */
const PESTANAS = [
  { id: "tiempo", etiqueta: "Linea de Tiempo" },
  { id: "detalle", etiqueta: "Kardex Detallado" },
];

interface Props {
  kardex: Kardex;
  /**
   * Undefined takes the matching button off the client card; the key itself must still be passed.
   */
  onFacturas: ((clave: string) => void) | undefined;
  onEditar: ((clave: string) => void) | undefined;
}

/** Everything about one client, the most asked for first. */
export function ContenidoKardex({ kardex, onFacturas, onEditar }: Props) {
  const [pestana, setPestana] = useState("tiempo");
  // One flag for both histories: folding the timeline also folds the detailed table, though each
  // cuts at its own length.
  const [desplegado, setDesplegado] = useState(true);
  const { historial, favoritos, sugerencias, cargas } = kardex;
  const vacio = historial.length === 0;
  // Either a reason why purchases never reach this device, or nothing. It takes the place of the
  // general failure text, so the reader learns the cause where one is known.
  const nuncaLlegan = porQueNoLlegan(usePedidosDelDispositivo());
  // Both components take the same props, so one JSX element serves for either. The capital letter
  // is needed, since JSX reads a lower-case name as an HTML tag. A change of tab mounts the other
  // component afresh, with a new scroll position.
  const Historial = pestana === "tiempo" ? LineaDeTiempo : KardexDetallado;
  return (
    <div className={styles.contenido}>
      <IdentidadCliente kardex={kardex} onFacturas={onFacturas} onEditar={onEditar} />
      {vacio && cargas.historial.fallo && (
        <p className={styles.aviso} role="status" data-tono="warning">
          <KardexIcons.Alert />
          {nuncaLlegan ?? "No se pudo consultar el historial local."}
        </p>
      )}
      {vacio && cargas.historial.cargando && (
        <p className={styles.aviso} role="status">
          <KardexIcons.Clock />
          Consultando el historial completo del cliente…
        </p>
      )}
      <Indicadores kardex={kardex} />
      <AlertasPrediccion kardex={kardex} />
      {sugerencias.length > 0 && <Sugeridos sugerencias={sugerencias} />}
      {favoritos.length > 0 && <KardexFavoritesSection kardex={kardex} />}
      <div className={styles.pestanas}>
        <MenuTexto
          etiquetaAccesible="Historial del cliente"
          tono="verde"
          opciones={PESTANAS}
          valorActivo={pestana}
          alSeleccionar={setPestana}
        />
      </div>
      <Historial
        historial={historial}
        carga={cargas.historial}
        desplegado={desplegado}
        onAlternar={() => setDesplegado(!desplegado)}
      />
    </div>
  );
}

function Sugeridos({ sugerencias }: { sugerencias: readonly CrossSellSuggestion[] }) {
  return (
    <section className={styles.tarjeta}>
      <h2 className={styles.titulo}>Productos Sugeridos (Cross-sell)</h2>
      <ul className={styles.sugeridos}>
        {sugerencias.map(({ sku, nombre, cnt }) => (
          <li key={sku}>
            <strong>{nombre}</strong>
            <span className={styles.menor}>{sku}</span>
            <span className={styles.similares}>{cnt} clientes similares</span>
          </li>
        ))}
      </ul>
    </section>
  );
}
