/*
 * Draws the control for one field of a settings entry and hands the new value to the caller
 * through poner. The field's tipo picks the branch, and the loosely typed stored value is coerced
 * or compared there to suit the control. No state is kept here: the value arrives with entrada,
 * and a control that edits a record or a list passes up a new copy instead of changing the old
 * one. Figures go through Importe, which Porcentaje wraps to turn stored fractions into
 * percentages and back.
 */
import { type ReactNode, useContext } from "react";
import type { CampoDeLista } from "#domain/configuracion/listas";
import { type Fields, isFields, recordsIn, type Value } from "#domain/documents";
import { metasDe } from "#domain/incentivos/edicion";
import { posicionDeEdicion } from "#domain/mapas/enlaceMapa";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { INCENTIVE_ICONS, INCENTIVE_PALETTE } from "../../incentivos";
import { CatalogoElegible, useNombreDeProducto } from "../../productos/catalogoElegible";
import { ProductosConCantidad } from "../../productos/ProductosConCantidad";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoImporteOpcional } from "../../ui/fields/CampoImporteOpcional";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Bloque, EnFila, Renglon } from "../../ui/forms/Formulario";
import { CampoActivado } from "../../ui/forms/opciones";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import styles from "./ajustes.module.css";
import { aPorcentaje, type Contexto, type Opcion, opcionesDe } from "./textos";

interface Props {
  campo: CampoDeLista;
  entrada: Fields;
  contexto: Contexto;
  /** An old entry, whose fixed fields stay. */
  fijada: boolean;
  /**
   * Takes the whole new value of this field, not of the entry. Null stands for an empty figure or
   * no colour, an empty string for no icon.
   */
  poner: (valor: Value) => void;
}

/** The control of one field, by its kind. */
export function CampoDeEntrada({ campo, entrada, contexto, fijada, poner }: Props): ReactNode {
  const valor = entrada[campo.campo];
  // Reaches only the one-line text and the choice controls, as readOnly and disabled.
  const fijo = fijada && campo.fijo === true;
  const comun = { etiqueta: campo.etiqueta, nota: campo.nota };
  // A figure that was never set counts as 0 and shows it. One that is required stays empty until somebody types it.
  const porDecir = valor === null || (valor === undefined && campo.etiqueta.endsWith("*"));
  // A stored null stays empty whatever the label says, so a figure that was cleared doesn't come
  // back as 0 on the next render.
  const cifra = porDecir ? null : aNumero(valor);
  switch (campo.tipo) {
    case "texto":
      // A one-line nombre that is empty shows the entry's label instead, as textoDeCampo does in
      // the list. That is display only: nombre is written once somebody types.
      return campo.lineas ? (
        <CampoArea
          {...comun}
          rows={campo.lineas}
          maxLength={500}
          value={aTexto(valor)}
          onValueChange={poner}
        />
      ) : (
        <CampoTexto
          {...comun}
          maxLength={120}
          readOnly={fijo}
          value={aTexto(valor) || (campo.campo === "nombre" ? aTexto(entrada.label) : "")}
          onValueChange={poner}
        />
      );
    case "cantidad":
      // A minimum of 0 counts as none. Such a quantity goes to Importe, which can be empty; with a
      // minimum, aNumero turns a missing value into a number first.
      return campo.minimo ? (
        <CampoCantidad {...comun} min={campo.minimo} value={aNumero(valor)} onValueChange={poner} />
      ) : (
        <Importe {...comun} step={1} value={cifra} onValueChange={poner} />
      );
    case "importe":
      return <Importe {...comun} value={cifra} onValueChange={poner} />;
    case "porcentaje":
      return (
        <Porcentaje
          {...comun}
          max={campo.maximo}
          fraccion={campo.fraccion}
          value={cifra}
          onValueChange={poner}
        />
      );
    case "activado":
      // Only a stored true is on; a missing value or one of another type shows as off.
      return <CampoActivado {...comun} value={valor === true} onValueChange={poner} />;
    case "dia":
      return <CampoFecha {...comun} value={aTexto(valor)} onValueChange={poner} />;
    case "opcion":
    case "rol":
    case "persona":
      // The stored value has to be among the options, or the control would hold a value that none
      // of them shows; conActual sees to that.
      return (
        <CampoSeleccion
          {...comun}
          disabled={fijo}
          value={aTexto(valor)}
          onValueChange={poner}
          opciones={conActual(opcionesDe(campo, entrada, contexto), aTexto(valor))}
        />
      );
    case "icono":
      return (
        <Elegir etiqueta={campo.etiqueta}>
          {campo.opciones.map(({ valor: nombre, etiqueta }) => {
            // A name without a drawing still gets its button, with the accessible label and no
            // picture.
            const Dibujo = INCENTIVE_ICONS[nombre];
            const elegido = valor === nombre;
            return (
              <BotonIcono
                key={nombre}
                etiquetaAccesible={etiqueta}
                activo={elegido}
                aria-pressed={elegido}
                onClick={() => poner(elegido ? "" : nombre)}
              >
                {Dibujo && <Dibujo size={16} aria-hidden />}
              </BotonIcono>
            );
          })}
        </Elegir>
      );
    case "color":
      // A colour is stored as its place in campo.opciones, which is also the index into
      // INCENTIVE_PALETTE, so both must keep the same order. The third colour stores 2, and
      // pressing it again stores null. Comparing with === keeps place 0 apart from no colour.
      return (
        <Elegir etiqueta={campo.etiqueta}>
          {campo.opciones.map((nombre, lugar) => (
            <BotonIcono
              key={nombre}
              etiquetaAccesible={nombre}
              activo={valor === lugar}
              aria-pressed={valor === lugar}
              onClick={() => poner(valor === lugar ? null : lugar)}
            >
              <span className={styles.color} style={{ background: INCENTIVE_PALETTE[lugar]?.main }} />
            </BotonIcono>
          ))}
        </Elegir>
      );
    case "lugar":
      return <Lugar campo={campo} lugar={isFields(valor) ? valor : {}} contexto={contexto} poner={poner} />;
    case "tramos":
      return <Tramos etiqueta={campo.etiqueta} tramos={recordsIn(valor)} poner={poner} />;
    case "metas":
      // Metas reads the catalogue from this context, so the provider has to be above it.
      return (
        <CatalogoElegible value={contexto.catalogo}>
          <Metas etiqueta={campo.etiqueta} strategy={valor} poner={poner} />
        </CatalogoElegible>
      );
  }
}

/** What an entry has stays there to choose, also when it isn't offered any more. */
function conActual(opciones: Opcion[], valor: string): Opcion[] {
  if (opciones.some((opcion) => opcion.valor === valor)) return opciones;
  // With A and B offered and C stored, the result is C, A, B, and C is labelled with its raw
  // value. An empty value that isn't offered becomes the "Elige" entry.
  return [{ valor, etiqueta: valor || "Elige" }, ...opciones];
}

/** One of a few that are seen, or none. */
function Elegir({ etiqueta, children }: { etiqueta: string; children: ReactNode }) {
  return (
    <Bloque titulo={etiqueta}>
      <EnFila>{children}</EnFila>
    </Bloque>
  );
}

interface Numero {
  etiqueta: string;
  nota?: string | undefined;
  /** Null: the field is empty. */
  value: number | null;
  step?: number;
  max?: number | undefined;
  onValueChange: (valor: number | null) => void;
}

/**
 * min and propuesto come after the spread, so a caller can't override them. propuesto marks a 0,
 * not an empty field.
 */
function Importe(campo: Numero) {
  return <CampoImporteOpcional {...campo} min={0} propuesto={campo.value === 0} />;
}

/**
 * Shows a share in percent and returns it in the unit it is stored in. With fraccion, a stored
 * 0.05 is shown as 5 and typing 7 passes up 0.07; without it the figure is unchanged. Null stays
 * null both ways. max isn't converted, so it is in percent as shown.
 */
function Porcentaje({
  etiqueta,
  fraccion,
  value,
  onValueChange,
  ...campo
}: Numero & { fraccion?: true | undefined }) {
  return (
    <Importe
      {...campo}
      etiqueta={etiqueta.endsWith("%") ? etiqueta : `${etiqueta} %`}
      value={value === null ? null : aPorcentaje(value, fraccion)}
      onValueChange={(numero) => onValueChange(fraccion && numero !== null ? numero / 100 : numero)}
    />
  );
}

function Lugar({
  campo: { etiqueta },
  lugar,
  contexto: { onOpenMap },
  poner,
}: {
  campo: CampoDeLista;
  lugar: Fields;
  contexto: Contexto;
  poner: (valor: Value) => void;
}) {
  const { lat, lng } = lugar;
  // One coordinate alone counts as no place. TypeScript also narrows lat and lng through this
  // constant, which the toFixed calls need.
  const puesto = typeof lat === "number" && typeof lng === "number";
  const inicio = posicionDeEdicion(puesto ? { gps_lat: lat, gps_lon: lng } : {});
  // Name and coordinates are edited apart, and each change keeps the rest of the record. "Bodega"
  // stands before the spread, so a stored name wins over it; the new coordinates stand after, so
  // they replace the old ones.
  return (
    <CampoTexto
      etiqueta={etiqueta}
      nota={puesto ? `${lat.toFixed(5)}, ${lng.toFixed(5)}` : "Márcalo en el mapa."}
      placeholder="Bodega"
      maxLength={120}
      value={aTexto(lugar.nombre)}
      onValueChange={(nombre) => poner({ ...lugar, nombre })}
      accion={
        <BotonAccion
          onClick={() =>
            onOpenMap(inicio.lat, inicio.lng, "edit", (latitud, longitud) =>
              poner({ nombre: "Bodega", ...lugar, lat: latitud, lng: longitud }),
            )
          }
        >
          Mapa
        </BotonAccion>
      }
    />
  );
}

function Tramos({
  etiqueta,
  tramos,
  poner,
}: {
  etiqueta: string;
  tramos: readonly Fields[];
  poner: (valor: Value) => void;
}) {
  return (
    <Bloque
      titulo={etiqueta}
      nota="Vale la comisión del tramo más alto que se alcance, sobre todas las ventas."
    >
      {tramos.map((tramo, lugar) => {
        // with() copies the list and replaces one tier, whose other fields are kept.
        const cambiar = (cambios: Fields) => poner(tramos.with(lugar, { ...tramo, ...cambios }));
        // The two figures differ in unit: minPercentage is stored in percent, where 100 is the
        // whole quota, and rate as a fraction, where 0.05 is 5 %.
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a tier is nothing but its place and its figures
          <Renglon key={lugar}>
            <Porcentaje
              etiqueta="Desde esta parte de la cuota"
              value={cifraDe(tramo.minPercentage)}
              onValueChange={(minPercentage) => cambiar({ minPercentage })}
            />
            <Porcentaje
              etiqueta="Comisión"
              fraccion
              value={cifraDe(tramo.rate)}
              onValueChange={(rate) => cambiar({ rate })}
            />
            <BotonAccion onClick={() => poner(tramos.toSpliced(lugar, 1))}>Quitar</BotonAccion>
          </Renglon>
        );
      })}
      <div>
        <BotonAccion onClick={() => poner([...tramos, { minPercentage: 100, rate: null }])}>
          Agregar tramo
        </BotonAccion>
      </div>
    </Bloque>
  );
}

/**
 * Null has to stay null: a tier just added has no rate, and its commission should show empty
 * rather than as 0.
 */
function cifraDe(valor: Value | undefined): number | null {
  return valor === null ? null : aNumero(valor);
}

function Metas({
  etiqueta,
  strategy,
  poner,
}: {
  etiqueta: string;
  strategy: Value | undefined;
  poner: (valor: Value) => void;
}) {
  const nombreDe = useNombreDeProducto();
  const catalogo = useContext(CatalogoElegible);
  const metas = metasDe(strategy);
  // Each change rebuilds targets as a whole and keeps the other fields of strategy. The product's
  // name is stored with its target; while the catalogue is empty there is nothing to look it up
  // in, so the sku is stored as the name.
  return (
    <ProductosConCantidad
      titulo={etiqueta}
      etiqueta={(lugar) => `Producto ${lugar}`}
      decimales={0}
      minimo={0}
      productos={metas.map(({ sku, units }) => ({ sku, cantidad: units }))}
      onChange={(productos) =>
        poner({
          ...(isFields(strategy) && strategy),
          targets: productos.map(({ sku, cantidad }) => ({
            sku,
            units: cantidad,
            name: catalogo.length > 0 ? nombreDe(sku) : sku,
          })),
        })
      }
    />
  );
}
