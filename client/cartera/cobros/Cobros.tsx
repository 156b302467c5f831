import { useMesa } from "../mesa";
import { CobroGrupo } from "./CobroGrupo";
import { RecibosCobro } from "./RecibosCobro";

/** One payment over several invoices of a client, and the receipts of all such payments. */
export function Cobros() {
  const { lugar } = useMesa();
  const { clienteId, destino } = lugar;
  const promesaId = destino?.promesaId ?? "";
  return (
    <>
      <CobroGrupo key={`${clienteId}:${promesaId}`} clienteId={clienteId} promesaId={promesaId} />
      <RecibosCobro clienteId={clienteId} />
    </>
  );
}
