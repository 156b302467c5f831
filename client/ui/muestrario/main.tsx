import { createRoot } from "react-dom/client";
import { AlertDialogHost } from "../AlertDialogHost";
import { GlobalStyles } from "../styles/GlobalStyles";
import { Muestrario } from "./Muestrario";

/** The page of the development build that shows every control of the kit. The production build leaves it out. */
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
