/*
 * Dialog in which the payment of a sale is put together, checked and sent. A single payment object
 * in state holds the means, the amounts and the bank reference; the parts below receive it and
 * hand back a changed copy. The total comes from the valued sale, and the payment follows it
 * during rendering until the sale is blocked. Confirming checks the payment against the domain's
 * rules and then starts the register's operation. While open, the dialog also tells the counter
 * whether scanned products may still join.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { IMPORTE_MAXIMO } from "#domain/dinero";
import type { Caja } from "#domain/punto-venta/caja";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MEDIOS_POR_BANCO } from "#domain/punto-venta/medios";
import { revisarPago } from "#domain/punto-venta/pago";
import { RuleFailure } from "#domain/ruleFailure";
import { usePermissions } from "../../auth";
import { serverNow } from "../../data";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { AvisoDeCaja } from "../caja/Avisos";
import { configuracionDe, estaOcupada, turnoActual, ventaBloqueada } from "../caja/estado";
import { ejecutarOperacionCaja } from "../caja/flujo";
import { useMostrador, usePos } from "../caja/mostrador";
import { Cifra } from "../caja/operaciones/Cifra";
import { CasillaRequerida } from "../caja/operaciones/campos";
import { MarcoOperacion } from "../caja/operaciones/MarcoOperacion";
import { useListaDistinta, useSurtido, useVentaValorada } from "../catalogo/VentaContext";
import styles from "./cobro.module.css";
import {
  asignarImporteMixto,
  cambiarTotal,
  cuentasDePago,
  elegirMedioCobro,
  estaCompleto,
  type MedioCobro,
  mediosCobroPos,
  type PagoDeVenta,
  pagoParaEnviar,
} from "./pagoDeVenta";
import { impedimentoParaCobrar } from "./revisionCobro";
import { useMediosDeCobro } from "./useMediosDeCobro";
import { ventaParaEnviar } from "./ventaParaEnviar";

const SIN_TURNO = "El turno de esta caja se cerró. Abre la caja para cobrar: la venta se conserva.";

/** How the customer pays. The sale exists when the server has confirmed it. */
export function CobrarVenta({ caja }: { caja: Caja }) {
  const pos = usePos();
  const { has } = usePermissions();
  const { surtido, comprador } = useSurtido();
  const valorada = useVentaValorada();
  const { total } = valorada;
  const listaId = useMostrador(({ venta }) => venta.listaId);
  const distinta = useListaDistinta();
  // Stands beside the total only when no registered client is there to be named.
  const precios = distinta && `Precios: ${distinta.nombre}`;
  const bloqueada = useMostrador(ventaBloqueada);
  const habilitados = useMediosDeCobro();
  // Two lists are kept: `medios` are the choices in the header, made with the register's setting
  // for mixed payment, and `habilitados` are the means among which a mixed payment is split.
  const medios = mediosCobroPos(habilitados, configuracionDe(caja).pagos.mixto);
  // Worked out once, on opening: the first means on offer, or cash if there is none. A later
  // change of the total goes through `cambiarTotal` instead, so that the choice isn't lost.
  const [pago, setPago] = useState(() => elegirMedioCobro(medios[0]?.medio ?? "efectivo", total));
  /** From now on the offers stand still for this customer. */
  const [acordadaMs] = useState(serverNow);
  // While a sale is on its way its lines are settled.
  if (pago.total !== total && !bloqueada) setPago(cambiarTotal(pago, total));
  useLecturasEnCobro(pago, setPago);

  // A means can be switched off while the dialog is open. The chosen one then stays in the
  // payment, and confirming is barred until another is picked.
  const habilitado = medios.some(({ medio }) => medio === pago.medio);
  // An occupied register counts as one without an open shift and gets the same notice.
  const sinTurno = useMostrador((estado) => turnoActual(estado)?.estado !== "ABIERTA" || estaOcupada(estado));
  // Another till may sell the last one meanwhile, or a supervisor close the shift: nobody's card is charged in vain.
  const impedimento =
    !bloqueada &&
    ((sinTurno && SIN_TURNO) ||
      impedimentoParaCobrar(valorada, surtido, comprador, habilitados, { pagando: true }) ||
      (!habilitado && "Selecciona un medio de cobro habilitado."));

  // Checks the very object that is sent, so what passes the rules and what reaches the server
  // can't differ.
  function cobrar() {
    const enviado = pagoParaEnviar(pago);
    try {
      revisarPago(enviado, total, { caja, puede: has });
    } catch (negativa) {
      // A broken rule is an answer for the cashier, and the dialog stays open with what was
      // entered. Other errors are thrown on, so that a programming error isn't shown as advice.
      if (negativa instanceof RuleFailure) return showWarning(negativa.message);
      throw negativa;
    }
    // Two moments go along: opened at 09:59 and confirmed at 10:02, the sale carries the first as
    // agreed and the second as paid.
    void ejecutarOperacionCaja(pos, {
      accion: "VENDER",
      ...ventaParaEnviar(valorada, comprador, listaId),
      pago: enviado,
      acordadaMs,
      pagadaMs: serverNow(),
    });
  }

  // Choosing a means builds a new payment from means and total alone, so received cash or a
  // reference entered before is dropped. The cash part appears whenever some of the amount is
  // cash, in a mixed payment too; its key makes the field start afresh when the means changes.
  return (
    <MarcoOperacion
      titulo="Cobrar venta"
      confirmar={`Confirmar cobro · ${formatoDineroPos(total)}`}
      valida={!impedimento && estaCompleto(pago)}
      preguntaAlSalir={false}
      onConfirmar={cobrar}
      accionesCabecera={
        <Medios
          medios={medios}
          elegido={pago.medio}
          bloqueados={bloqueada}
          onElegir={(medio) => setPago(elegirMedioCobro(medio, total))}
        />
      }
    >
      {impedimento && <AvisoDeCaja rol="alert">{impedimento}</AvisoDeCaja>}
      {/* Client and list may still be those of the sale before, and the customer at the counter be another. */}
      <Cifra
        etiqueta="Total de la venta"
        detalle={comprador.registrado ? nombreALaVista(comprador.registrado) : precios}
        valor={formatoDineroPos(total)}
        tono="destacada"
      />
      {pago.medio === "mixto" && (
        <div className={styles.reparto}>
          {habilitados.map(({ medio, nombre }) => (
            <CampoImporte
              key={medio}
              etiqueta={nombre}
              value={pago[medio]}
              onValueChange={(importe) => setPago(asignarImporteMixto(pago, medio, importe))}
              min={0}
              max={total}
              emptyZero
            />
          ))}
        </div>
      )}
      {pago.medio === "mixto" && <Reparto pago={pago} />}
      {pago.efectivo > 0 && <Efectivo key={pago.medio} pago={pago} onChange={setPago} />}
      {cuentasDePago(pago).porBanco && <PagoPorBanco pago={pago} onChange={setPago} />}
    </MarcoOperacion>
  );
}

/** A scanned product joins a sale that is paid in cash. With other means the money may have moved already. */
function useLecturasEnCobro(pago: PagoDeVenta, setPago: (pago: PagoDeVenta) => void): void {
  const { mostrador } = usePos();
  // Reads the payment of the latest render without being a dependency of the effect. Otherwise
  // each key typed into an amount would take the registration away and set it up again.
  const pagoActual = useEffectEvent(() => pago);
  useEffect(() => {
    mostrador.cobro = {
      // A mixed payment is refused even if part of it is cash.
      admiteProductos: () => pagoActual().medio === "efectivo",
      recordar() {
        // Taken when `recordar` is called, not when the returned function runs: that one puts back
        // the payment as it was before whatever happened in between.
        const antes = pagoActual();
        return () => setPago(antes);
      },
    };
    // With the dialog closed, the counter must not go on asking a payment that is over.
    return () => {
      mostrador.cobro = null;
    };
  }, [mostrador, setPago]);
}

/**
 * Keeps no choice of its own: it marks what the dialog holds and reports a touch. All buttons are
 * disabled together while the sale is blocked.
 */
function Medios({
  medios,
  elegido,
  bloqueados,
  onElegir,
}: {
  medios: readonly { medio: MedioCobro; nombre: string }[];
  elegido: MedioCobro;
  bloqueados: boolean;
  onElegir: (medio: MedioCobro) => void;
}) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset in a dialog's header can't be laid out in a row
    <div className={styles.medios} role="group" aria-label="Medio de cobro">
      {medios.map(({ medio, nombre }) => (
        <BotonAccion
          key={medio}
          tono="verde"
          activo={medio === elegido}
          disabled={bloqueados}
          onClick={() => onElegir(medio)}
        >
          {nombre}
        </BotonAccion>
      ))}
    </div>
  );
}

/**
 * A part reports the whole payment, not just its field, so it must copy the rest along or the
 * other entries are lost.
 */
interface ParteDePago {
  pago: PagoDeVenta;
  onChange: (pago: PagoDeVenta) => void;
}

function Reparto({ pago }: { pago: PagoDeVenta }) {
  // The sign tells the case: -5000 left to distribute is shown as an excess of 5000, and 0 as the
  // finished sum.
  const { falta, repartido } = cuentasDePago(pago);
  if (falta === 0) return <Cifra etiqueta="Total distribuido" valor={formatoDineroPos(repartido)} anuncia />;
  return falta < 0 ? (
    <Cifra etiqueta="Exceso en la distribución" valor={formatoDineroPos(-falta)} tono="error" anuncia />
  ) : (
    <Cifra etiqueta="Pendiente de distribuir" valor={formatoDineroPos(falta)} anuncia />
  );
}

/**
 * The amount counts as proposed until the cashier edits it; from then on `contado` marks it as
 * really counted. A negative change such as -3000 is shown as 3000 still missing, never as change
 * to hand out.
 */
function Efectivo({ pago, onChange }: ParteDePago) {
  const { cambio } = cuentasDePago(pago);
  return (
    <>
      <CampoImporte
        etiqueta="Efectivo recibido"
        data-control-size="large"
        required
        propuesto={!pago.contado}
        value={pago.entregado}
        onValueChange={(entregado) => onChange({ ...pago, entregado, contado: true })}
        min={pago.efectivo}
        max={IMPORTE_MAXIMO}
      />
      {cambio < 0 ? (
        <Cifra etiqueta="Falta efectivo recibido" valor={formatoDineroPos(-cambio)} tono="error" anuncia />
      ) : (
        <Cifra etiqueta="Cambio a entregar" valor={formatoDineroPos(cambio)} tono="destacada" anuncia />
      )}
    </>
  );
}

/**
 * Joined once on loading, as alternatives in Spanish: two entries read "a o b".
 */
const COMPROBACIONES = new Intl.ListFormat("es", { type: "disjunction" }).format(
  MEDIOS_POR_BANCO.map(({ comprobacion }) => comprobacion),
);

/**
 * Editing the reference takes the tick away, because the check was made for the reference as it
 * stood. The order is therefore reference first, tick second.
 */
function PagoPorBanco({ pago, onChange }: ParteDePago) {
  return (
    <>
      <CampoTexto
        etiqueta="Referencia de pago confirmado"
        required
        minLength={3}
        maxLength={120}
        value={pago.referencia}
        onValueChange={(referencia) => onChange({ ...pago, referencia, verificado: false })}
      />
      <CasillaRequerida
        texto={`Verifiqué ${COMPROBACIONES}.`}
        marcada={pago.verificado}
        onChange={(verificado) => onChange({ ...pago, verificado })}
      />
    </>
  );
}
