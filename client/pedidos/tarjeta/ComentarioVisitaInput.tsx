import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import styles from "./tarjeta.module.css";

interface Props {
  value: string;
  onChange: (texto: string) => void;
  disabled?: boolean;
  placeholder?: string;
  style?: CSSProperties;
}

const PAUSA_MS = 260;

/** A comment that is told in the pauses of typing: the order around it isn't drawn for every key. */
export function ComentarioVisitaInput({ value, onChange, disabled = false, placeholder, style }: Props) {
  const [texto, setTexto] = useState(value);
  const [recibido, setRecibido] = useState(value);
  const [escribiendo, setEscribiendo] = useState(false);
  const informado = useRef(value);
  if (value !== recibido) {
    setRecibido(value);
    if (!escribiendo) setTexto(value);
  }

  const informar = useEffectEvent(() => {
    if (texto === value || texto === informado.current) return;
    informado.current = texto;
    onChange(texto);
  });
  useEffect(() => {
    informado.current = value;
  }, [value]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change begins the pause anew
  useEffect(() => {
    const pausa = setTimeout(informar, PAUSA_MS);
    return () => clearTimeout(pausa);
  }, [texto, value]);
  // Whoever leaves the screen in the middle of a word has written it all the same.
  useEffect(() => () => informar(), []);

  return (
    <textarea
      className={styles.comentario}
      data-control-size="standard"
      aria-label="Comentarios"
      rows={2}
      style={style}
      value={texto}
      disabled={disabled}
      readOnly={disabled}
      placeholder={placeholder}
      onFocus={() => setEscribiendo(true)}
      onChange={({ target }) => setTexto(target.value)}
      onBlur={() => {
        setEscribiendo(false);
        informar();
      }}
    />
  );
}
