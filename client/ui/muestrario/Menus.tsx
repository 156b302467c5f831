/*
 * Shows the selection lists and a filter menu. Menus keeps the chosen client, payment and state,
 * plus whether the filter menu is open. SelectorLista gets its options as data, whereas
 * MenuDesplegable gets its button and items as elements, so this component must mark the chosen
 * item and close the menu itself.
 */
import { useState } from "react";
import { MenuDesplegable } from "../menus/MenuDesplegable";
import { SelectorLista } from "../menus/SelectorLista";
import { BotonAccion, type OpcionMenu } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * Covers the optional parts of an option: detail, group, coloured dot and disabled. Members of a
 * group are kept next to each other, and the last client is disabled and has no dot.
 */
const CLIENTES: readonly OpcionMenu[] = [
  {
    valor: "c1",
    etiqueta: "Autoservicio El Portal",
    detalle: "NIT 900.412.880",
    grupo: "Ruta norte",
    colorIndicador: "#16a34a",
  },
  {
    valor: "c2",
    etiqueta: "Minimercado San Martín",
    detalle: "NIT 901.223.114",
    grupo: "Ruta norte",
    colorIndicador: "#16a34a",
  },
  {
    valor: "c3",
    etiqueta: "Tienda La Esquina",
    detalle: "NIT 800.019.553",
    grupo: "Ruta sur",
    colorIndicador: "#dc2626",
  },
  {
    valor: "c4",
    etiqueta: "Droguería Santa Ana",
    detalle: "Crédito suspendido",
    grupo: "Ruta sur",
    deshabilitada: true,
  },
];
/**
 * Used by two lists. The second is disabled and fixed on "efectivo", so it doesn't follow what is
 * picked in the first.
 */
const PAGOS: readonly OpcionMenu[] = [
  { valor: "efectivo", etiqueta: "Efectivo" },
  { valor: "transferencia", etiqueta: "Transferencia" },
  { valor: "credito", etiqueta: "Crédito a 30 días" },
];
/**
 * Each text is the key, the label and the stored value at once, so repeats would clash and
 * rewording one changes its value.
 */
const ESTADOS = ["Todos los estados", "Por despachar", "En camino", "Entregado"];

export function Menus() {
  // Must match a valor in CLIENTES for a client to be selected at the start.
  const [cliente, setCliente] = useState("c1");
  const [pago, setPago] = useState("");
  const [abierto, setAbierto] = useState(false);
  // Has to equal an entry of ESTADOS, or no item would be marked as checked.
  const [estado, setEstado] = useState("Todos los estados");
  return (
    <Seccion
      id="menus"
      titulo="Menús y listas"
      descripcion="Se recorren con las flechas y con las primeras letras."
    >
      <Muestra titulo="Lista con búsqueda">
        <SelectorLista
          opciones={CLIENTES}
          value={cliente}
          onChange={setCliente}
          etiquetaAccesible="Cliente"
          buscable
          placeholderBusqueda="Nombre o NIT"
          tamano="legible"
          wrapperStyle={{ width: 260 }}
        />
      </Muestra>
      <Muestra titulo="Lista simple">
        <SelectorLista
          opciones={PAGOS}
          value={pago}
          onChange={setPago}
          etiquetaAccesible="Forma de pago"
          placeholder="Forma de pago"
          tonoSeleccion="neutro"
          anchoPanel={200}
          wrapperStyle={{ width: 180 }}
        />
        <SelectorLista
          opciones={PAGOS}
          value="efectivo"
          onChange={setPago}
          etiquetaAccesible="Forma de pago fija"
          disabled
          wrapperStyle={{ width: 140 }}
        />
      </Muestra>
      <Muestra titulo="Menú de filtros">
        <MenuDesplegable
          abierto={abierto}
          onCerrar={() => setAbierto(false)}
          etiquetaAccesible="Estado del pedido"
          alineacion="izquierda"
          resumen="128 pedidos esta semana"
          boton={
            <BotonAccion aria-expanded={abierto} aria-haspopup="menu" onClick={() => setAbierto(!abierto)}>
              {estado}
            </BotonAccion>
          }
        >
          {ESTADOS.map((opcion) => (
            <button
              key={opcion}
              type="button"
              role="menuitemradio"
              aria-checked={opcion === estado}
              data-control-size="menu"
              className={opcion === estado ? styles.opcionElegida : styles.opcion}
              onClick={() => {
                setEstado(opcion);
                // The open flag belongs to this component, so choosing an item has to lower it;
                // otherwise abierto would stay true after the choice.
                setAbierto(false);
              }}
            >
              {opcion}
            </button>
          ))}
        </MenuDesplegable>
      </Muestra>
    </Seccion>
  );
}
