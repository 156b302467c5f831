import { useMemo } from "react";
import { esSoloContacto } from "#domain/clientes/cliente";
import { DE_FICHA_DE_CLIENTE } from "../../app/conexiones/conjuntos";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { usePermissions } from "../../auth";
import { vendedoresPosibles } from "../../clientes";
import { ClientesView, type ClientesViewProps } from "../../clientes/editor/ClientesView";
import { KardexIcon } from "../../clientes/kardex/iconos";
import { BotonAccion } from "../../ui/toolbar";
import { leave } from "../../ui/unsavedWork";
import { BotonTomarPedido } from "../pedido/BotonTomarPedido";
import { abrirPedido } from "../pedido/borradores";
import styles from "./clientes.module.css";

const useFicha = () =>
  useVendedor(
    "onSaveCliente",
    "adminUsers",
    "porLlegar",
    "currentUserId",
    "dashboardIdentity",
    "setVendedorCurrentScreen",
    "onViewClientKpi",
  );

interface Props extends Partial<Pick<ClientesViewProps, "clientes" | "onSave">> {
  codigo: string;
  alCerrar: () => void;
}

/** A client to be sold to, to be read, or changed by whoever may; without a code a new one. */
export function FichaCliente({ codigo, alCerrar, ...propio }: Props) {
  const props = useFicha();
  const { has } = usePermissions();
  const editable = has(codigo === "" ? "clientes:crear" : "clientes:editar");
  const { adminUsers, currentUserId, onSaveCliente } = props;
  const vendedores = useMemo(() => vendedoresPosibles(adminUsers), [adminUsers]);
  // Whoever finds a client sells to him: as somebody else's he would leave the finder's list.
  const yo =
    vendedores.find(({ id }) => id === currentUserId) ??
    // Where there is no signal nobody is in the list, and he couldn't choose himself.
    (props.porLlegar.personas && { id: currentUserId, nombre: props.dashboardIdentity.displayName });
  const listas = useVendedor(...DE_FICHA_DE_CLIENTE);
  const { clientes } = listas;
  const cliente = clientes.find(
    ({ id, codigo: suyo }) => codigo !== "" && (suyo === codigo || id === codigo),
  );
  const compra = has("pedidos:crear") && cliente && !esSoloContacto(cliente);
  function tomarPedido(clienteId: string) {
    abrirPedido({ clienteId });
    props.setVendedorCurrentScreen("REGISTRAR_VENTA");
  }
  // Deleted by the office, his record would go on as an empty form for a new client.
  if (codigo !== "" && !cliente) {
    return (
      <p role="status" className={styles.vacio}>
        {clientes.length === 0 ? "Cargando el cliente…" : "Este cliente ya no existe."}
      </p>
    );
  }
  return (
    <>
      <div className={styles.acciones}>
        {compra && cliente.activo !== false && (
          <BotonTomarPedido onClick={() => leave(() => tomarPedido(cliente.codigo || cliente.id))} />
        )}
        {compra && cliente.activo === false && (
          <BotonAccion onClick={() => leave(() => tomarPedido(cliente.codigo || cliente.id))}>
            Recibir devolución
          </BotonAccion>
        )}
        {cliente && has("clientes:ver_kpi") && (
          <BotonAccion
            icono={<KardexIcon size={15} />}
            onClick={() => leave(() => props.onViewClientKpi(cliente.codigo || cliente.id))}
          >
            Kardex
          </BotonAccion>
        )}
      </div>
      <ClientesView
        key={codigo}
        clientId={codigo}
        initialContact={yo ? { vendedor: yo.nombre, vendedor_id: yo.id } : undefined}
        isEditing={editable}
        isViewing={!editable}
        onSave={onSaveCliente}
        onClose={alCerrar}
        {...listas}
        vendedores={vendedores}
        {...propio}
      />
    </>
  );
}
