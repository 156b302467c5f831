/*
 * Collects how many units of each product come back, the reason, and whether they return to stock,
 * and turns them into order lines. Quantities and chosen substitutes are kept per row, while the
 * reason and the stock switch hold for all rows. Pressing the button checks the quantities first,
 * then that something was entered, then the reason; the first failure warns and leaves what was
 * typed in place. Only when all pass are the lines built, as returns or exchanges, and handed over
 * in one call.
 */
import { type ReactNode, useState } from "react";
import { formatCop } from "#domain/dinero";
import { decimalesDe, enCifras, redondearUnidades } from "#domain/numero";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { lineaDeCambio, lineaDeDevolucion, type ProductoPorDevolver } from "#domain/pedidos/porDevolver";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { SelectorLista } from "../../ui/menus/SelectorLista";
import { showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import type { ProductoDeCatalogo } from "../buscador/catalogo";
import { MOTIVOS_DE_VUELTA } from "./motivos";
import styles from "./vueltas.module.css";

interface Props {
  tipo: "devolucion" | "cambio";
  productos: readonly ProductoPorDevolver[];
  /** What may go out for it, first what is proposed. */
  sustitutosDe: (producto: ProductoPorDevolver) => readonly ProductoDeCatalogo[];
  alAgregar: (lineas: readonly LineaPedido[]) => void;
}

const OTRO = "Otro";

/** How many of each product come back, and why. */
export function FormularioVuelta({ tipo, productos, sustitutosDe, alAgregar }: Props): ReactNode {
  // Keyed by `clave` and not by sku, because the same product can stand in two rows at different
  // prices. A row that was never touched has no entry and counts as 0.
  const [unidades, setUnidades] = useState<Readonly<Record<string, number>>>({});
  // Holds only what the user picked; a row without an entry goes by the first substitute.
  const [entregados, setEntregados] = useState<Readonly<Record<string, string>>>({});
  const [eleccion, setEleccion] = useState("");
  const [otro, setOtro] = useState("");
  const [reintegrarInventario, setReintegrar] = useState(true);
  // Blanks alone under "Otro" become an empty reason, which is refused like no choice at all.
  const motivo = eleccion === OTRO ? otro.trim() : eleccion;
  // Negative quantities are not in here, so `agregar` has to check `productos` for them.
  const elegidos = productos.filter(({ clave }) => (unidades[clave] ?? 0) > 0);

  function elegirMotivo(nuevo: string) {
    setEleccion(nuevo);
    const conocido = MOTIVOS_DE_VUELTA.find((uno) => uno.motivo === nuevo);
    // A listed reason presets the switch: "Vencido" turns it off, "No rota" turns it on. "Otro"
    // and the empty choice leave it as it stands, and the user can still change it afterwards.
    if (conocido) setReintegrar(conocido.vuelveAlInventario);
  }

  function agregar() {
    // Looks at every row, so that a quantity below zero is reported and not silently skipped. With
    // 2 units left, 3 is refused, and so is a fraction finer than `redondearUnidades` keeps, since
    // rounding would change it.
    const imposible = productos.find(({ clave, unidades: quedan }) => {
      const vuelven = unidades[clave] ?? 0;
      return vuelven < 0 || vuelven > quedan || redondearUnidades(vuelven) !== vuelven;
    });
    if (imposible) {
      return showWarning(`De ${imposible.nombre} pueden volver hasta ${enCifras(imposible.unidades, 3)}.`);
    }
    if (elegidos.length === 0) return showWarning("Escribe cuántas unidades vuelven.");
    if (motivo === "") return showWarning("Elige el motivo.");
    const lineas = elegidos.map((producto) => {
      const vuelta = { producto, unidades: unidades[producto.clave] ?? 0, motivo, reintegrarInventario };
      if (tipo === "devolucion") return lineaDeDevolucion(vuelta);
      const posibles = sustitutosDe(producto);
      // A pick counts only while it is still among the possible ones. Otherwise the first proposal
      // goes out, and where there is none, the very product that came back.
      const entregado =
        posibles.find(({ sku }) => sku === entregados[producto.clave]) ?? posibles[0] ?? producto;
      const { sku, nombre = "", presentacion = "" } = entregado;
      // An exchange is unit for unit: 2 that come back mean 2 that go out, whatever the
      // substitute's price.
      return lineaDeCambio(vuelta, { sku, nombre, presentacion, unidades: vuelta.unidades });
    });
    alAgregar(lineas);
  }

  return (
    <div className={styles.formulario}>
      <ul className={styles.productos}>
        {productos.map((producto) => {
          const { clave, nombre, presentacion, precio, unidades: quedan } = producto;
          // Substitutes are worked out only for exchange rows with units entered. The selector
          // then appears if at least one of them is a different product; when the same product is
          // the sole possibility there is nothing to choose.
          const posibles = tipo === "cambio" && (unidades[clave] ?? 0) > 0 ? sustitutosDe(producto) : [];
          return (
            <li key={clave} className={styles.producto}>
              <div className={styles.nombre}>
                <strong>{nombre}</strong>
                <span>
                  {[presentacion, `Quedan ${enCifras(quedan)}`, formatCop(precio)]
                    .filter(Boolean)
                    .join(" · ")}
                </span>
              </div>
              <CampoCantidad
                className={styles.cantidad}
                data-control-size="standard"
                aria-label={`Unidades de ${nombre} que vuelven`}
                emptyZero
                placeholder="0"
                value={unidades[clave] ?? 0}
                decimales={3}
                esPeso={decimalesDe(quedan) > 0}
                max={quedan}
                onValueChange={(valor) => setUnidades({ ...unidades, [clave]: valor })}
              />
              {posibles.some(({ sku }) => sku !== producto.sku) && (
                <div className={styles.sustituto}>
                  <span>Se entrega</span>
                  <SelectorLista
                    buscable
                    etiquetaAccesible={`Producto que se entrega por ${nombre}`}
                    conMayusculas
                    opciones={posibles.map(
                      ({ sku, nombre: otroNombre = sku, presentacion: detalle = "" }) => ({
                        valor: sku,
                        etiqueta: otroNombre,
                        detalle,
                      }),
                    )}
                    value={entregados[clave] ?? posibles[0]?.sku ?? ""}
                    onChange={(sku) => setEntregados({ ...entregados, [clave]: sku })}
                  />
                </div>
              )}
            </li>
          );
        })}
      </ul>
      <CampoSeleccion
        etiqueta="Motivo *"
        value={eleccion}
        onValueChange={elegirMotivo}
        opciones={[
          { valor: "", etiqueta: "Elige el motivo" },
          ...[...MOTIVOS_DE_VUELTA.map((uno) => uno.motivo), OTRO].map((valor) => ({
            valor,
            etiqueta: valor,
          })),
        ]}
      />
      {eleccion === OTRO && (
        <CampoTexto etiqueta="¿Cuál? *" maxLength={120} value={otro} onValueChange={setOtro} />
      )}
      <Interruptor
        etiqueta="La mercancía vuelve al inventario"
        value={reintegrarInventario}
        onValueChange={setReintegrar}
      />
      <BotonAccion principal tono="azul" className={styles.agregar} onClick={agregar}>
        Agregar al pedido
      </BotonAccion>
    </div>
  );
}
