/*
 * Shows a client's approved, committed and available credit with its term, and opens the form that
 * changes it. The figures come from the client already on the device until the server's account
 * arrives and replaces them. The button that opens the form works only with that account, so
 * nobody edits from the provisional figures.
 */
import { useState } from "react";
import { creditoDeCliente, cupoAprobado, cupoDisponible } from "#domain/cartera/configuracionCredito";
import type { CarteraClientes } from "#domain/cartera/consultas";
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCopExacto } from "#domain/dinero";
import { usePermissions } from "../../auth";
import { BotonAccion } from "../../ui/toolbar";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Cifras } from "../piezas/Cifras";
import { FormularioCupo } from "./FormularioCupo";

/** The credit of one client, and the form that changes it. `cuenta` is what the server says, once it has answered. */
export function CupoCliente({ cuenta }: { cuenta: CarteraClientes["cliente"] | undefined }) {
  const { cliente, lugar, ocupado } = useMesa();
  const { has } = usePermissions();
  const [editando, setEditando] = useState(false);
  const credito = cuenta?.creditoConfiguracion ?? creditoDeCliente(cliente ?? {});
  // Only a missing value falls through: a 0 from the server stands, even if the client on the
  // device still shows an amount.
  const comprometido = cuenta?.creditoComprometido ?? cliente?.creditoComprometido ?? 0;
  // Approved and available are worked out from this one pair, so they agree with the committed
  // amount shown between them.
  const deHoy = { creditoConfiguracion: credito, creditoComprometido: comprometido };
  return (
    <Apartado
      superficie
      titulo={cliente ? nombreALaVista(cliente) : lugar.clienteId}
      acciones={
        has("contabilidad:gestionar_creditos") && (
          <BotonAccion activo={editando} disabled={ocupado || !cuenta} onClick={() => setEditando(!editando)}>
            Editar cupo y plazo
          </BotonAccion>
        )
      }
    >
      <Cifras
        cifras={[
          ["Cupo aprobado", formatCopExacto(cupoAprobado(deHoy))],
          ["Comprometido", formatCopExacto(comprometido)],
          ["Disponible", formatCopExacto(cupoDisponible(deHoy))],
          ["Plazo", `${credito.dias} días desde la entrega`],
        ]}
      />
      {editando && <FormularioCupo credito={credito} alCerrar={() => setEditando(false)} />}
    </Apartado>
  );
}
