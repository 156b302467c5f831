/*
 * Shows a colour's code in a field of its own, which may hold half a code while `value` stays the
 * last whole colour. Typing and pasting go the same way: the text is normalized, and only a
 * complete colour is reported through `onChange`. When `value` changes, the field follows it; when
 * the field is left, it falls back to it. The two buttons show for a moment how the copying or
 * pasting went.
 */
import { Check, Clipboard, Copy } from "lucide-react";
import { useState } from "react";
import { normalizeHexColor } from "../color";
import { copyTextToClipboard, readClipboardText } from "./clipboard";
import styles from "./colorPickerFieldStyles.module.css";
import { useTouchMode } from "./useTouchMode";

type PasteStatus = "idle" | "pasted" | "invalid";

const PASTE_TEXTS: Record<PasteStatus, string> = { idle: "Pegar", pasted: "Pegado", invalid: "No válido" };

/** The colour as a code: typed and copied at a desk; on a phone copied and pasted, never typed. */
export function ColorCodeRow({ value, onChange }: { value: string; onChange: (color: string) => void }) {
  const touch = useTouchMode();
  const current = value.toUpperCase();
  const [code, setCode] = useState(current);
  const [shownValue, setShownValue] = useState(value);
  const [copied, setCopied] = useState(false);
  const [pasteStatus, setPasteStatus] = useState<PasteStatus>("idle");

  // Set while rendering, not in an effect, so the old code is never drawn beside the new colour.
  // The comparison keeps this from repeating without end.
  if (shownValue !== value) {
    setShownValue(value);
    setCode(current);
  }

  // "#A1B" stays in the field and reports nothing; "A1B2C3" reports "#a1b2c3", and the field gains
  // its "#" once that comes back as `value`.
  const type = (text: string) => {
    setCode(text.toUpperCase());
    const color = normalizeHexColor(text);
    if (color) onChange(color);
  };

  const copy = async () => {
    // If the copying fails, the button keeps its text and doesn't claim success.
    if (!(await copyTextToClipboard(current))) return;
    setCopied(true);
    setTimeout(() => setCopied(false), 1400);
  };

  // Text that is no colour leaves field and value as they were; only the button says so, and a
  // little longer than it tells of a success.
  const paste = async () => {
    const color = normalizeHexColor(await readClipboardText());
    if (color) type(color);
    setPasteStatus(color ? "pasted" : "invalid");
    setTimeout(() => setPasteStatus("idle"), color ? 1400 : 1600);
  };

  return (
    <div className={styles.codeRow}>
      <span className={styles.preview} />
      <label>
        <span className={styles.caption}>HEX</span>
        <input
          data-control-size="custom"
          value={code}
          maxLength={7}
          spellCheck={false}
          readOnly={touch}
          inputMode={touch ? "none" : undefined}
          onFocus={(event) => touch && event.target.blur()}
          onChange={(event) => type(event.target.value)}
          onBlur={() => setCode(current)}
        />
      </label>
      <button
        type="button"
        className={styles.copyButton}
        data-control-size="custom"
        aria-label="Copiar código del color"
        onClick={copy}
      >
        {copied ? <Check aria-hidden /> : <Copy aria-hidden />}
        {copied ? "Copiado" : "Copiar"}
      </button>
      {touch && (
        <button
          type="button"
          className={styles.pasteButton}
          data-control-size="custom"
          aria-label="Pegar código de color desde el portapapeles"
          onClick={paste}
        >
          {pasteStatus === "pasted" ? <Check aria-hidden /> : <Clipboard aria-hidden />}
          {PASTE_TEXTS[pasteStatus]}
        </button>
      )}
    </div>
  );
}
