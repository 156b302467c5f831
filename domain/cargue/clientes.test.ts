import { expect, test } from "vitest";
import { cambiosDeConocido } from "./clientes";

test("a loaded link that names no place leaves its client where he is", () => {
  const listas = {
    rutas: [],
    segmentos: [],
    listasDePrecios: [],
    formasDePago: [],
    canales: [],
    vendedores: [],
  };
  const conocido = { codigo: "C1", gps_url: "https://m/@4.43,-75.23,17z" };
  const cambios = (gps_url: string) => cambiosDeConocido(conocido, { codigo: "C1", gps_url }, listas);
  expect(cambios("https://maps.app.goo.gl/Xy12Ab")).toMatchObject({ lat: 4.43, lng: -75.23, gps_lat: 4.43 });
  expect(cambios("https://m/?q=4.5%2C-75.1")).toMatchObject({ lat: 4.5, lng: -75.1 });
});
