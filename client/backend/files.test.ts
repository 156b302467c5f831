// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { pictureHere } from "./files";

test("a picture that was stored from another address of the application is found at this one", () => {
  // Set before the call, because the page's address decides the result. The escaped space and the
  // query must survive.
  location.href = "https://talvo.tienda.co/pos";
  const path = "/__/talvo/production/files/fotos/a%20b.webp?key=k";
  expect(pictureHere(`http://localhost:8080${path}`)).toBe(`https://talvo.tienda.co${path}`);
  // Not a stored picture, so unchanged.
  expect(pictureHere("/logo.png")).toBe("/logo.png");
});
