/*
 * Takes down how a client's payment is split among the means of payment, and turns it into
 * something that can be checked and sent. The fields hold no state: each edit hands the parent a
 * whole new value. One private test decides both whether the bank field shows and whether a bank
 * is demanded, so what is required is also on screen. Callers ask first what is missing, since
 * building the data for the server checks nothing.
 */
import { formatCopExacto } from "#domain/dinero";
import { motivoRecaudoInvalido, sumarRecaudo } from "#domain/entregas/recaudo";
import { type ImportesRecaudo, MEDIOS_DE_RECAUDO, porMedio, SIN_RECAUDO } from "#domain/tesoreria/medios";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import styles from "./pedidos.module.css";

/** What the office enters of a client's payment: an amount for each means, and where it went. */
export type Recibido = ImportesRecaudo & { banco: string };

export const NADA: Recibido = { ...SIN_RECAUDO, banco: "" };

interface Props {
  recibido: Recibido;
  alCambiar: (recibido: Recibido) => void;
}

export function DineroRecibido({ recibido, alCambiar }: Props) {
  return (
    <>
      <div className={styles.dos}>
        {MEDIOS_DE_RECAUDO.map(({ clave, nombre }) => (
          <CampoImporte
            key={clave}
            min={0}
            emptyZero
            placeholder="0"
            etiqueta={nombre}
            value={recibido[clave]}
            onValueChange={(valor) => alCambiar({ ...recibido, [clave]: valor })}
          />
        ))}
      </div>
      {pideBanco(recibido) && (
        <CampoTexto
          etiqueta="Banco *"
          value={recibido.banco}
          onValueChange={(banco) => alCambiar({ ...recibido, banco })}
        />
      )}
    </>
  );
}

function pideBanco(recibido: Recibido): boolean {
  // With 0 in the means that need a bank none is asked for, whatever was paid by the others.
  return MEDIOS_DE_RECAUDO.some((medio) => medio.pideBanco && recibido[medio.clave] > 0);
}

/** What is still missing before it can be sent; empty when nothing is. */
export function loQueFaltaRecibir(
  recibido: Recibido,
  acordado: { totalACobrar: number; aCredito: boolean },
): string {
  if (pideBanco(recibido) && recibido.banco.trim() === "") return "Indica el banco de la transferencia.";
  // The bank is looked at first, so one reason shows at a time. When the check of the sum gives no
  // reason, ?? turns that into the empty string.
  return motivoRecaudoInvalido(sumarRecaudo(recibido), acordado, { format: formatCopExacto }) ?? "";
}

/** As the server is told of it. */
export function recaudoEnviado(recibido: Recibido) {
  return { ...porMedio("monto", ({ clave }) => recibido[clave]), banco: recibido.banco.trim() };
}
