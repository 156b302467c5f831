/*
 * Lays out the full form of a client and keeps no field values of its own. Each control reads
 * `editor.formulario` and hands a partial change to `editor.cambiar`, and the drop-downs work out
 * their value and options again on each render from the record and the host's lists. The position
 * is a part of its own, where a typed link, the GPS button and the map end in that same
 * `editor.cambiar`. Reading uses the same layout as editing, so `editor.modo` decides what is
 * locked or left out.
 */
import { LocateFixed, MapPin } from "lucide-react";
import { createPortal } from "react-dom";
import { marcarProveedor } from "#domain/clientes/formulario";
import {
  DEFAULT_MAP_CENTER,
  enlaceDePosicion,
  parseCoordinatesFromUrl,
  resolveClientCoordinates,
} from "#domain/mapas/enlaceMapa";
import { pageSettings } from "../../base/pageSettings";
import { Mapa } from "../../mapas/Mapa";
import { Interruptor } from "../../ui/fields/Interruptor";
import { showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { useUbicacion } from "../ubicacion/useUbicacion";
import { CampoCodigo } from "./CampoCodigo";
import { CampoNit } from "./CampoNit";
import type { ClientesViewProps } from "./ClientesView";
import { Lista, Texto } from "./campos";
import styles from "./editor.module.css";
import {
  seleccionDeCanal,
  seleccionDeLista,
  seleccionDeRuta,
  seleccionDeSegmento,
  seleccionDeVendedor,
  vendedorElegido,
} from "./opciones";
import type { EditorCliente } from "./useEditorCliente";

/**
 * Built once, when the module loads: a later change of `pageSettings.mapsSite` doesn't reach this
 * placeholder.
 */
const ENLACE_DE_EJEMPLO = enlaceDePosicion(DEFAULT_MAP_CENTER, pageSettings.mapsSite);

/**
 * `valor` goes into `exige` and `etiqueta` is what people read. They match here, but a changed
 * `valor` would no longer fit records that already hold the old text. No option is added for an
 * `exige` outside these two.
 */
const TIPOS_DE_FACTURA = [
  { valor: "Remision", etiqueta: "Remision" },
  { valor: "Factura electronica", etiqueta: "Factura electronica" },
];

/** Everything that the company keeps of a client. */
export function FormularioCompleto({ editor, vista }: { editor: EditorCliente; vista: ClientesViewProps }) {
  // A list that the host leaves out counts as empty, so the functions that build the selections
  // get an array in any case. `formasDePago` has its fallback where its options are made.
  const { segmentos = [], canales = [], rutas = [], listasDePrecios = [], vendedores = [] } = vista;
  // The mode also decides on an old price list. When an existing client is edited, a list that is
  // gone, say "l9", stays selectable as "l9 (lista actual)". With `conservarActual` false, for a
  // new client or one being converted, no such option is added, so a value like "PRECIO_BASE" has
  // to be replaced by a listed one.
  const { formulario, modo } = editor;
  const estrecha = useViewportBelow();
  const comun = { editor };
  // `bloqueado` is spread into the price list only when `listaFija` is set. Passing false instead
  // would override the default in `Lista` and open the field in mode "ver". What `vendedorElegido`
  // returns replaces the plain `{ vendedor: nombre }` change and isn't merged with it, so it must
  // carry the seller itself. A payment method without a name shows its id: `{ id: "f1" }` reads
  // "f1".
  return (
    <div className={styles.tarjeta}>
      <div className={styles.campos}>
        <CampoCodigo editor={editor} />
        <CampoNit editor={editor} placeholder="Identificación del cliente" />
        <Texto {...comun} campo="nombre" label="Nombre *" placeholder="Nombre del cliente" />
        <Texto {...comun} campo="nombre_negocio" label="Negocio *" placeholder="Nombre del negocio" />
        <Texto {...comun} campo="encargado_compras" label={estrecha ? "Encargado" : "Encargado de Compras"} />
        <Lista
          {...comun}
          campo="segmento"
          label="Segmento *"
          seleccion={seleccionDeSegmento(formulario.segmento, segmentos)}
        />
        <Lista
          {...comun}
          campo="canal"
          label="Canal"
          seleccion={seleccionDeCanal(formulario.canal, canales)}
        />
        <Texto {...comun} campo="celular" label="Celular *" type="tel" placeholder="Número de celular" />
        <Texto {...comun} campo="correo" label="Correo" inputMode="email" />
        <Texto {...comun} campo="direccion" label="Dirección *" placeholder="Dirección del cliente" />
        <Texto {...comun} campo="barrio" label="Barrio *" placeholder="Barrio o sector" />
        <Texto {...comun} campo="ciudad" label="Ciudad *" placeholder="Ciudad del cliente" />
        <Lista {...comun} campo="ruta" label="Ruta *" seleccion={seleccionDeRuta(formulario.ruta, rutas)} />
        <Lista
          {...comun}
          campo="lista_precios"
          label="Lista de Precios *"
          {...(editor.listaFija && { bloqueado: true, nota: "La cambia quien puede modificar precios." })}
          seleccion={seleccionDeLista(formulario.lista_precios, listasDePrecios, {
            conservarActual: modo !== "crear" && !editor.convirtiendo,
          })}
        />
        <Texto {...comun} campo="horario_recepcion" label="Horario Entrega" placeholder="8-12 y 2-6" />
        <Lista
          {...comun}
          campo="exige"
          label="Tipo Factura"
          seleccion={{ valor: formulario.exige ?? "", opciones: TIPOS_DE_FACTURA }}
        />
        <Lista
          {...comun}
          campo="vendedor"
          label="Vendedor *"
          bloqueado={modo === "ver" && vista.isAdminView === true}
          seleccion={seleccionDeVendedor(formulario.vendedor, vendedores)}
          alElegir={(nombre) => vendedorElegido(nombre, vendedores)}
        />
        <Lista
          {...comun}
          campo="forma_de_pago_id"
          label="Forma de Pago"
          seleccion={{
            valor: formulario.forma_de_pago_id ?? "",
            opciones: (vista.formasDePago ?? []).map(({ id = "", nombre = id }) => ({
              valor: id,
              etiqueta: nombre,
            })),
          }}
        />
      </div>
      <Ubicacion editor={editor} />
      <div className={styles.pie}>
        {vista.isAdminView && modo !== "crear" && (
          <Interruptor
            etiqueta={`Cliente ${formulario.activo ? "Activo" : "Inactivo"}`}
            value={formulario.activo === true}
            disabled={modo === "ver"}
            onValueChange={(activo) => editor.cambiar({ activo })}
          />
        )}
        <Interruptor
          etiqueta="Proveedor"
          value={formulario.es_proveedor === true || formulario.tipo_contacto === "BENEFICIARIO_PROVEEDOR"}
          disabled={modo === "ver" || editor.convirtiendo}
          onValueChange={(activo) => editor.cambiar(marcarProveedor(formulario, activo))}
        />
      </div>
    </div>
  );
}

/**
 * Shown when the link can't be read but the record still resolves to coordinates.
 */
const SIGUE_DONDE_ESTABA = "Este enlace no dice dónde está: el cliente sigue en el punto que ya tenía.";
/**
 * Shown when neither the link nor the record gives a place. It quotes the labels of the two
 * buttons below, so they have to change together.
 */
const SIN_LUGAR = "Este enlace no dice dónde está el cliente. Ubícalo con «GPS» o «Abrir Maps».";

/**
 * A typed link goes out as one change: `Texto` joins `gps_url` with what `editor.lugarDeEnlace`
 * returns, so link and place can't drift apart between two updates. In mode "ver" GPS is off,
 * while the map opens only if there is a place to show; otherwise a warning appears. The map is
 * mounted in `document.body`, outside the form's layout, and only while `mapaAbierto` holds.
 */
function Ubicacion({ editor }: { editor: EditorCliente }) {
  const editando = editor.modo !== "ver";
  const ubicacion = useUbicacion(editando, editor.cambiar);
  // Worked out from the whole record and not from the link alone, which is why a client can have a
  // place beside a link that says nothing.
  const conLugar = resolveClientCoordinates(editor.formulario) !== null;
  const { gps_url: enlace = "" } = editor.formulario;
  // True for a link that has text but no readable position. An empty field or one of only spaces
  // gives false, and so does mode "ver", so no note appears there. With "casa azul" and no
  // coordinates in the record, the note is `SIN_LUGAR`.
  const callado = editando && enlace.trim() !== "" && !parseCoordinatesFromUrl(enlace);
  return (
    <div className={styles.ubicacion}>
      <Texto
        editor={editor}
        campo="gps_url"
        label="Ubicación GPS (URL)"
        placeholder={ENLACE_DE_EJEMPLO}
        alEscribir={editor.lugarDeEnlace}
        nota={callado && (conLugar ? SIGUE_DONDE_ESTABA : SIN_LUGAR)}
        accionDebajoEnTelefono
        accion={
          <>
            <BotonAccion
              data-control-size="standard"
              icono={<LocateFixed size={15} />}
              disabled={!editando || ubicacion.buscando}
              aria-busy={ubicacion.buscando}
              onClick={ubicacion.capturarGpsCliente}
            >
              GPS
            </BotonAccion>
            <BotonAccion
              data-control-size="standard"
              icono={<MapPin size={15} />}
              onClick={() => (editando || conLugar ? ubicacion.abrirMapa() : showWarning("CLIENTE_SIN_GPS"))}
            >
              Abrir Maps
            </BotonAccion>
          </>
        }
      />
      {ubicacion.mapaAbierto &&
        createPortal(
          <Mapa
            client={editor.formulario}
            mode={editando ? "edit" : "view"}
            onClose={ubicacion.cerrarMapa}
            onConfirm={ubicacion.confirmar}
            onPositionChange={ubicacion.mover}
          />,
          document.body,
        )}
    </div>
  );
}
