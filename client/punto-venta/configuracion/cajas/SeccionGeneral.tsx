/*
 * Edits the register's name, site, numbering and warehouse, and the accounts in which its takings
 * are booked. The choices come from the counter's data and registry, with accounts narrowed by
 * type for each field. Bank accounts take a path of their own through `elegirCuenta`, since they
 * also decide whether a means of payment is accepted. The two account helpers serve the control
 * section as well.
 */
import type { Ref } from "react";
import type { CuentaPos } from "#domain/punto-venta/caja";
import { MEDIOS_POR_BANCO, type MedioDePago } from "#domain/punto-venta/medios";
import { cuentaDeMedio } from "#domain/punto-venta/pago";
import { useBodegas } from "../../../productos/useBodegas";
import { CampoSeleccion, type OpcionDeCampo } from "../../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { Seccion } from "../../../ui/forms/Formulario";
import { useMostrador, usePos } from "../../caja/mostrador";
import type { ParteDeCaja } from "./CajaConfigForm";

const SIN_CUENTAS: readonly CuentaPos[] = [];
/**
 * Its empty value is what `elegirCuenta` takes to mean that a means has no account.
 */
const SIN_CONFIGURAR: OpcionDeCampo = { valor: "", etiqueta: "Sin configurar" };

export function opcionesDeCuenta(cuentas: readonly CuentaPos[]): OpcionDeCampo[] {
  // An account with code A1 and name Principal is offered as "A1 · Principal", and only A1 is
  // stored.
  return cuentas.map(({ codigo, nombre }) => ({ valor: codigo, etiqueta: `${codigo} · ${nombre}` }));
}

export function useCuentas(): readonly CuentaPos[] {
  // The fallback is a constant, so callers get the same array on each render until the registry is
  // there.
  return useMostrador((estado) => estado.registro?.cuentas) ?? SIN_CUENTAS;
}

/** Where the register stands, and where its money and goods are booked. */
export function SeccionGeneral({
  ref,
  caja,
  cambiar,
  cambiarSeccion,
}: ParteDeCaja & { ref: Ref<HTMLElement> }) {
  const { numeraciones } = usePos().datos;
  const cuentas = useCuentas();
  const bodegas = useBodegas();
  // An inactive warehouse is offered only if it is the one already chosen; otherwise the field
  // would hold a value missing from its options. One without `activa` counts as active.
  const { configuracion, bodegaId } = caja;
  const deTipo = (tipo: string) => opcionesDeCuenta(cuentas.filter((cuenta) => cuenta.tipo === tipo));

  /** A means without an account can't be taken; one that has got its account usually will be. */
  function elegirCuenta({ medio, cuenta }: MedioDePago, codigo: string) {
    // Choosing any account switches the means on, even if it was off before, and choosing the
    // empty option switches it off.
    const pagos = { ...configuracion.pagos, [medio]: codigo !== "" };
    // Account and flag travel in one call. Calling `cambiar` and then `cambiarSeccion` would start
    // twice from the same draft and lose the account.
    cambiar({ [cuenta]: codigo, configuracion: { ...configuracion, pagos } });
  }

  // Numberings that are inactive stay listed but can't be picked. The empty cash account is
  // disabled too, so once one is chosen the field can't go back to the blank that saving refuses.
  return (
    <Seccion ref={ref} titulo="Caja">
      <CampoTexto
        etiqueta="Nombre de caja"
        maxLength={80}
        value={caja.nombre}
        onValueChange={(nombre) => cambiar({ nombre })}
      />
      <CampoTexto
        etiqueta="Sede o establecimiento"
        maxLength={120}
        value={caja.sede}
        onValueChange={(sede) => cambiar({ sede })}
      />
      <CampoSeleccion
        etiqueta="Numeración POS"
        opciones={[
          { valor: "", etiqueta: "Usar numeración general activa" },
          ...numeraciones.map(({ id = "", prefijo, siguienteNum, activa }) => ({
            valor: id,
            etiqueta: `${prefijo || id} · Siguiente ${siguienteNum}${activa ? "" : " · Inactiva"}`,
            deshabilitada: !activa,
          })),
        ]}
        value={configuracion.facturacion.numeracionId}
        onValueChange={(numeracionId) => cambiarSeccion("facturacion", { numeracionId })}
      />
      <CampoSeleccion
        etiqueta="Bodega de inventario"
        opciones={bodegas
          .filter(({ id, activa }) => activa !== false || id === bodegaId)
          .map(({ id, nombre, activa }) => ({
            valor: id,
            etiqueta: `${nombre ?? id}${activa === false ? " · Inactiva" : ""}`,
          }))}
        value={bodegaId}
        onValueChange={(elegida) => cambiar({ bodegaId: elegida })}
      />
      <CampoSeleccion
        etiqueta="Cuenta de efectivo"
        opciones={[{ valor: "", etiqueta: "Seleccionar cuenta", deshabilitada: true }, ...deTipo("CAJA")]}
        value={caja.cuentaEfectivo}
        onValueChange={(cuentaEfectivo) => cambiar({ cuentaEfectivo })}
      />
      {MEDIOS_POR_BANCO.map((medio) => (
        <CampoSeleccion
          key={medio.medio}
          etiqueta={medio.nombreDeLaCuenta}
          opciones={[SIN_CONFIGURAR, ...deTipo(medio.tipoDeCuenta)]}
          value={cuentaDeMedio(caja, medio)}
          onValueChange={(codigo) => elegirCuenta(medio, codigo)}
        />
      ))}
    </Seccion>
  );
}
