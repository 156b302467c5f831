// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { geocodificarDireccion } from "./geocodificar";

/** A maps service that finds one place, as exactly as told. */
function conServicio(location_type: string) {
  // `lat` and `lng` are functions because `geocodificarDireccion` calls them to read the position.
  const geocode = vi.fn(async (_: { address: string }) => ({
    results: [{ geometry: { location_type, location: { lat: () => 4.4389, lng: () => -75.2322 } } }],
  }));
  // A class, since the code under test uses `new`. Its instances share one mock, so the test can
  // inspect calls from outside.
  const Geocoder = class {
    geocode = geocode;
  };
  vi.stubGlobal("google", { maps: { Geocoder } });
  return geocode;
}

test.each([
  ["ROOFTOP", true],
  ["RANGE_INTERPOLATED", true],
  ["GEOMETRIC_CENTER", false],
  ["APPROXIMATE", false],
])("an address found as %s has a place: %s", async (tipo, encontrada) => {
  const geocode = conServicio(tipo);
  const lugar = await geocodificarDireccion("Carrera 5 # 37-12", undefined, "Ibagué");
  // The missing `barrio` becomes an empty part, and its comma stays.
  expect(geocode).toHaveBeenCalledWith({ address: "Carrera 5 # 37-12, , Ibagué, Tolima, Colombia" });
  expect(lugar !== null).toBe(encontrada);
  if (lugar) expect(lugar.url).toMatch(/\/maps\?q=4\.4389,-75\.2322$/);
});

test("nothing is asked for a short address or without a service, and a failure stays silent", async () => {
  expect(await geocodificarDireccion("Carrera 5 # 37-12", "", "Ibagué")).toBeNull();
  const geocode = conServicio("ROOFTOP");
  // "Cr 5" has four characters, one fewer than the five required, so the service isn't asked
  // although it is there.
  expect(await geocodificarDireccion("Cr 5", "", "Ibagué")).toBeNull();
  expect(geocode).not.toHaveBeenCalled();
  // From here each request rejects, and the answer must be null, not a rejection.
  geocode.mockRejectedValue(new Error("OVER_QUERY_LIMIT"));
  expect(await geocodificarDireccion("Carrera 5 # 37-12", "", "Ibagué")).toBeNull();
});
