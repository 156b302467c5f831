import type { CreditoEnviado } from "../cartera/configuracionCredito";
import type { ServerFunction } from "../funciones";
import type { Cliente, CreditoConfiguracion } from "./cliente";

export interface FuncionesDeClientes {
  guardarClienteSeguro: ServerFunction<
    {
      clienteId: string;
      cliente: Cliente;
      opciones: { requestId: string; createOnly?: boolean; expectedUpdatedAtMs?: number };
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

export interface ClienteGuardado {
  clienteId: string;
  creado: boolean;
  repetido: boolean;
  updatedAtMs: number;
}
