/*
 * Shows a button for each prepared set of map props and opens the map with the chosen one. The
 * name of the open set is the only state; closing sets it to null, which takes the map away.
 */
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { guardarArregloCacheado } from "../../data";
import { AlertDialogHost } from "../../ui/AlertDialogHost";
import { GlobalStyles } from "../../ui/styles/GlobalStyles";
import { BotonAccion } from "../../ui/toolbar";
import MapModal, { type MapModalProps } from "../MapModal";
import { CLIENTES } from "./clientes";

const [TIENDA] = CLIENTES;
/**
 * The keys are both the button labels and the values of the state. `onClose` is left out because
 * it needs the component's setter.
 */
const VISTAS: Record<string, Omit<MapModalProps, "onClose">> = {
  "Ver un cliente": { client: TIENDA },
  "Mover un cliente": { client: TIENDA, mode: "edit", onConfirm: (lat, lng) => console.info(lat, lng) },
  "Ruta del día": { client: TIENDA, mode: "route", clients: CLIENTES, routeAccentColor: "#2563eb" },
};

function Muestrario() {
  const [abierta, setAbierta] = useState<string | null>(null);
  const vista = abierta === null ? undefined : VISTAS[abierta];
  return (
    <main style={{ display: "flex", gap: 8, padding: 24 }}>
      {Object.keys(VISTAS).map((nombre) => (
        <BotonAccion key={nombre} onClick={() => setAbierta(nombre)}>
          {nombre}
        </BotonAccion>
      ))}
      {vista && <MapModal {...vista} onClose={() => setAbierta(null)} />}
    </main>
  );
}

/** The map with sample clients, without a server. Only the development build has this page. */
const root = document.getElementById("root");
if (root) {
  // Awaited before the first render, so the sample clients are stored by the time a map can open.
  // Spreading makes a plain array of the readonly tuple.
  await guardarArregloCacheado("app_cached_clientes_v1", [...CLIENTES]);
  createRoot(root).render(
    <>
      <GlobalStyles />
      <Muestrario />
      <AlertDialogHost />
    </>,
  );
}
