/*
 * Shows the data of an electronic invoice beside a QR code; the code and both links lead to the
 * same address, built from the document and the site in pageSettings. It is the default export
 * because the card loads it lazily.
 */
import { QRCodeSVG } from "qrcode.react";
import { enlaceDeConsulta } from "#domain/pedidos/documentoElectronico";
import type { DocumentoElectronico } from "#domain/pedidos/pedido";
import { pageSettings } from "../../base/pageSettings";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./lineas.module.css";

/** What the tax authority knows of the invoice, and the way to its page. */
export default function FacturaElectronica({
  documento,
  generado,
}: {
  documento: DocumentoElectronico;
  generado: string;
}) {
  // This hook stands before the early return so that it runs on every render, as React requires.
  const telefono = useViewportBelow(769);
  const enlace = enlaceDeConsulta(documento, pageSettings.invoicesSite);
  // Without an address there is nothing to verify, so the whole block is left out, data included.
  if (enlace === "") return null;
  // The || fallbacks also replace an empty text, not just a missing one. Generado and Documento
  // origen have none and may show blank. The names serve as React keys, so they must stay
  // distinct.
  const datos = [
    ["Moneda", documento.moneda || "COP"],
    ["Generado", generado],
    ["Tipo de operación", documento.tipoOperacion || "Estándar"],
    ["Forma de pago", documento.formaPago || "Contado"],
    ["Medio de pago", documento.medioPago || "Efectivo"],
    ["Documento origen", documento.remision],
    ["Proveedor tecnológico", documento.proveedorTecnologico || "Alegra"],
  ] as const;
  const abrir = { target: "_blank", rel: "noopener noreferrer" };
  return (
    <div className={styles.electronica}>
      <a
        href={enlace}
        {...abrir}
        className={styles.qr}
        aria-label="Verificar factura electrónica en la DIAN"
        title="Verificar en la DIAN"
      >
        <QRCodeSVG value={enlace} size={telefono ? 66 : 82} level="M" bgColor="#ffffff" fgColor="#0f172a" />
      </a>
      <div>
        {datos.map(([nombre, valor]) => (
          <div key={nombre}>
            <b>{nombre}:</b> {valor}
          </div>
        ))}
        <div className={styles.cufe}>
          <b>CUFE:</b> {documento.cufe}
        </div>
        <a href={enlace} {...abrir} className={styles.enlace}>
          Verificar en la DIAN
        </a>
      </div>
    </div>
  );
}
