/*
 * Records cash moved between the drawer and another account: direction, amount, counterpart and
 * reason are entered here and go out together as one MOVIMIENTO. The directions on offer depend on
 * the user's permissions. The accounts come from registro in the shared till state, so there are
 * none to choose from until it is there.
 */
import { useState } from "react";
import { IMPORTE_MAXIMO } from "#domain/dinero";
import type { Caja } from "#domain/punto-venta/caja";
import { CUENTAS_CON_DINERO } from "#domain/tesoreria/registros";
import { usePermissions } from "../../../auth";
import { CampoImporte } from "../../../ui/fields/CampoImporte";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { ejecutarOperacionCaja } from "../flujo";
import { useMostrador, usePos } from "../mostrador";
import { CampoMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";

/**
 * The order matters: the first entry the user has permission for becomes the initial choice.
 */
const TIPOS = [
  { valor: "INGRESO", etiqueta: "Ingreso desde otra caja o banco", permiso: "pos:ingresos" },
  { valor: "RETIRO", etiqueta: "Retiro hacia otra caja o banco", permiso: "pos:retiros" },
] as const;

/** Cash that comes into the drawer or leaves it without a sale. */
export function MovimientoEfectivo({ caja }: { caja: Caja }) {
  const pos = usePos();
  const { has } = usePermissions();
  const cuentas = useMostrador((estado) => estado.registro?.cuentas) ?? [];
  const tipos = TIPOS.filter(({ permiso }) => has(permiso));
  // The initial value is taken at the first render only. A user with both permissions starts on
  // INGRESO, one with only pos:retiros on RETIRO. With neither, RETIRO is the fallback although
  // the select has no options.
  const [tipo, setTipo] = useState<"INGRESO" | "RETIRO">(tipos[0]?.valor ?? "RETIRO");
  const [importe, setImporte] = useState(0);
  const [contrapartida, setContrapartida] = useState("");
  const [motivo, setMotivo] = useState("");
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  // Cash accounts of the active registers, plus this register's own whether it is active or not.
  // Leaving them out below keeps a drawer, this one included, from being chosen as the
  // counterpart.
  const cajones = new Set(
    [caja, ...cajas.filter(({ activa }) => activa)].map(({ cuentaEfectivo }) => cuentaEfectivo),
  );
  // Two tests: the account's kind must be in CUENTAS_CON_DINERO, and its code must not be that of
  // a drawer gathered above. The cash account of another, inactive register can therefore still be
  // offered.
  const otras = cuentas.filter(
    ({ codigo, tipo: clase }) => CUENTAS_CON_DINERO.includes(clase) && !cajones.has(codigo),
  );
  return (
    <MarcoOperacion
      titulo="Ingreso o retiro de efectivo"
      confirmar={tipo === "INGRESO" ? "Registrar ingreso" : "Registrar retiro"}
      onConfirmar={() =>
        void ejecutarOperacionCaja(pos, { accion: "MOVIMIENTO", importe, tipo, motivo, contrapartida })
      }
    >
      <CampoSeleccion
        etiqueta="Tipo"
        opciones={tipos}
        value={tipo}
        onValueChange={(elegido) => setTipo(elegido === "INGRESO" ? "INGRESO" : "RETIRO")}
      />
      <CampoImporte
        etiqueta="Importe"
        data-control-size="large"
        required
        value={importe}
        onValueChange={setImporte}
        min={0.01}
        max={IMPORTE_MAXIMO}
        emptyZero
      />
      <CampoSeleccion
        etiqueta={tipo === "INGRESO" ? "Cuenta de origen" : "Cuenta de destino"}
        required
        opciones={[
          { valor: "", etiqueta: "Seleccionar cuenta" },
          ...otras.map(({ codigo, nombre }) => ({ valor: codigo, etiqueta: `${codigo} · ${nombre}` })),
        ]}
        value={contrapartida}
        onValueChange={setContrapartida}
      />
      <CampoMotivo etiqueta="Motivo" value={motivo} onValueChange={setMotivo} />
    </MarcoOperacion>
  );
}
