/*
 * Puts together the credit and collections screen: a header with client search and section menu,
 * and beneath it the panel, the invoices and limits, or one client's credit balance. A single
 * reducer state, `camino`, holds the present place and the earlier ones. Children read the place
 * from the context and ask for moves through `ir`, which drops them while an operation runs or a
 * single invoice's payment awaits its answer. The same two pending payments that lock the moves
 * also decide where the screen opens.
 */
import { useEffect, useEffectEvent, useMemo, useReducer, useRef, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { usePermissions } from "../auth";
import { SelectorClienteBuscable } from "../clientes/selector/SelectorClienteBuscable";
import { leavesOutcomeOpen } from "../services";
import { mensajeErrorCartera } from "../services/cartera/errores";
import { precargarSaldoFavor, prepararCartera } from "../services/cartera/preparar";
import { subirRevisionCartera } from "../services/cartera/revision";
import { leerAbonoPendiente, leerCobroGrupoPendiente } from "../services/cartera/solicitudes";
import { useOperacion } from "../services/useOperacion";
import { useBackSteps } from "../ui/floating/useBackCloses";
import { AdminViewHeader } from "../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../ui/icons/moduleColors";
import { joinClasses } from "../ui/joinClasses";
import { Vacia } from "../ui/lists/Vacia";
import { MenuTexto } from "../ui/toolbar";
import { RangoFechaMenu } from "../ui/toolbar/dateMenus";
import { leave } from "../ui/unsavedWork";
import { useScrollPlace } from "../ui/useScrollPlace";
import styles from "./cartera.module.css";
import { AbonoFactura } from "./cobros/AbonoFactura";
import { FacturasYCupos } from "./FacturasYCupos";
import { andar, cobraFacturas, lugarInicial, type Paso } from "./lugar";
import { claveDeCliente, type MesaCartera, MesaCarteraContext } from "./mesa";
import { CarteraVistaPanel } from "./panel/CarteraVistaPanel";
import { usePeriodoResumen } from "./panel/periodo";
import { DineroPorConfirmarPanel } from "./saldos/DineroPorConfirmarPanel";
import { SaldoFavorCliente } from "./saldos/SaldoFavorCliente";
import { seccionesVisibles } from "./secciones";
import { useCreditosCambiantes } from "./useCreditosCambiantes";
import { usePendiente } from "./usePendiente";

interface Props extends Pick<MesaCartera, "clientes"> {
  adminUsers?: MesaCartera["adminUsers"];
  /** What hasn't come to this device yet. */
  porLlegar?: { clientes: boolean };
  /** Id or code of the one client that this is about; empty for all. */
  clienteFijoId?: string;
  /** Told while something is under way that must not be interrupted. */
  onOperacionChange?: (enCurso: boolean) => void;
}

/** Credit and collections: who owes what, who pays, and who may buy on credit. */
export default function CarteraClientesTab({ clienteFijoId = "", ...props }: Props) {
  // Blanks alone count as no fixed client: "  " becomes "", and the screen is about all of them.
  const fijo = clienteFijoId.trim();
  // As the key, another fixed client mounts a new `Cartera`. Its first place is worked out only on
  // mounting, so without the key the path and the search of the former client would stay.
  return <Cartera key={fijo} {...props} clienteFijoId={fijo} />;
}

/**
 * One array for the whole module: a `[]` written as the default in the parameters would be a new
 * reference on each render, and would look like a change to whatever compares it.
 */
const NADIE: MesaCartera["adminUsers"] = [];

function Cartera({
  clientes,
  adminUsers = NADIE,
  porLlegar,
  clienteFijoId,
  onOperacionChange,
}: Props & { clienteFijoId: string }) {
  const { has, ready, roleId } = usePermissions();
  const porId = useMemo(() => new Map(clientes.map((uno) => [claveDeCliente(uno), uno])), [clientes]);
  // The fixed client may be given by his code. A match gives the key that the rest of the screen
  // works with; without one, the text itself is taken as the key.
  const porCodigo = clienteFijoId && clientes.find(({ codigo = "" }) => codigo.trim() === clienteFijoId);
  const fijo = porCodigo ? claveDeCliente(porCodigo) : clienteFijoId;

  const [abonoPendiente, releerAbono] = usePendiente(() => leerAbonoPendiente(fijo));
  const [cobroPendiente, releerCobro] = usePendiente(() => leerCobroGrupoPendiente(fijo));
  // Both pending payments are read again before the failure is looked at, since the work may have
  // kept a request on the device or let go of one. The locks below depend on these two values.
  const { ocupado, ejecutar } = useOperacion(mensajeErrorCartera, (fallo) => {
    releerAbono();
    releerCobro();
    // What was refused went by something old on the screen. Without an answer reading anew would only fail as well.
    if (fallo !== undefined && !leavesOutcomeOpen(fallo)) subirRevisionCartera();
  });
  // The pending payments count here only for the place where the screen opens. This runs once;
  // when they change later the path stays as it is, and only `mover` alters it.
  const [camino, mover] = useReducer(andar, null, () => ({
    aqui: lugarInicial({ clienteFijoId: fijo, abono: abonoPendiente, cobro: cobroPendiente }),
    altura: { scrolled: 0 },
    anteriores: [],
  }));
  const pantalla = useRef<HTMLDivElement>(null);
  useScrollPlace(pantalla, camino.altura);
  const lugar = camino.aqui;
  const cliente = porId.get(lugar.clienteId);
  const [busqueda, buscar] = useBusquedaDeCabecera();
  const periodo = usePeriodoResumen();
  useCreditosCambiantes(clientes);

  const puedeVer = has("contabilidad:ver_cartera");
  const puedeSaldos = has("contabilidad:registrar_saldos_favor");
  const secciones = seccionesVisibles({ puedeVer, puedeSaldos, clienteFijo: fijo !== "" });
  // Without the right to see the portfolio the section is the credit balances, whatever the place
  // says. The context gets this value in place of `lugar.seccion`, so that the children don't show
  // a section the user has no right to.
  const seccion = puedeVer ? lugar.seccion : "SALDOS";
  const enPanel = ["RESUMEN", "COBROS", "GESTIONES"].includes(seccion);
  // A pending group payment holds the client only in the three panel sections: in COBROS he can't
  // be changed, in FACTURAS he can. A running operation or a pending payment on a single invoice
  // holds him everywhere.
  const clienteRetenido = ocupado || abonoPendiente !== null || (enPanel && cobroPendiente !== null);

  // Calls the newest `onOperacionChange` without being a dependency: a parent that passes another
  // function on each render doesn't set the effect off again.
  const avisar = useEffectEvent((enCurso: boolean) => onOperacionChange?.(enCurso));
  useEffect(() => {
    avisar(ocupado || (enPanel && cobroPendiente !== null));
    // Runs before each new report and on unmounting. Without it the parent would go on believing
    // that something is under way after the screen has gone.
    return () => avisar(false);
  }, [ocupado, enPanel, cobroPendiente]);

  // The time of the last change is a dependency of the effect that fetches the balance ahead, so a
  // balance that changes is fetched again though the client is the same.
  const saldoFavorUpdatedAt = cliente?.saldoFavorUpdatedAt ?? "";
  useEffect(() => {
    // Waits until the rights are known, and is left out for a fixed client. Nothing on the screen
    // waits for it.
    if (ready && puedeVer && !fijo) void prepararCartera(roleId, lugar.clienteId);
  }, [ready, puedeVer, fijo, roleId, lugar.clienteId]);
  useEffect(() => {
    if (!puedeSaldos || !lugar.clienteId) return;
    // The section asks again, and tells what is wrong then.
    precargarSaldoFavor(lugar.clienteId, saldoFavorUpdatedAt).catch(() => undefined);
  }, [puedeSaldos, lugar.clienteId, saldoFavorUpdatedAt]);

  // The way through which children and header move. The three steps that end a payment must be let
  // through first: they may come while it still counts as running or pending, and the check after
  // them would drop them, leaving the form open. They don't pass through `leave` either.
  function ir(paso: Paso) {
    if (paso.tipo === "terminarAbono" || paso.tipo === "abonoVerificado" || paso.tipo === "abonoRechazado") {
      return mover(paso);
    }
    // A move that is refused is dropped without a word; it isn't made up for when the lock opens.
    if (ocupado || abonoPendiente) return;
    // Clearing the search is a client step too, with an empty id, so it is held back in the same
    // way.
    if (paso.tipo === "cliente" && (clienteRetenido || fijo)) return;
    // On a fixed client's screen a destination has to be his own: with `fijo` "A", one for client
    // "B" leads nowhere.
    if (paso.tipo === "destino" && fijo && paso.destino.clienteId !== fijo) return;
    leave(() => mover(paso));
  }

  // Each earlier place is worth one step back. The step doesn't go through `ir`, so it checks the
  // running operation and the pending payment itself; under either of them the place stays.
  useBackSteps(camino.anteriores.length, () => {
    if (!ocupado && !abonoPendiente) leave(() => mover({ tipo: "volver" }));
  });

  // While the rights are still loading nothing is shown, for a refusal might prove wrong a moment
  // later. This return has to stay below the hooks, which must run in the same order on each
  // render.
  if (!puedeVer && !puedeSaldos) {
    return ready && <p className={styles.sinPermiso}>No tienes permiso para consultar la cartera.</p>;
  }
  return (
    <MesaCarteraContext
      value={{
        clientes,
        clientesPorLlegar: porLlegar?.clientes ?? false,
        adminUsers,
        clienteFijo: fijo !== "",
        lugar: { ...lugar, seccion },
        cliente,
        ir,
        ocupado,
        ejecutar,
        abonoPendiente,
        cobroPendiente,
      }}
    >
      <div
        ref={pantalla}
        className={joinClasses(styles.cartera, fijo && styles.enFactura)}
        style={{ "--view-accent": MODULE_ACCENT_COLORS.CARTERA }}
      >
        <AdminViewHeader
          mobileActionsBelow
          controlsOverflowVisible
          title="Cartera"
          subtitle={
            cliente && fijo ? nombreALaVista(cliente) : "Cupos, plazos por factura y cobros de clientes."
          }
          icon={<ModuleIcon name="CARTERA" />}
          color={MODULE_ACCENT_COLORS.CARTERA}
          actions={
            !fijo && (
              <SelectorClienteBuscable
                compacto
                clientes={clientes}
                value={lugar.clienteId}
                disabled={clienteRetenido}
                onSearchChange={buscar}
                onChange={(clienteId) => ir({ tipo: "cliente", clienteId })}
                onClear={() => ir({ tipo: "cliente", clienteId: "" })}
              />
            )
          }
          controles={
            <MenuTexto
              mantenerSeleccionVisibleEnMovil
              etiquetaAccesible="Secciones de cartera"
              tono="morado"
              opciones={secciones.map((una) => ({
                ...una,
                deshabilitada: ocupado || abonoPendiente !== null,
              }))}
              valorActivo={seccion}
              alSeleccionar={(id) => {
                // The menu hands back an id. It is looked up among the visible sections, so an id
                // that isn't there moves nothing.
                const elegida = secciones.find((una) => una.id === id);
                if (elegida) ir({ tipo: "seccion", seccion: elegida.id });
              }}
            >
              {seccion === "RESUMEN" && (
                <RangoFechaMenu
                  tono="violeta"
                  compacto
                  ariaLabel="Cambiar período de abonos"
                  start={periodo.desde}
                  end={periodo.hasta}
                  onChangeStart={(desde) => periodo.elegir({ desde })}
                  onChangeEnd={(hasta) => periodo.elegir({ hasta })}
                />
              )}
            </MenuTexto>
          }
        />
        {puedeVer && (
          <DineroPorConfirmarPanel key={`reportes ${lugar.clienteId}`} clienteId={lugar.clienteId} />
        )}
        {puedeVer && abonoPendiente && (
          <AbonoFactura
            key={abonoPendiente.requestId}
            factura={abonoPendiente.factura}
            inicial={abonoPendiente.solicitud}
            pendiente={abonoPendiente}
          />
        )}
        {/* Another window may have left that payment open: what is typed here rests meanwhile, and stays. */}
        <div className={styles.seccion} inert={abonoPendiente !== null && !cobraFacturas(seccion)}>
          {puedeVer && enPanel && <CarteraVistaPanel periodo={periodo} />}
          {cobraFacturas(seccion) && <FacturasYCupos busqueda={busqueda} />}
          {seccion === "SALDOS" &&
            (cliente ? (
              <SaldoFavorCliente key={`saldo ${lugar.clienteId}`} cliente={cliente} />
            ) : (
              <Vacia>Selecciona un cliente para consultar y gestionar su saldo a favor.</Vacia>
            ))}
        </div>
      </div>
    </MesaCarteraContext>
  );
}

const ESPERA_AL_VACIAR_MS = 300;

/**
 * What stands in the search field of the header, for the list of clients. The field is emptied by the very press that
 * chooses a client in that list: his row must still be there when the press ends.
 */
function useBusquedaDeCabecera(): [busqueda: string, buscar: (texto: string) => void] {
  const [busqueda, setBusqueda] = useState("");
  // Kept in a ref: the timer has to be found again by later renders, and setting it need not cause
  // one.
  const espera = useRef<ReturnType<typeof setTimeout>>(undefined);
  // An emptying that still waits is called off when the screen goes.
  useEffect(() => () => clearTimeout(espera.current), []);
  return [
    busqueda,
    (texto) => {
      // Each keystroke first calls off a waiting emptying. If "ana" is cleared, the list keeps
      // "ana" for 300 ms; if "b" is typed after 200 ms, the list goes straight to "b", and the old
      // timer can't wipe it out 100 ms later.
      clearTimeout(espera.current);
      if (texto !== "") setBusqueda(texto);
      else espera.current = setTimeout(() => setBusqueda(""), ESPERA_AL_VACIAR_MS);
    },
  ];
}
