/*
 * Shows the form fields, a form split into sections, and data reads with their waiting states.
 * Formularios only lays out four independent parts, each with its own state. Field values go down
 * through value and come back through onValueChange. Lecturas feeds the two reading hooks from
 * local functions that answer after a delay, so no server is needed.
 */
import { useState } from "react";
import { CampoArea } from "../fields/CampoArea";
import { CampoCantidad } from "../fields/CampoCantidad";
import { CampoCasilla } from "../fields/CampoCasilla";
import { CampoFecha } from "../fields/CampoFecha";
import { CampoImporte } from "../fields/CampoImporte";
import { CampoSeleccion } from "../fields/CampoSeleccion";
import { CampoTexto } from "../fields/CampoTexto";
import { Interruptor } from "../fields/Interruptor";
import { Seccion as Apartado, Bloque, Renglon } from "../forms/Formulario";
import { CampoActivado, ElegirVarios } from "../forms/opciones";
import { BotonAccion } from "../toolbar";
import { useLectura } from "../useLectura";
import { useLecturaPaginada } from "../useLecturaPaginada";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * The disabled entry shows a payment method that is listed but blocked.
 */
const FORMAS_DE_PAGO = [
  { valor: "efectivo", etiqueta: "Efectivo" },
  { valor: "credito", etiqueta: "Crédito" },
  { valor: "cheque", etiqueta: "Cheque (suspendido)", deshabilitada: true },
];

export function Formularios() {
  return (
    <Seccion
      id="formularios"
      titulo="Formularios"
      descripcion="Campos con su etiqueta, nota y error; importes y cantidades como se escriben; lecturas en orden."
    >
      <Numeros />
      <Campos />
      <PorSecciones />
      <Lecturas />
    </Seccion>
  );
}

/**
 * Each note prints the number held in state beside the field, so the stored value can be compared
 * with the text the field displays. For the first one, the note reads "Vale 25000.5".
 */
function Numeros() {
  const [abono, setAbono] = useState(25_000.5);
  // Starts at zero to show emptyZero together with the "Sin cupo" placeholder.
  const [cupo, setCupo] = useState(0);
  const [cajas, setCajas] = useState(12);
  const [kilos, setKilos] = useState(1.5);
  return (
    <Muestra titulo="Importes y cantidades" amplia>
      <div className={styles.formulario}>
        <CampoImporte
          etiqueta="Abono *"
          nota={`Vale ${abono}`}
          value={abono}
          onValueChange={setAbono}
          min={0}
          max={100_000}
        />
        <CampoImporte
          etiqueta="Cupo de crédito"
          nota={`En pesos enteros. Vale ${cupo}`}
          placeholder="Sin cupo"
          value={cupo}
          onValueChange={setCupo}
          step={1}
          emptyZero
        />
        <CampoCantidad
          etiqueta="Cajas"
          nota={`De 0 a 1.200. Vale ${cajas}`}
          value={cajas}
          onValueChange={setCajas}
          max={1200}
        />
        <CampoCantidad
          etiqueta="Kilos"
          nota={`Hasta tres decimales. Vale ${kilos}`}
          value={kilos}
          onValueChange={setKilos}
          decimales={3}
        />
      </div>
    </Muestra>
  );
}

/**
 * Errors are computed during render from the current values, with no separate error state to keep
 * in step. An undefined error means the field is fine.
 */
function Campos() {
  // Starts without digits so the error is visible at once. The test asks for a single digit
  // anywhere: "abc" fails, "abc3" passes.
  const [celular, setCelular] = useState("abc");
  const [nombre, setNombre] = useState("Tienda La Esquina");
  const [pago, setPago] = useState("efectivo");
  // Starts unset, so the field shows its error until a day is chosen.
  const [vence, setVence] = useState("");
  const [observaciones, setObservaciones] = useState("");
  const [activo, setActivo] = useState(true);
  const [copia, setCopia] = useState(false);
  return (
    <Muestra titulo="Campos" amplia>
      <div className={styles.formulario}>
        <CampoTexto
          etiqueta="Negocio *"
          value={nombre}
          onValueChange={setNombre}
          accion={<BotonAccion data-control-size="standard">Consultar</BotonAccion>}
        />
        <CampoTexto
          etiqueta="Celular *"
          type="tel"
          value={celular}
          onValueChange={setCelular}
          error={/\d/.test(celular) ? undefined : "Escribe el número con sus dígitos."}
        />
        <CampoTexto etiqueta="Código" value="C001" readOnly onValueChange={() => {}} nota="No cambia." />
        <CampoSeleccion
          etiqueta="Forma de pago"
          opciones={FORMAS_DE_PAGO}
          value={pago}
          onValueChange={setPago}
        />
        <CampoFecha
          etiqueta="Vence *"
          value={vence}
          onValueChange={setVence}
          error={vence ? undefined : "Elige el día en que vence."}
        />
        <CampoArea
          etiqueta="Observaciones"
          value={observaciones}
          onValueChange={setObservaciones}
          placeholder="Lo que deba saber quien entrega"
        />
        <Interruptor
          etiqueta={activo ? "Cliente activo" : "Cliente inactivo"}
          value={activo}
          onValueChange={setActivo}
        />
        <CampoCasilla etiqueta="Enviar copia por correo" value={copia} onValueChange={setCopia} />
      </div>
    </Muestra>
  );
}

/**
 * Apartado is the forms library's Seccion, renamed on import because the showcase has its own
 * component of that name. Inside it, the product name is read-only with an empty handler, while
 * the units beside it can be edited.
 */
function PorSecciones() {
  const [nombre, setNombre] = useState("Kit lonchera");
  const [cantidad, setCantidad] = useState(1);
  const [activa, setActiva] = useState(true);
  // Holds option ids. Here each day's name serves as both id and label, so the initial "lunes"
  // must be spelled as in the options.
  const [dias, setDias] = useState<readonly string[]>(["lunes"]);
  return (
    <Muestra titulo="Formulario por secciones" amplia suelta>
      <Apartado titulo="Oferta" nota="Lo que lee el cliente.">
        <CampoTexto etiqueta="Nombre de la oferta *" required value={nombre} onValueChange={setNombre} />
        <CampoActivado etiqueta="Estado" value={activa} onValueChange={setActiva} />
        <Bloque titulo="Días">
          <ElegirVarios
            etiqueta="Días de la oferta"
            todas="Todos"
            opciones={["lunes", "martes", "sábado"].map((dia) => ({ id: dia, nombre: dia }))}
            elegidas={dias}
            onChange={setDias}
          />
        </Bloque>
        <Bloque titulo="Productos">
          <Renglon>
            <CampoTexto etiqueta="Producto" value="Café molido" readOnly onValueChange={() => {}} />
            <CampoCantidad etiqueta="Unidades" value={cantidad} onValueChange={setCantidad} />
            <BotonAccion aria-label="Quitar café molido">Quitar</BotonAccion>
          </Renglon>
        </Bloque>
      </Apartado>
    </Muestra>
  );
}

/**
 * One client code drives both reads: it is the key of each hook and is also captured by each ask
 * function, so key and question change together. The balance line shows "Consultando…" while there
 * is no data, and adds "Actualizando…" when a read runs with data already on screen.
 */
function Lecturas() {
  const [cliente, setCliente] = useState("C001");
  const saldo = useLectura({ key: cliente, ask: () => despues(`Saldo de ${cliente}: $ 125.000`) });
  const recibos = useLecturaPaginada<string>({
    key: cliente,
    // The cursor arrives as a string, the form in which paginaDeRecibos hands out the next page,
    // and is turned back into a number here.
    ask: (cursor) => despues(paginaDeRecibos(cliente, Number(cursor))),
    // The receipt text can be its own id because it carries the client code and a number that no
    // other page repeats.
    idDe: (recibo) => recibo,
  });
  return (
    <Muestra titulo="Lecturas" amplia>
      <div className={styles.columna}>
        <div className={styles.fila}>
          {["C001", "C002"].map((codigo) => (
            <BotonAccion key={codigo} onClick={() => setCliente(codigo)}>
              {codigo}
            </BotonAccion>
          ))}
          <BotonAccion onClick={saldo.retry}>Leer de nuevo</BotonAccion>
          <span>{saldo.data ?? "Consultando…"}</span>
          {saldo.data && saldo.loading && <span>Actualizando…</span>}
        </div>
        <p>{recibos.filas?.join(" · ") ?? "Consultando…"}</p>
        {recibos.hayMas && (
          <BotonAccion disabled={recibos.cargandoMas} onClick={recibos.cargarMas}>
            {recibos.cargandoMas ? "Cargando…" : "Cargar más"}
          </BotonAccion>
        )}
      </div>
    </Muestra>
  );
}

/**
 * Makes up one page of three receipts, with pages counted from zero. There are three pages, so
 * nine receipts per client.
 */
function paginaDeRecibos(cliente: string, pagina: number) {
  // Page 1 of C001 gives 1 * 3 + 1 to 1 * 3 + 3, that is C001-4 to C001-6, following on from
  // C001-3 with no gap or overlap.
  const filas = [1, 2, 3].map((numero) => `${cliente}-${pagina * 3 + numero}`);
  // Pages 0 and 1 name "1" and "2" as the next; page 2 names none, which ends the list.
  return { filas, siguiente: pagina < 2 ? String(pagina + 1) : "" };
}

/**
 * Stands in for a slow request: the value is already computed, and only its delivery waits 250 ms,
 * long enough to see the waiting texts. It never rejects, so these reads don't exercise a failure.
 */
function despues<Valor>(valor: Valor): Promise<Valor> {
  return new Promise((resolve) => setTimeout(() => resolve(valor), 250));
}
