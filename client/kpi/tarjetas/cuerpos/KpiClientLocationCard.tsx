/*
 * Shows a client's record: code, name and contact, then telephone and address, with a button that
 * leads to his products. The whole record comes out of the card's single value through
 * leerFichaDeCliente, and the button depends on the view having passed a way to navigate.
 */
import { leerFichaDeCliente } from "#domain/kpi/tarjetas/ubicacion";
import { UiIcons } from "../../../ui/icons/UiIcons";
import { KPI_ICON_MAP } from "../../iconos/catalogoIconos";
import type { CuerpoProps } from "../contenido";

/** Who a client is and where to find him, with the way to what he buys. */
export function KpiClientLocationCard({ modelo, contenido }: CuerpoProps) {
  // Contact, district and city appear only when they are filled in. Code, name, telephone and
  // address are drawn without a check, so whatever text should stand for a missing one has to come
  // from here.
  const ficha = leerFichaDeCliente(modelo.cifras.val);
  // Without onNavigate the button isn't drawn at all, rather than drawn without effect.
  const { onNavigate } = contenido;
  return (
    <div className="kpi-client">
      <div className="kpi-client-head">
        <div className="kpi-client-identity">
          <span className="kpi-client-code">{ficha.codigo}</span>
          <strong>{ficha.nombre}</strong>
          {ficha.contacto && <small>{ficha.contacto}</small>}
        </div>
        {onNavigate && (
          <button
            type="button"
            className="kpi-client-products"
            data-control-size="standard"
            data-control-kind="icon"
            aria-label="Abrir inteligencia de producto del cliente"
            title="Inteligencia de producto"
            onClick={() => onNavigate("KARDEX")}
          >
            {KPI_ICON_MAP.get("LuBrain")}
          </button>
        )}
      </div>
      <p className="kpi-client-line" data-kind="phone">
        <UiIcons.Smartphone />
        <span>{ficha.telefono}</span>
      </p>
      <p className="kpi-client-line" data-kind="address">
        <UiIcons.Truck />
        <span>
          {ficha.direccion}
          {ficha.barrio && (
            <>
              {" - "}
              <b>{ficha.barrio}</b>
            </>
          )}
          {ficha.ciudad && <small>{ficha.ciudad}</small>}
        </span>
      </p>
    </div>
  );
}
