/** The document that tells devices when the company's data were restored from a backup. */
export const RESTAURACION = ["appConfig", "respaldo"] as const;
