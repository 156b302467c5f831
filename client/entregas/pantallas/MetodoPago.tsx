/*
 * Lets him pick the means of payment and type an amount for each, and tells whether the sum fits
 * what is due. The cobro prop is the single source: buttons and fields dispatch to the panel, and
 * sums and notices are worked out anew at each render. PAGO_EN_COBRO leads from a means to the two
 * fields of Cobro that hold it, its switch and its amount. Once there is money to receive, the
 * state of the company's accounts is reported below.
 */
import { CircleAlert, CircleCheck, CreditCard, type LucideIcon, Smartphone } from "lucide-react";
import { useId } from "react";
import { cuentasRecibenRecaudo, motivoRecaudoInvalido, sumarRecaudo } from "#domain/entregas/recaudo";
import { MEDIOS_DE_RECAUDO } from "#domain/tesoreria/medios";
import type { CuentasTesoreria } from "../../services";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { formatoNumero, importe } from "../importe";
import {
  type ClaveDeMedio,
  type Cobro,
  cobroInvalido,
  esACredito,
  importesDeCobro,
  PAGO_EN_COBRO,
  propuestaDe,
  totalDeCobro,
} from "../panel/cobro";
import { usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import styles from "./cobro.module.css";

/**
 * Keyed by ClaveDeMedio, so a new means won't compile until it has an icon.
 */
const ICONOS: Readonly<Record<ClaveDeMedio, LucideIcon>> = {
  efectivo: CreditCard,
  transferencia: Smartphone,
};

/** How the client pays: by one means, or some of each. */
export function MetodoPago({ cobro, cuentasRecaudo }: { cobro: Cobro; cuentasRecaudo: CuentasTesoreria }) {
  const { panel } = usePanel();
  // The amount fields follow the order of MEDIOS_DE_RECAUDO, not the order in which he switched
  // them on.
  const activos = MEDIOS_DE_RECAUDO.filter(({ clave }) => cobro[PAGO_EN_COBRO[clave].activo]);
  const recaudoIngresado = sumarRecaudo(importesDeCobro(cobro));
  // This check is also given the accounts, while motivo looks only at the sum and the terms. The
  // alert icon can therefore show without a motivo, and EstadoCuentas speaks for the accounts.
  const correcto = !cobroInvalido(cobro, cuentasRecaudo);
  // On credit the total is a ceiling for what is paid now; otherwise the sum must match it. With
  // 50,000 due, 20,000 passes on credit, and 500,000 is refused either way.
  const acordado = { totalACobrar: totalDeCobro(cobro), aCredito: esACredito(cobro) };
  const motivo = motivoRecaudoInvalido(recaudoIngresado, acordado, formatoNumero);
  return (
    <Tarjeta className={styles.pago}>
      <h2>Método de Pago</h2>
      {esACredito(cobro) && <p className={styles.nota}>Solo si el cliente paga algo ahora.</p>}
      <div className={styles.medios}>
        {MEDIOS_DE_RECAUDO.map(({ clave, nombre }) => (
          <BotonMedio
            key={clave}
            nombre={nombre}
            Icono={ICONOS[clave]}
            activo={cobro[PAGO_EN_COBRO[clave].activo]}
            onClick={() => panel.despachar({ tipo: "pagoAlternado", medio: clave })}
          />
        ))}
      </div>
      {activos.length > 0 && (
        <>
          <div className={styles.medios}>
            {activos.map(({ clave, nombre }) => (
              <Monto
                key={clave}
                nombre={`Monto ${nombre.toLowerCase()}`}
                valor={cobro[PAGO_EN_COBRO[clave].ingresado]}
                propuesto={propuestaDe(cobro, clave)}
                onChange={(importe) =>
                  panel.despachar({
                    tipo: "cobroCambiado",
                    cambio: { [PAGO_EN_COBRO[clave].ingresado]: importe },
                  })
                }
              />
            ))}
          </div>
          <p className={styles.recaudado} data-correcto={correcto}>
            {correcto ? (
              <CircleCheck size={20} aria-hidden="true" />
            ) : (
              <CircleAlert size={20} aria-hidden="true" />
            )}
            Recaudo ingresado: {importe(recaudoIngresado)}
          </p>
          {/* The way on is shut meanwhile: without a word he would press it in vain before his client. */}
          {motivo && <p className={styles.nota}>{motivo}</p>}
        </>
      )}
      {recaudoIngresado > 0 && <EstadoCuentas cobro={cobro} cuentasRecaudo={cuentasRecaudo} />}
    </Tarjeta>
  );
}

/**
 * A switch and not one choice among several: both means can be pressed at once, and aria-pressed
 * tells the state of each.
 */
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
  propuesto,
  onChange,
}: {
  nombre: string;
  valor: number;
  /**
   * The field counts as proposed whenever its amount equals this one, so the same figure typed by
   * hand is marked so too.
   */
  propuesto: number;
  /**
   * Gets no negative amounts: what is typed below 0 is raised to 0 first.
   */
  onChange: (valor: number) => void;
}) {
  // Ties the label to its own input when both means are open and two of these stand side by side.
  const id = useId();
  return (
    <div>
      <label htmlFor={id}>{nombre}</label>
      <span className={styles.importe}>
        <CampoImporte
          id={id}
          min={0}
          maxLength={15}
          data-control-size="standard"
          propuesto={valor === propuesto}
          value={valor}
          onValueChange={(tecleado) => onChange(Math.max(0, tecleado))}
        />
      </span>
    </div>
  );
}

/** Whether the company can receive these amounts now. */
function EstadoCuentas({ cobro, cuentasRecaudo }: { cobro: Cobro; cuentasRecaudo: CuentasTesoreria }) {
  const { cuentas, cargando, error, recargar } = cuentasRecaudo;
  // The order of the checks matters: the accounts are judged only after loading and failure are
  // ruled out, or the advice to activate them could show up before they have come.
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
  // Judged on the amounts by means, not on their sum, since the accounts for cash and for
  // transfers may differ in whether they can receive.
  if (cuentasRecibenRecaudo(cuentas, importesDeCobro(cobro))) return null;
  return (
    <p className={styles.cuentas} role="alert">
      Activa las cuentas generales Caja y Bancos en Contabilidad para recibir estos importes.
    </p>
  );
}
