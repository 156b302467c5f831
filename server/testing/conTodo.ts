/*
 * Fills a test distributor with the data that random orders can run into. conTodo writes it in
 * turn and gives the same object back, so that calls can be wrapped around each other. The loyalty
 * programmes come from unPrograma, whose defaults can be replaced field by field, and both offer
 * the same five rewards. Clients must exist before their balances are entered.
 */
import type { ProgramaFidelizacion, RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { type Distribuidora, escribirProducto } from "./distribuidora";
import { OFERTAS_DE_PRUEBA, PRECIOS_DE_PRUEBA, SIN_PRECIO, UNA_SOLA_VEZ } from "./lineasAlAzar";

/**
 * The other rewards are copies of this one with some fields replaced, so a change here reaches
 * them wherever they don't set that field.
 */
const recompensa: RecompensaFidelizacion = {
  id: "r1",
  nombre: "Descuento",
  tipo: "DESCUENTO_FIJO",
  puntos: 3,
  valor: 1_500,
  tope: 1_500,
  vigenciaDias: 30,
  combinarOfertas: true,
};

/** What rewards may be for, and what they may ask. */
const RECOMPENSAS: readonly RecompensaFidelizacion[] = [
  recompensa,
  { ...recompensa, id: "r2", tipo: "PORCENTAJE", valor: 12.5, tope: 4_000 },
  { ...recompensa, id: "r3", tipo: "PRODUCTO", sku: "JABON", cantidad: 2, valor: 3_000, tope: 3_000 },
  { ...recompensa, id: "r4", alcance: "PRODUCTOS", skus: ["ARROZ"], combinarOfertas: false },
  { ...recompensa, id: "r5", tipo: "PORCENTAJE", valor: 50, tope: 6_000, alcance: "MENOR_PRECIO" },
];

/** A loyalty programme for everybody, with a point for each thousand pesos. */
export const unPrograma = (id: string, campos: Partial<ProgramaFidelizacion> = {}): ProgramaFidelizacion => ({
  id,
  nombre: id,
  estado: "ACTIVO",
  fechaInicio: "2020-01-01",
  fechaFin: "2999-12-31",
  acumulacion: { momento: "CONFIRMACION", base: "IMPORTE", cada: 1_000, puntos: 1, caducidadDias: 0 },
  compraMinima: 0,
  skus: [],
  periodoNivel: "HISTORICO",
  recompensas: [...RECOMPENSAS],
  niveles: [{ id: "oro", nombre: "Oro", umbral: 50, multiplicador: 2 }],
  maxCanjesCliente: 0,
  maxCanjesPrograma: 0,
  presupuestoMaximo: 0,
  presupuestoReservado: 0,
  version: 1,
  inscripcion: "AUTOMATICA",
  ...campos,
});

/**
 * Adds all that orders may have to do with: credit, balances, points, offers, rates of delivery and a visit; also a product
 * whose price nobody has entered, and one of which there is hardly any.
 */
export async function conTodo<Empresa extends Distribuidora>(empresa: Empresa): Promise<Empresa> {
  const { store, write } = empresa;
  // Apart from the id, the limit is all that tells these two apart.
  for (const [id, cupo] of [
    ["CREDITO", 200_000],
    ["MOROSO", 30_000],
  ] as const) {
    const creditoConfiguracion = { habilitado: true, cupo, dias: 30, version: 0 };
    const lugar = { lat: 4.43, lng: -75.23 };
    await write("clientes", id, {
      ...lugar,
      codigo: id,
      nombre: id,
      lista_precios: "General",
      creditoConfiguracion,
    });
  }
  await escribirProducto(write, { sku: SIN_PRECIO, precio: 0, hay: 100, validar_stock: false });
  // Only 12 units with the stock check on, whereas the product without a price has 100 and no
  // check.
  await escribirProducto(write, { sku: "SAL", precio: PRECIOS_DE_PRUEBA.SAL, hay: 12, validar_stock: true });
  // CREDITO is created above; C1 has to come with the distributor that is passed in.
  for (const clienteId of ["C1", "CREDITO"]) {
    const anticipo = { clienteId, tipo: "ANTICIPO", anticipo: 20_000, delta: 20_000, anulado: false };
    await write("saldos_favor_movimientos", `a-${clienteId}`, anticipo);
    // The balance on the client must equal the sum of his advances. restosDeVentas subtracts one
    // from the other, 20,000 - 20,000 = 0, and would report any difference as left over.
    await store.commit(async (tx) => tx.update("clientes", clienteId, { saldoFavorDisponible: 20_000 }));
  }
  // The second programme counts on payment instead of confirmation. For 10,000 pesos it gives 20
  // times 2, so 40 points, where the first gives 10, before any level multiplies them.
  const alPagar = { momento: "PAGO", base: "IMPORTE", cada: 500, puntos: 2, caducidadDias: 90 } as const;
  await write("fidelizacion_programas", "p1", unPrograma("p1"));
  await write("fidelizacion_programas", "p2", unPrograma("p2", { acumulacion: alPagar }));
  for (const oferta of [...OFERTAS_DE_PRUEBA, UNA_SOLA_VEZ]) await write("ofertas", oferta.id, oferta);
  // Both rate documents get the same values, so these don't tell them apart.
  const tarifas = {
    pagoBase: 20_000,
    porcentajeRecaudo: 2,
    valorPunto: 1_500,
    valorKm: 900,
    bonoDispersion: 5_000,
  };
  await write("configuracion", "esquemaTarifasEntrega", tarifas);
  await write("configuracion", "esquemaTarifasViajero", tarifas);
  const visita = {
    clienteCodigo: "C1",
    tipo: "Mercaderista",
    estado: "Pendiente",
    comentario: "",
    mercaderistaId: "mera",
  };
  await write("clientes_visitas", "V1", visita);
  return empresa;
}
