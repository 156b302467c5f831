/*
 * Edits a copy of a profile, that is its data and the actions it permits, and sends the whole of
 * it on submission. What may be granted depends on the permissions of the person who edits: they
 * limit the defaults of a new profile and disable entries in the list of actions. Two permissions
 * are treated apart, the one for access and the one for discounts.
 */
import { useState } from "react";
import { PERMISSION_CATALOG } from "#domain/permisos/catalogo";
import { PERMISOS_DE_COBRO, POS_ONLY_PERMISSIONS } from "#domain/permisos/permisos";
import type { PerfilPos } from "#domain/punto-venta/accesos";
import { usePermissions } from "../../../auth";
import { newClientRequestId } from "../../../services";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { Bloque, Formulario, MenuSecciones, Seccion, useSecciones } from "../../../ui/forms/Formulario";
import { CampoActivado, ElegirVarios } from "../../../ui/forms/opciones";
import { useUnsavedWork } from "../../../ui/unsavedWork";
import type { GuardadoDeAccesos } from "./useGuardadoDeAccesos";

/**
 * Shown among the actions but always disabled, so it can't be switched in the list.
 */
const ACCESO = "pos:ver";
/**
 * Decides two things: the wording of this action in the list, and whether the maximum discount can
 * be typed. Without this permission the field is disabled, yet its value stays in the copy and is
 * sent.
 */
const DESCUENTOS = "pedidos:editar_descuentos";
/**
 * Only a proposal: perfilNuevo drops from it what the user lacks.
 */
const POR_DEFECTO = [
  ACCESO,
  "pos:vender",
  "pos:abrir",
  "pos:cerrar",
  ...PERMISOS_DE_COBRO,
  "pos:historial",
  "pos:reimprimir",
];

/** In the catalogue's order. Discounts have another name there, for they are also given elsewhere. */
const ACCIONES = PERMISSION_CATALOG.filter(({ id }) => POS_ONLY_PERMISSIONS.includes(id)).map(
  ({ id, label }) => ({ id, nombre: id === DESCUENTOS ? "Aplicar descuentos en el POS" : label }),
);

/** A profile begins with the usual actions and with any discount, as far as whoever makes it may grant them. */
export function perfilNuevo({
  has,
  posDiscountLimit,
}: Pick<ReturnType<typeof usePermissions>, "has" | "posDiscountLimit">): PerfilPos {
  // Somebody without "pos:cerrar", for example, gets a new profile without it, and the discount
  // starts at his own limit. The empty id makes the form treat the profile as new.
  return {
    id: "",
    nombre: "",
    descripcion: "",
    activo: true,
    descuentoMaximo: posDiscountLimit,
    posVersion: 2,
    permissions: POR_DEFECTO.filter(has),
  };
}

const SECCIONES = [
  { id: "DATOS", etiqueta: "Datos" },
  { id: "ACCIONES", etiqueta: "Acciones permitidas" },
] as const;

export function FormularioPerfil({
  perfil,
  guardado,
  onCancelar,
}: {
  /**
   * Has to stay the same object while the form is open, because the check for unsaved work
   * compares with it. ListaDeAccesos holds it in its state, so reading the list again doesn't
   * disturb it.
   */
  perfil: PerfilPos;
  guardado: GuardadoDeAccesos;
  onCancelar: () => void;
}) {
  const { has } = usePermissions();
  // Begins as the very object that was passed in, so an untouched form has nothing unsaved.
  const [copia, setCopia] = useState(perfil);
  const secciones = useSecciones(SECCIONES);
  useUnsavedWork(copia !== perfil && copia);
  // Replaces fields in the copy of this render, so a second call in the same event would undo the
  // first.
  const cambiar = (cambios: Partial<PerfilPos>) => setCopia({ ...copia, ...cambios });
  // The id travels under another name, perfilId, and tipo is not sent at all; everything else in
  // the copy is.
  const { id, tipo: _tipo, ...datos } = copia;

  return (
    <Formulario
      titulo={id === "" ? "Nuevo perfil POS" : "Editar perfil POS"}
      texto="Guardar acceso"
      cabeza={<MenuSecciones etiquetaAccesible="Secciones del perfil" secciones={secciones} />}
      detenido={guardado.ocupado}
      guardando={guardado.guardando}
      onEnviar={() => {
        // For a new profile perfilId is the empty string. posVersion stands after the spread so
        // that 2 wins over whatever version the profile was read with.
        guardado.enviar({
          accion: "GUARDAR_PERFIL",
          requestId: newClientRequestId(),
          perfilId: id,
          ...datos,
          posVersion: 2,
        });
      }}
      onCancelar={onCancelar}
    >
      <Seccion ref={secciones.en("DATOS")} titulo="Datos del perfil">
        <CampoTexto
          etiqueta="Nombre del perfil"
          required
          minLength={2}
          maxLength={80}
          value={copia.nombre}
          onValueChange={(nombre) => cambiar({ nombre })}
        />
        <CampoTexto
          etiqueta="Descripción"
          maxLength={240}
          value={copia.descripcion}
          onValueChange={(descripcion) => cambiar({ descripcion })}
        />
        <CampoImporte
          etiqueta="Descuento máximo %"
          required
          min={0}
          max={100}
          disabled={!copia.permissions.includes(DESCUENTOS)}
          value={copia.descuentoMaximo}
          onValueChange={(descuentoMaximo) => cambiar({ descuentoMaximo })}
        />
        <CampoActivado
          etiqueta="Estado"
          value={copia.activo}
          onValueChange={(activo) => cambiar({ activo })}
        />
      </Seccion>
      <Seccion
        ref={secciones.en("ACCIONES")}
        titulo="Acciones permitidas"
        nota="Selecciona las acciones que podrán realizar los cajeros de este perfil."
      >
        <Bloque>
          <ElegirVarios
            etiqueta="Acciones permitidas"
            opciones={ACCIONES.map((accion) => ({
              ...accion,
              deshabilitada: accion.id === ACCESO || !has(accion.id),
            }))}
            elegidas={copia.permissions}
            onChange={(permissions) => cambiar({ permissions })}
          />
        </Bloque>
      </Seccion>
    </Formulario>
  );
}
