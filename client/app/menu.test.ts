/*
 * Checks the order that ordenarMenu gives to known and unknown views.
 */
import { describe, expect, test } from "vitest";
import { ordenarMenu } from "./menu";

describe("the menu", () => {
  const menu = (...vistas: string[]) =>
    ordenarMenu(vistas.map((view) => ({ view, label: view, color: "" }))).map(({ view }) => view);

  test("goes by groups, with the application's download among the daily work", () => {
    // The download was not passed in: ordenarMenu adds it by itself.
    expect(menu("DASHBOARD", "POS", "KPI_VIEW", "AJUSTES", "LOGOUT")).toEqual([
      "DASHBOARD",
      "KPI_VIEW",
      "POS",
      "APK_ANDROID_DOWNLOAD",
      "AJUSTES",
      "LOGOUT",
    ]);
  });

  test("shows what it doesn't know first among the administrative modules", () => {
    // NUEVO has no place in the table and gets -1, which sorts before INCENTIVOS.
    expect(menu("INCENTIVOS", "NUEVO")).toEqual(["APK_ANDROID_DOWNLOAD", "NUEVO", "INCENTIVOS"]);
  });
});
