import { useEffect } from "react";
import { sumarRecaudo } from "#domain/entregas/recaudo";
import { avisoPedidoFuera } from "#domain/entregas/registroRecibido";
import { showConfirm } from "../ui/notifier";
import { onceFree } from "../ui/onceFree";
import { importesDeCobro } from "./panel/cobro";
import { leerCobrosGuardados, olvidarCobrosGuardados } from "./panel/cobrosGuardados";

/** The money that somebody has taken at the doors and not finalised, where he no longer delivers: only he knows of it. */
export function EntregasDeAntes({ entregadorId }: { entregadorId: string }): null {
  useEffect(() => {
    const avisos = leerCobrosGuardados(entregadorId).flatMap((cobro) => {
      const recibido = sumarRecaudo(importesDeCobro(cobro));
      return recibido > 0 ? avisoPedidoFuera(cobro.pedidoEnEntrega, recibido) : [];
    });
    if (avisos.length === 0) return;
    return onceFree(() =>
      showConfirm(
        [...avisos, "Confirma cuando la oficina lo sepa: se borra de este dispositivo."].join("\n\n"),
        () => olvidarCobrosGuardados(entregadorId),
        [],
        "Entregas sin finalizar",
      ),
    );
  }, [entregadorId]);
  return null;
}
