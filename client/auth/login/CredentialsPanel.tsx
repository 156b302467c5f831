/*
 * Draws the form for name and password under the chosen tile, with a role selector in the demo.
 * What is typed stays in local state until submit passes it up through onEnter; the parent does
 * the signing in and answers through busy, which locks the buttons and the selector. The tile
 * belongs to the parent too, so choosing a demo role goes up and comes back as a prop. The rest
 * deals with phones: when to focus, what Enter does and where the page rests once the keyboard has
 * gone.
 */
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { resetViewScroll } from "../../ui/resetViewScroll";
import { useViewportBelow } from "../../ui/viewport";
import styles from "./login.module.css";
import { DEMO_TILE, getRoleMeta, LOGIN_ROLE_ICONS, LOGIN_ROLE_TILES } from "./loginRoles";

export interface CredentialsPanelProps {
  tile: string;
  demoFlow: boolean;
  /** The application is built for one role: there is no other to choose. */
  hasFixedRole: boolean;
  /**
   * True from the submit until the attempt is refused. After a success it stays true, because the
   * parent leaves the screen as it is until the application replaces it.
   */
  busy: boolean;
  /**
   * Receives the texts as typed, blanks included; trimming and the check for empty fields happen
   * in signIn.
   */
  onEnter: (credentials: { username: string; password: string; remember: boolean }) => void;
  onChangeTile: (tile: string) => void;
  onBack: () => void;
}

/**
 * The demo tile is an entrance and not a role, so it can't be picked as the role of a demo
 * account.
 */
const DEMO_ROLES = LOGIN_ROLE_TILES.filter(({ id }) => id !== DEMO_TILE);
/**
 * How long to wait after a field loses focus before looking at where the focus went.
 */
const KEYBOARD_LEAVES_MS = 100;
/** Where phones close the page by themselves, and there may be no network to sign in anew. */
const ON_THE_ROAD = ["vendedor", "mercaderista", "entregador"];

export function CredentialsPanel({
  tile,
  demoFlow,
  hasFixedRole,
  busy,
  onEnter,
  onChangeTile,
  onBack,
}: CredentialsPanelProps) {
  // These three live as long as the panel is mounted. A refused attempt keeps it mounted, so the
  // user corrects what he typed; going back to the tiles unmounts it, and the next tile starts
  // with empty fields.
  const [username, setUsername] = useState("");
  const [password, setPassword] = useState("");
  const [remember, setRemember] = useState(false);
  const usernameInput = useRef<HTMLInputElement>(null);
  const passwordInput = useRef<HTMLInputElement>(null);
  const narrow = useViewportBelow();
  const { label, icon } = getRoleMeta(tile);
  // In the demo the tile already names a role such as "administrativo", so its own icon would hide
  // that this is the demo.
  const Icon = LOGIN_ROLE_ICONS[demoFlow ? "PLAY_CIRCLE" : icon];

  // On a phone the keyboard would cover the panel before it was read.
  useEffect(() => {
    if (!narrow) usernameInput.current?.focus();
  }, [narrow]);

  // Without preventDefault the browser would submit the form itself and load the page anew.
  function submit(event: FormEvent) {
    event.preventDefault();
    // The disabled button doesn't cover a submit event that reaches the form in another way, so
    // busy is checked here as well.
    if (!busy) onEnter({ username, password, remember });
  }

  /** Enter goes on to the password: sending half a sign-in would only earn a complaint. */
  function goOn(event: KeyboardEvent) {
    // Other keys keep their effect. For Enter the default must be stopped, or the browser would
    // submit the form from the name field.
    if (event.key !== "Enter") return;
    event.preventDefault();
    passwordInput.current?.focus();
  }

  return (
    <form className={styles.panel} onSubmit={submit} noValidate>
      <span className={styles.panelIcon}>
        <Icon size={28} aria-hidden />
      </span>
      {demoFlow && <span className={styles.badge}>Modo demo</span>}
      <h2 className={styles.title}>{demoFlow ? "Ingreso Demo" : `Ingreso ${label}`}</h2>
      <p className={styles.hint}>
        {demoFlow ? "Ingresa con las credenciales del entorno demo" : "Ingresa tus credenciales"}
      </p>
      {demoFlow && !hasFixedRole && (
        <label className={styles.field}>
          <span className={styles.fieldName}>Rol de la cuenta demo</span>
          <select
            data-control-size="large"
            className={styles.input}
            value={tile}
            disabled={busy}
            onChange={(event) => onChangeTile(event.target.value)}
          >
            {DEMO_ROLES.map((role) => (
              <option key={role.id} value={role.id}>
                {role.label}
              </option>
            ))}
          </select>
        </label>
      )}
      <input
        ref={usernameInput}
        data-control-size="large"
        className={styles.input}
        type="text"
        name="username"
        placeholder="Usuario"
        aria-label="Usuario"
        autoComplete="username"
        autoCapitalize="none"
        spellCheck={false}
        enterKeyHint="next"
        value={username}
        onChange={(event) => setUsername(event.target.value)}
        onKeyDown={goOn}
        onBlur={settlePage}
      />
      <input
        ref={passwordInput}
        data-control-size="large"
        className={styles.input}
        type="password"
        name="password"
        placeholder="Contraseña"
        aria-label="Contraseña"
        autoComplete="current-password"
        enterKeyHint="go"
        value={password}
        onChange={(event) => setPassword(event.target.value)}
        onBlur={settlePage}
      />
      <label className={styles.remember}>
        <input
          type="checkbox"
          data-control-kind="selection"
          checked={remember}
          onChange={(event) => setRemember(event.target.checked)}
        />
        <span>
          Mantener sesión iniciada
          {ON_THE_ROAD.includes(tile) && <small>Así vuelves a entrar también sin señal</small>}
        </span>
      </label>
      <button type="submit" data-control-size="large" className={styles.enter} disabled={busy}>
        {busy ? "Verificando…" : "Entrar"}
      </button>
      {!hasFixedRole && (
        <button type="button" className={styles.back} disabled={busy} onClick={onBack}>
          {demoFlow ? "Salir de demo" : "Elegir otro rol"}
        </button>
      )}
    </form>
  );
}

/** A phone's keyboard pushes the page up and leaves it there, unless the next field keeps the keyboard open. */
function settlePage() {
  // While blur is being handled the next field doesn't have the focus yet, so the check is put
  // off. Going from name to password finds an input focused and leaves the scroll alone; tapping
  // an empty spot finds none and resets it.
  setTimeout(() => {
    if (!document.activeElement?.matches("input, textarea, select")) resetViewScroll();
  }, KEYBOARD_LEAVES_MS);
}
