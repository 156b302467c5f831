/*
 * Shows the driver's panel by itself, for the user named in the address. Once the session is ready
 * it reads the role and then the clients from the backend, and each of them renders the panel
 * again when it arrives. The other lists stay empty.
 */
import { useEffect, useState } from "react";
import { createRoot } from "react-dom/client";
import type { Rol } from "#domain/permisos/roles";
import { comoRegistro } from "#domain/registro";
import type { ClienteBase } from "../../client/app/estado/registros";
import { completarCliente } from "../../client/app/estado/registros";
import { PermissionsProvider } from "../../client/auth";
import { backendDb, waitForAuthReady } from "../../client/data";
import { EntregadorPanel } from "../../client/entregas";
import { AlertDialogHost } from "../../client/ui/AlertDialogHost";
import { GlobalStyles } from "../../client/ui/styles/GlobalStyles";

const usuario = new URLSearchParams(location.search).get("usuario") ?? "";

function Pagina() {
  const [clientes, setClientes] = useState<readonly ClienteBase[]>([]);
  const [rol, setRol] = useState<(Rol & { id: string }) | null>(null);
  useEffect(() => {
    // The reads run once, one after the other, and only after the session is ready. Without a role
    // document the panel goes on with no roles, and the clients are read all the same.
    void waitForAuthReady().then(async () => {
      const documento = await backendDb.get("roles", "entregador");
      if (documento) setRol(comoRegistro<Rol>("entregador", documento));
      const documentos = await backendDb.query({ collection: "clientes" });
      // The id comes last, so the document's key wins over an id inside its data.
      setClientes(documentos.map(({ id, data }) => completarCliente({ ...data, id })));
    });
  }, []);
  return (
    <PermissionsProvider roleId="entregador" roles={rol ? [rol] : []}>
      <div
        className="authenticated-mobile-landing"
        style={{ position: "fixed", inset: 0, overflowY: "auto" }}
      >
        <EntregadorPanel
          session={{ user: usuario, role: "entregador", displayName: "Carlos Ramírez" }}
          clientes={clientes}
          adminUsers={[]}
          formasDePago={[]}
          segmentos={[]}
          rutas={[]}
          listasDePrecios={[]}
          canales={[]}
          onLogout={() => undefined}
        />
      </div>
      <AlertDialogHost />
      <GlobalStyles />
    </PermissionsProvider>
  );
}

const root = document.getElementById("root");
if (root) createRoot(root).render(<Pagina />);
