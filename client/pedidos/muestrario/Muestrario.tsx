import { useState } from "react";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { BuscadorProductos } from "../buscador/BuscadorProductos";
import { CATALOGO, EMPAQUES } from "./datos";

export function Muestrario() {
  const [lineas, setLineas] = useState<readonly LineaPedido[]>([]);
  return (
    <main className="global-view-container">
      <BuscadorProductos
        catalogo={CATALOGO}
        listaPrecios="General"
        empaquesConfig={EMPAQUES}
        onAdd={(nuevas) => setLineas([...lineas, ...nuevas])}
        optimizeMobileSearchViewport
      />
      <ol>
        {lineas.map(({ sku, nombre, unidades }) => (
          <li key={sku}>
            {nombre} × {unidades}
          </li>
        ))}
      </ol>
    </main>
  );
}
