/*
 * Creates or edits one product while keeping what was typed apart from the product itself.
 * `escrito` holds just the fields that were touched; they are laid over the current catalogue
 * entry for display, and the sections for prices and stock change them through the same `cambiar`.
 * On saving, the typed fields and the counts go to `setCatalogo` together with the product whose
 * stock stood beside them. No product in the answer means it was stored; a product means the stock
 * had moved and the user has to compare again. Attempts without an answer are remembered and sent
 * along with the next one.
 */
import { type KeyboardEvent, useState } from "react";
import { isDocumentId } from "#domain/documentId";
import { getWarehouseStock, sePesa, vigilaExistencias } from "#domain/inventario/existencias";
import { aNumero, enCifras } from "#domain/numero";
import { formatearImporteEntrada } from "#domain/numeroTecleado";
import { empaqueHabitual, empaquesDeVenta } from "#domain/pedidos/empaques";
import { listPriceFor, precioDeLista } from "#domain/pedidos/precios";
import { type DatosProducto, PRODUCTO_NUEVO, productoConDatos, tienePrecio } from "#domain/productos/edicion";
import { claveSku, type Producto, seVende } from "#domain/productos/producto";
import { aTexto } from "#domain/texto";
import type { ProductoBase } from "../../app/estado/registros";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { serverNow } from "../../data";
import { useBodegas } from "../../productos/useBodegas";
import { productosConCodigo } from "../../punto-venta/catalogo/busqueda";
import { failureCode, leavesOutcomeOpen } from "../../services";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Bloque, EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showSuccess } from "../../ui/notifier";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";

interface Props extends Pick<PropsAdministracion, "catalogo" | "listasDePrecios" | "setCatalogo"> {
  /** Null: a new one. */
  producto: ProductoBase | null;
  categorias: readonly string[];
  presentaciones: readonly string[];
  empaques: PropsAdministracion["empaques"];
  alCerrar: () => void;
}

/** What was typed; everything else of the product stays as it is. */
interface Escrito extends DatosProducto {
  /**
   * Absent means untouched, here and in the other fields: an empty text or a zero is something
   * typed and wins over the stored value.
   */
  sku?: string;
  /**
   * By the name of the list, not by its id.
   */
  precios?: Readonly<Record<string, number>>;
  /** What was counted, by warehouse. */
  contadas?: Readonly<Record<string, number>>;
  motivo?: string;
}

/**
 * The empty id matters: `guardar` then takes the code as the id, and any product with the same
 * barcode counts as another one.
 */
const NUEVO: ProductoBase = { ...PRODUCTO_NUEVO, id: "", sku: "", nombre: "" };

const EXISTENCIAS_MOVIDAS =
  "Las existencias cambiaron mientras contabas. Compara lo contado con lo que hay ahora y guarda de nuevo.";

/** One product: what it is called, what it costs, and how much of it there is. */
export function FormularioProducto(props: Props) {
  const { producto, catalogo, listasDePrecios, categorias, presentaciones, empaques, setCatalogo, alCerrar } =
    props;
  // Others go on changing it while the form is open: their work shows, and only what was typed here is saved.
  const original = (producto && catalogo.find(({ id }) => id === producto.id)) ?? producto ?? NUEVO;
  /** Whose stock stands beside the count: it must not move on unseen. */
  const [visto, setVisto] = useState<Producto>(original);
  // Server time of the last change to a count, 0 while nothing was counted. It is sent with the
  // counts.
  const [contadoEn, setContadoEn] = useState(0);
  // Fields are added and never taken out, so typing the old value back still counts as a change.
  const [escrito, setEscrito] = useState<Escrito>({});
  const [guardando, setGuardando] = useState(false);
  // Shown under the form: a code that can't be used, stock that moved, or a save that failed. The
  // next attempt clears it.
  const [error, setError] = useState("");
  /** What was sent without an answer: the product may be there, under its code. */
  const [enviados, setEnviados] = useState<readonly DatosProducto[]>([]);
  const { has } = usePermissions();
  const hayCambios = Object.keys(escrito).length > 0;
  useUnsavedWork(hayCambios && escrito);
  const leaveSaved = useLeaveSaved();
  // Merges one level deep. Whoever changes `precios` or `contadas` must pass the whole record, or
  // the entries of the other lists or warehouses are lost.
  const cambiar = (cambios: Escrito) => {
    setEscrito((antes) => ({ ...antes, ...cambios }));
    // Only a count moves the time; a price or a reason typed afterwards leaves it as it was.
    if (cambios.contadas) setContadoEn(serverNow());
  };
  // Nobody has to give a reason for the first count of a new product.
  const {
    sku = original.sku,
    contadas = {},
    motivo = producto ? "" : "Inventario inicial",
    ...datos
  } = escrito;
  // For the plain fields only. Once a price was typed, `precios` holds bare numbers here instead
  // of the product's own entries, so prices are read from `descrito` or from `original`.
  const mostrado = { ...original, ...datos };

  async function guardar() {
    // The code is brought to its key form once, and that form is both checked and stored.
    const clave = claveSku(sku);
    // Sent before, it may be stored although no answer came: then the list knows it as one that exists.
    const falta = producto || enviados.length > 0 ? "" : motivoDeCodigo(clave, catalogo);
    // Nothing has been sent yet, so the form stays open to typing with the reason shown.
    if (falta !== "") return setError(falta);
    setGuardando(true);
    setError("");
    // Undefined where the name was not touched. It is trimmed only if typed; otherwise a name
    // nobody edited would be sent as well.
    const { nombre } = datos;
    // A new product has no id yet and takes its code for one. `visto` and `contadoEn` say against
    // which stock, and when, the counts were made.
    const edicion = {
      id: original.id || clave,
      sku: clave,
      esNuevo: producto === null,
      enviados,
      datos: { ...datos, ...(nombre !== undefined && { nombre: nombre.trim() }) },
      contadas,
      contadoEn,
      visto,
    };
    try {
      const movido = await setCatalogo(edicion, motivo.trim());
      // Nothing came back: it is stored. `guardando` stays true on this way out, so the form can't
      // be sent again while it closes.
      if (!movido) {
        showSuccess(producto ? "Producto guardado." : "Producto creado.");
        return leaveSaved(alCerrar);
      }
      // The count stays as typed while the stock beside it becomes the current one. With 10 in the
      // system and 8 counted, a sale of one turns the note into 9 and the field still says 8, so
      // the user can decide which is right.
      setVisto(movido);
      // Saving again confirms the count against the stock now shown, so its time starts anew.
      setContadoEn(serverNow());
      setError(EXISTENCIAS_MOVIDAS);
      setGuardando(false);
    } catch (fallo) {
      // An open outcome is added to the earlier ones, since any of them may be what was stored;
      // this also locks the code field. When the code turns out to be taken, the list is emptied,
      // which unlocks the field so that another code can be typed.
      if (leavesOutcomeOpen(fallo)) setEnviados([...enviados, edicion.datos]);
      else if (failureCode(fallo) === "already-exists") setEnviados([]);
      setError(mensajeDeError(fallo));
      setGuardando(false);
    }
  }

  const conEsteCodigo = productosConCodigo(catalogo, mostrado.codigoBarras ?? "");
  // The product itself has this barcode too and must not be reported as its own double.
  const tocayo = conEsteCodigo.find(({ id }) => id !== original.id);
  // The product as it would be with the typed fields, prices included: the warning about a missing
  // price and the proposed prices follow the typing.
  const descrito = productoConDatos(original, datos);
  // Told only after something was typed, and only for a product that is for sale: merely opening
  // one without a price gives no warning.
  const seRegala = hayCambios && seVende(descrito) && !tienePrecio(descrito);
  // Value and handler for a text field whose name in the form equals its name in the product.
  // Spread into `CampoTexto`, it keeps the two from pointing at different fields.
  const texto = (campo: "nombre" | "presentacion" | "categoria" | "linea" | "codigoBarras") => ({
    value: aTexto(mostrado[campo]),
    onValueChange: (valor: string) => cambiar({ [campo]: valor }),
  });
  return (
    <Formulario
      modulo="PRODUCTOS"
      titulo={producto ? producto.nombre : "Nuevo producto"}
      detenido={guardando}
      guardando={guardando}
      texto={producto ? "Guardar producto" : "Crear producto"}
      error={error}
      onEnviar={() => void guardar()}
      onCancelar={alCerrar}
    >
      <Seccion titulo="Producto" bloqueada={producto !== null && !has("productos:editar")}>
        <CampoTexto
          etiqueta="Código (SKU) *"
          required
          maxLength={60}
          readOnly={producto !== null || enviados.length > 0}
          nota={enviados.length > 0 && "No llegó la respuesta, y puede estar creado con este código."}
          onKeyDown={seguirEscribiendo}
          value={sku}
          onValueChange={(valor) => cambiar({ sku: valor })}
        />
        <CampoTexto etiqueta="Nombre *" required maxLength={200} {...texto("nombre")} />
        <CampoTexto
          etiqueta="Presentación"
          nota="Las unidades que trae: «Caja x 24». Gramos y litros van en el nombre."
          list="presentaciones-de-producto"
          maxLength={100}
          {...texto("presentacion")}
        />
        <CampoTexto
          etiqueta="Categoría"
          list="categorias-de-producto"
          maxLength={100}
          {...texto("categoria")}
        />
        <CampoTexto etiqueta="Línea" maxLength={100} {...texto("linea")} />
        <CampoSeleccion
          etiqueta="Empaque habitual"
          nota="Con él entra en un pedido; ahí se puede cambiar."
          opciones={empaquesDeVenta(empaques).map((nombre) => ({ valor: nombre, etiqueta: nombre }))}
          value={empaqueHabitual(mostrado, empaques)}
          onValueChange={(empaque) => cambiar({ empaque })}
        />
        <CampoTexto
          etiqueta="Código de barras"
          inputMode="numeric"
          maxLength={40}
          onKeyDown={seguirEscribiendo}
          nota={tocayo && `También es de ${tocayo.nombre}: con él la caja no vende ninguno de los dos.`}
          {...texto("codigoBarras")}
        />
        <CampoCantidad
          etiqueta="Cantidad mínima por pedido"
          decimales={3}
          value={aNumero(mostrado.min_pedido)}
          onValueChange={(min_pedido) => cambiar({ min_pedido })}
        />
        <Bloque>
          <CampoArea
            etiqueta="Descripción"
            rows={2}
            maxLength={1000}
            value={aTexto(mostrado.descripcion)}
            onValueChange={(descripcion) => cambiar({ descripcion })}
          />
          <EnFila>
            <Interruptor
              etiqueta="Se vende"
              value={seVende(mostrado)}
              onValueChange={(activo) => cambiar({ activo })}
            />
            <Interruptor
              etiqueta="No vender más de lo que hay"
              value={vigilaExistencias(mostrado)}
              onValueChange={(validar_stock) => cambiar({ validar_stock })}
            />
          </EnFila>
        </Bloque>
        <Opciones id="presentaciones-de-producto" textos={presentaciones} />
        <Opciones id="categorias-de-producto" textos={categorias} />
      </Seccion>

      <PreciosYCosto
        original={original}
        descrito={descrito}
        escrito={escrito}
        cambiar={cambiar}
        listas={listasDePrecios}
        nota={
          seRegala
            ? "Todavía no tiene precio: sin él no lo factura ningún vendedor."
            : "El precio y el costo son de una unidad. Una compra recibida pone el costo por sí sola. En una lista sin precio se vende al de la primera."
        }
      />
      <Existencias visto={visto} escrito={escrito} motivo={motivo} cambiar={cambiar} />
    </Formulario>
  );
}

/**
 * What the sections get from the form. They keep no state of their own: everything typed goes up
 * through `cambiar`, so a single save takes it all.
 */
interface ParteProps {
  original: ProductoBase;
  escrito: Escrito;
  cambiar: (cambios: Escrito) => void;
}

/**
 * A list shows the typed price, or else the one stored for that list. Since only undefined falls
 * through, a price typed as 0 stays 0 and does not jump back to the stored 1.900.
 */
function PreciosYCosto({
  original,
  descrito,
  escrito,
  cambiar,
  listas,
  nota,
}: ParteProps & { descrito: Producto; listas: PropsAdministracion["listasDePrecios"]; nota: string }) {
  const { has } = usePermissions();
  // Whoever may edit may also see, even without the permission to see. The reverse does not hold:
  // each field is disabled without its own permission to edit.
  const veCostos = has("productos:ver_costos") || has("productos:editar_costos");
  const vePrecios = has("productos:ver_precios") || has("productos:editar_precios");
  // With neither permission the whole section goes, its note included.
  if (!veCostos && !vePrecios) return null;
  // The order of the lists counts: it goes to `listPriceFor`, which looks for the price a list
  // without one sells at.
  const enOrden = listas.map(({ nombre }) => nombre);
  return (
    <Seccion titulo="Precios y costo" nota={nota}>
      {vePrecios &&
        listas.map(({ id, nombre }) => (
          <CampoImporte
            min={0}
            emptyZero
            // At this price the list sells it for want of one.
            placeholder={formatearImporteEntrada(listPriceFor(descrito, nombre, enOrden), false)}
            key={id}
            etiqueta={nombre}
            disabled={!has("productos:editar_precios")}
            value={escrito.precios?.[nombre] ?? precioDeLista(original, nombre)}
            onValueChange={(precio) => cambiar({ precios: { ...escrito.precios, [nombre]: precio } })}
          />
        ))}
      {veCostos && (
        <CampoImporte
          min={0}
          propuesto={aNumero(original.costo) === 0}
          etiqueta="Costo de una unidad"
          disabled={!has("productos:editar_costos")}
          value={escrito.costo ?? aNumero(original.costo)}
          onValueChange={(costo) => cambiar({ costo })}
        />
      )}
    </Seccion>
  );
}

/** What was counted of it in each warehouse. */
function Existencias({
  visto,
  escrito,
  motivo,
  cambiar,
}: Omit<ParteProps, "original"> & { visto: Producto; motivo: string }) {
  // Shown to whoever opens the form; without the permission to adjust stock the fields are only
  // disabled.
  const { has } = usePermissions();
  const bodegas = useBodegas();
  // By warehouse id. A warehouse that is missing here was not counted and shows the stock of
  // `visto`; one counted as 0 is present and keeps its 0.
  const { contadas = {} } = escrito;
  return (
    <Seccion titulo="Existencias" nota="Corrige lo que se contó; cada cambio queda en el historial.">
      {bodegas
        .filter(({ activa }) => activa !== false)
        .map(({ id, nombre }) => (
          <CampoCantidad
            key={id}
            etiqueta={nombre || id}
            decimales={3}
            esPeso={sePesa({ ...visto, ...escrito })}
            // More may have been sold than was there.
            min={-1_000_000}
            disabled={!has("inventario:ajustar_stock")}
            value={contadas[id] ?? getWarehouseStock(visto, id)}
            nota={
              contadas[id] !== undefined && `En el sistema hay ${enCifras(getWarehouseStock(visto, id))}.`
            }
            onValueChange={(unidades) => cambiar({ contadas: { ...contadas, [id]: unidades } })}
          />
        ))}
      {bodegas.length === 0 && <p>Existencias: {enCifras(getWarehouseStock(visto))}</p>}
      {escrito.contadas && (
        <CampoTexto
          etiqueta="Motivo del ajuste *"
          required
          maxLength={200}
          value={motivo}
          onValueChange={(valor) => cambiar({ motivo: valor })}
        />
      )}
    </Seccion>
  );
}

/** A scanner ends each code with Enter: that would save a product of which nothing else is written yet. */
function seguirEscribiendo(evento: KeyboardEvent): void {
  // The browser would otherwise submit the form on Enter. Other keys pass untouched.
  if (evento.key === "Enter") evento.preventDefault();
}

/**
 * Answers why a new product can't have this code, or an empty text if it can. `sku` must come
 * through `claveSku` already, for it is compared with the catalogue's codes in that form.
 */
function motivoDeCodigo(sku: string, catalogo: readonly ProductoBase[]): string {
  // The code becomes the id of the document, so it has to be valid as one. An empty catalogue does
  // not excuse it.
  if (!isDocumentId(sku)) return "Escribe un código sin barras ni caracteres especiales.";
  // Switched-off products count too: their codes are still taken.
  const otro = catalogo.find((producto) => claveSku(producto.sku) === sku);
  return otro ? `Ya existe un producto con el código ${sku}: ${otro.nombre}.` : "";
}

/** What the browser proposes while somebody types. */
function Opciones({ id, textos }: { id: string; textos: readonly string[] }) {
  // A text field finds these through its `list`, which must equal this id. They are proposals
  // only, and any other text can be typed.
  return (
    <datalist id={id}>
      {textos.map((texto) => (
        <option key={texto} value={texto} />
      ))}
    </datalist>
  );
}
