import { createRoot } from "react-dom/client";
import { Timestamp } from "#domain/documents";
import "./shell/contract";

const root = document.getElementById("root");
if (root) createRoot(root).render(<p>{Timestamp.fromMillis(0).toDate().toISOString()}</p>);
window.hideSplash?.();
