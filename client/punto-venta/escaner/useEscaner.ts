import { useEffect, useEffectEvent } from "react";
import { comienzoDeLectura, comienzoDelEscaner, type Golpe, sigue, textoDesde, vaDeprisa } from "./lectura";
import { recordarFoco, seEscribeEn } from "./recordarFoco";

export interface Escaner {
  /** Whether a text is the whole code of one product. */
  esCodigo: (texto: string) => boolean;
  /** What besides the field changes while it is typed into. The answer puts it back. */
  recordar: () => (() => void) | undefined;
  alLeer: (codigo: string) => void;
}

interface GolpeDeshacible extends Golpe {
  /** Puts the page back to how it stood before. */
  deshacer: () => void;
}

/** Some scanners end with two keys for one Enter. */
const SEGUNDO_ENTER_MS = 100;

/**
 * Knows a scanner by its pace, wherever the cursor stands. It types like a keyboard, and nobody can tell before its Enter
 * who has typed: so the characters go into the field, and only then are they taken out again. Nobody else hears of that
 * Enter, which would send a form or press a button.
 */
export function useEscaner({ esCodigo, recordar, alLeer }: Escaner): void {
  const esDeProducto = useEffectEvent(esCodigo);
  const recordarResto = useEffectEvent(recordar);
  const leer = useEffectEvent(alLeer);

  useEffect(() => {
    let golpes: GolpeDeshacible[] = [];
    /** The character of the key that is pressed: the field tells of it once more. */
    let tecla = "";
    let leidoEn = Number.NEGATIVE_INFINITY;

    function anotar(texto: string, momento: number) {
      const ultimo = golpes.at(-1);
      if (ultimo && !sigue(ultimo, { momento })) golpes = [];
      const [foco, resto] = [recordarFoco(), recordarResto()];
      const deshacer = () => {
        foco();
        resto?.();
      };
      golpes.push({ texto, momento, suelto: !seEscribeEn(document.activeElement), deshacer });
    }

    function alPulsar(event: KeyboardEvent) {
      const { key, timeStamp, ctrlKey, altKey, metaKey, repeat, isComposing } = event;
      tecla = "";
      // A phone's keyboard tells what it types in the field only; modifiers belong to the key that follows.
      if (isComposing || SIN_NOMBRE.includes(key) || MODIFICADORES.includes(key)) return;
      if (key === "Enter" && !repeat) return alTerminar(event);
      leidoEn = Number.NEGATIVE_INFINITY;
      const escribe = key.length === 1 && !repeat && !metaKey && ctrlKey === altKey;
      if (!escribe) {
        golpes = [];
        return;
      }
      const ultimo = golpes.at(-1);
      const enCodigo = ultimo !== undefined && vaDeprisa(ultimo, { momento: timeStamp });
      // The blank within a code would press the button that has the focus.
      if (key === " " && enCodigo && event.target instanceof HTMLButtonElement) event.preventDefault();
      tecla = key;
      anotar(key, timeStamp);
    }

    function alTerminar(event: KeyboardEvent) {
      const desde = comienzoDeLectura(golpes, event.timeStamp, (texto) => esDeProducto(texto));
      const leidos = golpes;
      golpes = [];
      const repetido = leidos.length === 0 && event.timeStamp - leidoEn <= SEGUNDO_ENTER_MS;
      if (desde < 0 && !repetido) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      leidoEn = event.timeStamp;
      if (repetido) return;
      leidos[comienzoDelEscaner(leidos, desde)]?.deshacer();
      leer(textoDesde(leidos, desde));
    }

    /** Scanners built into phones put a code into the field by themselves, without keys. */
    function antesDeEscribir({ data, timeStamp }: InputEvent) {
      if (data && data !== tecla) anotar(data, timeStamp);
      tecla = "";
    }

    const escucha = new AbortController();
    const antesQueNadie = { capture: true, signal: escucha.signal };
    window.addEventListener("keydown", alPulsar, antesQueNadie);
    window.addEventListener("beforeinput", antesDeEscribir, antesQueNadie);
    return () => escucha.abort();
  }, []);
}

const SIN_NOMBRE = ["Unidentified", "Process"];
const MODIFICADORES = ["Shift", "CapsLock", "AltGraph", "Control", "Alt"];
