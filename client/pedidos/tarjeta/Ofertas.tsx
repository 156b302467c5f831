/*
 * Lists the offers with a mark for whether each can be applied, a line of text and a button to add
 * or remove it. Each offer is evaluated against the order by a function from the host, and the
 * result is kept until the offers, catalogue, price list or evaluator change. Whether an offer is
 * already applied is read apart from that, from the priced lines. Adding and removing are left to
 * the host's handlers.
 */
import { Check, Gift, Image, Minus } from "lucide-react";
import { useDeferredValue, useMemo } from "react";
import { esAgrupada } from "#domain/ofertas/lineaOferta";
import { resumenBeneficioOferta } from "#domain/ofertas/resumenBeneficio";
import { OFFERS_PERMISSIONS } from "#domain/permisos/grupos";
import { usePermissions } from "../../auth";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import type { PropsPedidoFactura } from "./propiedades";
import styles from "./tarjeta.module.css";

type Props = Pick<
  PropsPedidoFactura,
  | "ofertas"
  | "porLlegar"
  | "catalogo"
  | "detalleFinal"
  | "currentListaPrecios"
  | "evaluarDisponibilidadOferta"
  | "handleAgregarOfertaGlobal"
  | "handleQuitarOferta"
  | "handleViewOfferImage"
> & { bloqueada: boolean };

/** What could make the order cheaper for the client. */
export function Ofertas(props: Props) {
  const { ofertas, catalogo, detalleFinal, bloqueada, evaluarDisponibilidadOferta } = props;
  const { currentListaPrecios = "" } = props;
  // Chooses only the words of an empty list: a user without any offer permission is told so rather
  // than that none are active. Offers that do arrive are shown whatever this says.
  const lasVe = usePermissions().hasAny(OFFERS_PERMISSIONS);
  // Null once the offers have come, so that the ?? below falls through to the text for no active
  // offers.
  const porLlegar = props.porLlegar?.ofertas ? <PorLlegar lista="las ofertas" /> : null;
  // Each offer is tried on the order: that can wait until the line that is being typed has its price.
  const evaluar = useDeferredValue(evaluarDisponibilidadOferta);
  // The evaluator's identity is what makes this run again. During an urgent render the deferred
  // one is still the old function, so the earlier rows are reused and the evaluation follows in a
  // later, interruptible render.
  const filas = useMemo(() => {
    const lista = { listaPrecioNombre: currentListaPrecios };
    return ofertas.map((oferta) => {
      // Without an evaluator every offer counts as available and has no message.
      const { disponible, mensaje } = evaluar?.(oferta) ?? { disponible: true };
      // A message from the evaluator takes the place of the benefit: one such as "Faltan 2
      // unidades" is shown as it is, while an empty or missing one gives way to the summary for
      // the current price list.
      return { oferta, disponible, resumen: mensaje || resumenBeneficioOferta(oferta, catalogo, lista) };
    });
  }, [ofertas, catalogo, evaluar, currentListaPrecios]);
  // One more of a combo can always be added; any other offer is on the order or isn't.
  const puestas = new Set(
    detalleFinal.flatMap((linea) => (esAgrupada(linea) ? [] : [linea.oferta_aplicada_id])),
  );
  return (
    <section className={`invoice-offers-card no-print ${styles.ofertas}`}>
      <header className={styles.tituloSeccion}>
        <span className={styles.loseta} data-tono="ofertas" aria-hidden>
          <Gift size={18} />
        </span>
        <div>
          <h3>Ofertas Disponibles</h3>
          <p>Beneficios que puedes aplicar al pedido</p>
        </div>
      </header>
      {filas.length === 0 && (
        <p className={styles.vacia}>
          {lasVe
            ? (porLlegar ?? "No hay ofertas globales activas.")
            : "Tu usuario no ve las ofertas de la empresa."}
        </p>
      )}
      <ul>
        {filas.map(({ oferta, disponible, resumen }) => {
          // The id is both the key of the row and what is looked for among the applied offers.
          // Without an image address the image button stays in place but disabled.
          const { id, nombre = "", url_imagen: imagen } = oferta;
          // Quitar needs both an applied offer and a host that can remove it; otherwise the button
          // stays Agregar. A grouped offer never enters puestas through its own lines, so it keeps
          // Agregar even when it is on the order. Removing depends only on the lock, not on
          // whether the offer is still available.
          const puesta = puestas.has(id) && props.handleQuitarOferta !== undefined;
          return (
            <li key={id} className={styles.oferta}>
              <span
                role="img"
                className={styles.marcaOferta}
                data-disponible={disponible}
                aria-label={disponible ? "Oferta disponible" : "Oferta no disponible"}
                title={disponible ? "Disponible" : "No disponible"}
              >
                {disponible ? <Check size={13} /> : <Minus size={13} />}
              </span>
              <span className={styles.ofertaTextos}>
                <strong>{nombre}</strong>
                <span title={resumen}>{resumen}</span>
              </span>
              <BotonIcono
                etiquetaAccesible={imagen ? `Ver imagen de ${nombre}` : `${nombre} no tiene imagen`}
                title={imagen ? "Ver imagen de la oferta" : "Esta oferta no tiene imagen"}
                className={styles.imagenOferta}
                disabled={!imagen}
                onClick={(suceso) => props.handleViewOfferImage?.(suceso, oferta)}
              >
                <Image size={15} aria-hidden />
              </BotonIcono>
              {puesta ? (
                <BotonAccion
                  aria-label={`Quitar ${nombre}`}
                  disabled={bloqueada}
                  onClick={() => props.handleQuitarOferta?.(oferta)}
                >
                  Quitar
                </BotonAccion>
              ) : (
                <BotonAccion
                  principal
                  tono="azul"
                  aria-label={`Agregar ${nombre}`}
                  disabled={bloqueada || !disponible}
                  onClick={() => props.handleAgregarOfertaGlobal?.(oferta)}
                >
                  Agregar
                </BotonAccion>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
