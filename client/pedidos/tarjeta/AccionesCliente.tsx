/*
 * Draws the row of buttons that lead from an order to its client's details, loyalty, route,
 * Kardex, WhatsApp and receivables. Each button is first described as an Accion, from the
 * permissions, the handlers in the props and the state of the order; one loop then drops the
 * hidden ones and draws the rest. Loyalty and receivables are only announced through alAbrir, and
 * the parent decides how to show them. The other actions call a handler of the props or open a
 * window.
 */
import { Eye, MapPin, MessageCircle, SquarePen, Trophy, Wallet } from "lucide-react";
import type { ReactNode } from "react";
import { normalizarCelularWhatsapp } from "#domain/clientes/whatsapp";
import { usePermissions } from "../../auth";
import { pageSettings } from "../../base/pageSettings";
import { KardexIcon } from "../../clientes";
import { joinClasses } from "../../ui/joinClasses";
import { soloAqui } from "./dobleToque";
import type { PropsPedidoFactura } from "./propiedades";
import styles from "./tarjeta.module.css";
import type { Factura } from "./useFactura";

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
  /** The wide office card has room for words. */
  conTexto: boolean;
  /**
   * The parent owns the view that opens; this component keeps no state of its own about it.
   */
  alAbrir: (vista: "fidelizacion" | "cartera") => void;
}

/**
 * An action that is not visible is left out, while one that is not active stays as a disabled
 * button whose title can say why. Both count as true when omitted. The texto is also the React
 * key, so it has to be unique within the list.
 */
interface Accion {
  texto: string;
  nombre: string;
  titulo: string;
  icono: ReactNode;
  visible?: boolean;
  activa?: boolean;
  abreDialogo?: boolean;
  hacer: () => void;
}

/** From an order to everything else about its client. */
export function AccionesCliente({ props, factura, conTexto, alAbrir }: Props) {
  const { has, hasAny } = usePermissions();
  const { selected, showClientKardexAction = false, onViewClientKpi, fidelizacionCupon = "" } = props;
  // With || an empty codigo falls back to the id too, which ?? would not do.
  const codigo = selected?.codigo || selected?.id || "";
  // False while the order is being saved or its reward is busy. Loyalty, Kardex, WhatsApp and
  // receivables wait for it.
  const libre = !factura.guardando && !factura.recompensa.ocupada;
  // An empty result stands for a number that cannot be written to: it turns the button off and
  // changes its title.
  const whatsapp = normalizarCelularWhatsapp(selected?.celular);
  const verCartera = has("contabilidad:ver_cartera");

  // The order here is the order on screen. A coupon already on the order keeps loyalty open to
  // somebody with neither of its two permissions.
  const acciones: Accion[] = [
    {
      texto: "Editar",
      nombre: "Editar cliente",
      titulo: "Editar Cliente",
      icono: <SquarePen size={16} aria-hidden />,
      visible: props.handleOpenClientEdit !== undefined,
      // The optional call is for the type checker: without a handler the button is not drawn at
      // all. The same holds for the other handlers taken from the props.
      hacer: () => props.handleOpenClientEdit?.(),
    },
    {
      texto: "Datos",
      nombre: "Ver detalles del cliente",
      titulo: "Ver Detalles del Cliente",
      icono: <Eye size={16} aria-hidden />,
      visible: props.handleOpenClientView !== undefined,
      hacer: () => props.handleOpenClientView?.(),
    },
    {
      texto: "Fidelización",
      nombre: "Abrir fidelización del cliente",
      titulo: "Fidelización y cupones del cliente",
      icono: <Trophy size={16} aria-hidden />,
      activa: libre && (hasAny(["fidelizacion:ver", "fidelizacion:canjear"]) || fidelizacionCupon !== ""),
      abreDialogo: !conTexto,
      hacer: () => alAbrir("fidelizacion"),
    },
    {
      texto: "Ruta",
      nombre: "Abrir ruta del cliente",
      titulo: "Abrir GPS del cliente",
      icono: <MapPin size={16} aria-hidden />,
      visible: !conTexto && props.handleOpenClientMap !== undefined,
      hacer: () => props.handleOpenClientMap?.(null, codigo),
    },
    {
      texto: "Kardex",
      nombre: "Abrir Kardex del cliente",
      titulo: showClientKardexAction
        ? "Ver Kardex del cliente"
        : "Sin permiso para consultar el Kardex del cliente",
      icono: <KardexIcon size={16} />,
      visible: onViewClientKpi !== undefined && (showClientKardexAction || conTexto),
      activa: showClientKardexAction && libre,
      // Without permission the Kardex button disappears from the narrow card, but the wide one
      // keeps it disabled, with a title that gives the reason.
      hacer: () => onViewClientKpi?.(codigo),
    },
    {
      texto: "WhatsApp",
      nombre: "Abrir WhatsApp del cliente",
      titulo: whatsapp
        ? "Escribir al cliente por WhatsApp"
        : "El cliente no tiene un celular válido para WhatsApp",
      icono: <MessageCircle size={16} aria-hidden />,
      activa: whatsapp !== "" && libre,
      // With noopener the new page gets no handle on this window, and noreferrer keeps this page's
      // address from it.
      hacer: () => window.open(`${pageSettings.messagesSite}/${whatsapp}`, "_blank", "noopener,noreferrer"),
    },
    {
      texto: "Cartera",
      nombre: "Abrir cartera del cliente",
      titulo: verCartera ? "Ver cartera del cliente" : "Sin permiso para consultar la cartera",
      icono: <Wallet size={16} aria-hidden />,
      activa: factura.clienteId !== "" && verCartera && libre,
      abreDialogo: !conTexto,
      // Needs a client id as well as the permission, since an order may not have a client yet.
      hacer: () => alAbrir("cartera"),
    },
  ];
  // The defaults for visible and activa are applied here, in the filter and in the map. The
  // attribute aria-haspopup is left out entirely when no dialog opens, and soloAqui supplies the
  // props that carry the action.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame and a form's meaning
    <div
      role="group"
      aria-label="Acciones del cliente"
      className={joinClasses("no-print", styles.accionesCliente, conTexto && styles.accionesConTexto)}
    >
      {acciones
        .filter(({ visible = true }) => visible)
        .map(({ texto, nombre, titulo, icono, activa = true, abreDialogo = false, hacer }) => (
          <button
            key={texto}
            type="button"
            data-control-size="custom"
            className={styles.accionCliente}
            aria-label={nombre}
            title={titulo}
            disabled={!activa}
            {...(abreDialogo && { "aria-haspopup": "dialog" })}
            {...soloAqui(hacer)}
          >
            {icono}
            {conTexto && <span>{texto}</span>}
          </button>
        ))}
    </div>
  );
}
