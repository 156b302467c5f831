import { vi } from "vitest";
import { MENSAJES } from "#domain/configuracion/mensajes";
import { cambiar, reiniciarRaiz } from "../app/estado/raiz";
import { STORED_SESSION_KEY } from "../data/dispositivo/scopedStorage";
import { alertDialogRef, setMessageOverrides } from "../ui/notifier";
import { fake, resetFake } from "./fakeSession";

let ahora = Date.parse("2026-03-10T15:00:00Z");

/**
 * The root with Ana of the office at work, over the fake backend. Answers what she is told, in order; she confirms
 * whatever she is asked. For tests with a page and timers of their own.
 */
export function abrirOficina(): string[] {
  resetFake();
  fake.documents.auth_users = { [fake.uid]: { userId: "ana" } };
  localStorage.clear();
  sessionStorage.clear();
  // Successes within a second of each other are told once.
  ahora += 60_000;
  vi.setSystemTime(ahora);
  const sesion = { user: "ana", role: "admin", roleId: "administrador", displayName: "Ana Ruiz" } as const;
  sessionStorage.setItem(STORED_SESSION_KEY, JSON.stringify(sesion));
  reiniciarRaiz();
  cambiar("sesion", { sesion });
  setMessageOverrides(MENSAJES);

  const avisos: string[] = [];
  alertDialogRef.current = {
    show: (texto, tipo) => avisos.push(`${tipo}: ${texto}`),
    confirm(texto, alConfirmar) {
      avisos.push(`¿?: ${texto}`);
      alConfirmar?.();
    },
  };
  return avisos;
}
