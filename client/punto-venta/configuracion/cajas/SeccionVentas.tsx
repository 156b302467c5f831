/*
 * Renders the sales part of a register's settings: price list, counter client, discounts, what the
 * catalogue shows and which categories can be sold. It keeps no state of its own. The values come
 * from `caja.configuracion.ventas`, and every edit leaves through `cambiarSeccion` as a partial
 * change to the "ventas" section. Price lists and clients are taken from the POS data, while the
 * categories arrive as a prop.
 */
import { type Ref, useMemo } from "react";
import { seLeVende } from "#domain/clientes/cliente";
import { SelectorClienteBuscable } from "../../../clientes/selector/SelectorClienteBuscable";
import { Campo } from "../../../ui/fields/Campo";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { Bloque, Seccion } from "../../../ui/forms/Formulario";
import { CampoActivado, ElegirVarios } from "../../../ui/forms/opciones";
import { ventaBloqueada } from "../../caja/estado";
import { useMostrador, usePos } from "../../caja/mostrador";
import type { ParteDeCaja } from "./CajaConfigForm";

/** What is sold here, at which prices and to whom. */
export function SeccionVentas({
  ref,
  caja,
  cambiarSeccion,
  categorias,
}: ParteDeCaja & { ref: Ref<HTMLElement>; categorias: readonly string[] }) {
  const { listasDePrecios, clientes } = usePos().datos;
  // This flag reaches the client picker alone. The maximum discount is disabled by its own switch,
  // `descuentosHabilitados`.
  const bloqueada = useMostrador(ventaBloqueada);
  // The list keeps its identity until `clientes` changes, so edits in the form don't filter again.
  // The configured client is looked up in this filtered list: one that no longer passes
  // `seLeVende` shows as no selection, though its stored value stays until somebody picks or
  // clears.
  const elegibles = useMemo(() => clientes.filter(seLeVende), [clientes]);
  const { ventas } = caja.configuracion;
  // An empty string means that no counter client is set. If "C7" is stored and matches a client's
  // `codigo`, the picker still gets that client's `id`, and the next choice stores an id.
  const { clientePredeterminadoId: elegido } = ventas;
  const cambiar = (cambios: Partial<typeof ventas>) => cambiarSeccion("ventas", cambios);
  // The register keeps the client's id; older ones keep his code.
  const cliente = elegibles.find(
    ({ id, codigo }) => elegido !== "" && (id === elegido || codigo === elegido),
  );
  // An emptied maximum discount becomes NaN instead of 0, and `revisarCaja` then refuses the
  // register. That check doesn't look at `descuentosHabilitados`, so the figure is required with
  // discounts off too.
  return (
    <Seccion ref={ref} titulo="Ventas y catálogo">
      <CampoSeleccion
        etiqueta="Lista de precios del POS"
        opciones={[
          { valor: "", etiqueta: "Seleccionar en cada venta de mostrador" },
          ...listasDePrecios.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre })),
        ]}
        value={ventas.listaPrecioId}
        onValueChange={(listaPrecioId) => cambiar({ listaPrecioId })}
      />
      <Campo etiqueta="Cliente de mostrador">
        {() => (
          <SelectorClienteBuscable
            clientes={elegibles}
            value={cliente?.id ?? ""}
            onChange={(clientePredeterminadoId) => cambiar({ clientePredeterminadoId })}
            onClear={() => cambiar({ clientePredeterminadoId: "" })}
            incluirTodos={false}
            disabled={bloqueada}
          />
        )}
      </Campo>
      <CampoActivado
        etiqueta="Descuentos por producto"
        value={ventas.descuentosHabilitados}
        onValueChange={(descuentosHabilitados) => cambiar({ descuentosHabilitados })}
      />
      <CampoImporte
        etiqueta="Descuento máximo (%)"
        min={0}
        max={100}
        disabled={!ventas.descuentosHabilitados}
        vacio={Number.NaN}
        value={ventas.descuentoMaximo}
        onValueChange={(descuentoMaximo) => cambiar({ descuentoMaximo })}
      />
      <CampoActivado
        etiqueta="Mostrar existencias"
        value={ventas.mostrarStock}
        onValueChange={(mostrarStock) => cambiar({ mostrarStock })}
      />
      <CampoActivado
        etiqueta="Mostrar imágenes"
        value={ventas.mostrarImagenes}
        onValueChange={(mostrarImagenes) => cambiar({ mostrarImagenes })}
      />
      <Bloque titulo="Categorías disponibles" nota="Elige qué categorías estarán disponibles en esta caja.">
        <ElegirVarios
          etiqueta="Categorías disponibles"
          todas="Todas las categorías"
          opciones={categorias.map((categoria) => ({ id: categoria, nombre: categoria }))}
          elegidas={ventas.categoriasPermitidas}
          onChange={(categoriasPermitidas) => cambiar({ categoriasPermitidas })}
        />
      </Bloque>
    </Seccion>
  );
}
