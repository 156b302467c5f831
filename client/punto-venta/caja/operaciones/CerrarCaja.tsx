/*
 * Takes the count that ends a shift and sends it as a CERRAR operation. What is typed lives in the
 * component's state; from it and the shift, each render works out the expected cash, the
 * difference and whether an observation is required. The settings in force decide which fields are
 * drawn and which optional ones go into the request. Flujo then sends it, reports the outcome and
 * reloads the register. A second component takes the form's place when the shift is already
 * closed.
 */
import { useState } from "react";
import { cents, IMPORTE_MAXIMO } from "#domain/dinero";
import { CUENTA_UN_SUPERVISOR, cuentaSoloSupervisor } from "#domain/punto-venta/arqueo";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MEDIOS_POR_BANCO, type MedioDePago, type MedioPorBanco, porMedio } from "#domain/punto-venta/medios";
import { efectivoEsperado, type SesionCaja, sumarConteo } from "#domain/punto-venta/turno";
import { usePermissions } from "../../../auth";
import { Campo } from "../../../ui/fields/Campo";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { controlVigente } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { useMostrador, usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { ConteoDenominaciones, conteoVacio } from "./ConteoDenominaciones";
import { CampoEfectivo, CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** In place of the count when somebody else has closed the shift; one's own close is on its way for a moment longer. */
export function TurnoTerminado() {
  const confirmando = useMostrador((estado) => estado.confirmando);
  if (confirmando) return null;
  // The same title and button as the real form, but marked as not valid and with nothing to
  // confirm.
  return (
    <MarcoOperacion
      titulo="Arqueo y cierre"
      confirmar="Confirmar cierre"
      valida={false}
      onConfirmar={() => undefined}
    >
      <p className={styles.nota}>Este turno ya se cerró. Su arqueo está en el historial de la caja.</p>
    </MarcoOperacion>
  );
}

/** The count that ends a shift. */
export function CerrarCaja({ turno }: { turno: SesionCaja }) {
  const pos = usePos();
  const { has } = usePermissions();
  const control = useMostrador(controlVigente);
  // The empty list is made outside the selector: made inside, it would be a new array on each
  // call, which the store takes for a change.
  const cuentas = useMostrador((estado) => estado.registro?.cuentas) ?? [];
  // Null means that nothing has been typed yet, which differs from a drawer counted at 0.
  const [tecleado, setTecleado] = useState<number | null>(null);
  const [conteo, setConteo] = useState<readonly { valor: number; cantidad: number }[]>(() =>
    conteoVacio(control.denominaciones),
  );
  // A means without a key hasn't been entered. It is handed to its field as null, but compared and
  // sent as 0.
  const [verificado, setVerificado] = useState<{ [Medio in MedioPorBanco]?: number }>({});
  const [apertura, setApertura] = useState(turno.base ?? 0);
  // Sent with the close even when the settings hide its field; it is then the configured amount.
  const [base, setBase] = useState(control.baseConservar);
  const [paraRelevo, setParaRelevo] = useState(false);
  const [observacion, setObservacion] = useState("");

  const esperaSupervisor = cuentaSoloSupervisor(turno) && !has("pos:administrar");
  // Changing the opening base counts as a correction only with the supervisor's permission. If
  // 50,000 was recorded and 60,000 is typed, the expected cash is worked out again from 60,000 and
  // the new base goes into the request.
  const corrige = has("pos:administrar") && apertura !== turno.base;
  const esperado = efectivoEsperado(corrige ? { ...turno, base: apertura } : turno);
  const contado = control.conteoCierre ? sumarConteo(conteo) : (tecleado ?? 0);
  // A count by denomination counts as made from the start, even at 0. A typed one waits for a
  // value, or the whole expected amount would show as missing before anybody had counted.
  const haContado = control.conteoCierre || tecleado !== null;
  // Each means is compared with its own net, so two errors that cancel out are still noticed. A
  // net that may not be seen is taken as 0, so any other amount entered for it calls for an
  // observation.
  const descuadre =
    control.cuadreMedios &&
    MEDIOS_POR_BANCO.some((fila) => (verificado[fila.medio] ?? 0) !== (neto(turno, fila) ?? 0));
  // In a blind count the expected cash is undefined, so an observation is required whatever was
  // counted; this way the form gives no hint of a difference. Otherwise 195,000 counted against
  // 200,000 expected requires one, and so does a mismatch in a bank means.
  const debeExplicar = esperado === undefined || contado !== esperado || descuadre;
  // The account's name if its code is among those loaded, otherwise a general word, so the label
  // is never left blank by an unknown code.
  const destino = cuentas.find(({ codigo }) => codigo === control.cuentaEntrega)?.nombre ?? "tesorería";

  // The optional parts are left out when their setting is off, rather than sent empty. As no
  // register is named, flujo uses the chosen one, and turno has to be the shift of that register.
  function confirmar() {
    void ejecutarOperacionCaja(pos, {
      accion: "CERRAR",
      contado,
      observacion,
      paraRelevo,
      baseConservar: base,
      ...(control.cuadreMedios && {
        cuadres: porMedio(MEDIOS_POR_BANCO, "medio", ({ medio }) => verificado[medio] ?? 0),
      }),
      ...(control.conteoCierre && { conteo: [...conteo] }),
      ...(corrige && { base: apertura }),
    });
  }

  // The amount to hand over is what was counted less the base that stays: 300,000 less 100,000
  // gives 200,000. While the count is still below the base it shows 0 instead of a negative
  // amount.
  return (
    <MarcoOperacion
      titulo="Arqueo y cierre"
      confirmar="Confirmar cierre"
      valida={turno.estado !== "CIERRE_PENDIENTE" && !esperaSupervisor}
      // What was counted can't be sent any more.
      preguntaAlSalir={!esperaSupervisor}
      onConfirmar={confirmar}
    >
      {esperaSupervisor && (
        <p className={styles.nota} role="status">
          {CUENTA_UN_SUPERVISOR}
        </p>
      )}
      {esperado === undefined ? (
        <p className={styles.nota}>
          Arqueo ciego: registra el efectivo contado antes de conocer el resultado.
        </p>
      ) : (
        <Cifra etiqueta="Efectivo esperado" valor={formatoDineroPos(esperado)} />
      )}
      {control.conteoCierre ? (
        <ConteoDenominaciones conteo={conteo} onChange={setConteo} />
      ) : (
        <CampoEfectivo etiqueta="Efectivo contado" value={tecleado} onValueChange={setTecleado} />
      )}
      {esperado !== undefined && haContado && (
        <Cifra
          etiqueta="Diferencia"
          valor={formatoDineroPos(cents(contado - esperado))}
          tono={contado === esperado ? "neutro" : "error"}
          anuncia
        />
      )}
      {has("pos:administrar") && (
        // Below the count, which is typed first.
        <Campo
          etiqueta="Base con la que abrió"
          nota="Corrígela si al abrir se escribió otra: el efectivo esperado sale de ella."
        >
          {(campo) => (
            <CampoImporte
              {...campo}
              data-control-size="standard"
              required
              value={apertura}
              onValueChange={setApertura}
              min={0}
              max={IMPORTE_MAXIMO}
            />
          )}
        </Campo>
      )}
      {control.cuadreMedios &&
        MEDIOS_POR_BANCO.map((fila) => (
          <MedioVerificado
            key={fila.medio}
            etiqueta={fila.verificado}
            registrado={neto(turno, fila)}
            valor={verificado[fila.medio] ?? null}
            onChange={(importe) => setVerificado({ ...verificado, [fila.medio]: importe })}
          />
        ))}
      {control.entregaCierre && (
        <>
          <Campo etiqueta="Base que permanece en caja">
            {(campo) => (
              <CampoImporte
                {...campo}
                data-control-size="standard"
                required
                propuesto
                value={base}
                onValueChange={setBase}
                min={0}
                max={contado}
              />
            )}
          </Campo>
          <Cifra
            etiqueta={`Entrega a ${destino}`}
            valor={formatoDineroPos(Math.max(0, cents(contado - base)))}
            anuncia
          />
        </>
      )}
      {control.relevo && (
        <CampoSeleccion
          etiqueta="Al terminar el cierre"
          opciones={[
            { valor: "FINAL", etiqueta: "Dejar la caja cerrada" },
            { valor: "RELEVO", etiqueta: "Entregar turno a otro cajero" },
          ]}
          value={paraRelevo ? "RELEVO" : "FINAL"}
          onValueChange={(elegido) => setParaRelevo(elegido === "RELEVO")}
        />
      )}
      <CampoMotivo
        etiqueta="Observación del arqueo"
        requerido={debeExplicar}
        value={observacion}
        onValueChange={setObservacion}
      />
    </MarcoOperacion>
  );
}

/** What a means took in less what it gave back; undefined where that may not be seen. */
function neto(turno: SesionCaja, { medio, devoluciones: campo }: MedioDePago): number | undefined {
  // The row names two fields of the shift, one for sales and one for returns, so the same code
  // serves each means.
  const { [medio]: ventas, [campo]: devoluciones } = turno;
  // One hidden side hides the result, since taking it as 0 would show a wrong net. With both
  // known, 80,000 sold and 5,000 returned gives 75,000.
  return ventas === undefined || devoluciones === undefined ? undefined : cents(ventas - devoluciones);
}

/**
 * One row of the check against the bank. The parent holds the amount, and this only draws it and
 * passes changes up.
 */
function MedioVerificado({
  etiqueta,
  registrado,
  valor,
  onChange,
}: {
  etiqueta: string;
  /**
   * When undefined, the note with the recorded net is left out.
   */
  registrado: number | undefined;
  valor: number | null;
  onChange: (valor: number) => void;
}) {
  // The lower limit is negative because returns can exceed sales within a shift: 20,000 sold and
  // 50,000 returned makes a net of -30,000, which must be possible to enter.
  return (
    <Campo
      etiqueta={etiqueta}
      nota={registrado !== undefined && `Registrado neto: ${formatoDineroPos(registrado)}`}
    >
      {(campo) => (
        <CampoImporte
          {...campo}
          data-control-size="standard"
          required
          emptyZero={valor === null}
          value={valor ?? 0}
          onValueChange={onChange}
          min={-IMPORTE_MAXIMO}
          max={IMPORTE_MAXIMO}
        />
      )}
    </Campo>
  );
}
