/*
 * Edits the credit terms of one client as a local draft and sends them with the version of the
 * terms they are meant to replace. Typing changes only the draft; the prop, which follows the
 * stored terms, is looked at again when the draft is sent. What was sent last and how it ended
 * then decide which version goes along. A save runs through the ejecutar of the screen, which
 * closes the form after success and leaves the draft standing after a failure. The instalment list
 * keeps no state of its own and hands each change back as a whole new plan.
 */
import { useState } from "react";
import {
  CUOTAS_MAXIMAS,
  CUPO_MAXIMO,
  DIAS_DE_CREDITO_MAXIMOS,
  mismosTerminos,
} from "#domain/cartera/configuracionCredito";
import type { CreditoConfiguracion, CuotaPlan } from "#domain/clientes/cliente";
import { configurarCreditoCliente, leavesOutcomeOpen } from "../../services";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { bringFormIntoSight } from "../../ui/bringIntoSight";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { Formulario } from "../piezas/Formulario";
import styles from "./cupos.module.css";

/**
 * Limit, term and instalments of a client. It keeps what it was opened with: sales to him go on meanwhile, and what is
 * being typed must not turn back with each of them. The version it was opened with tells the server of a real conflict.
 * Whoever was told of one saves over what he sees by then.
 */
export function FormularioCupo({
  credito: actual,
  alCerrar,
}: {
  credito: CreditoConfiguracion;
  alCerrar: () => void;
}) {
  const { lugar, ocupado, ejecutar } = useMesa();
  // Without a setter this stays the first value of the prop for as long as the form is mounted.
  // Both the draft and the test for unsaved work start from this very object.
  const [abierto] = useState(actual);
  const [credito, setCredito] = useState(abierto);
  /** What was sent last, and whether the server has refused it. An unanswered one may be what stands there now. */
  const [enviado, setEnviado] = useState({ credito: abierto, rechazado: false });
  // Compared by identity: an untouched form still holds the opened object and counts as having no
  // unsaved work. Every edit makes a new object, so typing the old value back still counts as a
  // change.
  const leaveForm = useUnsavedWork(credito !== abierto && credito);
  const { habilitado, cupo, dias, planPagos } = credito;
  const cambiar = (cambios: Partial<CreditoConfiguracion>) => setCredito({ ...credito, ...cambios });

  // Switches between one due date and a plan. Turning the plan on starts with one instalment of
  // 100 % at the present term, so 30 days become a plan of 30 days and 100 %. Turning it off drops
  // the key altogether and keeps dias, which by then is the term of the last instalment.
  function alternarPlan() {
    const { planPagos: _plan, ...sinPlan } = credito;
    setCredito(planPagos ? sinPlan : { ...credito, planPagos: [{ dias, porcentaje: 100 }] });
  }

  async function enviar() {
    // The version opened with is the rule, so that a change by somebody else is noticed. The
    // current one is taken in two cases: the last attempt was refused, so the user has been told;
    // or the stored terms equal those sent last, so the change that stands there is his own.
    // Example: 150,000 is stored but the answer is lost; the next save of 160,000 finds 150,000 in
    // actual and builds on its version.
    const sobre = enviado.rechazado || mismosTerminos(enviado.credito, actual) ? actual : abierto;
    setEnviado({ credito, rechazado: false });
    try {
      await configurarCreditoCliente(lugar.clienteId, { ...credito, version: sobre.version });
    } catch (fallo) {
      // Only a failure that settles the outcome counts as a refusal. After a lost connection the
      // terms may have been stored, and the next save has to compare them with actual first.
      setEnviado({ credito, rechazado: !leavesOutcomeOpen(fallo) });
      // Thrown on so that ejecutar learns of the failure; swallowed here, it would pass for a
      // success and close the form.
      throw fallo;
    }
  }

  const guardar = () =>
    ejecutar({
      hacer: enviar,
      alLograr: () => {
        // Dropped before the form closes, so that what is read afterwards doesn't come from
        // portfolio data cached under the old terms.
        invalidarCacheCartera();
        alCerrar();
        showSuccess("Cupo y plazo guardados.");
      },
    });

  return (
    <div ref={bringFormIntoSight}>
      <Formulario
        etiqueta="Editar cupo y plazo"
        ocupado={ocupado}
        boton="Guardar cupo y plazo"
        alCancelar={() => leaveForm(alCerrar)}
        alEnviar={guardar}
        pie={
          planPagos && (
            <Cuotas
              plan={planPagos}
              ocupado={ocupado}
              // The term of the client is that of his last instalment.
              onChange={(plan) => cambiar({ planPagos: plan, dias: plan.at(-1)?.dias ?? dias })}
            />
          )
        }
      >
        <div className={styles.habilitar}>
          <CampoCasilla
            etiqueta="Habilitar ventas a crédito"
            value={habilitado}
            onValueChange={(activo) => cambiar({ habilitado: activo })}
          />
        </div>
        <CampoImporte
          etiqueta="Cupo en pesos *"
          required
          step={1}
          min={0}
          max={CUPO_MAXIMO}
          value={cupo}
          // Whoever gives a client his first limit means to sell him on credit.
          onValueChange={(valor) =>
            cambiar({ cupo: valor, habilitado: habilitado || (cupo === 0 && valor > 0) })
          }
        />
        <CampoImporte
          etiqueta="Plazo en días *"
          required
          step={1}
          min={habilitado && !planPagos ? 1 : 0}
          max={DIAS_DE_CREDITO_MAXIMOS}
          disabled={planPagos !== undefined}
          value={dias}
          onValueChange={(valor) => cambiar({ dias: valor })}
        />
        <div className={styles.alternarPlan}>
          <BotonAccion onClick={alternarPlan}>
            {planPagos ? "Usar un solo vencimiento" : "Configurar cuotas"}
          </BotonAccion>
        </div>
      </Formulario>
    </div>
  );
}

/**
 * Shows the plan it is given and reports each change as a new array. The parent takes the client's
 * term from the last entry, so order matters: removing the 60 from a plan of 30 and 60 days brings
 * the term back to 30.
 */
function Cuotas({
  plan,
  ocupado,
  onChange,
}: {
  plan: readonly CuotaPlan[];
  ocupado: boolean;
  onChange: (plan: CuotaPlan[]) => void;
}) {
  // Copies only the instalment at that place; the others keep their objects and their order.
  const cambiar = (lugar: number, cambios: Partial<CuotaPlan>) =>
    onChange(plan.map((cuota, i) => (i === lugar ? { ...cuota, ...cambios } : cuota)));
  // The new instalment falls 30 days after the last one, capped at the longest term allowed: after
  // 30 days comes 60. Its share starts at 0, below the 0.01 its field asks for, so the user has to
  // divide the percentages himself.
  const agregar = () =>
    onChange([
      ...plan,
      { dias: Math.min(DIAS_DE_CREDITO_MAXIMOS, (plan.at(-1)?.dias ?? 0) + 30), porcentaje: 0 },
    ]);
  return (
    <fieldset className={styles.cuotas} disabled={ocupado}>
      <ol>
        {plan.map(({ dias, porcentaje }, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an instalment is known by its place
          <li key={lugar}>
            <CampoImporte
              etiqueta={`Cuota ${lugar + 1} · días desde entrega`}
              required
              step={1}
              min={0}
              max={DIAS_DE_CREDITO_MAXIMOS}
              value={dias}
              onValueChange={(valor) => cambiar(lugar, { dias: valor })}
            />
            <CampoImporte
              etiqueta="Porcentaje"
              required
              min={0.01}
              max={100}
              value={porcentaje}
              onValueChange={(valor) => cambiar(lugar, { porcentaje: valor })}
            />
            <BotonAccion
              disabled={plan.length === 1}
              aria-label={`Quitar la cuota ${lugar + 1}`}
              onClick={() => onChange(plan.filter((_, i) => i !== lugar))}
            >
              Quitar
            </BotonAccion>
          </li>
        ))}
      </ol>
      <BotonAccion disabled={plan.length >= CUOTAS_MAXIMAS} onClick={agregar}>
        Añadir cuota
      </BotonAccion>
    </fieldset>
  );
}
