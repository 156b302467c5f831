/*
 * Puts together a route from invoiced orders and sends it as a manifest. The list of orders and
 * the route's data both edit one RutaNueva through cambiar, and crear checks it, sends it and
 * moves `envio` along. Success or a definite refusal leads back to composing with a fresh request
 * id; a lost answer leads to "verificando", where the fields stay locked and the button sends the
 * same route under the same id. What is shown during sending comes from a copy of the orders,
 * because the live list may already have lost them.
 */
import { useMemo, useState } from "react";
import { puedeRecibir } from "#domain/identidad/encargos";
import { diaEnBogota } from "#domain/tiempo";
import type { PropsOficina } from "../../app/modulos";
import { serverNow } from "../../data";
import { crearManifiesto, leavesOutcomeOpen, newClientRequestId } from "../../services";
import { useBackSteps } from "../../ui/floating/useBackCloses";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { leave, useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { Volver } from "../Marco";
import { DatosRuta } from "./DatosRuta";
import { ListaPedidos } from "./ListaPedidos";
import styles from "./manifiesto.module.css";
import { loQueFalta, manifiestoDe, type RutaNueva, rutaVacia, sinAusentes } from "./rutaNueva";
import { usePedidosPorDespachar } from "./usePedidosPorDespachar";

/**
 * "verificando": the answer got lost, so the route may exist. It is sent as it was and with its own id until the
 * server says what became of it.
 */
type Envio = "componiendo" | "enviando" | "verificando";

interface Props extends Pick<PropsOficina, "adminUsers" | "porLlegar"> {
  /** Back to the list of routes, for who has one. */
  alCerrar?: () => void;
}

/** Gives invoiced orders to a delivery person as the route of a day. */
export default function NuevoManifiesto({ adminUsers, porLlegar, alCerrar }: Props) {
  const { pedidos, cargarMas, reintentar, ...comoLlegan } = usePedidosPorDespachar();
  // The day is the one in Bogotá by serverNow, so the zone set on the device doesn't shift it. The
  // function form runs this at the first render alone.
  const [compuesta, setRuta] = useState(() => rutaVacia(diaEnBogota(serverNow())));
  const [envio, setEnvio] = useState<Envio>("componiendo");
  // Names one attempt to create a route. It has to outlive a lost answer, or the retry would count
  // as another route, and be renewed once the outcome is known.
  const [requestId, setRequestId] = useState(newClientRequestId);
  // Orders leave the list as soon as their route exists, also when its answer got lost.
  const [enviados, setEnviados] = useState(pedidos);
  // While composing, the choice is measured against the current orders by sinAusentes. After
  // sending that must stop: the orders of a route that was created leave the list, and the retry
  // would go out without them.
  const ruta = envio === "componiendo" && pedidos ? sinAusentes(compuesta, pedidos) : compuesta;

  const entregadores = useMemo(
    () => adminUsers.filter((persona) => puedeRecibir(persona, "RUTAS")),
    [adminUsers],
  );
  // The form counts as unsaved work from the first chosen order on; a day or a person alone
  // doesn't hold anybody back.
  useUnsavedWork(ruta.pedidosIds.length > 0 && ruta);
  const leaveSaved = useLeaveSaved();
  const volver = () => alCerrar && leave(alCerrar);
  // Without a list to return to, this claims no step of the back button.
  useBackSteps(alCerrar ? 1 : 0, volver);

  async function crear() {
    const faltas = loQueFalta(ruta);
    if (faltas.length > 0) return showWarning(faltas.join("\n"));
    // Just the first attempt takes the copy. On a retry the live list may already lack these
    // orders, and copying it again would lose them from the view.
    if (envio === "componiendo") setEnviados(pedidos);
    setEnvio("enviando");
    try {
      const numero = await crearManifiesto(manifiestoDe(ruta), requestId);
      showSuccess(`Manifiesto ${numero} creado. La ruta ya está en el teléfono del entregador.`);
      // Clears the person and the orders and keeps the rest, such as the day, for the next route.
      setRuta((anterior) => ({ ...anterior, entregadorId: "", pedidosIds: [] }));
      setRequestId(newClientRequestId());
      setEnvio("componiendo");
      if (alCerrar) leaveSaved(alCerrar);
    } catch (error) {
      // Neither the route nor its id is touched here, so the next press repeats the same request.
      if (leavesOutcomeOpen(error)) {
        setEnvio("verificando");
        return showError("No se pudo confirmar el manifiesto. Revisa la conexión y vuelve a intentar.");
      }
      // The refusal is definite, so the form opens again, and what is sent next may differ and
      // needs an id of its own.
      setRequestId(newClientRequestId());
      setEnvio("componiendo");
      showError(error instanceof Error ? error.message : "No se pudo crear el manifiesto.");
    }
  }

  // Starts from `ruta`, not from `compuesta`, so an edit also stores the removal of absent orders.
  // Changes that belong together must go in one call: two in the same render both start from the
  // same route, and the second would undo the first.
  const cambiar = (cambios: Partial<RutaNueva>) => setRuta({ ...ruta, ...cambios });
  return (
    <div>
      <AdminViewHeader
        title="Nuevo manifiesto"
        subtitle="Asigna pedidos facturados a la ruta de un entregador"
        icon={<ModuleIcon name="ENTREGAS" />}
        color={MODULE_ACCENT_COLORS.ENTREGAS}
        actions={alCerrar && <Volver a="Entregas" alVolver={volver} />}
      />
      <div className={styles.partes}>
        <ListaPedidos
          pedidos={pedidos}
          {...comoLlegan}
          elegidos={ruta.pedidosIds}
          bloqueada={envio !== "componiendo"}
          alElegir={(pedidosIds) => cambiar({ pedidosIds })}
          alCargarMas={cargarMas}
          alReintentar={reintentar}
        />
        <DatosRuta
          ruta={ruta}
          entregadores={entregadores}
          sinPersonas={porLlegar.personas}
          pedidos={(envio === "componiendo" ? pedidos : enviados) ?? []}
          textoBoton={TEXTOS_BOTON[envio]}
          bloqueada={envio !== "componiendo"}
          ocupado={envio === "enviando"}
          alCambiar={cambiar}
          alCrear={crear}
        />
      </div>
    </div>
  );
}

/**
 * Typed by Envio, so a new state doesn't compile until it has a text for the button.
 */
const TEXTOS_BOTON: Readonly<Record<Envio, string>> = {
  componiendo: "Crear manifiesto",
  enviando: "Creando…",
  verificando: "Verificar el manifiesto",
};
