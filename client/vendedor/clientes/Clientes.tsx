import { useState } from "react";
import type { PropsVendedor } from "../../app/modulos";
import { SelectorClienteBuscable } from "../../clientes";
import { FichaCliente } from "./FichaCliente";

/** A client's record, found by any of his names. */
export default function Clientes(props: PropsVendedor) {
  const [codigo, setCodigo] = useState("");
  return (
    <>
      <SelectorClienteBuscable clientes={props.clientes} value={codigo} onChange={setCodigo} />
      {codigo !== "" && <FichaCliente {...props} codigo={codigo} alCerrar={() => setCodigo("")} />}
    </>
  );
}
