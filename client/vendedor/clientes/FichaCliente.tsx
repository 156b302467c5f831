import { useMemo } from "react";
import type { PropsVendedor } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { vendedoresPosibles } from "../../clientes";
import { ClientesView } from "../../clientes/editor/ClientesView";

export type PropsFicha = Pick<
  PropsVendedor,
  | "onSaveCliente"
  | "adminUsers"
  | "clientes"
  | "formasDePago"
  | "segmentos"
  | "rutas"
  | "canales"
  | "listasDePrecios"
>;

/** A client to be read, or changed by whoever may; without a code a new one. */
export function FichaCliente({
  codigo,
  alCerrar,
  ...props
}: PropsFicha & { codigo: string; alCerrar: () => void }) {
  const { has } = usePermissions();
  const editable = has(codigo === "" ? "clientes:crear" : "clientes:editar");
  const { adminUsers, onSaveCliente } = props;
  const vendedores = useMemo(() => vendedoresPosibles(adminUsers), [adminUsers]);
  const { clientes, formasDePago, segmentos, rutas, canales, listasDePrecios } = props;
  return (
    <ClientesView
      key={codigo}
      clientId={codigo}
      isEditing={editable}
      isViewing={!editable}
      onSave={onSaveCliente}
      onClose={alCerrar}
      clientes={clientes}
      formasDePago={formasDePago}
      segmentos={segmentos}
      rutas={rutas}
      canales={canales}
      listasDePrecios={listasDePrecios}
      vendedores={vendedores}
    />
  );
}
