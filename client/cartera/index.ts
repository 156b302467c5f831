/** What orders and clients need to know of a client's money: what he owes, and what he has in his favour. */
export { restarImporte } from "#domain/cartera/saldoFavor";
export { SaldoPendienteCliente } from "./saldos/SaldoPendienteCliente";
export { useSaldoFavorFactura } from "./saldos/useSaldoFavorFactura";
