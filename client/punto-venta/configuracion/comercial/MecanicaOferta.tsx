import { CLASES_OFERTA_POS, type ClaseOfertaPos } from "#domain/comercial/ofertaPos";
import { Campo } from "../../../ui/fields/Campo";
import { CampoArea } from "../../../ui/fields/CampoArea";
import { CampoCantidad } from "../../../ui/fields/CampoCantidad";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { joinClasses } from "../../../ui/joinClasses";
import { BotonAccion } from "../../../ui/toolbar";
import styles from "../configuracion.module.css";
import { Bloque } from "../formulario";
import type { ParteDeOferta } from "./EditorOferta";
import { SelectorProducto, useNombreDeProducto } from "./SelectorProducto";

const UNIDADES_MAXIMAS = 1_000_000;

/** What a class of offer asks of the buyer, and what he gets for it. */
export function MecanicaOferta({ oferta, cambiar }: ParteDeOferta) {
  const { clase, componentes } = oferta;

  function elegirClase(elegida: ClaseOfertaPos) {
    const deUno = componentes.map(({ sku }) => ({ sku, cantidad: 1 }));
    cambiar({ clase: elegida, ...(elegida === "KIT" && { componentes: deUno }) });
  }

  return (
    <>
      <CampoSeleccion
        etiqueta="Tipo de oferta"
        opciones={CLASES_OFERTA_POS.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))}
        value={clase}
        onValueChange={(elegida) => {
          const conocida = CLASES_OFERTA_POS.find(({ id }) => id === elegida);
          if (conocida) elegirClase(conocida.id);
        }}
      />
      <CampoSeleccion
        etiqueta="Combinar con otras ofertas"
        opciones={[
          { valor: "SI", etiqueta: "Mejor precio por producto" },
          { valor: "", etiqueta: "Oferta exclusiva" },
        ]}
        value={oferta.combinable ? "SI" : ""}
        onValueChange={(elegida) => cambiar({ combinable: elegida !== "" })}
      />
      <CamposDeClase oferta={oferta} cambiar={cambiar} />
      <Bloque>
        <CampoArea
          etiqueta="Descripción"
          rows={2}
          maxLength={500}
          value={oferta.descripcion}
          onValueChange={(descripcion) => cambiar({ descripcion })}
        />
      </Bloque>
    </>
  );
}

function CamposDeClase(parte: ParteDeOferta) {
  const { oferta, cambiar } = parte;
  switch (oferta.clase) {
    case "DESCUENTO":
      return <Descuento {...parte} />;
    case "VOLUMEN":
      return <Volumen {...parte} />;
    case "BONIFICACION":
      return <Bonificacion {...parte} />;
    case "COMBO":
    case "KIT":
      return <Combo {...parte} />;
    case "MADRUGON":
      return (
        <>
          <Porcentaje value={oferta.porcentaje} onValueChange={(porcentaje) => cambiar({ porcentaje })} />
          <CampoTexto
            etiqueta="Hora límite · Colombia"
            type="time"
            required
            value={oferta.horaLimite}
            onValueChange={(horaLimite) => cambiar({ horaLimite })}
          />
        </>
      );
    case "REACTIVACION":
      return (
        <>
          <Porcentaje value={oferta.porcentaje} onValueChange={(porcentaje) => cambiar({ porcentaje })} />
          <Cantidad
            etiqueta="Días sin comprar"
            decimales={0}
            max={3650}
            value={oferta.diasSinCompra}
            onValueChange={(diasSinCompra) => cambiar({ diasSinCompra })}
          />
        </>
      );
  }
}

interface CampoDeNumero {
  value: number;
  onValueChange: (valor: number) => void;
}

function Porcentaje(props: CampoDeNumero) {
  return (
    <Campo etiqueta="Descuento (%)">
      {(control) => (
        <CampoImporte {...control} {...props} data-control-size="standard" required min={0.01} max={100} />
      )}
    </Campo>
  );
}

function Cantidad({
  etiqueta,
  decimales = 3,
  max = UNIDADES_MAXIMAS,
  disabled = false,
  ...props
}: CampoDeNumero & { etiqueta: string; decimales?: number; max?: number; disabled?: boolean }) {
  return (
    <Campo etiqueta={etiqueta}>
      {(control) => (
        <CampoCantidad
          {...control}
          {...props}
          data-control-size="standard"
          required
          decimales={decimales}
          min={10 ** -decimales}
          max={max}
          disabled={disabled}
        />
      )}
    </Campo>
  );
}

function Descuento({ oferta, cambiar }: ParteDeOferta) {
  const nombreDe = useNombreDeProducto();
  const { skus } = oferta;
  return (
    <>
      <SelectorProducto
        etiqueta="Agregar producto a la oferta"
        value=""
        onValueChange={(sku) => cambiar({ skus: [...new Set([...skus, sku])] })}
      />
      <Porcentaje value={oferta.porcentaje} onValueChange={(porcentaje) => cambiar({ porcentaje })} />
      {skus.length > 0 && (
        <div className={joinClasses(styles.bloque, styles.varios)}>
          {skus.map((sku) => (
            <BotonAccion
              key={sku}
              activo
              tono="violeta"
              title="Quitar de la oferta"
              onClick={() => cambiar({ skus: skus.filter((otro) => otro !== sku) })}
            >
              {nombreDe(sku)}
            </BotonAccion>
          ))}
        </div>
      )}
    </>
  );
}

function Volumen({ oferta, cambiar }: ParteDeOferta) {
  const { niveles } = oferta;
  return (
    <>
      <SelectorProducto
        etiqueta="Producto que se compra"
        value={oferta.sku}
        onValueChange={(sku) => cambiar({ sku })}
      />
      <Bloque>
        {niveles.map((nivel, posicion) => {
          const poner = (cambios: Partial<typeof nivel>) =>
            cambiar({ niveles: niveles.with(posicion, { ...nivel, ...cambios }) });
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a level is typed into its place
            <div key={posicion} className={styles.renglon}>
              <Cantidad
                etiqueta="Desde unidades"
                value={nivel.cantidad}
                onValueChange={(cantidad) => poner({ cantidad })}
              />
              <Porcentaje value={nivel.descuento} onValueChange={(descuento) => poner({ descuento })} />
              <BotonAccion
                aria-label="Quitar nivel"
                disabled={niveles.length === 1}
                onClick={() => cambiar({ niveles: niveles.toSpliced(posicion, 1) })}
              >
                Quitar
              </BotonAccion>
            </div>
          );
        })}
        <div>
          <BotonAccion onClick={() => cambiar({ niveles: [...niveles, { cantidad: 1, descuento: 1 }] })}>
            Agregar nivel
          </BotonAccion>
        </div>
      </Bloque>
    </>
  );
}

/** The usual ones, in one touch: so many are bought for each one that is given. */
const RAPIDAS = [
  { nombre: "2 × 1", cadaUnidades: 1 },
  { nombre: "3 × 2", cadaUnidades: 2 },
  { nombre: "12 + 1", cadaUnidades: 12 },
];

function Bonificacion({ oferta, cambiar }: ParteDeOferta) {
  return (
    <>
      <Bloque titulo="Configuración rápida">
        <div className={styles.varios}>
          {RAPIDAS.map(({ nombre, cadaUnidades }) => (
            <BotonAccion
              key={nombre}
              onClick={() => cambiar({ cadaUnidades, unidadesRegalo: 1, skuRegalo: oferta.sku })}
            >
              {nombre}
            </BotonAccion>
          ))}
        </div>
      </Bloque>
      <SelectorProducto
        etiqueta="Producto que se compra"
        value={oferta.sku}
        onValueChange={(sku) => cambiar({ sku })}
      />
      <SelectorProducto
        etiqueta="Producto bonificado"
        value={oferta.skuRegalo}
        onValueChange={(skuRegalo) => cambiar({ skuRegalo })}
      />
      <Cantidad
        etiqueta="Por cada unidades compradas"
        value={oferta.cadaUnidades}
        onValueChange={(cadaUnidades) => cambiar({ cadaUnidades })}
      />
      <Cantidad
        etiqueta="Unidades de regalo"
        value={oferta.unidadesRegalo}
        onValueChange={(unidadesRegalo) => cambiar({ unidadesRegalo })}
      />
    </>
  );
}

/** A combo or a kit; a kit holds one of each. */
function Combo({ oferta, cambiar }: ParteDeOferta) {
  const { componentes, clase } = oferta;
  return (
    <>
      <Bloque>
        {componentes.map((componente, posicion) => {
          const poner = (cambios: Partial<typeof componente>) =>
            cambiar({ componentes: componentes.with(posicion, { ...componente, ...cambios }) });
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a product is chosen into its place
            <div key={posicion} className={styles.renglon}>
              <SelectorProducto
                etiqueta={`Producto ${posicion + 1} del combo`}
                value={componente.sku}
                onValueChange={(sku) => poner({ sku })}
              />
              <Cantidad
                etiqueta="Cantidad"
                disabled={clase === "KIT"}
                value={clase === "KIT" ? 1 : componente.cantidad}
                onValueChange={(cantidad) => poner({ cantidad })}
              />
              <BotonAccion
                aria-label="Quitar producto del combo"
                disabled={componentes.length <= 2}
                onClick={() => cambiar({ componentes: componentes.toSpliced(posicion, 1) })}
              >
                Quitar
              </BotonAccion>
            </div>
          );
        })}
        <div>
          <BotonAccion onClick={() => cambiar({ componentes: [...componentes, { sku: "", cantidad: 1 }] })}>
            Agregar producto
          </BotonAccion>
        </div>
      </Bloque>
      <Campo etiqueta="Precio del combo">
        {(control) => (
          <CampoImporte
            {...control}
            data-control-size="standard"
            required
            min={0.01}
            value={oferta.precioCombo}
            onValueChange={(precioCombo) => cambiar({ precioCombo })}
          />
        )}
      </Campo>
    </>
  );
}
