/*
 * Draws the part of an offer's form that depends on its class: the class itself, whether it
 * combines with others, the fields of that class and a description. Nothing here holds state: the
 * fields show values of `oferta` and report through `cambiar` an object with just what changes, so
 * whoever receives it has to merge it into the rest. Choosing a class goes through `elegirClase`,
 * and the next render makes `CamposDeClase` pick another group of fields.
 */
import { CLASES_OFERTA_POS, type ClaseOfertaPos } from "#domain/ofertas/ofertaPos";
import { CampoPorcentaje, CampoPrecio, CampoUnidades } from "../../../productos/medidas";
import { ProductosConCantidad } from "../../../productos/ProductosConCantidad";
import { ProductosElegidos } from "../../../productos/ProductosElegidos";
import { SelectorProducto } from "../../../productos/SelectorProducto";
import { CampoArea } from "../../../ui/fields/CampoArea";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { Bloque, EnFila, Renglon } from "../../../ui/forms/Formulario";
import { BotonAccion } from "../../../ui/toolbar";
import type { ParteDeOferta } from "./EditorOferta";

/** What a class of offer asks of the buyer, and what he gets for it. */
export function MecanicaOferta({ oferta, cambiar }: ParteDeOferta) {
  const { clase, componentes } = oferta;

  // A kit holds one of each component, so choosing KIT rewrites the quantities: 3 of A and 2 of B
  // become 1 of A and 1 of B. The earlier quantities aren't remembered, so going on from KIT to
  // COMBO leaves them at 1.
  function elegirClase(elegida: ClaseOfertaPos) {
    const deUno = componentes.map(({ sku }) => ({ sku, cantidad: 1 }));
    // Spreading `false` adds no key. For the other classes `componentes` is therefore absent from
    // the change, and not present as undefined, which a merge would write over the list.
    cambiar({ clase: elegida, ...(elegida === "KIT" && { componentes: deUno }) });
  }

  return (
    <>
      <CampoSeleccion
        etiqueta="Tipo de oferta"
        opciones={CLASES_OFERTA_POS.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))}
        value={clase}
        onValueChange={(elegida) => {
          // Looking the value up in the table gives it the type `ClaseOfertaPos` without a cast;
          // one that isn't in the table changes nothing.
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

/**
 * COMBO and KIT share their fields. There is no default: a class without a case falls out of the
 * switch and returns undefined, so a new class needs its own case here.
 */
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
    // A percentage and a limit hour, with no products to choose. The hour is kept as the text of a
    // time input, such as "09:30"; the label says it is Colombian time, and nothing converts it
    // here.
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
    // The days are counted whole, up to 3650, which is some ten years.
    case "REACTIVACION":
      return (
        <>
          <Porcentaje value={oferta.porcentaje} onValueChange={(porcentaje) => cambiar({ porcentaje })} />
          <CampoUnidades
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

/**
 * One percentage holds for all the chosen products. The list comes back whole after a change and
 * replaces `skus`, it isn't added to it.
 */
function Descuento({ oferta, cambiar }: ParteDeOferta) {
  return (
    <>
      <Porcentaje value={oferta.porcentaje} onValueChange={(porcentaje) => cambiar({ porcentaje })} />
      <ProductosElegidos
        etiqueta="Agregar producto a la oferta"
        skus={oferta.skus}
        onChange={(skus) => cambiar({ skus })}
      />
    </>
  );
}

/**
 * Keeps the label the same wherever a percentage is asked. The caller names the field it writes,
 * as the levels of VOLUMEN store it in `descuento` and the other classes in `porcentaje`.
 */
function Porcentaje(props: { value: number; onValueChange: (valor: number) => void }) {
  return <CampoPorcentaje etiqueta="Descuento (%)" {...props} />;
}

/**
 * The levels are all about one product: with 6 units at 5 % and 12 units at 10 %, each row holds
 * the quantity where its discount begins. They stay in the order in which they were added.
 */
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
          // Makes a new array with one level replaced and leaves `niveles` as it was. With 6 → 5 %
          // and 12 → 10 %, `poner({ descuento: 8 })` at position 1 gives 6 → 5 % and 12 → 8 %.
          const poner = (cambios: Partial<typeof nivel>) =>
            cambiar({ niveles: niveles.with(posicion, { ...nivel, ...cambios }) });
          // A single level can't be removed, so the buttons never empty the list. An added one
          // begins as 1 unit at 1 %, to be typed over.
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a level is typed into its place
            <Renglon key={posicion}>
              <CampoUnidades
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
            </Renglon>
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

/**
 * For each `cadaUnidades` bought, `unidadesRegalo` are given. The quick button "3 × 2" sets 2 and
 * 1: two are bought, one is given, three are taken. It also makes the gift the same product as the
 * purchase, even where another had been chosen.
 */
function Bonificacion({ oferta, cambiar }: ParteDeOferta) {
  // As long as nobody has chosen another one, what is bought is also what is given.
  const regalaLoMismo = oferta.skuRegalo === oferta.sku;
  // While gift and purchase are equal, changing the purchase from A to B sends both `sku` and
  // `skuRegalo` as B; with C as the gift it sends `sku` alone. Equality is all that is compared,
  // so choosing A again as the gift of A makes it follow once more.
  return (
    <>
      <Bloque titulo="Configuración rápida">
        <EnFila>
          {RAPIDAS.map(({ nombre, cadaUnidades }) => (
            <BotonAccion
              key={nombre}
              onClick={() => cambiar({ cadaUnidades, unidadesRegalo: 1, skuRegalo: oferta.sku })}
            >
              {nombre}
            </BotonAccion>
          ))}
        </EnFila>
      </Bloque>
      <SelectorProducto
        etiqueta="Producto que se compra"
        value={oferta.sku}
        onValueChange={(sku) => cambiar({ sku, ...(regalaLoMismo && { skuRegalo: sku }) })}
      />
      <SelectorProducto
        etiqueta="Producto bonificado"
        value={oferta.skuRegalo}
        onValueChange={(skuRegalo) => cambiar({ skuRegalo })}
      />
      <CampoUnidades
        etiqueta="Por cada unidades compradas"
        value={oferta.cadaUnidades}
        onValueChange={(cadaUnidades) => cambiar({ cadaUnidades })}
      />
      <CampoUnidades
        etiqueta="Unidades de regalo"
        value={oferta.unidadesRegalo}
        onValueChange={(unidadesRegalo) => cambiar({ unidadesRegalo })}
      />
    </>
  );
}

/** A combo or a kit; a kit holds one of each. */
function Combo({ oferta, cambiar }: ParteDeOferta) {
  // Both classes have one price for the whole set. `deUno` agrees with `elegirClase`, which has
  // already brought the quantities to 1 when KIT is chosen.
  return (
    <>
      <ProductosConCantidad
        etiqueta={(lugar) => `Producto ${lugar} del combo`}
        productos={oferta.componentes}
        onChange={(componentes) => cambiar({ componentes })}
        minimo={2}
        deUno={oferta.clase === "KIT"}
      />
      <CampoPrecio
        etiqueta="Precio del combo"
        value={oferta.precioCombo}
        onValueChange={(precioCombo) => cambiar({ precioCombo })}
      />
    </>
  );
}
