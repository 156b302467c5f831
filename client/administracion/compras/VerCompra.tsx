/*
 * Shows one stored purchase invoice for reading, with its head data, its products and the buttons
 * that delete, receive or correct it. The invoice and the callbacks come from the office's shared
 * props; nothing is written here, as each button hands the invoice or its id to a callback. An
 * invoice that hasn't come yet gets a waiting message, and one that disappears while it is open
 * closes the view. Goods, balance and payment state are derived from the record on each render,
 * and annulment overrides the first two.
 */
import { PackageCheck, Pencil } from "lucide-react";
import { useEffect, useState } from "react";
import { lineasDeCompra, normalizePurchaseLines } from "#domain/compras/costos";
import { estaAnulada, FORMAS_DE_PAGO_DE_COMPRA, mercanciaRecibida } from "#domain/compras/facturaCompra";
import { pagoDeCompra } from "#domain/compras/guardado";
import { formatCop, formatCopExacto } from "#domain/dinero";
import { aNumero, enCifras } from "#domain/numero";
import { diaEscrito } from "#domain/tiempo";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import type { FacturaCompraLocal } from "../../data";
import type { Dato } from "../../ui/lists/Datos";
import { Estado } from "../../ui/lists/Estado";
import { Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion } from "../../ui/toolbar";
import { Ficha, Marco, Volver } from "../Marco";
import styles from "./compras.module.css";

/**
 * Picks the props by name, so a further one used below has to be listed here first.
 */
const useDatos = () =>
  useOficina(
    "selectedFacturaCompra",
    "purchasesDataStatus",
    "onEditFacturaCompra",
    "onDeleteFacturaCompra",
    "onReceiveFacturaCompra",
    "onCancelEditFacturaCompra",
    "onViewProviderKpi",
  );

/** One purchase invoice as it is stored, with the way to correct or delete it. */
export default function VerCompra() {
  const props = useDatos();
  const { selectedFacturaCompra: factura, purchasesDataStatus: estado, onCancelEditFacturaCompra } = props;
  const { has } = usePermissions();
  // Remembers that an invoice has been on screen. That tells one that was there and went from one
  // that never came.
  const [vista, setVista] = useState(false);
  // Set while rendering, not in an effect: React renders again at once with true, and the check of
  // vista keeps this from looping.
  if (factura && !vista) setVista(true);
  const eliminada = vista && !factura;
  // Leaves by the same callback as the back arrow once the invoice is gone, as after a deletion.
  // It needs an effect, since the callback changes state outside this component, which React
  // doesn't allow during a render.
  useEffect(() => {
    if (eliminada) onCancelEditFacturaCompra();
  }, [eliminada, onCancelEditFacturaCompra]);
  const volver = <Volver a="Compras" alVolver={onCancelEditFacturaCompra} />;
  // Hooks have to stay above this return: one placed below it would run on some renders only, and
  // React would fail when the invoice arrives.
  if (!factura) {
    return (
      <Marco modulo="MERCANCIA_CARGA" titulo="Factura de compra" subtitulo="" acciones={volver}>
        <Vacia>
          {estado === "ready" || estado === "failed" ? "Esta compra ya no existe." : "Cargando la compra…"}
        </Vacia>
      </Marco>
    );
  }
  // It keeps its balance, for the case that it holds after all; meanwhile nobody owes it.
  const anulada = estaAnulada(factura);
  const pago = pagoDeCompra(factura);
  // What an annulled one had brought isn't in the warehouse any more, and nobody waits for it.
  const porRecibir = !anulada && !mercanciaRecibida(factura);
  // Annulment is asked first, so an annulled invoice whose goods had been received shows "—" and
  // not "Recibida".
  const mercancia = anulada ? "—" : porRecibir ? "Por recibir" : "Recibida";
  // Empty texts fall back to "—" too, which is why these use || and not ??. A due date shows for
  // credit only: a cash purchase that still holds one gets "—".
  const datos: Dato[] = [
    ["Proveedor", <Proveedor key="proveedor" factura={factura} alVer={props.onViewProviderKpi} />],
    ["Fecha", diaEscrito(factura.fechaCreacion ?? "") || "—"],
    ["Remisión", factura.numeroRemision || "—"],
    ["Forma de pago", factura.tipoPago ? FORMAS_DE_PAGO_DE_COMPRA[factura.tipoPago] : "—"],
    ["Vence", (factura.tipoPago === "CREDITO" && diaEscrito(factura.fechaVencimiento ?? "")) || "—"],
    ["Bodega", factura.bodegaNombre || "Bodega principal"],
    ["Mercancía", mercancia],
    ["Total", formatCop(aNumero(factura.total))],
    ["Pagado", formatCop(pago.pagado)],
    ["Saldo pendiente", anulada ? "—" : formatCop(pago.debe)],
    ["Estado", <Estado key="estado" estado={pago.estado} />],
    ["Registrada por", factura.creadoPorNombre || factura.creadoPor || "—"],
  ];
  // The place in the list serves as row id, "0", "1" and so on, so the same product bought on two
  // lines still gives two distinct rows.
  const lineas = normalizePurchaseLines(lineasDeCompra(factura)).map((linea, i) => ({
    ...linea,
    id: `${i}`,
  }));
  return (
    <Marco
      modulo="MERCANCIA_CARGA"
      titulo={`Factura ${factura.numeroFactura}`}
      subtitulo={factura.proveedor ?? ""}
      acciones={
        <>
          {volver}
          {has("compras:eliminar") && (
            <BotonAccion peligro onClick={() => void props.onDeleteFacturaCompra(factura.id)}>
              Eliminar
            </BotonAccion>
          )}
          {porRecibir && has("compras:recibir_mercancia") && (
            <BotonAccion
              principal
              tono="verde"
              icono={<PackageCheck size={15} />}
              onClick={() => props.onReceiveFacturaCompra(factura)}
            >
              Recibir mercancía
            </BotonAccion>
          )}
          {has("compras:editar") && (
            <BotonAccion
              principal
              tono="azul"
              icono={<Pencil size={15} />}
              onClick={() => props.onEditFacturaCompra(factura)}
            >
              Corregir
            </BotonAccion>
          )}
        </>
      }
    >
      <Ficha datos={datos} />
      <Tabla
        etiqueta="Productos comprados"
        columnas={[
          { titulo: "Producto", principal: true, celda: ({ producto }) => producto },
          { titulo: "Código", codigo: true, celda: ({ sku }) => sku },
          { titulo: "Cantidad", derecha: true, celda: ({ qty }) => enCifras(qty) },
          {
            titulo: "Costo con IVA",
            derecha: true,
            // Line amounts keep their fractions, as a unit cost with tax needn't be whole: 1,250
            // plus 19 % is 1,487.5.
            celda: ({ unitCost }) => formatCopExacto(unitCost),
          },
          { titulo: "Valor", derecha: true, celda: ({ totalValue }) => formatCopExacto(totalValue) },
        ]}
        filas={lineas}
        vacia="Esta compra no tiene productos."
      />
    </Marco>
  );
}

/** His name leads to what is spent with him, for those who may see expenses. */
function Proveedor({
  factura: { proveedor = "", proveedorContactoId },
  alVer,
}: {
  factura: FacturaCompraLocal;
  /**
   * Gets the contact's id where the invoice holds one, else the name. An empty id counts as none,
   * since the form stores "" when the chosen contact is cleared.
   */
  alVer: (proveedor: string) => void;
}) {
  const { has } = usePermissions();
  // Without a name or the permission there is nothing to open, so the name stays plain text, or
  // "—" when it is empty.
  if (proveedor === "" || !has("gastos:ver")) return proveedor || "—";
  return (
    <button
      type="button"
      data-control-size="custom"
      className={styles.enlace}
      title="Ver lo que se gasta con este proveedor"
      onClick={() => alVer(proveedorContactoId || proveedor)}
    >
      {proveedor}
    </button>
  );
}
