import { FIRST_ROLES, type FirstRole } from "../../start/firstRoles";

/** By role id: those of every company, and some that it has made for itself. */
export const ROLES: Readonly<Record<string, FirstRole>> = {
  ...FIRST_ROLES,
  cobranza: {
    nombre: "Cobranza",
    permissions: ["contabilidad:ver_cartera", "contabilidad:registrar_cobros"],
  },
  saldos: { nombre: "Saldos", permissions: ["contabilidad:registrar_saldos_favor"] },
  gastos: {
    nombre: "Gastos",
    permissions: ["gastos:ver_por_cuenta"],
    expenseAccounts: ["Combustibles y lubricantes", "Mantenimiento de vehículos"],
  },
  ajustes: { nombre: "Ajustes", permissions: ["ajustes:ver", "ajustes:editar_maestros"] },
  entregador_consulta: {
    nombre: "Entregador consulta",
    permissions: ["entregas:ver", "clientes:ver"],
  },
  cajero_temporada: {
    nombre: "Cajero de temporada",
    tipo: "POS",
    descripcion: "Perfil de la temporada pasada.",
    activo: false,
    permissions: ["pos:ver", "pos:vender", "pos:movimientos"],
  },
};
