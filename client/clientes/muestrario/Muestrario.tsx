/*
 * Shows the client screens one at a time with sample data, chosen by a parameter in the address,
 * or a list of links when no screen has that name. The sample clients and orders are built once,
 * when the module loads, and the screens share them. Small wrappers hold the state that a screen
 * expects from its parent and answer its callbacks without storing anything.
 */
import { useState } from "react";
import { ClienteComentarios } from "../bitacora/ClienteComentarios";
import { ContactBeneficiaryField } from "../contacto/ContactBeneficiaryField";
import { ClientesView, type ClientesViewProps } from "../editor/ClientesView";
import { KardexCliente, type KardexClienteProps } from "../kardex/KardexCliente";
import { ListaDeClientes } from "../lista/ListaDeClientes";
import { SelectorClienteBuscable } from "../selector/SelectorClienteBuscable";
import { clientesDeMuestra } from "./clientes";
import { COMENTARIOS, PERSONAS, pedidosDeMuestra, VISITAS } from "./historia";

/**
 * Each key is both the value in the address and the text of its link. Screens that use CLIENTES do
 * so inside a function: the constant is set further down, and reading it while this object is
 * being built would throw.
 */
const PANTALLAS = {
  selector: Selector,
  lista: () => (
    <div className="layout-page">
      <ListaDeClientes clientes={CLIENTES} onAbrir={() => undefined} />
    </div>
  ),
  crear: () => <Editor isEditing />,
  editar: () => (
    <Editor
      isEditing
      clientId="C0002"
      onAddComentario={async () => undefined}
      currentUser={{ id: "u-ana", username: "ana.rondon" }}
    />
  ),
  ver: () => <Editor isViewing clientId="C0002" />,
  campoContacto: CampoDeContacto,
  bitacora: Bitacora,
  kardex: () => <Kardex />,
  // These props replace the sample orders and the ready flag, because Kardex spreads what it
  // receives last.
  kardexVacio: () => <Kardex allPedidos={[]} historicalDataReady={false} />,
  contacto: () => <Editor isEditing formMode="CONTACT" clientId="C0003" />,
} as const;

/** One screen a page, named in the address: `?pantalla=selector`. */
export function Muestrario() {
  const nombre = new URLSearchParams(location.search).get("pantalla");
  // Searching the entries finds just the keys written above; a plain lookup by name would also
  // find inherited ones such as toString. A missing or unknown name leaves Pantalla undefined, and
  // the links appear.
  const [, Pantalla] = Object.entries(PANTALLAS).find(([clave]) => clave === nombre) ?? [];
  if (Pantalla) {
    return (
      <main>
        <Pantalla />
      </main>
    );
  }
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

/**
 * Codes run from C0001 to C20000. The screens name C0002 and C0003, so at least three clients are
 * needed.
 */
const CLIENTES = clientesDeMuestra(20_000);

function Selector() {
  // The first two selectors share this value, so a choice in one shows in the other; the disabled
  // one stays at C0003.
  const [cliente, setCliente] = useState("C0002");
  return (
    <div className="layout-page layout-stack-lg">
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
    </div>
  );
}

/**
 * The values agree with those of the sample clients: they carry the price list lp-1, the seller
 * u-ana, and these names of segments and routes. A route has its name for an id, as the clients
 * hold the name.
 */
const MAESTROS: Partial<ClientesViewProps> = {
  segmentos: [
    { id: "s1", nombre: "TIENDA A TIENDA" },
    { id: "s2", nombre: "MAYORISTA" },
  ],
  rutas: ["Centro", "Jordán", "Salado", "Picaleña"].map((nombre) => ({ id: nombre, nombre })),
  listasDePrecios: [
    { id: "lp-1", nombre: "Precio tienda" },
    { id: "lp-2", nombre: "Precio mayorista" },
  ],
  formasDePago: [
    { id: "fp-1", nombre: "Contado" },
    { id: "fp-2", nombre: "Crédito 15 días" },
  ],
  vendedores: [
    { id: "u-ana", nombre: "Ana Lucía Rondón" },
    { id: "u-eva", nombre: "Eva Sanabria" },
  ],
};

function Editor(props: Partial<ClientesViewProps>) {
  // Nothing sets it back to false, so the form returns only when the screen is mounted anew.
  const [cerrado, setCerrado] = useState(false);
  if (cerrado) return <p className="layout-page">Cerrado</p>;
  // The order of the spreads matters: the screen's props come last and win over the defaults.
  // Saving takes 600 ms and keeps nothing.
  return (
    <ClientesView
      {...MAESTROS}
      isAdminView
      clientes={CLIENTES}
      onSave={() => new Promise((resolve) => setTimeout(resolve, 600))}
      onClose={() => setCerrado(true)}
      {...props}
    />
  );
}

function CampoDeContacto() {
  const [texto, setTexto] = useState("");
  return (
    <div className="layout-page">
      <ContactBeneficiaryField
        label="Beneficiario"
        value={texto}
        onChange={setTexto}
        contactsSource={CLIENTES}
      />
    </div>
  );
}

/**
 * The comments passed are a constant, so neither adding nor deleting changes allComentarios.
 */
function Bitacora() {
  return (
    <ClienteComentarios
      clientCodigo="C0002"
      clientNombre="Tienda La Economía"
      onAddComentario={() => new Promise((resolve) => setTimeout(resolve, 600))}
      onDeleteComentario={() => undefined}
      allComentarios={COMENTARIOS}
      currentUser={{ id: "u-ana", username: "ana.rondon" }}
      adminUsers={PERSONAS}
      onBack={() => history.back()}
    />
  );
}

/**
 * Must stay below CLIENTES, which it reads as the module loads.
 */
const PEDIDOS = pedidosDeMuestra(CLIENTES);

function Kardex(props: KardexClienteProps) {
  return (
    <KardexCliente
      clientes={CLIENTES}
      allPedidos={PEDIDOS}
      allVisitas={VISITAS}
      allComentarios={COMENTARIOS}
      adminUsers={PERSONAS}
      historicalDataReady
      initialClientId="C0002"
      onViewClienteFacturas={() => undefined}
      onEditCliente={() => undefined}
      {...props}
    />
  );
}
