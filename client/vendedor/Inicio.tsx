/*
 * Draws the seller's start screen from today's route, his clients, the orders on the device and
 * his permissions. `planDeHoy` first settles which of four states the day is in; that state
 * decides whether `jornadaDe` gets the planned route, the suggested visits or nothing. What it
 * returns feeds the next client, the list and the count of those attended. Taps come back through
 * `vender` and `abrirNuevo`, which prepare the order or the form before they change the screen.
 * Much of the conditional drawing exists to keep what is already visible from moving while data
 * arrives.
 */
import { MapPin } from "lucide-react";
import { useEffect, useMemo } from "react";
import { useVendedor } from "../app/conexiones/propsVendedor";
import type { PropsVendedor } from "../app/modulos";
import { usePermissions } from "../auth";
import { useTodayKey } from "../data";
import { usePedidosDelDispositivo } from "../data/pedidos";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { moduleColor } from "../ui/icons/moduleColors";
import { showWarning } from "../ui/notifier";
import { useEsperaVencida } from "../ui/useEsperaVencida";
import { ClientesDevueltos } from "./clientes/ClientesDevueltos";
import { type ClienteNuevo, prepararFormulario, soltarFormulario } from "./clientes/clientesNuevos";
import styles from "./inicio.module.css";
import { pantallasDeInicio } from "./pantallas";
import { BotonTomarPedido } from "./pedido/BotonTomarPedido";
import { type Apertura, abrirPedido } from "./pedido/borradores";
import { PedidosEnCurso, usePorEnviar } from "./pedido/PedidosEnCurso";
import { PorEnviarSolo } from "./pedido/PorEnviarSolo";
import { conRepaso, jornadaDe, sugeridasDeHoy, type VisitaDelDia } from "./ruta/jornada";
import { ListaDeVisitas, lugarDe } from "./ruta/ListaDeVisitas";
import { useRutaVendedor } from "./ruta/ProveedorRutaVendedor";
import { RutaDeAyer } from "./ruta/RutaDeAyer";
import { useResultadosDeHoy } from "./ruta/useResultadosDeHoy";
import modulo from "./vendedor.module.css";

/** The seller's day: whom to see next, who comes after, and what he has begun. */
export function Inicio() {
  const {
    clientes,
    porLlegar,
    currentUserId: usuarioId,
    ...props
  } = useVendedor(
    "clientes",
    "porLlegar",
    "allVisitas",
    "currentUserId",
    "dashboardIdentity",
    "setVendedorCurrentScreen",
    "handleOpenClientMap",
  );
  const { dashboardIdentity, setVendedorCurrentScreen } = props;
  const { has, hasAny } = usePermissions();
  // The same day key goes to the results, the orders to be sent, the suggestions and yesterday's
  // route, so that they all speak of one day.
  const hoy = useTodayKey();
  const ruta = useRutaVendedor();
  const { pedidos } = usePedidosDelDispositivo();
  const enviados = usePorEnviar(hoy);
  // This can still be missing while the rest is drawn: the header then holds a blank line, and the
  // panel keeps searching instead of saying that all clients were attended.
  const resultados = useResultadosDeHoy(pedidos, props.allVisitas, { hoy, usuarioId, enviados });
  const planeada = conRepaso(ruta.rutaMostrada, ruta.rutaRepasoMostrada);
  const plan = planDeHoy(planeada, ruta, porLlegar);
  // While this holds, the parts below the list are held back; `seDemora` lets them appear anyway
  // once the wait has lasted too long.
  const porSaber = plan === "POR SABER";
  // Where the network hangs nobody must stand before an empty screen.
  const seDemora = useEsperaVencida(porSaber, 0, PACIENCIA_MS);
  // Suggestions are worked out only for a day without a route. In the other three states the list
  // is empty, so nothing suggested flashes up while the route is still being asked for.
  const sugeridas = useMemo(() => {
    if (plan !== "SUGERIDO") return [];
    // `clientes` may hold clients of other sellers too; only his own are suggested.
    const propios = clientes.filter(({ vendedor_id: deQuien }) => deQuien === usuarioId);
    // A suggested visit lacks the address in the form the list shows, so it is looked up by client
    // id. The map saves a search through all clients for each visit.
    const porId = new Map(propios.map((cliente) => [cliente.id, cliente]));
    return sugeridasDeHoy(propios, resultados, hoy).map((visita) => {
      const { direccion = "", barrio = "" } = porId.get(visita.cliente_id) ?? {};
      return { ...visita, direccion, barrio };
    });
  }, [plan, clientes, resultados, usuarioId, hoy]);
  // Only "RUTA" passes the planned visits on; "POR SABER" and "SIN CONSULTAR" pass the empty
  // suggestions. With 8 visits of which 3 are done, the header reads "3 de 8 clientes atendidos
  // hoy".
  const { siguiente, visitas, hechas } = jornadaDe(plan === "RUTA" ? planeada : sugeridas, resultados);
  // Without this permission the list can still be read, but the next client and the orders in
  // progress are not drawn and a tap on a visit does nothing.
  const puedeVender = has("pedidos:crear");

  // The order is chosen before the screen changes, so that the sales screen is not asked for with
  // an earlier choice still in place.
  function vender(apertura: Apertura) {
    abrirPedido(apertura);
    setVendedorCurrentScreen("REGISTRAR_VENTA");
  }
  function abrirNuevo(nuevo: ClienteNuevo) {
    // Asked at the moment of the tap, because the returned clients are drawn without regard to
    // this permission. Leaving here keeps both the form and the screen as they were.
    if (!has("clientes:crear")) return showWarning("Ya no tienes permiso para crear clientes.");
    prepararFormulario(nuevo);
    setVendedorCurrentScreen("CREAR_CLIENTE");
  }
  // Without signal the form may not have loaded: then its client must go all the same.
  useEffect(soltarFormulario, []);
  // A visit may name its client by id, while an order wants the code, so the reference is
  // translated first.
  const alAbrir = (codigo: string) => puedeVender && vender({ clienteId: codigoDe(clientes, codigo) });
  const permitidas = pantallasDeInicio(hasAny);
  // One button for two places: the note above the list when an older route is still shown, and the
  // waiting panel when there is no route to show.
  const reintentar = (
    <button type="button" data-control-size="custom" onClick={ruta.reintentarRuta}>
      <u>Reintentar</u>
    </button>
  );
  // In a line that is there anyway: when the signal returns, nothing moves under the thumb.
  const notaDeRuta = ruta.errorRuta ? (
    <span role="status">Sin actualizar. {reintentar}</span>
  ) : (
    (ruta.rutaActiva?.nombre_ruta ?? (plan === "SUGERIDO" && "Hoy no tienes una ruta planeada"))
  );
  return (
    <div className={styles.inicio}>
      <header>
        <h1 className={styles.saludo}>Hola, {dashboardIdentity.displayName}</h1>
        {/* Its line is there from the start: the list must not move under a thumb. */}
        {visitas.length > 0 && (
          <p>{resultados ? `${hechas} de ${visitas.length} clientes atendidos hoy` : "\u00a0"}</p>
        )}
      </header>
      {permitidas.length === 0 && (
        <p className={modulo.sinPantallas}>
          Tu rol aún no tiene pantallas de venta. Pide a un administrador que revise tus permisos.
        </p>
      )}
      {puedeVender && <PedidosEnCurso alAbrir={vender} />}
      <ClientesDevueltos alAbrir={abrirNuevo} />
      {siguiente && puedeVender && (
        <Siguiente
          visita={siguiente}
          alVender={() => alAbrir(siguiente.visita.cliente_id)}
          alVerMapa={() => props.handleOpenClientMap(null, codigoDe(clientes, siguiente.visita.cliente_id))}
        />
      )}
      {/* As high as the next client, who may come in its place: the list below stays where it is. */}
      {(porSaber || plan === "SIN CONSULTAR" || (puedeVender && !siguiente && visitas.length > 0)) && (
        <p role="status" className={styles.esperando}>
          {plan === "SIN CONSULTAR" ? (
            <span>No se pudo consultar tu ruta. {reintentar}</span>
          ) : porSaber || !resultados ? (
            "Buscando tu siguiente cliente…"
          ) : (
            "Ya atendiste a todos los clientes de hoy"
          )}
        </p>
      )}
      {visitas.length > 0 && (
        <ListaDeVisitas
          titulo={plan === "SUGERIDO" ? "Visitas sugeridas" : "Ruta del día"}
          nota={notaDeRuta}
          visitas={visitas}
          alAbrir={alAbrir}
        />
      )}
      <PorEnviarSolo clientes={clientes} alAbrir={vender} alAbrirNuevo={abrirNuevo} />
      {/* Below the list nothing is drawn before it is there: it would move under the thumb. */}
      {(!porSaber || seDemora) && <RutaDeAyer hoy={hoy} alAbrir={alAbrir} />}
      {(!porSaber || seDemora) && <Pantallas permitidas={permitidas} alElegir={setVendedorCurrentScreen} />}
    </div>
  );
}

/** Whom he visits today: by his route, or by what his clients need where he has none. */
function planDeHoy(
  planeada: readonly unknown[],
  { estadoRutaActual, yaSinRuta, errorRuta }: ReturnType<typeof useRutaVendedor>,
  porLlegar: PropsVendedor["porLlegar"],
): "RUTA" | "SUGERIDO" | "SIN CONSULTAR" | "POR SABER" {
  // A route that can be shown wins over everything, even over a failed query: the seller goes on
  // with it, and the note above the list offers the retry.
  if (planeada.length > 0) return "RUTA";
  // Whoever has a route must not set out on another, because his own comes a moment later or not at all.
  const sinRuta = estadoRutaActual === "ready" || yaSinRuta;
  // Suggestions come from the clients, so they wait for those as well. With no route, state
  // "ready" and clients still on their way, the answer is not "SUGERIDO" but falls through to the
  // last line.
  if (sinRuta && !porLlegar.clientes) return "SUGERIDO";
  // Only `null` counts as no error. An empty plan with an error and no certainty that he has no
  // route gives "SIN CONSULTAR", which offers the retry; without an error it gives "POR SABER".
  return errorRuta === null ? "POR SABER" : "SIN CONSULTAR";
}

/**
 * Shows one button for each screen it is given. It checks no permissions itself: the caller has
 * already filtered the list with `pantallasDeInicio`.
 */
function Pantallas({
  permitidas,
  alElegir,
}: {
  permitidas: ReturnType<typeof pantallasDeInicio>;
  alElegir: PropsVendedor["setVendedorCurrentScreen"];
}) {
  return (
    <nav className={modulo.pantallas} aria-label="Pantallas">
      {permitidas.map(({ pantalla, label, icono }) => (
        <button
          key={pantalla}
          type="button"
          className={modulo.pantalla}
          data-control-size="custom"
          onClick={() => {
            // From here the sales screen starts with no order chosen; without this it could show
            // the one that was opened last. It has to come before the change of screen.
            if (pantalla === "REGISTRAR_VENTA") abrirPedido(null);
            alElegir(pantalla);
          }}
        >
          <span className={modulo.icono} style={{ "--modulo": moduleColor(icono) ?? "#2563eb" }}>
            <ModuleIcon name={icono} size={22} />
          </span>
          {label}
        </button>
      ))}
    </nav>
  );
}

/** Routes name clients by their id or their code; orders by the code. */
function codigoDe(clientes: PropsVendedor["clientes"], referencia: string): string {
  // Case is ignored on both sides, but the code is returned as the client has it. For a client
  // with id "a1f" and code "C-07", both "c-07" and "A1F" give "C-07". A reference that matches
  // nobody, such as "X9", comes back unchanged, so callers always get a text but not always a
  // known code.
  const buscado = referencia.toLowerCase();
  const cliente = clientes.find(
    ({ id, codigo }) => codigo.toLowerCase() === buscado || id.toLowerCase() === buscado,
  );
  return cliente?.codigo ?? referencia;
}

/**
 * Holds no state and decides nothing: `Inicio` draws it only when there is a next client and
 * orders may be taken, and hands it callbacks already bound to that client.
 */
function Siguiente({
  visita: { visita, lugar },
  alVender,
  alVerMapa,
}: {
  visita: VisitaDelDia;
  alVender: () => void;
  alVerMapa: () => void;
}) {
  return (
    <section className={styles.siguiente} aria-label="Siguiente cliente">
      <div>
        <small>Siguiente cliente · {lugar}</small>
        <strong>{visita.cliente}</strong>
        <p>{lugarDe(visita)}</p>
      </div>
      <div className={styles.botones}>
        <BotonTomarPedido onClick={alVender} />
        <button
          type="button"
          data-control-size="custom"
          className={styles.mapa}
          aria-label={`Ver ${visita.cliente} en el mapa`}
          onClick={alVerMapa}
        >
          <MapPin size={20} aria-hidden />
        </button>
      </div>
    </section>
  );
}

/**
 * Five seconds. It may stand below its use because it is read only when `Inicio` renders, after
 * the whole module has been evaluated.
 */
const PACIENCIA_MS = 5000;
