import { useEffect, useState } from "react";
import { pageSettings } from "../../base/pageSettings";
import {
  backendAuth,
  backendDb,
  configureAuthPersistence,
  getRuntimeMode,
  isDemoBackendConfigured,
  type RuntimeMode,
  savePendingLoginSelection,
  setRuntimeMode,
  takePendingLoginSelection,
} from "../../data";
import { showError } from "../../ui/notifier";
import { getDistributionTargetRole } from "../rol/distributionTarget";
import { cacheRole } from "../rol/roleCache";
import { findUserProfile, getUserProfile, saveUserProfile } from "../usersDirectory";
import { BrandHeader } from "./BrandHeader";
import { CredentialsPanel } from "./CredentialsPanel";
import styles from "./login.module.css";
import { DEMO_COLOR, DEMO_TILE, getRoleMeta, OFFICE_TILE } from "./loginRoles";
import { type OnLogin, signIn } from "./signIn";
import { TileGrid } from "./TileGrid";

export interface LoginScreenProps {
  /** The brand above the tiles, and above the credentials. Narrow windows write its name instead. */
  logoSrc: string;
  loginLogoSrc: string;
  isMobile: boolean;
  onLogin: OnLogin;
  /** Told which tile is chosen, so that its module can be loaded while the password is typed. */
  onPrepareRole?: (tile: string) => void;
}

interface Choice {
  /** Empty: the tiles are shown. */
  tile: string;
  demoFlow: boolean;
}

/** What people see while nobody is signed in: who they are here, then their name and password. */
export function LoginScreen({ logoSrc, loginLogoSrc, isMobile, onLogin, onPrepareRole }: LoginScreenProps) {
  const target = getDistributionTargetRole();
  const [{ tile, demoFlow }, setChoice] = useState(() => firstChoice(target));
  const [busy, setBusy] = useState(false);
  const [progress, setProgress] = useState(0);

  useEffect(() => {
    if (tile !== "") onPrepareRole?.(tile);
  }, [tile, onPrepareRole]);

  function chooseTile(chosen: string) {
    if (chosen !== DEMO_TILE) return goTo("production", { tile: chosen, demoFlow: false });
    if (!isDemoBackendConfigured()) return showError("El modo demo aun no esta configurado.");
    goTo("demo", { tile: OFFICE_TILE, demoFlow: true });
  }

  /** The company is chosen when the page is loaded, so another one means loading it again. */
  function goTo(mode: RuntimeMode, choice: Choice) {
    if (!setRuntimeMode(mode)) return setChoice(choice);
    savePendingLoginSelection({ mode, role: choice.tile, demoFlow: choice.demoFlow });
    window.showSplash?.();
    window.location.reload();
  }

  async function enter(credentials: { username: string; password: string; remember: boolean }) {
    if (busy) return;
    setBusy(true);
    const result = await signIn(
      { ...credentials, tile },
      {
        loginDomain: pageSettings.loginDomain,
        auth: backendAuth,
        documents: backendDb,
        configureAuthPersistence,
        getUserProfile,
        findUserProfile,
        saveUserProfile,
        cacheRole,
        onLogin,
        reportProgress: (percent) =>
          setProgress((shown) => Math.max(shown, Math.min(100, Math.max(0, percent)))),
      },
    );
    // Once the session is open this screen is about to go: it stays as it is until then.
    if (result.opened) return;
    setBusy(false);
    setProgress(0);
    showError(result.message);
  }

  const accent = demoFlow ? DEMO_COLOR : getRoleMeta(tile).color;
  return (
    <main className={styles.screen} style={{ "--accent": accent }}>
      <div className={styles.backdrop} aria-hidden />
      <BrandHeader
        isMobile={isMobile}
        logoSrc={tile === "" ? logoSrc : loginLogoSrc}
        withTagline={tile === ""}
        progress={busy ? progress : undefined}
      />
      {tile === "" ? (
        <TileGrid onChoose={chooseTile} />
      ) : (
        <CredentialsPanel
          tile={tile}
          demoFlow={demoFlow}
          hasFixedRole={target !== undefined}
          busy={busy}
          onEnter={enter}
          onChangeTile={(chosen) => setChoice({ tile: chosen, demoFlow })}
          onBack={() => goTo("production", { tile: "", demoFlow: false })}
        />
      )}
      <footer className={styles.footer}>© {new Date().getFullYear()} Talvo One</footer>
    </main>
  );
}

function firstChoice(target: string | undefined): Choice {
  const inDemo = getRuntimeMode() === "demo";
  if (target) return { tile: target, demoFlow: inDemo };
  const pending = takePendingLoginSelection();
  if (!pending?.role) return { tile: "", demoFlow: inDemo };
  return { tile: pending.role, demoFlow: pending.demoFlow || pending.mode === "demo" };
}
