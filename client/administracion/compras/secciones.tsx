/*
 * Draws the parts of the form in which a purchase invoice is written: the head of the provider's
 * paper, the goods and their warehouse, and one product line. None of them keeps the values
 * itself: they show what they are given and report edits through alCambiar as partial objects,
 * which the owner has to merge. Whether goods are received, whether the invoice is annulled and
 * what a line is worth are derived by domain functions on each render. The stored invoice is
 * compared with the written one just to decide which switches are offered.
 */
import { avisoDeCosto, valorDeLineas } from "#domain/compras/costos";
import {
  estaAnulada,
  type FacturaCompra,
  FORMAS_DE_PAGO_DE_COMPRA,
  mercanciaRecibida,
} from "#domain/compras/facturaCompra";
import { bodegaDeCompra } from "#domain/compras/guardado";
import { formatCop } from "#domain/dinero";
import { sePesa } from "#domain/inventario/existencias";
import { contar } from "#domain/numero";
import type { Producto } from "#domain/productos/producto";
import { plegarEstado } from "#domain/texto";
import { diaEnBogota, diaEscrito } from "#domain/tiempo";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { ContactBeneficiaryField } from "../../clientes/contacto/ContactBeneficiaryField";
import { type FacturaCompraLocal, serverNow } from "../../data";
import { SelectorProducto } from "../../productos/SelectorProducto";
import { useBodegas } from "../../productos/useBodegas";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Aviso } from "../../ui/forms/Aviso";
import { enterGoesOn } from "../../ui/forms/enterGoesOn";
import { Bloque, EnFila, Seccion } from "../../ui/forms/Formulario";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./compras.module.css";
import type { LineaEscrita } from "./lineas";

interface Props {
  /** As it is written now. */
  factura: FacturaCompra & { id?: string };
  /**
   * Gets the changed fields and no others. Several that belong together come in one call, so the
   * invoice is never seen with half of them.
   */
  alCambiar: (cambios: FacturaCompra) => void;
}

/**
 * Built once when the module loads; the options keep the order of the keys in the domain's table.
 */
const FORMAS_DE_PAGO = Object.entries(FORMAS_DE_PAGO_DE_COMPRA).map(([valor, etiqueta]) => ({
  valor,
  etiqueta,
}));

/** What stands at the head of the provider's paper. */
export function Papel({
  factura,
  repetida,
  clientes,
  porLlegar,
  alCambiar,
}: Props & {
  /** The same paper, entered before. */
  repetida: FacturaCompraLocal | undefined;
  clientes: PropsAdministracion["clientes"];
  /** The clients haven't come. */
  porLlegar: boolean;
}) {
  // A typed name and a chosen contact arrive by separate callbacks: the first sets the name, the
  // second the id, tax number and phone. A contact without a tax number writes "", so that of the
  // previous provider doesn't stay, and the mobile number goes before the landline. The repeated
  // invoice gives a note and blocks nothing here. Both date fields get the same day in one call.
  // An empty form of payment shows as "CONTADO"; choosing "CREDITO" empties the due date, so that
  // a day has to be picked on purpose.
  return (
    <Seccion titulo="Factura del proveedor">
      <ContactBeneficiaryField
        label="Proveedor *"
        value={factura.proveedor ?? ""}
        contactsSource={clientes}
        porLlegar={porLlegar}
        contactTypeOnly
        onChange={(proveedor) => alCambiar({ proveedor })}
        onSelectionClear={() => alCambiar({ proveedorContactoId: "", identificacionProveedor: "" })}
        onSelectContact={({ id, nit = "", celular, telefono = "" }) =>
          alCambiar({
            proveedorContactoId: id,
            identificacionProveedor: nit,
            telefonoProveedor: celular || telefono,
          })
        }
      />
      <CampoTexto
        etiqueta="Número de factura *"
        required
        maxLength={60}
        nota={
          repetida &&
          `Ya hay una factura ${repetida.numeroFactura} de este proveedor, del ${diaEscrito(repetida.fechaCreacion ?? "")}.`
        }
        value={factura.numeroFactura ?? ""}
        onValueChange={(numeroFactura) => alCambiar({ numeroFactura })}
      />
      <CampoTexto
        etiqueta="Remisión"
        maxLength={60}
        value={factura.numeroRemision ?? ""}
        onValueChange={(numeroRemision) => alCambiar({ numeroRemision })}
      />
      <CampoFecha
        etiqueta="Fecha de la factura *"
        value={factura.fechaCreacion ?? ""}
        onValueChange={(dia) => alCambiar({ fecha: dia, fechaCreacion: dia })}
      />
      <CampoSeleccion
        etiqueta="Forma de pago"
        opciones={FORMAS_DE_PAGO}
        value={plegarEstado(factura.tipoPago) || "CONTADO"}
        onValueChange={(tipoPago) =>
          // A purchase that was paid in cash holds no day that anybody has chosen.
          alCambiar({ tipoPago, ...(tipoPago === "CREDITO" && { fechaVencimiento: "" }) })
        }
      />
      {plegarEstado(factura.tipoPago) === "CREDITO" && (
        <CampoFecha
          etiqueta="Vence *"
          value={factura.fechaVencimiento ?? ""}
          onValueChange={(fechaVencimiento) => alCambiar({ fechaVencimiento })}
        />
      )}
    </Seccion>
  );
}

/** Where the goods go, and whether they are there. */
export function Mercancia({
  factura,
  antes,
  alCambiar,
}: Props & {
  /** As it is stored; null for a new one. */
  antes: FacturaCompraLocal | null;
}) {
  const { has } = usePermissions();
  const bodegas = useBodegas();
  // Follows the switch as it stands in the form, while the next value follows the stored invoice
  // and doesn't change with an edit.
  const recibida = mercanciaRecibida(factura);
  // False for a new purchase, where antes is null. Marking goods as received then needs its own
  // permission; on an invoice stored as received the switch stays open without it.
  const yaRecibida = antes !== null && mercanciaRecibida(antes);
  // Inactive warehouses are left out except the one the invoice already names, which would
  // otherwise have no option to show; one without the activa field counts as active. The name is
  // written together with the id, so the two can't drift apart. The day of reception is the
  // server's time read as a day in Bogotá, not the device's date, and it is emptied when the
  // switch goes off. Annulling is offered for stored invoices alone, and undoing it sets the state
  // to "PENDIENTE".
  return (
    <Seccion
      titulo="Mercancía"
      nota="Al recibirla entran sus unidades a la bodega y sus productos toman el costo nuevo."
    >
      <CampoSeleccion
        etiqueta="Bodega"
        opciones={bodegas
          .filter(({ id, activa }) => activa !== false || id === factura.bodegaId)
          .map(({ id, nombre }) => ({ valor: id, etiqueta: nombre || id }))}
        value={bodegaDeCompra(factura)}
        onValueChange={(bodegaId) =>
          alCambiar({
            bodegaId,
            bodegaNombre: bodegas.find(({ id }) => id === bodegaId)?.nombre ?? bodegaId,
          })
        }
      />
      <Bloque>
        <EnFila>
          <Interruptor
            etiqueta="Mercancía recibida"
            value={recibida}
            disabled={!yaRecibida && !has("compras:recibir_mercancia")}
            onValueChange={(llego) =>
              alCambiar({ mercanciaRecibida: llego, fechaRecepcion: llego ? diaEnBogota(serverNow()) : "" })
            }
          />
          {antes && (
            <Interruptor
              etiqueta="Factura anulada"
              value={estaAnulada(factura)}
              onValueChange={(anulada) => alCambiar({ estado: anulada ? "ANULADO" : "PENDIENTE" })}
            />
          )}
        </EnFila>
      </Bloque>
    </Seccion>
  );
}

interface LineaProps {
  linea: LineaEscrita;
  /**
   * Goes into the labels, as in "Quitar producto 2", so that a screen reader can tell the lines
   * apart.
   */
  lugar: number;
  /** Absent: none is chosen yet, or it has gone from the catalogue. */
  producto: Producto | undefined;
  /**
   * Changes to this line alone; the owner knows which one it is.
   */
  alCambiar: (cambios: Partial<LineaEscrita>) => void;
  /** Absent: it is the only one. */
  alQuitar: (() => void) | undefined;
}

/** One product of the invoice. */
export function Linea({ linea, lugar, producto, alCambiar, alQuitar }: LineaProps) {
  // Needs the catalogue's product to compare with. Without one the text is empty, and no notice is
  // drawn.
  const aviso = producto ? avisoDeCosto(linea, producto) : "";
  // The key handler sits on the fieldset and so gets the keys of all the fields inside. The
  // smallest quantity, 0.001, matches the three decimals allowed. A price of 0 is passed as merely
  // proposed. The value comes from the function for whole invoices, given a list of one. Without
  // alQuitar the button is disabled, which keeps the last line from being removed.
  return (
    <fieldset className={styles.linea} onKeyDown={enterGoesOn}>
      <SelectorProducto
        etiqueta={`Producto ${lugar}`}
        tambienApagados
        value={linea.sku}
        onValueChange={(sku) => alCambiar({ sku })}
      />
      <CampoCantidad
        etiqueta="Unidades"
        decimales={3}
        esPeso={sePesa(producto ?? {})}
        min={0.001}
        value={linea.cantidad}
        onValueChange={(cantidad) => alCambiar({ cantidad })}
      />
      <CampoImporte
        etiqueta="Precio por unidad, sin IVA"
        min={0}
        propuesto={linea.precioUnitario === 0}
        value={linea.precioUnitario}
        onValueChange={(precioUnitario) => alCambiar({ precioUnitario })}
      />
      <CampoImporte
        min={0}
        max={100}
        etiqueta="Dto. %"
        value={linea.descuentoPorcentaje}
        onValueChange={(descuentoPorcentaje) => alCambiar({ descuentoPorcentaje })}
      />
      <CampoImporte
        min={0}
        max={100}
        etiqueta="IVA %"
        value={linea.ivaPorcentaje}
        onValueChange={(ivaPorcentaje) => alCambiar({ ivaPorcentaje })}
      />
      <BotonAccion aria-label={`Quitar producto ${lugar}`} disabled={!alQuitar} onClick={alQuitar}>
        Quitar
      </BotonAccion>
      <p>
        {contar(linea.cantidad, "unidad", "unidades")} por{" "}
        <strong>{formatCop(valorDeLineas([linea]))}</strong>, con IVA
      </p>
      {aviso !== "" && <Aviso>{aviso}</Aviso>}
    </fieldset>
  );
}
