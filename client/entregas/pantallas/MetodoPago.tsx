import { CircleAlert, CircleCheck, CreditCard, type LucideIcon, Smartphone } from "lucide-react";
import { useId } from "react";
import { cuentasRecibenRecaudo, sumarRecaudo } from "#domain/entregas/recaudo";
import type { CuentasTesoreria } from "../../services";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { importe } from "../importe";
import { type Cobro, cobroInvalido, esACredito, importesDeCobro } from "../panel/cobro";
import { usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import styles from "./cobro.module.css";

/** How the client pays: in cash, by transfer, or some of each. */
export function MetodoPago({ cobro, cuentasRecaudo }: { cobro: Cobro; cuentasRecaudo: CuentasTesoreria }) {
  const { panel } = usePanel();
  const { pagoEfectivoActivo, pagoTransferenciaActivo } = cobro;
  const recaudoIngresado = sumarRecaudo(importesDeCobro(cobro));
  const correcto = !cobroInvalido(cobro, cuentasRecaudo);
  return (
    <Tarjeta className={styles.pago}>
      <h2>Método de Pago</h2>
      {esACredito(cobro) && <p className={styles.nota}>Solo si el cliente paga algo ahora.</p>}
      <div className={styles.medios}>
        <BotonMedio
          nombre="Efectivo"
          Icono={CreditCard}
          activo={pagoEfectivoActivo}
          onClick={() => panel.despachar({ tipo: "pagoAlternado", medio: "efectivo" })}
        />
        <BotonMedio
          nombre="Transferencia"
          Icono={Smartphone}
          activo={pagoTransferenciaActivo}
          onClick={() => panel.despachar({ tipo: "pagoAlternado", medio: "transferencia" })}
        />
      </div>
      {(pagoEfectivoActivo || pagoTransferenciaActivo) && (
        <>
          <div className={styles.medios}>
            {pagoEfectivoActivo && (
              <Monto
                nombre="Monto efectivo"
                valor={cobro.efectivoIngresado}
                onChange={(efectivoIngresado) =>
                  panel.despachar({ tipo: "cobroCambiado", cambio: { efectivoIngresado } })
                }
              />
            )}
            {pagoTransferenciaActivo && (
              <Monto
                nombre="Monto transferencia"
                valor={cobro.transferenciaIngresada}
                onChange={(transferenciaIngresada) =>
                  panel.despachar({ tipo: "cobroCambiado", cambio: { transferenciaIngresada } })
                }
              />
            )}
          </div>
          <p className={styles.recaudado} data-correcto={correcto}>
            {correcto ? (
              <CircleCheck size={20} aria-hidden="true" />
            ) : (
              <CircleAlert size={20} aria-hidden="true" />
            )}
            Recaudo ingresado: {importe(recaudoIngresado)}
          </p>
        </>
      )}
      {recaudoIngresado > 0 && <EstadoCuentas cobro={cobro} cuentasRecaudo={cuentasRecaudo} />}
    </Tarjeta>
  );
}

function BotonMedio({
  nombre,
  Icono,
  activo,
  onClick,
}: {
  nombre: string;
  Icono: LucideIcon;
  activo: boolean;
  onClick: () => void;
}) {
  return (
    <Boton className={styles.medio} aria-pressed={activo} onClick={onClick}>
      <Icono size={20} aria-hidden="true" />
      {nombre}
    </Boton>
  );
}

function Monto({
  nombre,
  valor,
  onChange,
}: {
  nombre: string;
  valor: number;
  onChange: (valor: number) => void;
}) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id}>{nombre}</label>
      <span className={styles.importe}>
        <CampoImporte
          id={id}
          step={1}
          min={0}
          maxLength={15}
          data-control-size="standard"
          value={valor}
          onFocus={({ target }) => target.select()}
          onValueChange={(tecleado) => onChange(Math.max(0, tecleado))}
        />
      </span>
    </div>
  );
}

/** Whether the company can receive these amounts now. */
function EstadoCuentas({ cobro, cuentasRecaudo }: { cobro: Cobro; cuentasRecaudo: CuentasTesoreria }) {
  const { cuentas, cargando, error, recargar } = cuentasRecaudo;
  if (cargando) {
    return (
      <p className={styles.cuentas} role="status">
        Verificando cuentas de recaudo…
      </p>
    );
  }
  if (error) {
    return (
      <p className={styles.cuentas} role="alert">
        {error}{" "}
        <Boton compacto onClick={recargar}>
          Reintentar
        </Boton>
      </p>
    );
  }
  if (cuentasRecibenRecaudo(cuentas, importesDeCobro(cobro))) return null;
  return (
    <p className={styles.cuentas} role="alert">
      Activa las cuentas generales Caja y Bancos en Contabilidad para recibir estos importes.
    </p>
  );
}
