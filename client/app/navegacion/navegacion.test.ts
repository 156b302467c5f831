/*
 * Tests the way back through the views without a real browser or root state. `Navegador` imitates
 * the browser's list of entries, while `Vendedor` and `Oficina` join it to the functions of each
 * role in the order the page uses: take over the new route, then show and note the view. Random
 * walks check that the browser's entry and the view shown stay equal after each step, and the
 * single cases fix the edges, such as foreign states, home and deleted invoices.
 */
import { describe, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { EscrituraHistorial } from "./estadoHistorial";
import {
  anotarPantalla,
  pantallaDesdeHistorial,
  RECORRIDO_INICIAL,
  retrocesoDePantalla,
} from "./pantallasRol";
import {
  anotarVista,
  type EntradaAdmin,
  entradaAdmin,
  mismaVistaAdmin,
  puedeRetroceder,
  RECORRIDO_ADMIN_INICIAL,
  retrocesoDeVista,
  vistaDesdeHistorial,
} from "./vistasAdmin";

/** A browser's history: a list of states and the place in it. */
class Navegador {
  /**
   * One entry without a state, as a page has before anything is written to its history.
   */
  estados: unknown[] = [null];
  lugar = 0;

  get actual(): unknown {
    return this.estados[this.lugar];
  }

  escribir(escritura: EscrituraHistorial | null): void {
    // A push drops the entries ahead, as browsers do: with A, B, C and the place at A, pushing D
    // leaves A, D and the place at D. The `++` moves the place and gives the count of entries
    // kept.
    if (escritura?.modo === "push") this.estados = [...this.estados.slice(0, ++this.lugar), escritura.estado];
    if (escritura?.modo === "replace") this.estados[this.lugar] = escritura.estado;
  }

  /**
   * A step past either end changes nothing and answers false, so the callers below leave their
   * view alone.
   */
  ir(pasos: number): boolean {
    const destino = this.lugar + pasos;
    if (destino < 0 || destino >= this.estados.length) return false;
    this.lugar = destino;
    return true;
  }
}

/** The seller's side of the application, as the page would run it. */
class Vendedor {
  navegador = new Navegador();
  recorrido = RECORRIDO_INICIAL;
  pantalla = "DASHBOARD";

  constructor() {
    // No key is written yet, so this replaces the null entry instead of adding a second one.
    this.mostrar("DASHBOARD");
  }

  /**
   * A getter, because the browser's present state must be read anew for each call.
   */
  private get pagina() {
    return { role: "vendedor", actual: this.navegador.actual };
  }

  mostrar(pantalla: string): void {
    this.pantalla = pantalla;
    const { recorrido, escribir } = anotarPantalla(this.recorrido, pantalla, this.pagina);
    this.recorrido = recorrido;
    this.navegador.escribir(escribir);
  }

  ir(pasos: number): void {
    if (!this.navegador.ir(pasos)) return;
    const llegada = pantallaDesdeHistorial(this.recorrido, this.navegador.actual, "vendedor");
    if (!llegada) return;
    const cambia = llegada.pantalla !== this.pantalla;
    // Taken over before `mostrar`, which notes the screen against this route; with the old one the
    // arrival would be pushed as a new entry.
    this.recorrido = llegada.recorrido;
    if (cambia) this.mostrar(llegada.pantalla);
  }

  atras(): void {
    const retroceso = retrocesoDePantalla(this.recorrido, this.pantalla, this.pagina);
    // The browser's step goes through `ir`, which stands in for the popstate of the page.
    if (retroceso?.modo === "navegador") this.ir(-1);
    if (retroceso?.modo === "mostrar") {
      this.recorrido = retroceso.recorrido;
      this.mostrar(retroceso.pantalla);
    }
  }
}

describe("screens of a field role", () => {
  test("whatever is opened and gone back from, the browser stands on the screen shown", () => {
    // The seed comes from the environment, so the walk isn't fixed by this file.
    const azar = azarCon(Number(process.env.SEED));
    const pantallas = ["DASHBOARD", "RUTA", "CLIENTE", "VISITA"];
    for (let historia = 0; historia < 200; historia++) {
      const vendedor = new Vendedor();
      for (let paso = 0; paso < 30; paso++) {
        // Draws 0 and 1 open a screen, 2 and 3 step the browser back and forward, and the rest use
        // the application's own back.
        const accion = azar(5);
        if (accion < 2) vendedor.mostrar(pantallas[azar(pantallas.length)] ?? "DASHBOARD");
        else if (accion === 2) vendedor.ir(-1);
        else if (accion === 3) vendedor.ir(1);
        else vendedor.atras();
        expect(vendedor.navegador.actual).toMatchObject({ screen: vendedor.pantalla });
        // The end of the route must also be the screen shown, or the next step back would start
        // from the wrong place.
        expect(vendedor.recorrido.pila.at(-1)).toBe(vendedor.pantalla);
      }
    }
  });

  test("back walks the way that was come, and ends at home", () => {
    const vendedor = new Vendedor();
    for (const pantalla of ["RUTA", "CLIENTE", "VISITA"]) vendedor.mostrar(pantalla);
    // Four steps for three opened screens: the last one is made at home, where the answer is null
    // and the screen stays.
    const vistas = [1, 2, 3, 4].map(() => {
      vendedor.atras();
      return vendedor.pantalla;
    });
    expect(vistas).toEqual(["CLIENTE", "RUTA", "DASHBOARD", "DASHBOARD"]);
  });

  test("states of another role or page lead nowhere", () => {
    // The first two aren't records, the third lacks the application's mark, and the fourth has the
    // mark but names another role.
    for (const ajeno of [null, "x", { screen: "RUTA" }, { __appNav: true, role: "admin", screen: "RUTA" }]) {
      expect(pantallaDesdeHistorial(RECORRIDO_INICIAL, ajeno, "vendedor")).toBeNull();
    }
  });

  test("a state that others wrote keeps their fields", () => {
    // With no key written the entry is replaced, and the foreign fields are spread in before the
    // application's own.
    const pagina = { role: "vendedor", actual: { otro: 1 } };
    expect(anotarPantalla(RECORRIDO_INICIAL, "RUTA", pagina).escribir).toEqual({
      modo: "replace",
      estado: { otro: 1, __appNav: true, role: "vendedor", screen: "RUTA" },
    });
  });
});

/** The office's side. */
class Oficina {
  navegador = new Navegador();
  recorrido = RECORRIDO_ADMIN_INICIAL;
  entrada = entradaAdmin("DASHBOARD", "", "");
  facturas = new Set(["F1"]);
  /**
   * The set is read at each call, so emptying `facturas` later takes effect without building this
   * again.
   */
  private comun = { role: "admin", existeFactura: (id: string) => this.facturas.has(id) };

  constructor() {
    this.mostrar(this.entrada);
  }

  mostrar(entrada: EntradaAdmin): void {
    this.entrada = entrada;
    const pagina = { role: "admin", actual: this.navegador.actual };
    const { recorrido, escribir } = anotarVista(this.recorrido, entrada, pagina);
    this.recorrido = recorrido;
    this.navegador.escribir(escribir);
  }

  ir(pasos: number): void {
    if (!this.navegador.ir(pasos)) return;
    const llegada = vistaDesdeHistorial(this.recorrido, this.navegador.actual, this.comun);
    if (!llegada) return;
    this.recorrido = llegada.recorrido;
    // Entries are compared by content, since the one read from the history is a different object
    // from the one shown.
    if (!mismaVistaAdmin(llegada.entrada, this.entrada)) this.mostrar(llegada.entrada);
  }

  atras(): void {
    const pagina = { ...this.comun, actual: this.navegador.actual };
    const retroceso = retrocesoDeVista(this.recorrido, this.entrada, pagina);
    if (retroceso?.modo === "navegador") this.ir(-1);
    if (retroceso?.modo === "mostrar") {
      this.recorrido = retroceso.recorrido;
      // Written before the entry is shown, in the same order as in the page, because `mostrar`
      // reads the browser's state again.
      this.navegador.escribir(retroceso.escribir);
      this.mostrar(retroceso.entrada);
    }
  }
}

describe("views of the office", () => {
  test("whatever is opened and gone back from, the browser stands on the view shown", () => {
    const azar = azarCon(Number(process.env.SEED));
    const vistas = ["DASHBOARD", "CLIENTES_VIEW", "FACTURA_COMPRA_VIEW", "AJUSTES"];
    for (let historia = 0; historia < 200; historia++) {
      const oficina = new Oficina();
      for (let paso = 0; paso < 30; paso++) {
        const accion = azar(5);
        const vista = vistas[azar(vistas.length)] ?? "DASHBOARD";
        // The client is there about half of the time, so walks also pass between entries that
        // differ only by it. F1 exists throughout, so no step is led elsewhere for a missing
        // invoice.
        if (accion < 2) oficina.mostrar(entradaAdmin(vista, azar(2) ? "C1" : "", "F1"));
        else if (accion === 2) oficina.ir(-1);
        else if (accion === 3) oficina.ir(1);
        else oficina.atras();
        const { adminView, selectedClientId } = oficina.entrada;
        // An entry holds "" for no client, while the history state holds null.
        expect(oficina.navegador.actual).toMatchObject({
          adminView,
          selectedClientId: selectedClientId || null,
        });
      }
    }
  });

  test("the first view of a session takes the place of what the page showed before", () => {
    const oficina = new Oficina();
    oficina.mostrar(entradaAdmin("AJUSTES", "", ""));
    // Forgetting the route acts as a new session on the same page. The browser has DASHBOARD and
    // AJUSTES by now; the next view replaces AJUSTES, so there are still two entries, where a push
    // would make three.
    oficina.recorrido = RECORRIDO_ADMIN_INICIAL;
    oficina.mostrar(entradaAdmin("DASHBOARD", "", ""));
    expect(oficina.navegador.estados).toHaveLength(2);
  });

  test("an invoice deleted meanwhile leads to the list of purchases", () => {
    const oficina = new Oficina();
    oficina.mostrar(entradaAdmin("FACTURA_COMPRA_VIEW", "", "F1"));
    oficina.mostrar(entradaAdmin("AJUSTES", "", "F1"));
    // The invoice goes while AJUSTES is shown, so the entry behind it points to something that no
    // longer exists. Going back must change both the view and the invoice id.
    oficina.facturas.clear();
    oficina.atras();
    expect(oficina.entrada).toEqual(entradaAdmin("MERCANCIA_CARGA", "", ""));
  });

  test("a view opened first goes back home, and home is the end", () => {
    const ajustes = entradaAdmin("AJUSTES", "", "");
    // The route holds just AJUSTES, so there is no earlier entry to step to although the browser's
    // state is the role's own.
    const recorrido = { ...RECORRIDO_ADMIN_INICIAL, pila: [ajustes] };
    const actual = { __appNav: true, role: "admin", adminView: "AJUSTES", adminModule: "x" };
    const retroceso = retrocesoDeVista(recorrido, ajustes, {
      role: "admin",
      actual,
      existeFactura: () => true,
    });
    expect(retroceso).toMatchObject({ modo: "mostrar", entrada: { adminView: "DASHBOARD" } });
    // The check above has already failed in any other case; this line narrows the type so that
    // `escribir` and `recorrido` can be read.
    if (retroceso?.modo !== "mostrar") return;
    // Fields such as `adminModule` in the former state must not be carried into the entry for
    // home.
    expect(retroceso.escribir.estado).not.toHaveProperty("adminModule");
    expect(puedeRetroceder(retroceso.recorrido, "DASHBOARD")).toBe(false);
  });
});
