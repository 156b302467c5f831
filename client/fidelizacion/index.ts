import { lazyView } from "../shell/lazyView";

/** The clients' loyalty. These need a `Suspense` around them: they load when they are first shown. */
export const FidelizacionClientesView = lazyView(() => import("./programas/FidelizacionClientesView"));
