/*
 * Draws the lines of an invoice in two shapes, cards for a phone and a table for wider screens,
 * from the same rows and totals. Each shape takes the shared mesa from context and hands it to
 * memoised rows, which turn a raw fila into what is shown through verFila and pass that to the
 * fields. Edits go back through the mesa by the line's position. The memo works only while the
 * mesa keeps its identity, so whoever provides it must not build a new one on each render.
 */
import { Trash2 } from "lucide-react";
import { memo, type ReactNode, useState } from "react";
import { formatCop } from "#domain/dinero";
import { sePesa } from "#domain/inventario/existencias";
import type { FilaDeFactura } from "#domain/pedidos/filasFactura";
import { joinClasses } from "../../ui/joinClasses";
import { useViewportBelow } from "../../ui/viewport";
import { CambiosARecogerSection } from "./CambiosARecogerSection";
import { CampoDescuento, CampoEmpaque, CampoPrecio, CampoUnidades } from "./campos";
import { DialogoCantidad } from "./DialogoCantidad";
import { type FilaVista, type MesaDeLineas, useMesa, verFila } from "./filas";
import { DevolucionInventarioBadge, Insignias } from "./Insignias";
import styles from "./lineas.module.css";

interface Props {
  filas: readonly FilaDeFactura[];
  porRecoger: readonly FilaDeFactura[];
  /** The rows of the totals: they end the table. */
  totales: ReactNode;
}

/**
 * Rows that share an original index but differ in role still get separate keys: index 3 gives
 * "3:producto" for a plain line, and another ending when cambioRol is set.
 */
const claveDe = ({ linea, indiceOriginal }: FilaDeFactura) =>
  `${indiceOriginal}:${linea.cambioRol ?? "producto"}`;

const VACIA = "No hay productos en la factura.";

export function LineasTelefono({ filas, porRecoger, totales }: Props) {
  const mesa = useMesa();
  // From 600 pixels up the units are typed in the row itself; below that, touching them opens the
  // dialog.
  const angosto = useViewportBelow(600);
  // Holds the line's original index rather than the row, so the dialog finds the current record
  // after each repricing. If that line disappears, the search finds nothing and the dialog goes
  // with it.
  const [enDialogo, setEnDialogo] = useState<number | null>(null);
  const editada = filas.find(({ indiceOriginal }) => indiceOriginal === enDialogo);
  return (
    <>
      <div className="pedido-item-list">
        {filas.map((fila) => (
          <FilaTelefono
            key={claveDe(fila)}
            fila={fila}
            mesa={mesa}
            alTocarUnidades={angosto ? setEnDialogo : undefined}
          />
        ))}
        {filas.length === 0 && <p className={styles.vacia}>{VACIA}</p>}
      </div>
      <CambiosARecogerSection items={porRecoger} />
      <div className={styles.totales}>{totales}</div>
      {editada && (
        <DialogoCantidad
          nombre={editada.linea.nombre ?? ""}
          unidades={editada.linea.unidades}
          esPeso={sePesa(mesa.porSku.get(editada.linea.sku) ?? {})}
          admiteNegativas={mesa.esOficina}
          alCerrar={() => setEnDialogo(null)}
          alGuardar={(unidades) => {
            // Cambiar is undefined when the host takes no edits; saving then changes nothing and
            // the dialog just closes.
            mesa.cambiar?.(editada.indiceOriginal, "unidades", unidades);
            setEnDialogo(null);
          }}
        />
      )}
    </>
  );
}

interface PropsFila {
  fila: FilaDeFactura;
  mesa: MesaDeLineas;
}

/** A line is drawn anew when something of it has changed: pricing makes new records of lines that stay as they were. */
function sonIguales<Props extends PropsFila>(antes: Props, ahora: Props): boolean {
  // Takes the fila apart from the other props because its record may be new while its content
  // isn't. The line is compared field by field; the rest, such as mesa and alTocarUnidades, by
  // identity. An inline function passed as a prop would therefore redraw every row each time,
  // while a state setter stays the same. Of the fila only indiceOriginal and linea are looked at.
  const { fila: una, ...resto } = antes;
  const { fila: otra, ...suyo } = ahora;
  return (
    una.indiceOriginal === otra.indiceOriginal &&
    mismosCampos(una.linea, otra.linea) &&
    mismosCampos(resto, suyo)
  );
}

/**
 * Compares one level deep. The count of fields must match first, so that a field added to the
 * second object is noticed. Nested objects and arrays count as equal only when they are the same
 * reference, and Object.is lets NaN equal NaN, which === would not.
 */
function mismosCampos(uno: object, otro: object): boolean {
  const campos = Object.entries(uno);
  return (
    campos.length === Object.keys(otro).length &&
    campos.every(([campo, valor]) => Object.is(valor, Reflect.get(otro, campo)))
  );
}

const FilaTelefono = memo(function FilaTelefono({
  fila: deFactura,
  mesa,
  alTocarUnidades,
}: PropsFila & { alTocarUnidades: ((posicion: number) => void) | undefined }) {
  // The row asks for the narrow view of the line; the table asks verFila for the wide one.
  const fila = verFila(deFactura, mesa, { ancha: false });
  const { linea, posicion, esKit, presentacion, oferta } = fila;
  return (
    <article className={styles.item} data-vuelta={fila.esVuelta} data-oferta={oferta !== null}>
      <div className={styles.itemNombre}>
        <Insignias insignias={fila.insignias} />
        <strong>{linea.nombre || linea.sku}</strong>
        {fila.esDevolucion && <Reintegro fila={fila} />}
        <Componentes fila={fila} />
      </div>
      <Quitar fila={fila} />
      <div className={styles.itemDatos}>
        {!esKit && presentacion !== "-" && <span className={styles.suave}>{presentacion}</span>}
        <CampoEmpaque fila={fila} />
        <span className={styles.itemPrecio}>
          <CampoPrecio fila={fila} />
        </span>
      </div>
      {oferta && (
        <div className={styles.itemOferta}>
          <span>
            {oferta.nombre} · {oferta.detalle}
          </span>
          <span>Unitario con oferta {oferta.unitario}</span>
        </div>
      )}
      <div className={styles.itemCuenta}>
        <div className={styles.itemCampo}>
          <span>Uds.</span>
          <CampoUnidades fila={fila} {...(alTocarUnidades && { alTocar: () => alTocarUnidades(posicion) })} />
        </div>
        <div className={styles.itemCampo}>
          <span>Dsc. %</span>
          <CampoDescuento fila={fila} />
        </div>
        <strong className={styles.subtotal} data-negativo={linea.subtotal < 0}>
          {formatCop(linea.subtotal)}
        </strong>
      </div>
    </article>
  );
}, sonIguales);

/**
 * The widths add up to 100%. The cells of FilaTabla follow this order, and the full-width rows of
 * the table span 8 columns, so adding or moving a column means changing all three.
 */
const COLUMNAS: readonly (readonly [titulo: string, ancho: string, lado: "left" | "right" | "center"])[] = [
  ["ÍTEM", "25%", "left"],
  ["PRES.", "10%", "left"],
  ["EMPAQUE", "10%", "left"],
  ["PRECIO", "15%", "right"],
  ["UDS", "10%", "center"],
  ["DSC %", "10%", "center"],
  ["SUBTOTAL", "15%", "right"],
  ["QUITAR", "5%", "center"],
];

/**
 * The goods to be collected go inside the body as one full-width row, since a section can't stand
 * directly in a table. The totals land in tfoot, so here they must be table rows.
 */
export function TablaLineas({ filas, porRecoger, totales }: Props) {
  const mesa = useMesa();
  return (
    <table className={joinClasses(mesa.esOficina && "admin-invoice-lines", styles.tabla)}>
      <thead>
        <tr>
          {COLUMNAS.map(([titulo, width, textAlign]) => (
            <th key={titulo} scope="col" style={{ width, textAlign }}>
              {titulo}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {filas.map((fila) => (
          <FilaTabla key={claveDe(fila)} fila={fila} mesa={mesa} />
        ))}
        {filas.length === 0 && (
          <tr>
            <td colSpan={8} className={styles.vacia}>
              {VACIA}
            </td>
          </tr>
        )}
        {porRecoger.length > 0 && (
          <tr>
            <td colSpan={8}>
              <CambiosARecogerSection items={porRecoger} />
            </td>
          </tr>
        )}
      </tbody>
      <tfoot>{totales}</tfoot>
    </table>
  );
}

/**
 * Shares sonIguales with the phone's row, so a line whose fields and mesa are unchanged isn't
 * drawn again when another line is edited.
 */
const FilaTabla = memo(function FilaTabla({ fila: deFactura, mesa }: PropsFila) {
  const fila = verFila(deFactura, mesa, { ancha: true });
  const { linea, oferta } = fila;
  return (
    <tr data-vuelta={fila.esVuelta} data-oferta={oferta !== null}>
      <td>
        <Insignias insignias={fila.insignias} />
        <span className={styles.nombre}>{linea.nombre || linea.sku}</span>
        {fila.esDevolucion && <Reintegro fila={fila} />}
        {oferta && (
          <div className={styles.ofertaEnTabla}>
            {oferta.nombre} · {oferta.detalle} · Unitario {oferta.unitario}
          </div>
        )}
        <Componentes fila={fila} />
      </td>
      <td className={styles.suave}>{fila.presentacion}</td>
      <td>
        <CampoEmpaque fila={fila} />
      </td>
      <td className={styles.derecha}>
        <CampoPrecio fila={fila} />
      </td>
      <td className={styles.centro}>
        <CampoUnidades fila={fila} />
      </td>
      <td className={styles.centro}>
        <CampoDescuento fila={fila} />
      </td>
      <td className={joinClasses(styles.derecha, styles.subtotal)} data-negativo={linea.subtotal < 0}>
        {formatCop(linea.subtotal)}
      </td>
      <td className={styles.centro}>
        <Quitar fila={fila} />
      </td>
    </tr>
  );
}, sonIguales);

/**
 * Passes the prop only when it is false; true and undefined are both left out, and the badge reads
 * an absent value as returning to stock.
 */
function Reintegro({ fila: { linea } }: { fila: FilaVista }) {
  return (
    <DevolucionInventarioBadge
      {...(linea.reintegrarInventario === false && { reintegrarInventario: false })}
    />
  );
}

/**
 * Only a kit lists its contents; any other line draws nothing here.
 */
function Componentes({ fila: { esKit, componentes } }: { fila: FilaVista }) {
  if (!esKit) return null;
  return (
    <div className={styles.componentes}>
      Contiene:
      {componentes.map(({ clave, texto }) => (
        <div key={clave}>{texto}</div>
      ))}
    </div>
  );
}

function Quitar({ fila: { controles, posicion, linea, tituloDeQuitar } }: { fila: FilaVista }) {
  // Read from context, unlike the row's own mesa prop. The card's quitar looks up the newest
  // handler when it is pressed, so a row that memo has kept from redrawing still removes through
  // the current one.
  const { quitar } = useMesa();
  return (
    <button
      type="button"
      data-control-size="custom"
      data-thumb-room
      className={joinClasses("no-print", styles.quitar)}
      aria-label={`${tituloDeQuitar}: ${linea.nombre ?? linea.sku}`}
      title={tituloDeQuitar}
      disabled={!controles.quitar}
      onClick={() => quitar(posicion)}
    >
      <Trash2 size={16} aria-hidden />
    </button>
  );
}
