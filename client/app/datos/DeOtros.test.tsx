// @vitest-environment happy-dom
import { renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { GUARDADO_AQUI, purgeRuntimeCaches, scopedStorageKey } from "../../data";
import { reporteDineroPendiente } from "../../services/cartera/solicitudes";
import { loQueEsperaDeOtros } from "../../services/enEspera";
import { alertDialogRef } from "../../ui/notifier";
import { cambiar } from "../estado/raiz";
import { DeOtros } from "./DeOtros";

test("whoever takes over a phone hears whose orders wait there, and is told once", async () => {
  // Writes straight under the named person's key, so work can be left for several people without
  // each of them logging in.
  const guardar = (clave: string, usuario: string, valor: unknown) =>
    localStorage.setItem(scopedStorageKey(clave, undefined, usuario), JSON.stringify(valor));
  const { pedidos, noVentas, informes } = GUARDADO_AQUI;
  // The person in session has a draft waiting too, but his own work must not appear in the
  // warning.
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "luis" }));
  guardar(pedidos, "luis", { borradores: { propio: { porEnviar: {} } } });
  guardar(pedidos, "vera", { borradores: { suyo: { porEnviar: {} } } });
  // A draft whose `porEnviar` is null was only begun, so it doesn't count as waiting; nor do the
  // empty list and the empty object stored below for the same person.
  guardar(pedidos, "ana", { borradores: { empezado: { porEnviar: null } } });
  guardar(noVentas, "omar", [{ clienteId: "C1", requestId: "r" }]);
  guardar(noVentas, "ana", []);
  guardar(informes, "ana", {});
  guardar(informes, "mera", { V1: { texto: "Surtida", escritoEn: Date.now() } });
  const avisos: string[] = [];
  alertDialogRef.current = { show: (texto) => void avisos.push(texto), confirm: vi.fn() };
  const usuarios = [{ id: "vera", username: "vera", displayName: "Vera Ruiz" }];
  // Only one person is in the directory. The other names in the warning have to fall back to the
  // user name.
  cambiar("personas", { usuarios: usuarios as never, directorioListo: true });
  vi.useFakeTimers();
  // Mounts the hook, gives the postponed warning five seconds of fake time to appear, and
  // unmounts, like one short use of the app.
  const abrirUnRato = async () => {
    const { unmount } = renderHook(() => DeOtros());
    await vi.advanceTimersByTimeAsync(5000);
    unmount();
  };
  await abrirUnRato();
  // He goes home, and comes back the next day.
  purgeRuntimeCaches();
  // The purge stands for leaving, so the session is written again. The note of what was already
  // said has to outlive the purge, or a second warning would follow.
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "luis" }));
  await abrirUnRato();
  // Two openings, one warning: the list of those waiting was the same both times.
  expect(avisos).toEqual([expect.stringContaining("de Vera Ruiz, omar y mera por enviar")]);
  guardar(noVentas, "omar", []);
  guardar(informes, "mera", {});
  // Two people have nothing left and one has a second draft. The list now differs from the
  // remembered one, so a new warning is due, naming only her.
  guardar(pedidos, "vera", { borradores: { suyo: { porEnviar: {} }, otro: { porEnviar: {} } } });
  await abrirUnRato();
  expect(avisos.slice(1)).toEqual([expect.stringContaining("de Vera Ruiz por enviar")]);
});

test("whoever takes over a till hears whose sale waits there, although he has no list of people", async () => {
  sessionStorage.clear();
  localStorage.clear();
  sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "tomas" }));
  const clave = scopedStorageKey(GUARDADO_AQUI.ventaDeCaja, undefined, "caro");
  localStorage.setItem(clave, JSON.stringify({ cajero: "Carolina Mesa" }));
  // With the directory never ready, only the "POS" entry set below lets the check run. The name
  // must come from the `cajero` stored with the sale, since there is no list to look it up in.
  cambiar("personas", { usuarios: [], directorioListo: false });
  cambiar("sesion", {
    sesion: { user: "tomas", role: "admin" },
    accesoOperativo: { usuario: "tomas", destino: "POS" },
  });
  const avisos: string[] = [];
  alertDialogRef.current = { show: (texto) => void avisos.push(texto), confirm: vi.fn() };
  vi.useFakeTimers();
  renderHook(() => DeOtros());
  await vi.advanceTimersByTimeAsync(5000);
  expect(avisos).toEqual([
    expect.stringContaining("ventas, clientes, visitas o cobros de Carolina Mesa por enviar"),
  ]);
});

test("nobody takes over a phone without hearing whose money is still to be reported from it", async () => {
  sessionStorage.clear();
  localStorage.clear();
  // Changes only the session's user, and with it whose stored reports `keep` and `forget` act on.
  const entra = (user: string) => sessionStorage.setItem("app_session_secure_v1", JSON.stringify({ user }));
  const medio = { metodo: "EFECTIVO", banco: "", observacion: "" } as const;
  const reporte = { pedidoId: "P1", clienteId: "C1", importe: 20_000, ...medio, requestId: "dinero-1" };
  entra("vera");
  await reporteDineroPendiente.keep(reporte);
  purgeRuntimeCaches();
  entra("luis");
  // Each entry pairs the user with the number of things waiting: here one report.
  expect([...loQueEsperaDeOtros()]).toEqual([["vera", 1]]);
  // The answer to whoever had the phone before her takes nothing of hers away.
  entra("vera");
  // Same order and client but another `requestId`, so the kept report must survive; only the
  // matching id, used further down, removes it.
  await reporteDineroPendiente.forget({ ...reporte, requestId: "dinero-2" });
  entra("luis");
  expect([...loQueEsperaDeOtros()]).toEqual([["vera", 1]]);
  entra("vera");
  await reporteDineroPendiente.forget(reporte);
  entra("luis");
  expect([...loQueEsperaDeOtros()]).toEqual([]);
});
