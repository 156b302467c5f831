import { FileText } from "lucide-react";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion } from "../../ui/toolbar";
import { tonoDeCliente } from "./BloqueCliente";
import type { PropsPedidoFactura } from "./propiedades";
import styles from "./tarjeta.module.css";
import type { Factura } from "./useFactura";

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
  telefono: boolean;
}

/** Which invoice this is. */
export function Encabezado({ props, factura: { documento }, telefono }: Props) {
  const { facturaNum = "", fechaFactura = "", horaFactura = "", headerMetadataAsPills = false } = props;
  const { isEditingFactura = false, isOrdenLocked = false, headerEyebrow } = props;
  const numerada = facturaNum.trim() !== "" && facturaNum.trim().toUpperCase() !== "PENDIENTE";
  const facturada = isEditingFactura || (isOrdenLocked && numerada);
  const numero = [facturaNum || "Nº Pendiente", documento?.numero].filter(Boolean).join(" / ");
  const momento = [fechaFactura, horaFactura].filter(Boolean).join(" ");
  const tono = tonoDeCliente(props.clientOrderIndex);
  const proveedor = `Proveedor tecnológico: ${documento?.proveedorTecnologico || "Alegra"}`;
  const tituloArriba = props.clientQuickActionsPlacement === "below";
  const sobretitulo = (
    <span className={joinClasses("invoice-eyebrow", styles.sobretitulo)}>
      {headerEyebrow ?? (facturada ? "Pedido facturado" : "Nueva venta")}
    </span>
  );
  return (
    <header
      className={joinClasses("card-header", styles.encabezado)}
      data-con-controles={Boolean(props.headerControls)}
    >
      <span
        className={joinClasses("card-header-icon", styles.loseta)}
        aria-hidden
        style={headerMetadataAsPills ? { background: tono.texto, color: "#ffffff" } : undefined}
      >
        <FileText size={20} />
      </span>
      <div className={styles.tituloFactura}>
        {!tituloArriba && sobretitulo}
        {headerMetadataAsPills ? (
          <span className={styles.pildoras}>
            <span style={{ background: tono.fondo, color: tono.texto }}>{numero}</span>
            {momento && <span>{momento}</span>}
          </span>
        ) : (
          <h2>{documento ? "FACTURA ELECTRÓNICA" : "FACTURA"}</h2>
        )}
        {tituloArriba && sobretitulo}
        {(documento || !headerMetadataAsPills) && <p>{documento ? proveedor : "Detalle del pedido"}</p>}
      </div>
      {props.headerControls && (
        <div className={joinClasses("invoice-header-controls", styles.controles)}>{props.headerControls}</div>
      )}
      {telefono && <AccionesOficina props={props} />}
      {!headerMetadataAsPills && (
        <div className={joinClasses("invoice-number-block", styles.numeroFactura)}>
          <strong>{numero}</strong>
          {props.headerDateAction ?? <span>{momento || "--/--/---- --:--"}</span>}
        </div>
      )}
      {props.headerAction}
    </header>
  );
}

/** On a phone the office has no other buttons over an order that it only reads. */
function AccionesOficina({ props }: Pick<Props, "props">) {
  const { isAdminEditMode = false, isOrdenLocked = false, hideAdminFooterActions = false } = props;
  const { handleCancelarEdicion, editDisabledReason = "" } = props;
  if (!isAdminEditMode || !isOrdenLocked || hideAdminFooterActions) return null;
  return (
    <div className={joinClasses("no-print", styles.accionesOficina)}>
      {handleCancelarEdicion && <BotonAccion onClick={handleCancelarEdicion}>VOLVER</BotonAccion>}
      <BotonAccion
        principal
        tono="azul"
        disabled={editDisabledReason !== ""}
        title={editDisabledReason || "Editar"}
        onClick={() => props.setIsOrdenLocked?.(false)}
      >
        EDITAR
      </BotonAccion>
    </div>
  );
}

/** The office hasn't chosen whom to sell to. */
export function SinCliente() {
  return (
    <div className={joinClasses("card pedido-factura-card", styles.tarjeta)}>
      <header className={joinClasses("card-header", styles.encabezado)}>
        <div className={styles.tituloFactura}>
          <h2>FACTURA</h2>
          <p>Detalle del pedido</p>
        </div>
      </header>
      <p className={styles.vacia}>Selecciona un cliente para iniciar la creación del pedido.</p>
    </div>
  );
}
