import type { CreditoEnviado } from "../cartera/configuracionCredito";
import type { ServerFunction } from "../funciones";
import type { Cliente, CreditoConfiguracion } from "./cliente";

export interface FuncionesDeClientes {
  guardarClienteSeguro: ServerFunction<
    {
      clienteId: string;
      cliente: Cliente;
      opciones: OpcionesGuardadoCliente;
    },
    ClienteGuardado
  >;
  configurarCreditoCliente: ServerFunction<
    CreditoEnviado & { clienteId: string },
    { configuracion: CreditoConfiguracion; updatedAt: string }
  >;
  consultarIdentificacionRues: ServerFunction<
    { identificacion: string },
    {
      encontrado: boolean;
      resultado: {
        tipoDocumento: string;
        identificacion: string;
        razonSocial: string;
        nombre: string;
        estadoMatricula: string;
      } | null;
    }
  >;
}

export interface OpcionesGuardadoCliente {
  requestId: string;
  /** The form was opened to create: a client that exists already must not be overwritten. */
  createOnly?: boolean;
  /** The version of the client that the form was opened with. */
  expectedUpdatedAtMs?: number;
  /**
   * The ids under which the same form was sent before and heard no answer. What one of them has stored is the person's
   * own work: it stands in the way of no correction.
   */
  anteriores?: readonly string[];
}

export interface ClienteGuardado {
  clienteId: string;
  creado: boolean;
  repetido: boolean;
  updatedAtMs: number;
}
