/*
 * Edits a purchase as a layer of changes over its stored version, so what others save meanwhile
 * keeps showing in the fields not touched here. Fields, lines and total are tracked apart, and
 * guardar sends of a correction only those that changed, while a new purchase goes whole. Changed
 * lines travel with the stored lines on which they rest and with those already sent. The form
 * closes only after saveFacturaCompra answers true.
 */
import { useMemo, useState } from "react";
import { lineasDeCompra, valorDeLineas } from "#domain/compras/costos";
import { estaAnulada, type FacturaCompra, type LineaCompra } from "#domain/compras/facturaCompra";
import { mismaFactura } from "#domain/compras/guardado";
import { formatCop, pesosEnteros } from "#domain/dinero";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { aNumero } from "#domain/numero";
import { claveSku } from "#domain/productos/producto";
import { plegarEstado } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { type FacturaCompraLocal, serverNow } from "../../data";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { Bloque, EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { type LineaEscrita, lineaNueva, lineasEscritas, lineasPorGuardar } from "./lineas";
import { Linea, Mercancia, Papel } from "./secciones";

interface Props extends Pick<PropsAdministracion, "catalogo" | "clientes" | "saveFacturaCompra"> {
  /** Null: a new one. */
  factura: FacturaCompraLocal | null;
  /** All that are known, to notice one that is entered twice. */
  facturas: readonly FacturaCompraLocal[];
  /** The clients, among whom the providers are, haven't come. */
  porLlegar: boolean;
  alCerrar: () => void;
}

/** An invoice of a provider: his goods with their prices, and whether they have arrived. */
export function FormularioCompra(props: Props) {
  const { factura: abierta, facturas, catalogo, clientes, porLlegar, saveFacturaCompra, alCerrar } = props;
  const { has } = usePermissions();
  // Built once, by the initializer, so id and dates stay the same over renders and repeated
  // sendings.
  const [nueva] = useState(() => compraNueva(has("compras:recibir_mercancia")));
  // The live version is preferred to the one with which the form was opened. If it has vanished
  // from the list, the opened one keeps the form standing until guardar reports the deletion.
  const factura = abierta && (facturas.find(({ id }) => id === abierta.id) ?? abierta);
  /** Only what was changed here, and only that is saved: others go on with the purchase while this form is open. */
  const [cambios, setCambios] = useState(SIN_CAMBIOS);
  // The order of the spread matters: what was typed here covers the stored value, and every other
  // field shows the latest one.
  const escrita: FacturaCompra & { id?: string } = { ...(factura ?? nueva), ...cambios };
  const guardadas = useMemo(() => lineasEscritas(factura), [factura]);
  const [cambiadas, setCambiadas] = useState<LineasCambiadas | null>(null);
  // While no line was touched, the lines follow the stored purchase; from the first change on, the
  // local copy rules.
  const lineas = cambiadas?.lineas ?? guardadas;
  // The basis is taken once and then kept. If the quantity was 3 at the first change and is stored
  // as 2 later, sobre still says 3, which is what the user saw. A new purchase rests on no lines.
  const setLineas = (otras: readonly LineaEscrita[]) =>
    setCambiadas({ lineas: otras, sobre: cambiadas?.sobre ?? factura?.lineas ?? [] });
  // Freight and retentions stand on the paper, not among its lines: then the total is typed.
  const [totalEscrito, setTotal] = useState<number | null>();
  // Three states: undefined means untouched and follows the stored purchase, null means the sum of
  // the products, and a number is what was typed.
  const total = totalEscrito === undefined ? totalPropio(factura) : totalEscrito;
  const [guardando, setGuardando] = useState(false);
  const [error, setError] = useState("");
  /** What this form has sent: it may be stored although no answer came. */
  const [enviadas, setEnviadas] = useState<readonly (readonly LineaCompra[])[]>([]);
  const otroTotal = total !== totalPropio(factura);
  // Compared by identity: cambiar makes a new object each time, so a field typed back to its old
  // value still counts as a change.
  const hayCambios = cambios !== SIN_CAMBIOS || cambiadas !== null || otroTotal;
  useUnsavedWork(hayCambios && { cambios, lineas, total });
  const leaveSaved = useLeaveSaved();
  // Merging into the previous state lets two changes in the same event add up instead of the
  // second erasing the first.
  const cambiar = (otros: FacturaCompra) => setCambios((antes) => ({ ...antes, ...otros }));
  const productos = useMemo(
    () => new Map(catalogo.map((producto) => [claveSku(producto.sku), producto])),
    [catalogo],
  );
  // Computed on each render, so the sum on screen and the lines that are sent come from the same
  // list.
  const porGuardar = lineasPorGuardar(lineas, productos);
  const valor = pesosEnteros(valorDeLineas(porGuardar));
  // One that was annulled is mostly why it is entered anew.
  const otra = facturas.find(
    (una) => una.id !== escrita.id && !estaAnulada(una) && mismaFactura(una, escrita),
  );

  // Validates, looks for a deletion, and only then blocks the form and sends. Each refusal returns
  // before guardando is set, so the form stays usable.
  async function guardar() {
    const falta = loQueFalta(escrita, lineas);
    if (falta !== "") return setError(falta);
    // Only a correction can be deleted elsewhere; a new purchase has no abierta and passes.
    if (abierta && !facturas.some(({ id }) => id === abierta.id)) return setError(ELIMINADA);
    setGuardando(true);
    setError("");
    // A new purchase needs its lines even if none was touched; a correction sends them only when
    // changed here, so as not to overwrite those of somebody else.
    const conLineas = !factura || cambiadas !== null;
    // Noted before the answer, because a save that fails here may still have been stored. The
    // enviadas used below is that of this render, so it holds the earlier attempts and not this
    // one.
    if (conLineas) setEnviadas([...enviadas, porGuardar]);
    // A correction of just the delivery note becomes { id, numeroRemision }. Lines bring the total
    // along, since it may depend on them: the typed one, or their sum when total is null. A
    // changed total alone goes without lines.
    const compra = {
      ...(factura ? { ...cambios, id: factura.id } : escrita),
      ...(conLineas && { lineas: porGuardar }),
      ...((conLineas || otroTotal) && { total: total ?? valor }),
    };
    try {
      if (await saveFacturaCompra(compra, [...(cambiadas ? [cambiadas.sobre] : []), ...enviadas])) {
        return leaveSaved(alCerrar);
      }
    } catch (fallo) {
      setError(mensajeDeError(fallo));
    }
    // Reached after an answer of false or an error, when the form stays open and must be usable
    // again. Success has returned above.
    setGuardando(false);
  }

  // Every edit of the lines makes a new array through with, toSpliced or a spread, so the stored
  // lines stay intact. The last remaining line can't be removed. "Sumar productos" sets the total
  // to null, after which it follows the lines again.
  return (
    <CatalogoElegible value={catalogo}>
      <Formulario
        modulo="MERCANCIA_CARGA"
        titulo={factura ? `Corregir factura ${factura.numeroFactura}` : "Nueva compra"}
        detenido={guardando}
        guardando={guardando}
        texto="Guardar compra"
        error={error}
        onEnviar={() => void guardar()}
        onCancelar={alCerrar}
      >
        <Papel
          factura={escrita}
          repetida={otra}
          clientes={clientes}
          porLlegar={porLlegar}
          alCambiar={cambiar}
        />

        <Seccion titulo="Productos">
          <Bloque>
            {lineas.map((linea, posicion) => (
              <Linea
                key={linea.clave}
                linea={linea}
                lugar={posicion + 1}
                producto={productos.get(linea.sku)}
                alCambiar={(otros) => setLineas(lineas.with(posicion, { ...linea, ...otros }))}
                alQuitar={lineas.length > 1 ? () => setLineas(lineas.toSpliced(posicion, 1)) : undefined}
              />
            ))}
            <EnFila>
              <BotonAccion onClick={() => setLineas([...lineas, lineaNueva()])}>Agregar producto</BotonAccion>
            </EnFila>
          </Bloque>
          <CampoImporte
            etiqueta="Total de la factura"
            nota={
              total === null
                ? "La suma de los productos, con IVA."
                : `Los productos suman ${formatCop(valor)}.`
            }
            accion={
              total !== null && <BotonAccion onClick={() => setTotal(null)}>Sumar productos</BotonAccion>
            }
            step={1}
            min={0}
            value={total ?? valor}
            onValueChange={setTotal}
          />
        </Seccion>

        <Mercancia factura={escrita} antes={factura} alCambiar={cambiar} />
      </Formulario>
    </CatalogoElegible>
  );
}

interface LineasCambiadas {
  lineas: readonly LineaEscrita[];
  /** As they were stored when the first one was changed. */
  sobre: readonly LineaCompra[];
}

/**
 * One shared object, because hayCambios asks whether the state is still this very one; a fresh {}
 * would count as a change.
 */
const SIN_CAMBIOS: FacturaCompra = {};
const ELIMINADA = "Esta factura fue eliminada en otro dispositivo.";

/**
 * Starts a cash purchase dated today in Bogotá for the main warehouse. It is marked as received,
 * with today as its day, only for those who may receive goods.
 */
function compraNueva(recibe: boolean): FacturaCompra & { id: string } {
  const ahora = serverNow();
  const hoy = diaEnBogota(ahora);
  return {
    // Corrected and sent again after a lost answer, it is still the same purchase.
    id: `FC-${ahora}`,
    fecha: hoy,
    fechaCreacion: hoy,
    tipoPago: "CONTADO",
    bodegaId: BODEGA_PRINCIPAL,
    bodegaNombre: "Bodega principal",
    mercanciaRecibida: recibe,
    ...(recibe && { fechaRecepcion: hoy }),
  };
}

/** The total of an invoice where it isn't the sum of its lines. */
function totalPropio(factura: FacturaCompra | null): number | null {
  // With lines worth 2 × 1000 = 2000 and no IVA, a stored total of 5000 is returned as its own,
  // while 2000 gives null and the form goes on adding up.
  const total = aNumero(factura?.total);
  // The sum is brought to whole pesos before comparing, so that cents from IVA don't make a total
  // look typed. Without a purchase the answer is null: a new one starts as the sum.
  return factura && total !== pesosEnteros(valorDeLineas(lineasDeCompra(factura))) ? total : null;
}

/**
 * Returns the first thing that is missing, in the order of these checks, or an empty text when the
 * purchase can be sent.
 */
function loQueFalta(compra: FacturaCompra, lineas: readonly LineaEscrita[]): string {
  const { proveedor = "", numeroFactura = "", fechaCreacion, tipoPago, fechaVencimiento } = compra;
  if (proveedor.trim() === "") return "Elige el proveedor.";
  if (numeroFactura.trim() === "") return "Escribe el número de la factura.";
  if (!fechaCreacion) return "Elige la fecha de la factura.";
  // Only credit needs a due day. Days are compared as text, year first, and one equal to the
  // invoice's day passes.
  if (plegarEstado(tipoPago) === "CREDITO") {
    if (!fechaVencimiento) return "Elige cuándo vence la factura.";
    if (fechaVencimiento < fechaCreacion) return "La factura no puede vencer antes de su fecha.";
  }
  // every is also true of an empty list, so a purchase with no lines at all is stopped here too.
  if (lineas.every(({ sku }) => sku === "")) return "Agrega al menos un producto.";
  // A line of which nothing is written was only begun.
  const sinProducto = lineas.findIndex(({ sku, precioUnitario }) => sku === "" && precioUnitario > 0);
  // findIndex gives -1 when nothing is wrong, and otherwise counts from zero: index 1 is "producto
  // 2" on screen.
  return sinProducto < 0 ? "" : `Elige el producto ${sinProducto + 1}, o quítalo.`;
}
