/*
 * Edits a single reward, with fields that depend on its type and on the scope of its discount. The
 * component holds no state: an edit produces a complete reward for onChange, and the caller puts
 * it back in the list. Ordinary fields are merged by poner, but a change of type goes through
 * cambiarTipo. A gift hands its own fields to Regalo, which returns partial changes through that
 * same poner.
 */
import { memo } from "react";
import { cambiarTipo } from "#domain/fidelizacion/edicion";
import { MAX_IMPORTE } from "#domain/fidelizacion/lectura";
import type { NivelFidelizacion, RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { Campo } from "../../ui/fields/Campo";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Bloque } from "./Bloque";
import { CampoDecimal, CampoEntero, CampoOpcion, SI_O_NO } from "./campos";
import type { OpcionesCatalogo } from "./catalogo";
import { type OpcionValor, SelectorValores } from "./SelectorValores";

/**
 * The field valor means something different for each type, so its label is looked up by type. A
 * new type needs an entry here, or the lookup in the form no longer compiles.
 */
const VALOR = {
  PORCENTAJE: "Porcentaje",
  PRODUCTO: "Valor de referencia ($)",
  DESCUENTO_FIJO: "Descuento ($)",
} as const;

interface Props {
  recompensa: RecompensaFidelizacion;
  /**
   * Used only to offer a restriction by level; when it is empty, that selector is not drawn.
   */
  niveles: readonly NivelFidelizacion[];
  opciones: OpcionesCatalogo;
  /**
   * Takes the whole reward, not a set of changes. The id must remain the same, since the caller
   * uses it to find the entry to replace.
   */
  onChange: (recompensa: RecompensaFidelizacion) => void;
  onQuitar: () => void;
}

/** What points can be turned into. */
export function EditorRecompensa({ recompensa, niveles, opciones, onChange, onQuitar }: Props) {
  // A reward without a scope is treated as a discount on the whole invoice, which also keeps the
  // product and category selectors hidden.
  const { nombre, tipo, alcance = "FACTURA" } = recompensa;
  // Goes into the labels of the selectors, so that several rewards on one screen can be told
  // apart: "SKU de Café gratis", or "SKU de recompensa" while there is no name.
  const de = nombre || "recompensa";
  // The other fields of the reward are kept as they are. Changing the scope therefore writes only
  // alcance: products and categories already chosen are hidden, not removed, and show again when
  // the scope returns to PRODUCTOS.
  const poner = (cambios: Partial<RecompensaFidelizacion>) => onChange({ ...recompensa, ...cambios });
  // The key on the value field makes React mount a new one when the type changes, so nothing typed
  // under the old meaning lingers inside it. Its limit changes as well: 5000 fits a discount in
  // pesos when MAX_IMPORTE allows it, but a percentage stops at 100. The cap per redemption is
  // required for all three types. The scope is asked only of discounts, and the products and
  // categories only when that scope is PRODUCTOS.
  return (
    <Bloque quitar="Quitar recompensa" onQuitar={onQuitar}>
      <CampoTexto
        etiqueta="Nombre"
        required
        maxLength={120}
        value={nombre}
        onValueChange={(valor) => poner({ nombre: valor })}
      />
      <CampoOpcion
        etiqueta="Tipo"
        value={tipo}
        opciones={{
          DESCUENTO_FIJO: "Descuento en pesos",
          PORCENTAJE: "Descuento porcentual",
          PRODUCTO: "Producto de regalo",
        }}
        onValueChange={(valor) => onChange(cambiarTipo(recompensa, valor))}
      />
      <CampoEntero
        etiqueta="Puntos requeridos"
        required
        min={1}
        value={recompensa.puntos}
        onValueChange={(puntos) => poner({ puntos })}
      />
      <CampoDecimal
        key={tipo}
        etiqueta={VALOR[tipo]}
        required
        min={0.01}
        max={tipo === "PORCENTAJE" ? 100 : MAX_IMPORTE}
        value={recompensa.valor}
        onValueChange={(valor) => poner({ valor })}
      />
      <CampoDecimal
        etiqueta="Tope por canje ($)"
        required
        min={0.01}
        max={MAX_IMPORTE}
        value={recompensa.tope}
        onValueChange={(tope) => poner({ tope })}
      />
      {tipo === "PRODUCTO" ? (
        <Regalo recompensa={recompensa} opciones={opciones} poner={poner} />
      ) : (
        <CampoOpcion
          etiqueta="Aplicar descuento a"
          value={alcance}
          opciones={{
            FACTURA: "Toda la factura",
            PRODUCTOS: "Productos o categorías específicos",
            MENOR_PRECIO: "Una unidad del producto más económico",
          }}
          onValueChange={(valor) => poner({ alcance: valor })}
        />
      )}
      {tipo !== "PRODUCTO" && alcance === "PRODUCTOS" && (
        <>
          <SelectorValores
            label={`SKU de ${de}`}
            values={recompensa.skus ?? []}
            options={opciones.sinPresentacion}
            onChange={(skus) => poner({ skus })}
          />
          <SelectorValores
            label={`Categorías de ${de}`}
            values={recompensa.categorias ?? []}
            options={opciones.categorias}
            onChange={(categorias) => poner({ categorias })}
          />
        </>
      )}
      {niveles.length > 0 && (
        <SelectorValores
          label={`Niveles permitidos de ${de}`}
          values={recompensa.niveles ?? []}
          options={niveles.map((nivel) => ({ value: nivel.id, label: nivel.nombre || "Nivel sin nombre" }))}
          onChange={(elegidos) => poner({ niveles: elegidos })}
        />
      )}
      <CampoEntero
        etiqueta="Vigencia del cupón · días"
        required
        min={1}
        max={365}
        value={recompensa.vigenciaDias}
        onValueChange={(vigenciaDias) => poner({ vigenciaDias })}
      />
      <CampoOpcion
        etiqueta="Combinación"
        value={SI_O_NO(recompensa.combinarOfertas === true)}
        opciones={{ NO: "Sin otras ofertas", SI: "Permitir otras ofertas" }}
        onValueChange={(valor) => poner({ combinarOfertas: valor === "SI" })}
      />
    </Bloque>
  );
}

function Regalo({
  recompensa,
  opciones,
  poner,
}: Pick<Props, "recompensa" | "opciones"> & {
  /**
   * Receives only the fields that change; the parent merges them into the reward.
   */
  poner: (cambios: Partial<RecompensaFidelizacion>) => void;
}) {
  // The first option has an empty value, so with required the browser refuses to send the form
  // until a product is chosen. A missing quantity is shown as 1 but is not written to the reward
  // until the field reports a value.
  return (
    <>
      <Campo etiqueta="Producto">
        {(control) => (
          <select
            {...control}
            required
            data-control-size="standard"
            value={recompensa.sku ?? ""}
            onChange={({ target }) => poner({ sku: target.value })}
          >
            <option value="">Seleccionar producto</option>
            <Productos productos={opciones.sinPresentacion} />
          </select>
        )}
      </Campo>
      <CampoEntero
        etiqueta="Unidades de regalo"
        required
        min={1}
        max={100}
        value={recompensa.cantidad ?? 1}
        onValueChange={(cantidad) => poner({ cantidad })}
      />
    </>
  );
}

/** Thousands of them, which nobody draws again for every letter that is typed elsewhere. */
const Productos = memo(function Productos({ productos }: { productos: readonly OpcionValor[] }) {
  // The memo compares the array by reference, so it helps only while the caller passes the same
  // one; a list built during each render would draw every option again. The value is also the key,
  // so it must not repeat within the list.
  return productos.map(({ value, label }) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
});
