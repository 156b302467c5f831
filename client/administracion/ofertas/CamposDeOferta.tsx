/*
 * Draws the form fields of an offer from their descriptions: each description names a key, a label
 * and a type, and Uno picks the control for that type. A value is read from the record with
 * leerEn, and a change travels back through alElegir as a whole record given to alCambiar, so no
 * field keeps the offer's data itself. Rows nest: Filas draws each of its rows with CamposDeOferta
 * again. Clients and lists come from EmpresaContext, which the editor must provide, and categories
 * from the catalogue's context.
 */
import { createContext, type ReactNode, use, useContext } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { aNumero } from "#domain/numero";
import { leerTextos } from "#domain/ofertas/lectura";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { CampoPorcentaje, CampoPrecio, CampoUnidades } from "../../productos/medidas";
import { ProductosElegidos } from "../../productos/ProductosElegidos";
import { SelectorProducto } from "../../productos/SelectorProducto";
import { useBodegas } from "../../productos/useBodegas";
import { Campo } from "../../ui/fields/Campo";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoImporteOpcional } from "../../ui/fields/CampoImporteOpcional";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Bloque, EnFila } from "../../ui/forms/Formulario";
import { ElegirVarios } from "../../ui/forms/opciones";
import { BotonAccion } from "../../ui/toolbar";
import { alElegir, type CampoDeOferta, conIniciales, leerEn, type Registro } from "./campos";
import styles from "./editor.module.css";
import { type EmpresaDeOfertas, nombreEnLista } from "./empresa";

export const EmpresaContext = createContext<EmpresaDeOfertas | null>(null);

/**
 * Varios, Cliente, Clientes and PrecioPorLista depend on this; outside a provider they fail at
 * once instead of drawing empty lists.
 */
function useEmpresa(): EmpresaDeOfertas {
  const empresa = use(EmpresaContext);
  if (!empresa) throw new Error("The fields of an offer stand in its editor.");
  return empresa;
}

interface Props {
  campos: readonly CampoDeOferta[];
  registro: Registro;
  alCambiar: (registro: Registro) => void;
}

/** The fields of a record that are asked now. */
export function CamposDeOferta({ campos, registro, alCambiar }: Props): ReactNode {
  // A field without a condition is asked. The key joins clave and etiqueta, so two fields that
  // write the same clave under different labels stay apart, and one whose label changes is mounted
  // anew. Changes go through alElegir with all the fields, also those that are hidden now.
  return campos
    .filter(({ si }) => si?.(registro) ?? true)
    .map((campo) => (
      <Uno
        key={`${campo.clave} ${campo.etiqueta}`}
        campo={campo}
        valor={leerEn(registro, campo.clave)}
        poner={(valor) => alCambiar(alElegir(registro, campo, valor, campos))}
      />
    ));
}

/**
 * Tipo narrows campo to the descriptions of one type, so that Varios and Filas can read what only
 * theirs have.
 */
interface UnoProps<Tipo extends CampoDeOferta["tipo"] = CampoDeOferta["tipo"]> {
  campo: Extract<CampoDeOferta, { tipo: Tipo }>;
  valor: unknown;
  poner: (valor: unknown) => void;
}

function Uno({ campo, valor, poner }: UnoProps) {
  const { etiqueta } = campo;
  // The stored value is unknown, so it is turned into text or a number here, before any control
  // sees it.
  const texto = { etiqueta, value: aTexto(valor), onValueChange: poner };
  const numero = { etiqueta, value: aNumero(valor), onValueChange: poner, emptyZero: true };
  // It is the presence of the key that counts, not its value, and it goes before the switch: such
  // a field gets the optional control whatever its type.
  if ("cero" in campo) {
    // Null means that nothing was written, and must stay apart from a written 0; aNumero alone
    // would have to give a number for both.
    const escrito = valor === null || valor === undefined ? null : aNumero(valor);
    const step = campo.tipo === "unidades" ? 1 : 0.01;
    return (
      <CampoImporteOpcional etiqueta={etiqueta} min={0} step={step} value={escrito} onValueChange={poner} />
    );
  }
  // An absent or odd value has a fallback in some cases: siNo is on only for exactly true, and
  // unidades without decimales takes 0 of them.
  switch (campo.tipo) {
    case "texto":
      return <CampoTexto {...texto} required maxLength={120} />;
    case "hora":
      return <CampoTexto {...texto} required type="time" />;
    case "dia":
      return <CampoFecha {...texto} />;
    case "siNo":
      return (
        <Bloque>
          <Interruptor etiqueta={etiqueta} value={valor === true} onValueChange={poner} />
        </Bloque>
      );
    case "porcentaje":
      return <CampoPorcentaje {...numero} />;
    case "pesos":
      return <CampoPrecio {...numero} />;
    case "unidades":
      return <CampoUnidades {...numero} decimales={campo.decimales ?? 0} />;
    case "producto":
      return <SelectorProducto {...texto} />;
    case "productos":
      return <ProductosElegidos etiqueta={etiqueta} skus={leerTextos(valor)} onChange={poner} />;
    case "opcion":
      return (
        <CampoSeleccion
          {...texto}
          nota={campo.opciones.find(([id]) => id === valor)?.[2]}
          opciones={campo.opciones.map(([id, nombre]) => ({ valor: id, etiqueta: nombre }))}
        />
      );
    case "categoria":
      return <Categoria {...texto} />;
    case "bodega":
      return <Bodega {...texto} />;
    case "varios":
      return <Varios campo={campo} valor={valor} poner={poner} />;
    case "cliente":
      return <Cliente etiqueta={etiqueta} codigo={aTexto(valor)} alElegir={poner} />;
    case "clientes":
      return <Clientes etiqueta={etiqueta} codigos={leerTextos(valor)} alCambiar={poner} />;
    case "precioPorLista":
      return <PrecioPorLista etiqueta={etiqueta} precio={valor} alCambiar={poner} />;
    case "filas":
      return <Filas campo={campo} valor={valor} poner={poner} />;
  }
}

interface DeTexto {
  etiqueta: string;
  value: string;
  onValueChange: (valor: string) => void;
}

function Categoria(props: DeTexto) {
  const catalogo = useContext(CatalogoElegible);
  const categorias = new Set(catalogo.map(({ categoria }) => aTexto(categoria).trim()));
  // The present value joins the catalogue's names, so it can still be seen when no product has
  // that category now. Empty names go, and so do repeated ones: " Aseo" and "Aseo" in the
  // catalogue, with "Aseo" chosen, leave a single "Aseo".
  const nombres = [...categorias, props.value].filter((nombre, lugar, todas) => {
    return nombre !== "" && todas.indexOf(nombre) === lugar;
  });
  return (
    <CampoSeleccion
      {...props}
      required
      opciones={[
        { valor: "", etiqueta: "Elige la categoría" },
        ...nombres.toSorted().map((nombre) => ({ valor: nombre, etiqueta: nombre })),
      ]}
    />
  );
}

function Bodega(props: DeTexto) {
  // A warehouse that was switched off is offered only while it is the chosen one; one that doesn't
  // say whether it is active counts as active.
  const posibles = useBodegas().filter(({ id, activa }) => activa !== false || id === props.value);
  return (
    <CampoSeleccion
      {...props}
      opciones={posibles.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre || id }))}
    />
  );
}

function Varios({ campo, valor, poner }: UnoProps<"varios">) {
  const empresa = useEmpresa();
  const elegidas = leerTextos(valor);
  // The field says which of the company's lists to use. The notice about an empty list looks at
  // this list alone, so it can stand above choices that are no longer in it.
  const opciones = empresa.listas[campo.de];
  // What is no longer in the list stays chosen until somebody takes it away.
  const ausentes = elegidas.filter((id) => !opciones.some((opcion) => opcion.id === id));
  return (
    <Bloque>
      {opciones.length === 0 && <p>Aún no hay opciones en esta lista.</p>}
      <ElegirVarios
        etiqueta={campo.etiqueta}
        opciones={[
          ...opciones,
          ...ausentes.map((id) => ({ id, nombre: nombreEnLista(empresa, campo.de, id) })),
        ]}
        elegidas={elegidas}
        onChange={poner}
      />
    </Bloque>
  );
}

function Cliente({
  etiqueta,
  codigo,
  alElegir: elegir,
}: {
  etiqueta: string;
  codigo: string;
  alElegir: (codigo: string) => void;
}) {
  // The offer keeps the client's codigo while the picker works with id, so it is translated on the
  // way in and on the way out. A code that no client has shows as nothing chosen, and an id that
  // isn't found is reported as an empty code.
  const { clientes } = useEmpresa();
  return (
    <Campo etiqueta={etiqueta}>
      {() => (
        <SelectorClienteBuscable
          clientes={clientes}
          value={clientes.find((cliente) => cliente.codigo === codigo)?.id ?? ""}
          onChange={(id) => elegir(clientes.find((cliente) => cliente.id === id)?.codigo ?? "")}
        />
      )}
    </Campo>
  );
}

/**
 * The picker only adds: its own code is always empty, and its key is the number of chosen clients,
 * so it is mounted clean after each one added. An empty code is ignored and a repeated one is
 * dropped by the Set. Pressing a chosen client's button takes it away.
 */
function Clientes({
  etiqueta,
  codigos,
  alCambiar,
}: {
  etiqueta: string;
  codigos: readonly string[];
  alCambiar: (codigos: string[]) => void;
}) {
  const { clientes } = useEmpresa();
  const nombreDe = (codigo: string) => {
    const cliente = clientes.find((uno) => uno.codigo === codigo);
    return nombreALaVista(cliente, codigo);
  };
  return (
    <>
      <Cliente
        key={codigos.length}
        etiqueta={etiqueta}
        codigo=""
        alElegir={(codigo) => codigo !== "" && alCambiar([...new Set([...codigos, codigo])])}
      />
      <Bloque>
        <EnFila>
          {codigos.map((codigo) => (
            <BotonAccion
              key={codigo}
              activo
              tono="azul"
              title="Quitar"
              onClick={() => alCambiar(codigos.filter((otro) => otro !== codigo))}
            >
              {nombreDe(codigo)}
            </BotonAccion>
          ))}
        </EnFila>
      </Bloque>
    </>
  );
}

/** One price for everybody, or one a list; a list without one doesn't sell it. */
function PrecioPorLista({
  etiqueta,
  precio,
  alCambiar,
}: {
  etiqueta: string;
  precio: unknown;
  alCambiar: (precio: unknown) => void;
}) {
  const { listasDePrecios } = useEmpresa().listas;
  // The stored price may be one value for all the lists or a record by list name or id, where the
  // name wins. Each change writes a full record by name: from a single 5000 with lists A and B,
  // setting A to 4500 gives A 4500 and B 5000.
  const precios = new Map(
    listasDePrecios.map(({ id, nombre }) => [
      nombre,
      aNumero(esRegistro(precio) ? (precio[nombre] ?? precio[id]) : precio),
    ]),
  );
  return listasDePrecios.map(({ nombre }) => (
    <CampoImporte
      key={nombre}
      etiqueta={`${etiqueta} · ${nombre}`}
      min={0}
      emptyZero
      placeholder="No se vende"
      value={precios.get(nombre) ?? 0}
      onValueChange={(valor) => alCambiar(Object.fromEntries(new Map(precios).set(nombre, valor)))}
    />
  ));
}

function Filas({ campo, valor, poner }: UnoProps<"filas">) {
  const { etiqueta, uno, minimo, campos } = campo;
  // What isn't a list becomes no rows, and a row that isn't a record becomes an empty one instead
  // of being left out, so each of the others keeps its place. Editing and removing go by that
  // place, on copies made by with and toSpliced. With a minimo of 1, the last row can't be
  // removed.
  const filas = (Array.isArray(valor) ? valor : []).map((fila) => (esRegistro(fila) ? fila : {}));
  return (
    <Bloque titulo={etiqueta}>
      {filas.map((fila, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each is filled in at its place
        <fieldset key={lugar} className={styles.fila} aria-label={`${etiqueta}: ${uno} ${lugar + 1}`}>
          <CamposDeOferta
            campos={campos}
            registro={fila}
            alCambiar={(cambiada) => poner(filas.with(lugar, { ...cambiada }))}
          />
          <BotonAccion
            aria-label={`Quitar ${uno} ${lugar + 1}`}
            disabled={filas.length <= minimo}
            onClick={() => poner(filas.toSpliced(lugar, 1))}
          >
            Quitar
          </BotonAccion>
        </fieldset>
      ))}
      <EnFila>
        <BotonAccion onClick={() => poner([...filas, conIniciales({}, campos)])}>Agregar {uno}</BotonAccion>
      </EnFila>
    </Bloque>
  );
}
