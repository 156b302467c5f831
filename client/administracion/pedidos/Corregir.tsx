/*
 * Lets the office correct a delivered order and shows, before anything is sent, what the
 * correction would book. What is typed sits in one state object over a held copy of the order, and
 * the rest is derived again at each render: the lines give the amount to collect, that gives the
 * proposed payment, and together they form the correction. The same correction is tried out for
 * the preview and sent on saving, so the two agree. When a newer version of the order turns up,
 * saving stops until the user loads it.
 */
import { useMemo, useState } from "react";
import { cents, formatCopExacto } from "#domain/dinero";
import { decimalesDe } from "#domain/numero";
import {
  type Correccion,
  corregirEntrega,
  devuelveDinero,
  loQueSeAsienta,
  MOTIVO_MAXIMO,
  motivoParaNoCorregir,
  pagoPropuesto,
  porCobrarCorregido,
} from "#domain/pedidos/correccion";
import { esKit, seCorrige } from "#domain/pedidos/lineas";
import { esOtra, type LineaPorCorregir, lineasPorCorregir } from "#domain/pedidos/lineasPorCorregir";
import { loQueVuelveDe } from "#domain/pedidos/porDevolver";
import { motivoDeCobrarRegalo } from "#domain/pedidos/reparto";
import { claveSku } from "#domain/productos/producto";
import { RuleFailure, unlessForbidden } from "#domain/ruleFailure";
import { aMilisegundos } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { usePedidosDeCliente } from "../../clientes/usePedidosDeCliente";
import { type LocalOrder, usePedidosDelDispositivo } from "../../data/pedidos";
import { usePedidoAlDia } from "../../pedidos/usePedidoAlDia";
import { corregirPedido } from "../../services";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoCasilla } from "../../ui/fields/CampoCasilla";
import { CampoImporte } from "../../ui/fields/CampoImporte";
import { Aviso } from "../../ui/forms/Aviso";
import { DialogoFormulario } from "../../ui/forms/DialogoFormulario";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useIdDeEnvio } from "../useGuardado";
import { DineroRecibido, loQueFaltaRecibir, type Recibido, recaudoEnviado } from "./DineroRecibido";
import styles from "./pedidos.module.css";

interface Props {
  /** With its lines. */
  pedido: LocalOrder;
  alCerrar: () => void;
}

/** What the office has typed; what it hasn't is as the order was delivered and paid. */
interface Escrito {
  /**
   * Runs parallel to lineasPorCorregir(pedido), including the lines that can't be edited. Entries
   * are matched by position, so none may be dropped or reordered.
   */
  lineas: readonly Correccion["lineas"][number][];
  /**
   * Null until the money is touched; until then the payment is proposed afresh and follows the
   * lines. Once typed, it stays put when they change.
   */
  recibido: Recibido | null;
  /**
   * Just the tick box: an order on credit counts as owing whatever this says.
   */
  quedaDebiendo: boolean;
  motivo: string;
}

/** Puts right what a delivered order cost, how much of it stayed and how it was paid, and says what that books. */
export function Corregir({ pedido: elegido, alCerrar }: Props) {
  const { has } = usePermissions();
  /** As it is being corrected: what others change meanwhile doesn't move what is typed. */
  const [pedido, setPedido] = useState(elegido);
  const [escrito, setEscrito] = useState(() => sinEscribir(elegido));
  // Also keeps the notice of a changed order away while the dialog's own correction is under way.
  const [enviando, setEnviando] = useState(false);
  const alDia = usePedidoAlDia(elegido.id);
  const documentos = useDocumentosDe(elegido);
  const identificar = useIdDeEnvio();
  const cambiar = (cambio: Partial<Escrito>) => setEscrito((antes) => ({ ...antes, ...cambio }));

  const { facturaNum } = pedido;
  const aCredito = pedido.creditoUsar === true;
  const porCorregir = lineasPorCorregir(pedido);
  const { lineas, motivo } = escrito;
  const quedaDebiendo = aCredito || escrito.quedaDebiendo;
  // Null when no amount can be worked out from these lines. The amount and the check of the money
  // are then left out, and the reason comes from loQueResulta.
  const porCobrar = unlessForbidden(() => porCobrarCorregido(pedido, lineas));
  // Depends on the two values before it: ticking the box or changing a unit moves the proposal, as
  // long as nothing was typed.
  const recibido = escrito.recibido ?? pagoInicial(pedido, { porCobrar, quedaDebiendo });
  const correccion = { lineas, quedaDebiendo, recaudo: recaudoEnviado(recibido), motivo: motivo.trim() };
  // An untouched dialog isn't scolded: its impediment stays hidden until something is changed,
  // though the button is off already.
  const tocado = escrito.recibido !== null || escrito.quedaDebiendo || porCorregir.some(estaTocada);
  const { asientos, falta, porDevolver } = loQueResulta(pedido, correccion);
  const faltaBanco =
    porCobrar === null
      ? ""
      : loQueFaltaRecibir(recibido, { totalACobrar: porCobrar, aCredito: quedaDebiendo });
  // A refusal of the correction itself comes first; the money is mentioned only when that has
  // nothing to say.
  const impedimento = falta || faltaBanco;
  // Somebody may have voided it meanwhile.
  const yaNoSeCorrige = motivoParaNoCorregir(pedido) !== "";
  // Compares with the held copy, not with the prop. While sending it is off, since the newer
  // version may then be this very correction, arriving before its answer.
  const haCambiado = !enviando && alDia && aMilisegundos(alDia.updatedAt) > aMilisegundos(pedido.updatedAt);
  useUnsavedWork((tocado || motivo !== "") && escrito);

  // Called above its declaration, which works because it is hoisted and lineas has its value by
  // then. A place without a corrected line counts as untouched.
  function estaTocada(una: LineaPorCorregir, i: number): boolean {
    const corregida = lineas[i];
    return corregida !== undefined && esOtra(una, corregida);
  }

  // Copies only the line at that place; the others keep their values, and a change of price leaves
  // the units alone.
  function cambiarLinea(posicion: number, cambio: Partial<Correccion["lineas"][number]>) {
    cambiar({ lineas: lineas.map((linea, i) => (i === posicion ? { ...linea, ...cambio } : linea)) });
  }

  // Tells the form whether it was booked. On failure the typed values stay in state, so the same
  // correction can be sent again.
  async function guardar(): Promise<boolean> {
    setEnviando(true);
    try {
      // Sends the held order, against which the preview was worked out, and not the latest one.
      // The id is derived from the correction, so that a repeat after a lost answer goes out as
      // the same request.
      await corregirPedido(pedido, correccion, identificar(correccion).requestId);
      showSuccess(`Pedido ${facturaNum} corregido.`);
      return true;
    } catch (error) {
      showError(mensajeDeError(error));
      return false;
    } finally {
      setEnviando(false);
    }
  }

  // Lines and payment were typed against the old version and would mean something else on the new
  // one, so they start over: an order that went from 3 to 2 units opens at 2. The reason is only
  // text and is kept.
  function verComoQuedo(actual: LocalOrder) {
    setPedido(actual);
    setEscrito({ ...sinEscribir(actual), motivo });
  }

  const vueltas = loQueVuelveDeCada(porCorregir, documentos);
  const entregadas = lineas.map(({ unidades }) => ({ cantidadEntregada: unidades }));
  const regalo = motivoDeCobrarRegalo(pedido.items ?? [], entregadas);
  // These get no fields and are only named, but they still travel in the correction with the price
  // and units they had.
  const fijas = porCorregir.map(({ linea }) => linea).filter((linea) => !seCorrige(linea));
  return (
    <DialogoFormulario
      titulo="Corregir entrega"
      subtitulo={`${facturaNum || pedido.id} · ${pedido.clienteNombre}`}
      texto="Corregir"
      listo={impedimento === "" && motivo.trim() !== "" && !haCambiado}
      guardar={guardar}
      alCerrar={alCerrar}
    >
      {porCorregir.map((una, i) =>
        seCorrige(una.linea) ? (
          <CamposDeLinea
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place in the order.
            key={i}
            una={una}
            corregida={lineas[i] ?? comoEsta(una)}
            vuelve={vueltas[i] ?? []}
            conPrecio={has("pedidos:editar_precios")}
            alCambiar={(cambio) => cambiarLinea(i, cambio)}
          />
        ) : null,
      )}
      {fijas.length > 0 && (
        <p className={styles.nota}>
          Queda como está: {fijas.map(({ nombre, sku }) => nombre || sku).join(", ")}.
        </p>
      )}
      {regalo !== "" && <p className={styles.nota}>{regalo}</p>}
      {porCobrar !== null && (
        <p className={styles.nota}>
          Por cobrar: {formatCopExacto(porCobrar)}. {queSeEscribe({ aCredito, quedaDebiendo })}
        </p>
      )}
      <DineroRecibido recibido={recibido} alCambiar={(nuevo) => cambiar({ recibido: nuevo })} />
      {!aCredito && (
        <CampoCasilla
          etiqueta="Queda debiendo"
          value={quedaDebiendo}
          onValueChange={(marcada) => cambiar({ quedaDebiendo: marcada })}
        />
      )}
      <CampoArea
        etiqueta="Motivo *"
        rows={2}
        maxLength={MOTIVO_MAXIMO}
        value={motivo}
        onValueChange={(texto) => cambiar({ motivo: texto })}
      />
      {haCambiado ? (
        <Aviso>
          <p>El pedido cambió mientras lo corregías.</p>
          <BotonAccion onClick={() => verComoQuedo(alDia)}>Ver cómo quedó</BotonAccion>
        </Aviso>
      ) : impedimento === "" ? (
        <section className={styles.asientos} aria-label="Se va a registrar">
          <h3>Se va a registrar</h3>
          <ul>
            {asientos.map((frase) => (
              <li key={frase}>{frase}</li>
            ))}
          </ul>
          {porDevolver && (
            <p>
              Devuélvele ese dinero. Si lo deja para otra compra, no cambies el precio: regístrale un saldo a
              favor en Cartera.
            </p>
          )}
        </section>
      ) : (
        (tocado || yaNoSeCorrige) && <Aviso>{impedimento}</Aviso>
      )}
    </DialogoFormulario>
  );
}

/** The client's orders that take something of this one back. */
function useDocumentosDe({ id, clienteId = "" }: LocalOrder): readonly LocalOrder[] {
  const { pedidos } = usePedidosDelDispositivo();
  const { resultado } = usePedidosDeCliente(pedidos, [clienteId], {
    incompleto: "Los pedidos del cliente aún se están preparando.",
    fallo: "[Pedidos] No se pudieron leer las devoluciones del pedido:",
  });
  // Until the client's orders have been read, or if that fails without a result, the list is empty
  // and no returns are mentioned.
  return useMemo(
    () => (resultado?.pedidos ?? []).filter((otro) => otro.pedidoOrigenId === id),
    [resultado, id],
  );
}

/** What comes back of each line. Where a product stands on several, nobody reads of one return twice. */
function loQueVuelveDeCada(
  lineas: readonly LineaPorCorregir[],
  documentos: readonly LocalOrder[],
): (readonly string[])[] {
  // Shared by all lines: with rice on two of them and FV-2 returning 20, the first says so and the
  // second says nothing.
  const dichos = new Set<string>();
  // A line without components is treated as its own only component, so both kinds take the same
  // path. The result keeps one entry per line, empty or not, because the caller reads it by
  // position.
  return lineas.map(({ linea }) =>
    (linea.componentes ?? [linea]).flatMap(({ sku, nombre }) => {
      const clave = claveSku(sku);
      if (dichos.has(clave)) return [];
      dichos.add(clave);
      const vuelven = loQueVuelveDe(clave, documentos);
      // Nobody gives back a combo, but what was in it.
      return esKit(linea) ? vuelven.map((frase) => `${nombre || sku}: ${frase}`) : vuelven;
    }),
  );
}

function CamposDeLinea({
  una: { linea, facturadas },
  corregida,
  vuelve,
  conPrecio,
  alCambiar,
}: {
  una: LineaPorCorregir;
  /** What other orders take back of it: the client had got it all the same. */
  vuelve: readonly string[];
  corregida: Correccion["lineas"][number];
  conPrecio: boolean;
  /**
   * Gets only the field that changed; the caller merges it into the line.
   */
  alCambiar: (cambio: Partial<Correccion["lineas"][number]>) => void;
}) {
  const { nombre, sku } = linea;
  // The invoiced quantity decides how the received one is typed: if it has decimals the field
  // takes a weight with as many, otherwise whole units. It is also the ceiling, and a higher
  // number is adjusted to it.
  const decimales = decimalesDe(facturadas);
  return (
    <fieldset className={styles.linea}>
      <legend>{nombre || sku}</legend>
      <CampoImporte
        etiqueta="Precio"
        min={0}
        disabled={!conPrecio}
        // Of what was paid together a unit may have cost fractions of a cent.
        value={cents(corregida.precio)}
        onValueChange={(precio) => alCambiar({ precio })}
      />
      <CampoCantidad
        etiqueta="Recibió"
        nota={vuelve.length > 0 && vuelve.join(" · ")}
        decimales={decimales}
        esPeso={decimales > 0}
        fueraDeLimites="seAjusta"
        max={facturadas}
        value={corregida.unidades}
        onValueChange={(cuantas) => alCambiar({ unidades: cuantas })}
      />
    </fieldset>
  );
}

/**
 * The starting point against which a line counts as touched: each line equals what was delivered,
 * with no payment typed and no reason.
 */
function sinEscribir(pedido: LocalOrder): Escrito {
  const lineas = lineasPorCorregir(pedido).map(comoEsta);
  return { lineas, recibido: null, quedaDebiendo: false, motivo: "" };
}

/**
 * The price is the line's own, but the units are those of the entry around it, not the ones
 * written on the line.
 */
function comoEsta({ linea: { precio }, unidades }: LineaPorCorregir): Correccion["lineas"][number] {
  return { precio, unidades };
}

/**
 * Credit is asked first: such an order also has quedaDebiendo true, and the shorter text would
 * leave out where later payments are corrected.
 */
function queSeEscribe({ aCredito, quedaDebiendo }: { aCredito: boolean; quedaDebiendo: boolean }): string {
  if (aCredito) {
    return "Escribe lo que pagó el cliente al recibir. Lo que pagó después se corrige en Cartera, en sus abonos.";
  }
  return quedaDebiendo
    ? "Escribe lo que pagó el cliente; el resto lo queda debiendo."
    : "Escribe cómo lo pagó el cliente.";
}

/**
 * The proposal brings the amounts and the visit brings the bank. An order without a delivery
 * record, such as a voided one, gets an empty bank.
 */
function pagoInicial(pedido: LocalOrder, comoQueda: Parameters<typeof pagoPropuesto>[1]): Recibido {
  return { ...pagoPropuesto(pedido, comoQueda), banco: pedido.registroEntrega?.recaudo.banco ?? "" };
}

/** What the correction books; or why it can't be made as it stands. */
function loQueResulta(pedido: LocalOrder, correccion: Correccion) {
  // The domain refuses a correction by throwing, and this runs at each render, so a refusal has to
  // become text for the notice.
  try {
    const corregida = corregirEntrega(pedido, correccion);
    return {
      asientos: loQueSeAsienta(pedido, corregida),
      falta: "",
      porDevolver: devuelveDinero(corregida),
    };
  } catch (fallo) {
    // Only a broken rule is meant for the user. Anything else is a programming error and is thrown
    // on, not shown as a reason.
    if (fallo instanceof RuleFailure) return { asientos: [], falta: fallo.message, porDevolver: false };
    throw fallo;
  }
}
