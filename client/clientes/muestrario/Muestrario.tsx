import { useState } from "react";
import { SelectorClienteBuscable } from "../selector/SelectorClienteBuscable";
import { clientesDeMuestra } from "./clientes";

const PANTALLAS = { selector: Selector } as const;

/** One screen a page, named in the address: `?pantalla=selector`. */
export function Muestrario() {
  const nombre = new URLSearchParams(location.search).get("pantalla");
  const [, Pantalla] = Object.entries(PANTALLAS).find(([clave]) => clave === nombre) ?? [];
  if (Pantalla) return <Pantalla />;
  return (
    <ul className="layout-page">
      {Object.keys(PANTALLAS).map((clave) => (
        <li key={clave}>
          <a href={`?pantalla=${clave}`}>{clave}</a>
        </li>
      ))}
    </ul>
  );
}

const CLIENTES = clientesDeMuestra(20_000);

function Selector() {
  const [cliente, setCliente] = useState("C0002");
  return (
    <main className="layout-page layout-stack-lg">
      <SelectorClienteBuscable clientes={CLIENTES} value={cliente} onChange={setCliente} />
      <SelectorClienteBuscable
        compacto
        incluirTodos={false}
        clientes={CLIENTES}
        value={cliente}
        onChange={setCliente}
        onClear={() => setCliente("")}
      />
      <SelectorClienteBuscable disabled clientes={CLIENTES} value="C0003" onChange={setCliente} />
    </main>
  );
}
