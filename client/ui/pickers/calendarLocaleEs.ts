/** Month and weekday names, and what a screen reader says of each day and arrow. */
export { es as calendarLocaleEs } from "react-day-picker/locale/es";
