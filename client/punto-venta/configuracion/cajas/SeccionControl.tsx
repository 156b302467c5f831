/*
 * Edits the `controlCaja` section of a register: opening and closing counts, limits, the handover
 * of cash, the booking of differences and the denominations. Each part gets the section and a
 * `cambiar` that takes only the fields that changed; this passes through `cambiarSeccion` into the
 * draft of the whole form, so no part keeps a copy of its own. Some options govern others:
 * accounts are disabled while their switch is off, and the denominations appear once either count
 * is on.
 */
import type { Ref } from "react";
import { IMPORTE_MAXIMO } from "#domain/dinero";
import type { ControlCaja, CuentaPos } from "#domain/punto-venta/caja";
import { CUENTAS_CON_DINERO } from "#domain/tesoreria/registros";
import { Campo } from "../../../ui/fields/Campo";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoImporteOpcional } from "../../../ui/fields/CampoImporteOpcional";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { Bloque, Seccion } from "../../../ui/forms/Formulario";
import { CampoActivado } from "../../../ui/forms/opciones";
import { BotonAccion } from "../../../ui/toolbar";
import { useMostrador } from "../../caja/mostrador";
import styles from "../configuracion.module.css";
import type { ParteDeCaja } from "./CajaConfigForm";
import { opcionesDeCuenta, useCuentas } from "./SeccionGeneral";

/**
 * What the parts below share. They see the control options alone and can't reach the rest of the
 * register, which is why `Entrega` is given the register's own cash account separately.
 */
interface ParteDeControl {
  control: ControlCaja;
  cambiar: (cambios: Partial<ControlCaja>) => void;
}

/**
 * Maps each option to its own name if it is boolean and to never otherwise; indexing by all keys
 * then leaves the boolean names. `arqueoCiego` stays and `denominaciones` drops out, so a switch
 * can't be tied to an amount or a list by mistake.
 */
type Interruptor = {
  [Opcion in keyof ControlCaja]: ControlCaja[Opcion] extends boolean ? Opcion : never;
}[keyof ControlCaja];

/**
 * The amounts that may be left empty. The two base amounts are not among them and use
 * `CampoImporte`.
 */
type Limite = "limiteRetiro" | "diferenciaMaxima" | "topeEfectivo";

/**
 * One shared array for the time without a registry, so the fallback doesn't change identity with
 * each render.
 */
const SIN_CUENTAS: readonly CuentaPos[] = [];

/** How a shift begins and ends. */
export function SeccionControl({ ref, caja, cambiarSeccion }: ParteDeCaja & { ref: Ref<HTMLElement> }) {
  const control = caja.configuracion.controlCaja;
  const parte: ParteDeControl = {
    control,
    // Fixes the section name once. Options left out of `cambios` keep their values.
    cambiar: (cambios) => cambiarSeccion("controlCaja", cambios),
  };
  return (
    <Seccion ref={ref} titulo="Apertura y cierre">
      <Campo etiqueta="Base sugerida de apertura">
        {(campo) => (
          <CampoImporte
            {...campo}
            data-control-size="standard"
            min={0}
            vacio={Number.NaN}
            value={control.baseSugerida}
            onValueChange={(baseSugerida) => parte.cambiar({ baseSugerida })}
          />
        )}
      </Campo>
      <CampoLimite {...parte} opcion="limiteRetiro" etiqueta="Límite por retiro · vacío: sin límite" />
      <CampoLimite
        {...parte}
        opcion="diferenciaMaxima"
        etiqueta="Diferencia máxima al cierre · vacío: sin límite"
      />
      <Opcion {...parte} opcion="conteoApertura" etiqueta="Conteo por denominaciones al abrir" />
      <Opcion {...parte} opcion="conteoCierre" etiqueta="Conteo por denominaciones al cerrar" />
      <Opcion {...parte} opcion="arqueoCiego" etiqueta="Arqueo ciego para el cajero" />
      <Opcion {...parte} opcion="aprobarDiferencias" etiqueta="Revisión de diferencias por supervisor" />
      <CampoLimite {...parte} opcion="topeEfectivo" etiqueta="Alerta de efectivo · vacío: sin tope" />
      <Opcion {...parte} opcion="cuadreMedios" etiqueta="Cuadre por medio de pago" />
      <Opcion {...parte} opcion="relevo" etiqueta="Relevo entre cajeros" />
      <Opcion {...parte} opcion="imprimirCierre" etiqueta="Imprimir informe al cerrar" />
      {control.aprobarDiferencias && (
        <p className={styles.notaAncha}>
          Al superar la diferencia máxima, el turno queda bloqueado hasta que otro usuario con permiso de
          administrar POS revise el conteo.
        </p>
      )}
      <Entrega {...parte} cuentaPropia={caja.cuentaEfectivo} />
      <Diferencias {...parte} />
      {(control.conteoApertura || control.conteoCierre) && <Denominaciones {...parte} />}
    </Seccion>
  );
}

function Opcion({
  control,
  cambiar,
  opcion,
  etiqueta,
}: ParteDeControl & { opcion: Interruptor; etiqueta: string }) {
  // The option's name serves both to read and to write: for `relevo` it reads `control.relevo` and
  // sends `{ relevo: true }` when switched on.
  return (
    <CampoActivado
      etiqueta={etiqueta}
      value={control[opcion]}
      onValueChange={(activada) => cambiar({ [opcion]: activada })}
    />
  );
}

function CampoLimite({
  control,
  cambiar,
  opcion,
  etiqueta,
}: ParteDeControl & { opcion: Limite; etiqueta: string }) {
  // Works like `Opcion`, with the name as a computed key, so one component serves the three
  // limits.
  return (
    <Campo etiqueta={etiqueta}>
      {(campo) => (
        <CampoImporteOpcional
          {...campo}
          data-control-size="standard"
          min={0}
          value={control[opcion]}
          onValueChange={(limite) => cambiar({ [opcion]: limite })}
        />
      )}
    </Campo>
  );
}

/** The cash that leaves the drawer at the close may go anywhere but into another drawer. */
function Entrega({ control, cambiar, cuentaPropia }: ParteDeControl & { cuentaPropia: string }) {
  const cuentas = useCuentas();
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  // Only active registers claim their account. If an active register uses A and an inactive one
  // uses B, the set holds A, and B can still be a destination.
  const deCajas = new Set(cajas.flatMap(({ activa, cuentaEfectivo }) => (activa ? [cuentaEfectivo] : [])));
  // The own account is tested apart from the set, because this register may be inactive, or new,
  // or its account may have been changed in the draft while the registry still has the former one.
  const destinos = cuentas.filter(
    ({ codigo, tipo }) =>
      CUENTAS_CON_DINERO.includes(tipo) && codigo !== cuentaPropia && !deCajas.has(codigo),
  );
  return (
    <>
      <Opcion
        control={control}
        cambiar={cambiar}
        opcion="entregaCierre"
        etiqueta="Entrega de efectivo al cerrar"
      />
      <Campo etiqueta="Base sugerida para conservar">
        {(campo) => (
          <CampoImporte
            {...campo}
            data-control-size="standard"
            min={0}
            max={IMPORTE_MAXIMO}
            disabled={!control.entregaCierre}
            vacio={Number.NaN}
            value={control.baseConservar}
            onValueChange={(baseConservar) => cambiar({ baseConservar })}
          />
        )}
      </Campo>
      <CuentaSegun
        activa={control.entregaCierre}
        sinActivar="Activa entrega de efectivo al cerrar"
        etiqueta="Cuenta de destino del efectivo"
        cuentas={destinos}
        value={control.cuentaEntrega}
        onValueChange={(cuentaEntrega) => cambiar({ cuentaEntrega })}
      />
    </>
  );
}

function Diferencias({ control, cambiar }: ParteDeControl) {
  // These come from a separate list of the registry, not from the cash and bank accounts that
  // `useCuentas` gives.
  const ajustes = useMostrador((estado) => estado.registro?.cuentasAjuste) ?? SIN_CUENTAS;
  // Splits the list by the direction of the difference, so a shortage can't be given an account
  // meant for a surplus.
  const cuentas = (tipo: string) => ajustes.filter((cuenta) => cuenta.tipo === tipo);
  // Both accounts hang on the same switch, so they are enabled and disabled together and show the
  // same hint.
  const segun = {
    activa: control.contabilizarDiferencias,
    sinActivar: "Activa contabilizar faltantes y sobrantes",
  };
  return (
    <>
      <Opcion
        control={control}
        cambiar={cambiar}
        opcion="contabilizarDiferencias"
        etiqueta="Contabilizar faltantes y sobrantes"
      />
      <CuentaSegun
        {...segun}
        etiqueta="Cuenta de gasto por faltantes"
        cuentas={cuentas("FALTANTE")}
        value={control.cuentaFaltante}
        onValueChange={(cuentaFaltante) => cambiar({ cuentaFaltante })}
      />
      <CuentaSegun
        {...segun}
        etiqueta="Cuenta de ingreso por sobrantes"
        cuentas={cuentas("SOBRANTE")}
        value={control.cuentaSobrante}
        onValueChange={(cuentaSobrante) => cambiar({ cuentaSobrante })}
      />
    </>
  );
}

/** An account that counts only while its option is on. It is kept while it is off. */
function CuentaSegun({
  activa,
  sinActivar,
  etiqueta,
  cuentas,
  value,
  onValueChange,
}: {
  activa: boolean;
  sinActivar: string;
  etiqueta: string;
  cuentas: readonly CuentaPos[];
  value: string;
  onValueChange: (codigo: string) => void;
}) {
  // While off, the field shows the empty option, whose label names the switch to turn on. The
  // stored code isn't touched: with account X chosen, switching off shows the hint and switching
  // on again shows X.
  return (
    <CampoSeleccion
      etiqueta={etiqueta}
      disabled={!activa}
      opciones={[
        { valor: "", etiqueta: activa ? "Seleccionar cuenta" : sinActivar },
        ...opcionesDeCuenta(cuentas),
      ]}
      value={activa ? value : ""}
      onValueChange={onValueChange}
    />
  );
}

/**
 * Caps adding alone: with 29 rows one more can be added, with 30 the button is disabled. A longer
 * stored list would still be shown in full.
 */
const DENOMINACIONES_MAXIMAS = 30;

function Denominaciones({ control, cambiar }: ParteDeControl) {
  // Rows are identified by position. `with`, `toSpliced` and the spread return new arrays, so the
  // draft's list is never altered in place: removing position 0 from 50, 20, 10 sends 20, 10. The
  // last remaining row can't be removed, so this form never empties the list.
  const { denominaciones } = control;
  return (
    <Bloque
      titulo="Billetes y monedas"
      nota="Valores en pesos utilizados para contar el efectivo de esta caja."
    >
      <div className={styles.denominaciones}>
        {denominaciones.map((valor, posicion) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a value is typed into its place
          <div key={posicion} className={styles.denominacion}>
            <span>Denominación {posicion + 1}</span>
            <CampoImporte
              data-control-size="compact"
              aria-label={`Valor de denominación ${posicion + 1}`}
              min={0.01}
              max={1_000_000}
              emptyZero
              value={valor}
              onValueChange={(nuevo) => cambiar({ denominaciones: denominaciones.with(posicion, nuevo) })}
            />
            <BotonAccion
              aria-label={`Eliminar denominación ${posicion + 1}`}
              disabled={denominaciones.length === 1}
              onClick={() => cambiar({ denominaciones: denominaciones.toSpliced(posicion, 1) })}
            >
              Quitar
            </BotonAccion>
          </div>
        ))}
      </div>
      <div>
        <BotonAccion
          disabled={denominaciones.length >= DENOMINACIONES_MAXIMAS}
          onClick={() => cambiar({ denominaciones: [...denominaciones, 0] })}
        >
          Añadir denominación
        </BotonAccion>
      </div>
    </Bloque>
  );
}
