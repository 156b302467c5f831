/** What runs in the page while it is walked: it finds what can be opened, and tells one screen from another. */

export interface Control {
  /** By which it is found again, also when the page has drawn it anew. */
  clave: string;
  nombre: string;
}

declare global {
  interface Window {
    recorrido: {
      /** Everything on the uppermost layer that leads somewhere; of rows that are alike only the first one's. */
      controles: () => Control[];
      /** The uppermost dialog, panel or menu; else the page. */
      capa: () => Element;
      pulsar: (clave: string) => boolean;
      /** The same for two screens that differ by their data alone. */
      firma: () => string;
      /** Parts of the uppermost layer that this page has shown before, but for their data. */
      conocidas: () => Element[];
      /** How many steps the browser could go back. */
      lugar: () => number;
      retroceder: () => Promise<unknown>;
      /** Resolves when nothing has changed for a moment and nothing says that it is still to come. */
      enReposo: (limite: number) => Promise<void>;
    };
  }
}

export function ponerRecorrido(): void {
  const QUIETO_MS = 90;
  const CAPAS = "[role=dialog], [role=alertdialog], [role=menu], [role=listbox], dialog[open]";
  const CONTROLES = "button, summary, a[href], [role=tab], [role=menuitem], [role=button]";
  const MODULOS = "nav[aria-label='Módulos'], nav[aria-label='Pantallas']";
  /** Of more than these in one place the first ones stand for all: they are goods, clients, days. */
  const MUCHOS = 12;
  /** Among so many the different kinds of rows and cards are found. */
  const FILAS = 6;

  window.print = () => {};

  const seVe = (uno: Element) => uno.checkVisibility({ visibilityProperty: true });
  const sinCifras = (texto: string) => texto.replace(/\d+([.,:/]\d+)*/g, "#");
  const nombreDe = (uno: Element) =>
    (uno.getAttribute("aria-label") || uno.textContent || uno.getAttribute("title") || "")
      .replace(/\s+/g, " ")
      .trim();
  const formaDe = (uno: Element) => `${uno.tagName}.${[...uno.classList].join(".")}`;

  function capa(): Element {
    const abiertas = [...document.querySelectorAll(CAPAS)].filter(
      (una) => seVe(una) && una.getBoundingClientRect().width > 40,
    );
    return abiertas.at(-1) ?? document.body;
  }

  /** A list, a menu of choices, a calendar: what is chosen there belongs to the screen below. */
  const soloSeElige = (raiz: Element) =>
    raiz !== document.body &&
    (raiz.matches("[role=listbox]") || raiz.querySelector("[role=grid], [role=menuitemradio]") !== null);

  /** The row, card or entry in which a control stands, if there are others beside it. */
  function filaDe(control: Element, raiz: Element): Element | null {
    const fila = control.parentElement?.closest("tr, li, article, [role=row], [role=listitem]");
    return fila && raiz.contains(fila) && (fila.parentElement?.childElementCount ?? 0) > 1 ? fila : null;
  }

  function aLaVista(): (Control & { elemento: HTMLElement })[] {
    const raiz = capa();
    if (soloSeElige(raiz)) return [];
    const cuantos = new Map<string, number>();
    const claves = new Set<string>();
    const hallados: (Control & { elemento: HTMLElement })[] = [];
    for (const elemento of raiz.querySelectorAll<HTMLElement>(CONTROLES)) {
      if (!seVe(elemento) || elemento.matches(":disabled, [aria-disabled=true], [type=submit]")) continue;
      if (elemento.closest(`${MODULOS}, [inert], [role=grid]`)) continue;
      const fila = filaDe(elemento, raiz);
      if (fila && [...(fila.parentElement?.children ?? [])].indexOf(fila) >= FILAS) continue;
      const nombre = nombreDe(elemento);
      if (!nombre) continue;
      let lugar = formaDe(elemento);
      for (let padre = elemento.parentElement; padre && padre !== raiz; padre = padre.parentElement) {
        lugar = `${formaDe(padre)}>${lugar}`;
      }
      const aqui = (cuantos.get(lugar) ?? 0) + 1;
      cuantos.set(lugar, aqui);
      if (aqui > MUCHOS) continue;
      // Rows of one make differ by their data, and their controls by the row's name. Cards are all of one make.
      const dibujo = fila?.matches("article") ? [] : fila?.querySelectorAll("*");
      const clase = dibujo && new Set([...dibujo].map(formaDe));
      const enFila = fila ? [...fila.querySelectorAll(CONTROLES)].indexOf(elemento) : 0;
      const clave = clase
        ? `${lugar} ${enFila} ${[...clase].sort().join(" ")}`
        : `${formaDe(elemento)} ${sinCifras(nombre)}`;
      if (claves.has(clave)) continue;
      claves.add(clave);
      hallados.push({ clave, nombre, elemento });
    }
    return hallados;
  }

  /** Says what they are called, where they lead and to whom they belong: there is one or none, and all else is data. */
  const DATOS =
    /^(id|name|for|href|src|alt|title|value|placeholder|datetime|d|points|data-.*)$|^aria-(label|description|controls|owns|activedescendant|value|pos|setsize)/;
  /** Smaller parts cost more to leave out than to look at. */
  const PARTE = 4;
  const vistas = new Set<number>();

  const sumar = (suma: number, texto: string) => {
    let nueva = suma;
    for (let i = 0; i < texto.length; i += 1) nueva = Math.imul(nueva ^ texto.charCodeAt(i), 16777619);
    return nueva;
  };

  const hechuraDe = (uno: Element) =>
    [...uno.attributes].reduce(
      (hasta, { name, value }) => `${hasta} ${name}=${DATOS.test(name) ? value !== "" : value}`,
      uno.tagName,
    );

  /** The same place, drawn in the same way, with the same parts in it. */
  function conocidas(): Element[] {
    const partes = new Map<Element, { propia: string; toda: number; elementos: number }>();
    const medir = (uno: Element) => {
      const propia = hechuraDe(uno);
      let toda = sumar(0, propia);
      let elementos = 1;
      for (const hijo of uno.childNodes) {
        if (hijo instanceof Element) {
          const suya = medir(hijo);
          toda = sumar(toda, `${suya.toda}`);
          elementos += suya.elementos;
        } else if (hijo.textContent?.trim()) toda = sumar(toda, "texto");
      }
      const parte = { propia, toda, elementos };
      partes.set(uno, parte);
      return parte;
    };

    const halladas: Element[] = [];
    const comparar = (uno: Element, lugar: number) => {
      const { propia = "", toda = 0, elementos = 0 } = partes.get(uno) ?? {};
      const clave = sumar(lugar, `${toda}`);
      if (vistas.has(clave) && elementos >= PARTE) {
        halladas.push(uno);
        return;
      }
      vistas.add(clave);
      const aqui = sumar(lugar, propia);
      for (const hijo of uno.children) comparar(hijo, aqui);
    };
    const raiz = capa();
    medir(raiz);
    comparar(raiz, 0);
    return halladas;
  }

  /** What lies open beneath closes by the press, not by the click. No finger has pressed: nothing can be its double tap. */
  function presionar(elemento: HTMLElement): void {
    const a = { bubbles: true, cancelable: true, detail: 0, pointerType: "mouse" };
    elemento.dispatchEvent(new PointerEvent("pointerdown", a));
    if (elemento.dispatchEvent(new MouseEvent("mousedown", a))) elemento.focus({ preventScroll: true });
    elemento.dispatchEvent(new PointerEvent("pointerup", a));
    elemento.dispatchEvent(new MouseEvent("mouseup", a));
    elemento.dispatchEvent(new MouseEvent("click", a));
  }

  /** Whether something on the screen says that it is still to come. */
  function porLlegar(): boolean {
    return [...document.querySelectorAll("[aria-busy=true], [role=status], progress, p")].some(
      (uno) =>
        (uno.ariaBusy === "true" || /^(cargando|consultando|abriendo|preparando)/i.test(nombreDe(uno))) &&
        seVe(uno),
    );
  }

  window.recorrido = {
    capa,
    conocidas,
    controles: () => aLaVista().map(({ clave, nombre }) => ({ clave, nombre })),
    pulsar(clave) {
      const elemento = aLaVista().find((uno) => uno.clave === clave)?.elemento;
      if (elemento) presionar(elemento);
      return elemento !== undefined;
    },
    firma() {
      const raiz = capa();
      const partes = new Set<string>();
      const titulos = !soloSeElige(raiz);
      for (const uno of raiz.querySelectorAll("*")) {
        // Rows and cards are data.
        if (uno.parentElement?.closest(`${MODULOS}, tr, li, article`) || !seVe(uno)) continue;
        for (const clase of uno.classList) partes.add(clase);
        if (titulos && uno.matches("h1, h2, h3, label, legend, th"))
          partes.add(sinCifras(nombreDe(uno)).slice(0, 40));
      }
      return [...partes].sort().join(" ");
    },
    lugar: () => window.navigation.currentEntry?.index ?? 0,
    retroceder: () =>
      new Promise((listo) => {
        window.navigation.addEventListener("currententrychange", listo, { once: true });
        setTimeout(listo, 1000);
        history.back();
      }),
    enReposo: (limite) =>
      new Promise((listo) => {
        const desde = performance.now();
        let ultimo = desde;
        const cambios = new MutationObserver(() => (ultimo = performance.now()));
        cambios.observe(document.body, { subtree: true, childList: true, characterData: true });
        const reloj = setInterval(() => {
          const ahora = performance.now();
          const quieto = ahora - ultimo > QUIETO_MS && !porLlegar();
          if (!quieto && ahora - desde < limite) return;
          clearInterval(reloj);
          cambios.disconnect();
          listo();
        }, 20);
      }),
  };
}
