/*
 * Lists the people of a demo company by user id, each with a name, a role id and sometimes extra
 * profile fields. When a company is made, llenarProyecto asks puedeEntrar about each of its people
 * and makes passwords only for those it lets through. Empresa.usuario searches a company's people
 * for a role in the order of their entries, so moving people who share a role changes who is found
 * first.
 */
import type { WriteFields } from "#domain/documents";

export interface PersonaDemo {
  nombre: string;
  /**
   * Looked up in ROLES for the name that is shown; an id that isn't there is shown as it stands.
   */
  rol: string;
  perfil?: WriteFields;
}

/**
 * One object shared by everybody who refers to it: changing it in place would change the access of
 * them all.
 */
const CAJAS = { activo: true, todasCajas: true, cajas: [] };

/** By the name that they sign in with, which is also their user id. */
export const PERSONAS: Readonly<Record<string, PersonaDemo>> = {
  "carolina.mendez": { nombre: "Carolina Méndez", rol: "administrador" },
  "alvaro.gongora": { nombre: "Álvaro Góngora", rol: "administrador" },
  "luz.quintero": { nombre: "Luz Dary Quintero", rol: "asistente" },
  // Her role brings her no copy of the orders by itself.
  "nubia.penaloza": {
    nombre: "Nubia Peñaloza",
    rol: "contabilidad",
    perfil: { puede_ver_todos_pedidos: true },
  },
  "hernan.barragan": { nombre: "Hernán Barragán", rol: "cobranza" },
  "yolanda.rengifo": { nombre: "Yolanda Rengifo", rol: "saldos" },
  "fabian.lozano": { nombre: "Fabián Lozano", rol: "gastos" },
  "daniela.ibanez": { nombre: "Daniela Ibáñez", rol: "ajustes" },
  "jose.perez": { nombre: "José Pérez", rol: "vendedor" },
  "sandra.nustes": { nombre: "Sandra Milena Ñustes", rol: "vendedor" },
  "andres.guarnizo": { nombre: "Andrés Guarnizo", rol: "vendedor" },
  "wilson.triana": { nombre: "Wilson Triana", rol: "vendedor", perfil: { activo: false } },
  "paola.cespedes": { nombre: "Paola Céspedes", rol: "mercaderista" },
  "oscar.murillo": { nombre: "Óscar Murillo", rol: "supervisor" },
  "jhon.bocanegra": { nombre: "Jhon Jairo Bocanegra", rol: "entregador" },
  "edgar.caicedo": { nombre: "Édgar Caicedo", rol: "entregador" },
  "liliana.varon": { nombre: "Liliana Varón", rol: "entregador_consulta" },
  "natalia.oyuela": { nombre: "Natalia Oyuela", rol: "cajero", perfil: { accesoPos: CAJAS } },
  "kevin.rojas": { nombre: "Kevin Rojas", rol: "cajero", perfil: { accesoPos: CAJAS } },
  "yuliana.portela": { nombre: "Yuliana Portela", rol: "cajero", perfil: { accesoPos: CAJAS } },
  "diego.prada": {
    nombre: "Diego Prada",
    rol: "cajero",
    perfil: { accesoPos: { activo: false, todasCajas: true, cajas: [] } },
  },
  "marcela.aldana": {
    nombre: "Marcela Aldana",
    rol: "cajero",
    perfil: { accesoPos: CAJAS, altaPosPendiente: true },
  },
  "gloria.cardozo": { nombre: "Gloria Cardozo", rol: "supervisor_caja", perfil: { accesoPos: CAJAS } },
  "mauricio.hernandez": {
    nombre: "Mauricio Hernández",
    rol: "supervisor_caja",
    perfil: { accesoPos: CAJAS },
  },
};

/** Somebody is entered whom the counter hasn't given a password yet. */
export function puedeEntrar({ perfil }: Pick<PersonaDemo, "perfil">): boolean {
  // Only a literal true keeps somebody out. Without a perfil, or with just activo set to false,
  // the answer is still true.
  return perfil?.altaPosPendiente !== true;
}
