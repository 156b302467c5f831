/*
 * Lets the user make up a purchase and shows at once the points it would earn under the programme
 * being edited. The purchase is local state, changed through poner and ponerLinea, and nothing
 * here saves it. Each render passes it with the programme to simular, which calls the domain
 * calculation and always comes back with a sentence, even when the rules are incomplete. totalNeto
 * serves both that calculation and the total on screen, so the two agree.
 */
import { useMemo, useState } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import { sumarPesos } from "#domain/dinero";
import {
  calcularPuntosCompra,
  normalizarExtensionPrograma,
} from "#domain/fidelizacion/beneficioFidelizacion";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import { enCifras } from "#domain/numero";
import type { Producto } from "#domain/productos/producto";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { newClientRequestId } from "../../services";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { BotonAccion } from "../../ui/toolbar";
import { Bloque } from "../editor/Bloque";
import { CampoDecimal, CampoEntero, CampoOpcion, SI_O_NO } from "../editor/campos";
import { opcionesDeCatalogo } from "../editor/catalogo";
import styles from "../editor/editor.module.css";
import { SelectorValores } from "../editor/SelectorValores";

interface Props {
  programa: BorradorPrograma;
  catalogo: readonly Producto[];
  clientes: readonly ClienteConId[];
}

interface LineaEjemplo {
  /**
   * Made when the line is added and independent of the product, so two lines with the same
   * product, or with none yet, can be edited and removed separately.
   */
  id: string;
  sku: string;
  qty: number;
  precio: number;
}

interface Compra {
  clienteId: string;
  lineas: readonly LineaEjemplo[];
  /** Taken off the lines: discounts and credit balance. */
  descuentos: number;
  /**
   * Passed to the calculation beside the net total and not subtracted from it.
   */
  recaudado: number;
  entregado: boolean;
  /** The level before the purchase. */
  nivelId: string;
}

/**
 * Enforced by disabling the button that adds lines.
 */
const MAX_LINEAS = 20;

/** What a made-up purchase would earn under the programme as it stands in the form. */
export function SimuladorFidelizacion({ programa, catalogo, clientes }: Props) {
  const [compra, setCompra] = useState<Compra>({
    clienteId: "",
    lineas: [],
    descuentos: 0,
    recaudado: 0,
    entregado: false,
    nivelId: "",
  });
  // The options depend only on the catalogue, so they are kept between renders instead of being
  // built again at each key typed in the form.
  const productos = useMemo(() => opcionesDeCatalogo(catalogo).sinPresentacion, [catalogo]);
  // Merges the changes into the purchase of this render. Fields that change together have to go in
  // one call: a second call in the same handler would start from the old purchase and lose the
  // first.
  const poner = (cambios: Partial<Compra>) => setCompra({ ...compra, ...cambios });
  const { lineas } = compra;
  // Replaces the line with this id and leaves the others as they are, in the same order, so the
  // numbers in their labels don't move.
  const ponerLinea = (id: string, cambios: Partial<LineaEjemplo>) =>
    poner({ lineas: lineas.map((linea) => (linea.id === id ? { ...linea, ...cambios } : linea)) });
  const total = totalNeto(compra);
  return (
    <details className={styles.simulador}>
      <summary>Simular una compra antes de publicar</summary>
      <div className={styles.contenido}>
        <SelectorClienteBuscable
          clientes={clientes}
          value={compra.clienteId}
          onChange={(clienteId) => poner({ clienteId })}
        />
        {lineas.map((linea, lugar) => (
          <Bloque
            key={linea.id}
            quitar="Quitar línea"
            onQuitar={() => poner({ lineas: lineas.filter(({ id }) => id !== linea.id) })}
          >
            <SelectorValores
              label={`Producto de simulación ${lugar + 1}`}
              max={1}
              values={linea.sku ? [linea.sku] : []}
              options={productos}
              onChange={([sku = ""]) => ponerLinea(linea.id, { sku })}
            />
            <CampoEntero
              etiqueta="Unidades"
              min={1}
              required
              value={linea.qty}
              onValueChange={(qty) => ponerLinea(linea.id, { qty })}
            />
            <CampoDecimal
              etiqueta="Precio de ejemplo ($)"
              value={linea.precio}
              onValueChange={(precio) => ponerLinea(linea.id, { precio })}
            />
          </Bloque>
        ))}
        <div className={styles.botones}>
          <BotonAccion
            disabled={lineas.length >= MAX_LINEAS}
            onClick={() =>
              poner({ lineas: [...lineas, { id: newClientRequestId(), sku: "", qty: 1, precio: 10_000 }] })
            }
          >
            Añadir producto de ejemplo
          </BotonAccion>
        </div>
        <div className={styles.campos}>
          <CampoDecimal
            etiqueta="Descuentos y saldo aplicado ($)"
            value={compra.descuentos}
            onValueChange={(descuentos) => poner({ descuentos })}
          />
          <CampoDecimal
            etiqueta="Recaudo o abono ($)"
            value={compra.recaudado}
            onValueChange={(recaudado) => poner({ recaudado })}
          />
          <CampoOpcion
            etiqueta="Entrega"
            value={SI_O_NO(compra.entregado)}
            opciones={{ NO: "Pendiente", SI: "Entregada y gestionada" }}
            onValueChange={(valor) => poner({ entregado: valor === "SI" })}
          />
          <CampoSeleccion
            etiqueta="Nivel previo"
            opciones={[
              { valor: "", etiqueta: "Sin nivel" },
              ...programa.niveles.map(({ id, nombre }) => ({
                valor: id,
                etiqueta: nombre || "Nivel sin nombre",
              })),
            ]}
            value={compra.nivelId}
            onValueChange={(nivelId) => poner({ nivelId })}
          />
        </div>
        <p className={styles.resultado} aria-live="polite">
          {simular({ programa, catalogo, clientes }, compra)} Total neto del ejemplo: ${enCifras(total)}.
        </p>
      </div>
    </details>
  );
}

function totalNeto({ lineas, descuentos }: Compra): number {
  // Two units at 10,000 and one at 5,000 give 25,000 gross. Discounts of 3,000 leave 22,000, while
  // discounts of 30,000 would give -5,000 and are cut to 0. No lines at all also give 0.
  const bruto = sumarPesos(lineas.map(({ qty, precio }) => qty * precio));
  return Math.max(0, sumarPesos([bruto, -descuentos]));
}

function simular({ programa, catalogo, clientes }: Props, compra: Compra): string {
  const { clienteId, lineas, recaudado, entregado, nivelId } = compra;
  // A client without id is known by its code, so both sides must use the same fallback. The test
  // for an empty clienteId keeps the initial state from matching a client that has neither.
  const cliente = clientes.find(({ id, codigo }) => clienteId !== "" && (id || codigo) === clienteId);
  // Without a client or lines there is nothing to calculate, so the rules aren't evaluated and
  // their errors don't show yet.
  if (!cliente || lineas.length === 0) return "Selecciona un cliente y añade productos para simular.";
  // Category by product code, for the items below. If the catalogue repeats a code, the last entry
  // wins; a line whose product isn't found gets an empty category.
  const categorias = new Map(catalogo.map(({ sku = "", categoria = "" }) => [sku, categoria]));
  try {
    // Its result isn't used. It stands inside the try so that whatever it throws about the
    // programme ends up as the message, before any points are worked out.
    normalizarExtensionPrograma(programa);
    // The discounts lower only the total; the subtotal of each item stays at quantity times price.
    // With no level chosen, or one since removed from the form, the multiplier is 1.
    const { puntos, reglaNombre, motivo } = calcularPuntosCompra(programa, {
      cliente,
      clienteId,
      recaudado,
      entregado,
      total: totalNeto(compra),
      multiplicador: programa.niveles.find(({ id }) => id === nivelId)?.multiplicador ?? 1,
      items: lineas.map(({ sku, qty, precio }) => ({
        sku,
        qty,
        precio,
        subtotal: qty * precio,
        fidelizacionCategoria: categorias.get(sku) ?? "",
      })),
    });
    return `${enCifras(puntos)} puntos · ${reglaNombre || "Sin regla aplicable"}. ${motivo}`;
  } catch (fallo) {
    // This runs while rendering, so an error let through would break the form around it. The
    // message of the error is shown, or the general sentence if it is empty or something other
    // than an Error was thrown.
    return (fallo instanceof Error && fallo.message) || "Completa la configuración de las reglas.";
  }
}
