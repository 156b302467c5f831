/*
 * Shows a client's name, phone and address as three things to press: his record, a call and the
 * map. The name needs a handler and the phone a number, while the map button is always drawn. Both
 * handlers receive the code, an empty string if the client has none.
 */
import { MapPin, Phone } from "lucide-react";
import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import styles from "./contacto.module.css";

/** Where a client is and how to reach him, for whoever goes there or calls. */
export function ComoLlegar({
  cliente,
  onViewLocation,
  onViewClient,
}: {
  cliente: Cliente;
  onViewLocation: (codigo: string) => void;
  /** Without it this person has no screen for a client's record. */
  onViewClient?: ((codigo: string) => void) | undefined;
}) {
  const { codigo = "" } = cliente;
  const nombre = nombreALaVista(cliente);
  // The mobile number goes first, and || also passes over an empty string. The link keeps only
  // digits and plus signs: "310 555" dials 310555.
  const telefono = cliente.celular || cliente.telefono;
  // Empty parts leave no stray comma: "Carrera 3", "" and "Ibagué" give "Carrera 3, Ibagué".
  const direccion = [cliente.direccion, cliente.barrio, cliente.ciudad].filter(Boolean).join(", ");
  return (
    <div className={styles.comoLlegar}>
      {onViewClient && (
        <button type="button" data-control-size="custom" onClick={() => onViewClient(codigo)}>
          {nombre}
        </button>
      )}
      {telefono && (
        <a href={`tel:${telefono.replace(/[^\d+]/g, "")}`} aria-label={`Llamar a ${nombre}: ${telefono}`}>
          <Phone size={15} aria-hidden />
          {telefono}
        </a>
      )}
      <button
        type="button"
        data-control-size="custom"
        aria-label={`Ver ${nombre} en el mapa`}
        onClick={() => onViewLocation(codigo)}
      >
        <MapPin size={15} aria-hidden />
        {direccion || "Ver en el mapa"}
      </button>
    </div>
  );
}
