/*
 * Renders the terms of an order under edit: client, seller, date, starting state and credit. It
 * keeps no state of its own: values arrive through props, and each change goes straight back, the
 * client and the seller through their own callbacks and the rest as a patch with just the fields
 * that changed. The credit block works on the same conditions and the same setter, so both parts
 * write to one object.
 */
import { useMemo } from "react";
import { seLeVende } from "#domain/clientes/cliente";
import { resolveUserDisplayNameFromList } from "#domain/identidad/usuario";
import { ESTADOS_INICIALES } from "#domain/pedidos/estados";
import type { PropsAdministracion } from "../../app/modulos";
import { vendedoresPosibles } from "../../clientes";
import { SelectorClienteBuscable } from "../../clientes/selector/SelectorClienteBuscable";
import { CampoCantidad } from "../../ui/fields/CampoCantidad";
import { CampoFecha } from "../../ui/fields/CampoFecha";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { Interruptor } from "../../ui/fields/Interruptor";
import { SelectorMenu } from "../../ui/toolbar";
import styles from "./pedidos.module.css";

/**
 * Picked from the administration props and not restated, so a prop that is renamed or retyped
 * there fails to compile here.
 */
interface Props
  extends Pick<
    PropsAdministracion,
    | "clientes"
    | "adminUsers"
    | "simulatedUsers"
    | "editingPedidoClienteId"
    | "editingPedidoCreadoPor"
    | "setEditingPedidoCreadoPor"
    | "condicionesPedido"
    | "setCondicionesPedido"
  > {
  /**
   * The starting state can be chosen only while this is true.
   */
  esNuevo: boolean;
  /** The day of a stored order. */
  fecha: string;
  /**
   * Disables every control of the section, the credit ones included.
   */
  bloqueado: boolean;
  /**
   * Takes the client's codigo, not the id that the selector works with; it gets "" when the chosen
   * id matches no client.
   */
  alElegirCliente: (codigo: string) => void;
}

/**
 * Used both as the option's value and as the condition that shows the days field, so the two can't
 * drift apart.
 */
const PLAZO_PROPIO = "PLAZO_FACTURA";

/** To whom the office sells, in whose name, when and on which terms. */
export function Condiciones(props: Props) {
  const { clientes, adminUsers, simulatedUsers, editingPedidoCreadoPor: vendedorId, bloqueado } = props;
  const { condicionesPedido: condiciones, setCondicionesPedido: cambiar } = props;
  // Narrows only what can be picked. The order's present client is looked up in the full list, so
  // he is found even when he is no longer among these.
  const vendibles = useMemo(() => clientes.filter(seLeVende), [clientes]);
  const vendedores = useMemo(() => {
    // A person without a name is labelled with his id.
    const personas = vendedoresPosibles(adminUsers).map(({ id = "", nombre = id }) => ({
      valor: id,
      etiqueta: nombre,
    }));
    const fijos = simulatedUsers.map(({ id, name }) => ({ valor: id, etiqueta: name }));
    return [...personas, ...fijos];
  }, [adminUsers, simulatedUsers]);
  // Whoever sold it may have left: he can't be chosen any more, and has his name.
  const nombreDe = (id: string) => id && resolveUserDisplayNameFromList(adminUsers, id);
  // A select needs an option for its value. An unlisted seller therefore gets one of his own,
  // placed first; with no seller yet, nombreDe("") stays empty and that same option reads "--
  // Seleccionar --".
  const conocido = vendedores.some(({ valor }) => valor === vendedorId);
  // The order refers to its client by codigo while the selector deals in ids: this translates one
  // way, and onChange translates back.
  const cliente = clientes.find(({ codigo }) => codigo === props.editingPedidoClienteId);
  return (
    <section className={styles.condiciones} aria-label="Condiciones del pedido">
      <div className={styles.cliente}>
        <span>
          Cliente <em>*</em>
        </span>
        <SelectorClienteBuscable
          incluirTodos={false}
          clientes={vendibles}
          value={cliente?.id ?? ""}
          disabled={bloqueado}
          onChange={(id) => props.alElegirCliente(clientes.find((uno) => uno.id === id)?.codigo ?? "")}
        />
      </div>
      <CampoSeleccion
        etiqueta="Vendedor *"
        disabled={bloqueado}
        value={vendedorId}
        opciones={
          conocido
            ? vendedores
            : [{ valor: vendedorId, etiqueta: nombreDe(vendedorId) || "-- Seleccionar --" }, ...vendedores]
        }
        onValueChange={props.setEditingPedidoCreadoPor}
      />
      <CampoFecha
        etiqueta="Fecha"
        disabled={bloqueado}
        value={props.fecha}
        onValueChange={(fecha) => cambiar({ fecha })}
      />
      {props.esNuevo && (
        <CampoSeleccion
          etiqueta="Estado"
          disabled={bloqueado}
          value={condiciones.estado ?? "FACTURADO"}
          opciones={ESTADOS_INICIALES.map((estado) => ({ valor: estado, etiqueta: estado }))}
          onValueChange={(estado) => cambiar({ estado })}
        />
      )}
      {(cliente?.creditoConfiguracion?.habilitado || condiciones.creditoUsar) && (
        <Credito
          dias={cliente?.creditoConfiguracion?.dias ?? 0}
          condiciones={condiciones}
          cambiar={cambiar}
          bloqueado={bloqueado}
        />
      )}
    </section>
  );
}

/**
 * The block also shows for an order already on credit whose client has none enabled, so that it
 * can still be switched off; dias is then whatever his configuration holds, or 0.
 */
interface PropsCredito {
  dias: number;
  condiciones: Props["condicionesPedido"];
  cambiar: Props["setCondicionesPedido"];
  bloqueado: boolean;
}

/** At the client's own term, or once at another. */
function Credito({ dias, condiciones, cambiar, bloqueado }: PropsCredito) {
  // The days start at the client's own term. Choosing a term writes them too, with 30 in place of
  // 0, which the field's minimum of 1 would not admit: a client at 8 days starts from 8, one at 0
  // from 30.
  const { creditoUsar = false, creditoModalidad = "PLAZO_CLIENTE", creditoPlazoDias = dias } = condiciones;
  return (
    <div className={styles.credito}>
      <Interruptor
        etiqueta="Venta a crédito"
        disabled={bloqueado}
        value={creditoUsar}
        onValueChange={(usar) => cambiar({ creditoUsar: usar })}
      />
      {creditoUsar && (
        <SelectorMenu
          etiquetaAccesible="Plazo del crédito"
          disabled={bloqueado}
          value={creditoModalidad}
          opciones={[
            { valor: "PLAZO_CLIENTE", etiqueta: `Plazo del cliente: ${dias} días` },
            { valor: PLAZO_PROPIO, etiqueta: "Otro plazo para esta factura" },
          ]}
          onChange={({ target }) =>
            cambiar({ creditoModalidad: target.value, creditoPlazoDias: creditoPlazoDias || 30 })
          }
        />
      )}
      {creditoUsar && creditoModalidad === PLAZO_PROPIO && (
        <span>
          <CampoCantidad
            fueraDeLimites="seAjusta"
            className={styles.dias}
            data-control-size="menu"
            aria-label="Días de plazo"
            disabled={bloqueado}
            min={1}
            max={365}
            value={creditoPlazoDias}
            onValueChange={(plazo) => cambiar({ creditoPlazoDias: plazo })}
          />{" "}
          días
        </span>
      )}
    </div>
  );
}
