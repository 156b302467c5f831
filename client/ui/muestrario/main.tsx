import { createRoot } from "react-dom/client";
import { AlertDialogHost } from "../AlertDialogHost";
import { followPointer } from "../pointerFocus";
import { GlobalStyles } from "../styles/GlobalStyles";
import { Muestrario } from "./Muestrario";

/** The page of the development build that shows every control of the kit. The production build leaves it out. */
const root = document.getElementById("root");
if (root) {
  followPointer();
  createRoot(root).render(
    <>
      <GlobalStyles />
      <Muestrario />
      <AlertDialogHost />
    </>,
  );
}
