/*
 * Runs a registry lookup for a form and offers to fill in the names found. Each lookup takes a
 * number from a shared counter, and its answer counts only while that number is still the latest.
 * The hook doesn't watch the NIT itself: whoever changes it must call abandonar to drop a pending
 * answer.
 */
import { useEffect, useRef, useState } from "react";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { consultarRues, motivoRues, nombresRues, preguntaRues, type RegistroRues } from "./rues";

type Consulta = { estado: "libre" } | { estado: "ocupada" } | { estado: "hallada"; registro: RegistroRues };

const LIBRE: Consulta = { estado: "libre" };

/** Looks the typed identification up. A newer lookup or another NIT makes the answer on its way worthless. */
export function useConsultaRues(nit: string, cambiar: (cambio: Partial<FormularioCliente>) => void) {
  const [consulta, setConsulta] = useState(LIBRE);
  // A ref, because code resumed after an await must read the present number and not that of its
  // own render.
  const ultima = useRef(0);
  // Who has closed the form isn't asked about its client any more.
  useEffect(
    () => () => {
      // Unmounting outdates a pending lookup like a newer one would.
      ultima.current += 1;
    },
    [],
  );

  function abandonar() {
    ultima.current += 1;
    setConsulta(LIBRE);
  }

  async function aplicarConsultaRues() {
    const identificacion = nit.trim();
    // Leaves before the counter moves, so a lookup already on its way stays valid.
    if (identificacion === "") {
      return showWarning("Ingresa primero el NIT o la cédula que deseas consultar.");
    }
    ultima.current += 1;
    const numero = ultima.current;
    setConsulta({ estado: "ocupada" });
    try {
      const registro = await consultarRues(identificacion);
      if (numero !== ultima.current) return;
      if (!registro) {
        setConsulta(LIBRE);
        return showWarning(SIN_COINCIDENCIA);
      }
      setConsulta({ estado: "hallada", registro });
      // Nothing reaches the form until the user confirms, and then just the names do.
      const aplicar = () => {
        cambiar(nombresRues(registro));
        showSuccess("Datos públicos aplicados. Revísalos antes de guardar.");
      };
      showConfirm(preguntaRues(registro), aplicar, [], "Coincidencia encontrada en RUES");
    } catch (fallo) {
      // A late failure stays silent too, or it would free the state of a newer lookup.
      if (numero !== ultima.current) return;
      setConsulta(LIBRE);
      showError(motivoRues(fallo));
    }
  }

  return { consulta, abandonar, aplicarConsultaRues };
}

const SIN_COINCIDENCIA =
  "No encontramos una coincidencia en RUES. Esto no significa que el documento sea inválido; puedes continuar manualmente.";
