/*
 * Checks the shape of the request, hands its table to the product or the client loader, and stores
 * the outcome unless it was a review. Both loaders read and judge first and give back guardar, the
 * one step that writes, so a review and a load go through the same judgement.
 */
import { z } from "zod";
import { type Existencias, FILAS_POR_CARGUE, type ResultadoDeCargue } from "#domain/cargue/funciones";
import { esRegistro } from "#domain/registro";
import { type Call, defineFunction } from "../function";
import { cargarClientes } from "./clientes";
import { cargarProductos } from "./productos";

const MUY_LARGA = `La lista tiene más de ${FILAS_POR_CARGUE} filas. Cárgala por partes.`;

/** What a list becomes: how its rows were read, and what storing them does. Nothing is stored before that is called. */
interface CargueRevisado extends Omit<ResultadoDeCargue, "repetido" | "revisadaEn"> {
  guardar: () => Promise<void>;
}

/** Loads products or clients from a spreadsheet, all rows or none. */
export const cargarListaSeguro = defineFunction({
  name: "cargarListaSeguro",
  permission: ["cargue:productos", "cargue:precios", "cargue:costos", "cargue:clientes"],
  // Only a literal true makes the call read-only; anything else is taken as one that may write.
  readOnly: (recibido) => esRegistro(recibido) && recibido.soloRevisar === true,
  payload: z.object({
    requestId: z.string().optional(),
    lista: z.enum(["PRODUCTOS", "CLIENTES"]),
    tabla: z.object({
      titulos: z.array(z.string()),
      filas: z
        .array(z.object({ linea: z.number(), celdas: z.array(z.string()) }))
        .max(FILAS_POR_CARGUE, MUY_LARGA),
    }),
    soloRevisar: z.boolean().optional(),
    habia: z.record(z.string(), z.number()).optional(),
    revisadaEn: z.number().optional(),
  }),
  async run(
    call,
    { lista, tabla, soloRevisar = false, requestId = "", habia = {}, revisadaEn = call.moment },
  ) {
    const cargar = lista === "PRODUCTOS" ? cargarProductos : cargarClientes;
    const { guardar, ...resultado } = await cargar(call, tabla, {
      requestId,
      soloRevisar,
      habia,
      revisadaEn,
    });
    // One bad row keeps guardar from being called, which makes a load all or nothing. The errors
    // go back in an ordinary answer, not as an exception.
    if (!soloRevisar && resultado.errores.length === 0) await guardar();
    return { ...resultado, revisadaEn: call.moment, repetido: false };
  },
});

export type Cargar = (
  call: Call,
  tabla: { titulos: string[]; filas: { linea: number; celdas: string[] }[] },
  solicitud: { requestId: string; soloRevisar: boolean; habia: Existencias; revisadaEn: number },
) => Promise<CargueRevisado>;
