import { MapPin } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import { useVendedor } from "../app/conexiones/propsVendedor";
import type { PropsVendedor } from "../app/modulos";
import { usePermissions } from "../auth";
import { useTodayKey } from "../data";
import { usePedidosDelDispositivo } from "../data/pedidos";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { moduleColor } from "../ui/icons/moduleColors";
import { useEsperaVencida } from "../ui/useEsperaVencida";
import styles from "./inicio.module.css";
import { pantallasDeInicio } from "./pantallas";
import { BotonTomarPedido } from "./pedido/BotonTomarPedido";
import { type Apertura, abrirPedido, usePedidosEnCurso } from "./pedido/borradores";
import { jornadaDe, sugeridasDeHoy, type VisitaDelDia } from "./ruta/jornada";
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
  const hoy = useTodayKey();
  const ruta = useRutaVendedor();
  const { pedidos } = usePedidosDelDispositivo();
  const resultados = useResultadosDeHoy(pedidos, props.allVisitas, { hoy, usuarioId });
  const planeada = [...ruta.rutaMostrada, ...ruta.rutaRepasoMostrada];
  const hayRuta = planeada.length > 0;
  // Whoever has a route must not set out on another, because his own comes a moment later or not at all.
  const esSugerida = !hayRuta && ruta.estadoRutaActual === "ready" && !porLlegar.clientes;
  const porSaber = !hayRuta && !esSugerida && ruta.errorRuta === null;
  // Where the network hangs nobody must stand before an empty screen.
  const seDemora = useEsperaVencida(porSaber, 0, PACIENCIA_MS);
  const sugeridas = useMemo(() => {
    if (!esSugerida) return [];
    const propios = clientes.filter(({ vendedor_id: deQuien }) => deQuien === usuarioId);
    const porId = new Map(propios.map((cliente) => [cliente.id, cliente]));
    return sugeridasDeHoy(propios, resultados, hoy).map((visita) => {
      const { direccion = "", barrio = "" } = porId.get(visita.cliente_id) ?? {};
      return { ...visita, direccion, barrio };
    });
  }, [esSugerida, clientes, resultados, usuarioId, hoy]);
  const { siguiente, visitas, hechas } = jornadaDe(hayRuta ? planeada : sugeridas, resultados);
  const puedeVender = has("pedidos:crear");

  function vender(apertura: Apertura) {
    abrirPedido(apertura);
    setVendedorCurrentScreen("REGISTRAR_VENTA");
  }
  const alAbrir = (codigo: string) => puedeVender && vender({ clienteId: codigoDe(clientes, codigo) });
  const permitidas = pantallasDeInicio(hasAny);
  return (
    <div className={styles.inicio}>
      <header>
        <h1 className={styles.saludo}>Hola, {dashboardIdentity.displayName}</h1>
        {/* Its line is there from the start: the list must not move under a thumb. */}
        {visitas.length > 0 && (
          <p>{resultados ? `${hechas} de ${visitas.length} clientes atendidos hoy` : "\u00a0"}</p>
        )}
      </header>
      {permitidas.length === 0 && <SinPantallas />}
      {puedeVender && <PedidosEnCurso alAbrir={vender} />}
      {ruta.errorRuta && (
        <p role="status" className={styles.aviso}>
          {hayRuta
            ? "No se pudo actualizar tu ruta: se muestra la que tenía el teléfono."
            : "No se pudo consultar tu ruta."}{" "}
          <button type="button" data-control-size="custom" onClick={ruta.reintentarRuta}>
            <u>Reintentar</u>
          </button>
        </p>
      )}
      {siguiente && puedeVender && (
        <Siguiente
          visita={siguiente}
          alVender={() => alAbrir(siguiente.visita.cliente_id)}
          alVerMapa={() => props.handleOpenClientMap(null, codigoDe(clientes, siguiente.visita.cliente_id))}
        />
      )}
      {/* As high as the next client, who may come in its place: the list below stays where it is. */}
      {(porSaber || (puedeVender && !siguiente && visitas.length > 0)) && (
        <p role="status" className={styles.esperando}>
          {porSaber || !resultados
            ? "Buscando tu siguiente cliente…"
            : "Ya atendiste a todos los clientes de hoy"}
        </p>
      )}
      {visitas.length > 0 && (
        <ListaDeVisitas
          titulo={esSugerida ? "Visitas sugeridas" : "Ruta del día"}
          nota={esSugerida ? "Hoy no tienes una ruta planeada" : ruta.rutaActiva?.nombre_ruta}
          visitas={visitas}
          alAbrir={alAbrir}
        />
      )}
      {/* Below the list nothing is drawn before it is there: it would move under the thumb. */}
      {(!porSaber || seDemora) && <RutaDeAyer hoy={hoy} alAbrir={alAbrir} />}
      {(!porSaber || seDemora) && (
        <nav className={modulo.pantallas} aria-label="Pantallas">
          {permitidas.map(({ pantalla, label, icono }) => (
            <button
              key={pantalla}
              type="button"
              className={modulo.pantalla}
              data-control-size="custom"
              onClick={() => {
                if (pantalla === "REGISTRAR_VENTA") abrirPedido(null);
                setVendedorCurrentScreen(pantalla);
              }}
            >
              <span className={modulo.icono} style={{ "--modulo": moduleColor(icono) ?? "#2563eb" }}>
                <ModuleIcon name={icono} size={22} />
              </span>
              {label}
            </button>
          ))}
        </nav>
      )}
    </div>
  );
}

/** Routes name clients by their id or their code; orders by the code. */
function codigoDe(clientes: PropsVendedor["clientes"], referencia: string): string {
  const buscado = referencia.toLowerCase();
  const cliente = clientes.find(
    ({ id, codigo }) => codigo.toLowerCase() === buscado || id.toLowerCase() === buscado,
  );
  return cliente?.codigo ?? referencia;
}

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

/** Nothing that was begun is forgotten, least of all what was sent and never answered. */
function PedidosEnCurso({ alAbrir }: { alAbrir: (apertura: Apertura) => void }): ReactNode {
  const borradores = usePedidosEnCurso((enCurso) => enCurso.borradores);
  const pendientes = Object.values(borradores).filter(({ lineas }) => lineas.length > 0);
  if (pendientes.length === 0) return null;
  return (
    <section>
      <h2 className={styles.titulo}>Pedidos sin terminar</h2>
      <ul className={`${styles.lista} ${styles.pendientes}`}>
        {pendientes.map(({ clienteId, clienteNombre, pedidoId, lineas, enviado }) => (
          <li key={pedidoId || clienteId}>
            <button
              type="button"
              data-control-size="custom"
              className={styles.visita}
              onClick={() => alAbrir(pedidoId ? { pedidoId } : { clienteId })}
            >
              <span className={styles.lugar}>{lineas.length}</span>
              <span className={styles.nombre}>{clienteNombre || clienteId}</span>
              <span className={styles.detalle}>
                {enviado ? "Enviado sin respuesta: ábrelo y vuelve a enviarlo" : "Sin enviar"}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

const PACIENCIA_MS = 5000;

function SinPantallas() {
  const { permissions } = usePermissions();
  return (
    <p className={modulo.sinPantallas}>
      {permissions.length > 0
        ? "Las pantallas de tu rol aún no están disponibles en esta versión."
        : "Tu rol aún no tiene pantallas de venta. Pide a un administrador que revise tus permisos."}
    </p>
  );
}
