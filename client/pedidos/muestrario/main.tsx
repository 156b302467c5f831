import { createRoot } from "react-dom/client";
import { AlertDialogHost } from "../../ui/AlertDialogHost";
import { GlobalStyles } from "../../ui/styles/GlobalStyles";
import { Muestrario } from "./Muestrario";

/** The order's screens with sample records, without a server. Only the development build has this page. */
const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <>
      <GlobalStyles />
      <Muestrario />
      <AlertDialogHost />
    </>,
  );
}
