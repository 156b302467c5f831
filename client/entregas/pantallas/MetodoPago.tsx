import { CircleAlert, CircleCheck, CreditCard, type LucideIcon, Smartphone } from "lucide-react";
import { cuentasRecibenRecaudo, sumarRecaudo } from "#domain/entregas/recaudo";
import type { CuentasTesoreria } from "../../services";
import { importe } from "../importe";
import {
  type Cobro,
  cobroInvalido,
  type ImporteTecleado,
  importesDeCobro,
  leerImporte,
} from "../panel/cobro";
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
              <CampoImporte
                nombre="Monto efectivo"
                valor={cobro.efectivoIngresado}
                onChange={(efectivoIngresado) =>
                  panel.despachar({ tipo: "cobroCambiado", cambio: { efectivoIngresado } })
                }
              />
            )}
            {pagoTransferenciaActivo && (
              <CampoImporte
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

function CampoImporte({
  nombre,
  valor,
  onChange,
}: {
  nombre: string;
  valor: ImporteTecleado;
  onChange: (valor: ImporteTecleado) => void;
}) {
  return (
    <label>
      {nombre}
      <span className={styles.importe}>
        <input
          type="number"
          inputMode="numeric"
          min={0}
          data-control-size="standard"
          value={valor}
          onFocus={({ target }) => target.select()}
          onChange={({ target }) => onChange(leerImporte(target.value))}
        />
      </span>
    </label>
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
