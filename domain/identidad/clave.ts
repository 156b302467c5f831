/** How many characters a password has, without the blanks around it. */
export const CLAVE_MINIMA = 6;
export const CLAVE_MAXIMA = 128;
