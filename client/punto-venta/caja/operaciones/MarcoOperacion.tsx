import { type FormEvent, type ReactNode, useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { AdminModal } from "../../../ui/frames/AdminModal";
import { BotonAccion } from "../../../ui/toolbar";
import { useLeaveDialog, useUnsavedWork } from "../../../ui/unsavedWork";
import { enfocarBuscador } from "../../catalogo/useAccionesDeVenta";
import { OperacionPendiente, SinInternet } from "../Avisos";
import { cajaElegida, ventaBloqueada } from "../estado";
import { useMostrador, usePos } from "../mostrador";
import styles from "./operaciones.module.css";

interface Props {
  titulo: string;
  /** On the button that sends it. */
  confirmar: string;
  /** Whether what was entered can be sent; the browser checks the fields besides. */
  valida?: boolean;
  /** A payment is entered in a moment, a count isn't: it closes only after asking. */
  preguntaAlSalir?: boolean;
  onConfirmar: () => void;
  accionesCabecera?: ReactNode;
  otrasAcciones?: ReactNode;
  children: ReactNode;
}

/** The dialog in which every operation of a register is entered. What it asks for is the operation's own. */
export function MarcoOperacion({
  titulo,
  confirmar,
  valida = true,
  preguntaAlSalir = true,
  onConfirmar,
  accionesCabecera,
  otrasAcciones,
  children,
}: Props) {
  const { mostrador } = usePos();
  const nombre = useMostrador((estado) => cajaElegida(estado)?.nombre ?? "");
  const confirmando = useMostrador((estado) => estado.confirmando);
  const bloqueada = useMostrador(ventaBloqueada);
  const enLinea = useMostrador((estado) => estado.enLinea);
  const formulario = useRef<HTMLFormElement>(null);
  const id = useId();
  const [alAbrir, setAlAbrir] = useState("");
  const [escrito, setEscrito] = useState("");
  useUnsavedWork(preguntaAlSalir && !confirmando && escrito !== alAbrir && escrito);
  const dejar = useLeaveDialog();
  const cerrar = () => mostrador.despachar({ tipo: "operacionCerrada" });
  const cancelar = useEffectEvent(() => dejar(cerrar));

  useEffect(() => {
    const propuesto = loEscrito(formulario.current);
    setAlAbrir(propuesto);
    setEscrito(propuesto);
    enfocarPrimerCampo(formulario.current);
    return () => enfocarBuscador(mostrador);
  }, [mostrador]);

  useEffect(() => {
    const alPulsarTecla = ({ key, defaultPrevented }: KeyboardEvent) => {
      if (key === "Escape" && !defaultPrevented) cancelar();
    };
    window.addEventListener("keydown", alPulsarTecla);
    return () => window.removeEventListener("keydown", alPulsarTecla);
  }, []);

  function enviar(event: FormEvent) {
    event.preventDefault();
    if (valida && !bloqueada && enLinea) onConfirmar();
  }

  return (
    <AdminModal
      open
      onClose={cerrar}
      title={titulo}
      subtitle={nombre}
      headerActions={accionesCabecera}
      maxWidth="560px"
      useSheetMobile
      footer={
        <div className={styles.pie}>
          <BotonAccion disabled={confirmando} onClick={() => dejar(cerrar)}>
            Cancelar
          </BotonAccion>
          {otrasAcciones}
          <button
            type="submit"
            form={id}
            className={styles.confirmar}
            data-control-size="large"
            disabled={bloqueada || !enLinea || !valida}
          >
            {confirmando ? "Confirmando…" : confirmar}
          </button>
        </div>
      }
    >
      <div className={styles.campos}>
        <OperacionPendiente />
        <form
          id={id}
          ref={formulario}
          onSubmit={enviar}
          // With the field's own change: drawn before it, a list would have its old choice again.
          onChange={() => setEscrito(loEscrito(formulario.current))}
        >
          <fieldset className={styles.campos} disabled={bloqueada}>
            {children}
          </fieldset>
        </form>
        <SinInternet />
      </div>
    </AdminModal>
  );
}

/** All that stands in the fields, to be compared. */
function loEscrito(formulario: HTMLFormElement | null): string {
  const campos = formulario?.querySelectorAll<HTMLInputElement>("input, select, textarea") ?? [];
  return JSON.stringify([...campos].map(({ value, checked }) => [value, checked]));
}

/** With its text selected: what is typed takes the place of what was proposed. */
function enfocarPrimerCampo(formulario: HTMLFormElement | null): void {
  if (!window.matchMedia("(pointer: fine)").matches) return;
  const campo = formulario?.querySelector<HTMLElement>("input:not(:disabled), select, textarea");
  campo?.focus({ preventScroll: true });
  if (campo instanceof HTMLInputElement && campo.type === "text") campo.select();
}
