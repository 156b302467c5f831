/*
 * Edits the general data of a programme in one component, and how points are earned and with which
 * products in another. Both are controlled by the draft they receive and answer with a new one.
 * The first changes top-level fields; the second changes the nested acumulacion block and the list
 * of skus. The general equivalence gives way to the rules: its fields are drawn only while the
 * draft has no rules.
 */
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import { MAX_IMPORTE } from "#domain/fidelizacion/lectura";
import type { Acumulacion } from "#domain/fidelizacion/registros";
import type { Producto } from "#domain/productos/producto";
import { Campo } from "../../ui/fields/Campo";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { SelectorFecha } from "../../ui/pickers/SelectorFecha";
import { Seccion } from "./Bloque";
import { CampoDecimal, CampoEntero, CampoOpcion } from "./campos";
import styles from "./editor.module.css";
import { SelectorProductosElegibles } from "./SelectorProductosElegibles";

/**
 * Shared by the two components, each of which adds the one property it needs. The draft is never
 * changed in place; onChange receives a copy with the edit.
 */
interface Props {
  draft: BorradorPrograma;
  onChange: (draft: BorradorPrograma) => void;
}

/** What a programme is called, when it runs and how much it may cost. */
export function EditorPrograma({ draft, onChange, ocupada }: Props & { ocupada: boolean }) {
  // A shallow merge, enough for fields that sit directly on the draft. A nested block passed here
  // would be replaced whole, which is why EditorAcumulacion has its own version.
  const poner = (cambios: Partial<BorradorPrograma>) => onChange({ ...draft, ...cambios });
  // Called as a plain function, not used as a component. A component declared inside the render
  // would be a new type each time, and React would remount the picker on every edit. The union of
  // two names ties the computed key to the date fields, so fecha("Desde", "fechaInicio") reads and
  // writes only fechaInicio.
  const fecha = (etiqueta: string, campo: "fechaInicio" | "fechaFin") => (
    <Campo etiqueta={etiqueta}>
      {({ id }) => (
        <SelectorFecha
          id={id}
          fieldLabel={etiqueta}
          modoMenu
          fullWidth
          showCalendarIcon
          buttonLabel={etiqueta}
          buttonClassName={styles.fecha}
          disabled={ocupada}
          value={draft[campo]}
          onChange={(dia) => poner({ [campo]: dia })}
        />
      )}
    </Campo>
  );
  // The two redemption limits and the budget may be absent from the draft and are then shown as 0;
  // the 0 is stored only if the field reports it. The minimum purchase is required and bounded by
  // MAX_IMPORTE, while the budget is given no maximum here.
  return (
    <Seccion titulo="Programa y vigencia">
      <div className={styles.campos}>
        <CampoTexto
          etiqueta="Nombre"
          required
          maxLength={120}
          value={draft.nombre}
          onValueChange={(nombre) => poner({ nombre })}
        />
        <CampoOpcion
          etiqueta="Estado"
          value={draft.estado}
          opciones={{ BORRADOR: "Borrador", ACTIVO: "Publicado", PAUSADO: "Pausado" }}
          onValueChange={(estado) => poner({ estado })}
        />
        <CampoOpcion
          etiqueta="Vigencia de niveles"
          value={draft.periodoNivel}
          opciones={{ HISTORICO: "Histórico acumulado", ANUAL: "Año calendario" }}
          onValueChange={(periodoNivel) => poner({ periodoNivel })}
        />
        {fecha("Desde", "fechaInicio")}
        {fecha("Hasta", "fechaFin")}
        <CampoDecimal
          etiqueta="Compra mínima ($)"
          required
          max={MAX_IMPORTE}
          value={draft.compraMinima}
          onValueChange={(compraMinima) => poner({ compraMinima })}
        />
        <CampoEntero
          etiqueta="Máximo canjes por cliente"
          value={draft.maxCanjesCliente ?? 0}
          onValueChange={(maxCanjesCliente) => poner({ maxCanjesCliente })}
        />
        <CampoEntero
          etiqueta="Máximo canjes del programa"
          value={draft.maxCanjesPrograma ?? 0}
          onValueChange={(maxCanjesPrograma) => poner({ maxCanjesPrograma })}
        />
        <CampoDecimal
          etiqueta="Presupuesto máximo ($)"
          value={draft.presupuestoMaximo ?? 0}
          onValueChange={(presupuestoMaximo) => poner({ presupuestoMaximo })}
        />
      </div>
    </Seccion>
  );
}

/** When points are earned and how many; and with which products. */
export function EditorAcumulacion({ draft, onChange, catalogo }: Props & { catalogo: readonly Producto[] }) {
  // A missing list of rules counts as empty, so such a programme shows the general equivalence.
  const { acumulacion, reglas = [], skus } = draft;
  // Spreads the current block before the change: setting puntos alone must not lose base, cada,
  // momento or caducidadDias.
  const poner = (cambios: Partial<Acumulacion>) =>
    onChange({ ...draft, acumulacion: { ...acumulacion, ...cambios } });
  // With one rule or more, base, cada and puntos leave the form, and their required and minimum
  // checks go with them. Their values stay in the draft: with cada 1000 and puntos 2, adding a
  // rule hides both, and removing the last rule brings 1000 and 2 back. The moment and the expiry
  // are shown either way. The note is spread in only when something is selected; spreading false
  // adds no property, so with three skus it reads "3 seleccionados" and with none it is absent.
  return (
    <>
      <Seccion titulo="Reglas de acumulación">
        <div className={styles.campos}>
          <CampoOpcion
            etiqueta="Cuándo se ganan"
            value={acumulacion.momento}
            opciones={{
              CONFIRMACION: "Al confirmar la factura",
              ENTREGA: "Al confirmar la entrega",
              PAGO: "Sobre lo entregado y pagado",
            }}
            onValueChange={(momento) => poner({ momento })}
          />
          {reglas.length === 0 && (
            <>
              <CampoOpcion
                etiqueta="Base"
                value={acumulacion.base}
                opciones={{
                  IMPORTE: "Importe neto en pesos",
                  UNIDADES: "Unidades elegibles",
                  PEDIDOS: "Compras elegibles",
                }}
                onValueChange={(base) => poner({ base })}
              />
              <CampoDecimal
                etiqueta="Por cada"
                required
                min={0.01}
                max={MAX_IMPORTE}
                value={acumulacion.cada}
                onValueChange={(cada) => poner({ cada })}
              />
              <CampoEntero
                etiqueta="Puntos ganados"
                required
                min={1}
                max={1_000_000}
                value={acumulacion.puntos}
                onValueChange={(puntos) => poner({ puntos })}
              />
            </>
          )}
          <CampoEntero
            etiqueta="Caducidad de puntos · días"
            required
            max={365}
            value={acumulacion.caducidadDias}
            onValueChange={(caducidadDias) => poner({ caducidadDias })}
          />
        </div>
      </Seccion>
      <Seccion
        titulo="Productos elegibles"
        {...(skus.length > 0 && { nota: `${skus.length} seleccionados` })}
      >
        <SelectorProductosElegibles
          catalogo={catalogo}
          skus={skus}
          onChange={(elegidos) => onChange({ ...draft, skus: elegidos })}
        />
      </Seccion>
    </>
  );
}
