import { useEffect, useRef, useState } from "react";
import { showWarning } from "../ui/notifier";
import type { Escritos } from "./escritos";

const SIN_ESPACIO =
  "El dispositivo no tiene espacio para guardar lo que escribes. Sigue en pantalla: envíalo antes de cerrar la página.";
const SIN_FOTO =
  "El dispositivo no pudo guardar la foto. Sigue en pantalla: envíala antes de cerrar la página.";

/** A text and its photo, as somebody left them on this device and goes on with them now. */
export function useEscrito<Datos>(escritos: Escritos<Datos>, id: string, datos: () => Datos) {
  const [texto, setTexto] = useState(() => escritos.todos()[id]?.texto ?? "");
  const [foto, setFoto] = useState<File>();
  const [leido, setLeido] = useState(false);
  /** What the device didn't keep is gone with the page. */
  const [soloEnPantalla, setSoloEnPantalla] = useState({ texto: false, foto: false });
  const avisado = useRef(false);

  useEffect(() => {
    let abierto = true;
    const sinFoto = () => undefined;
    void escritos.fotos
      .leer(id)
      .catch(sinFoto)
      .then((guardada) => {
        if (!abierto) return;
        setFoto((elegida) => elegida ?? guardada);
        setLeido(true);
      });
    return () => {
      abierto = false;
    };
  }, [escritos, id]);

  function conservar(escrito: string, conFoto: boolean) {
    const hay = escrito.trim() !== "" || conFoto;
    if (!hay) escritos.olvidar(id);
    const sinGuardar = hay && !escritos.guardar(id, { texto: escrito, datos: datos() });
    setSoloEnPantalla((antes) => ({ ...antes, texto: sinGuardar }));
    if (!sinGuardar || avisado.current) return;
    avisado.current = true;
    showWarning(SIN_ESPACIO);
  }

  return {
    /** All that was left here is on the screen: the photo comes a moment after the text. */
    leido,
    texto,
    escribir(escrito: string) {
      setTexto(escrito);
      conservar(escrito, foto !== undefined);
    },
    foto,
    elegirFoto(elegida: File | undefined) {
      setFoto(elegida);
      conservar(texto, elegida !== undefined);
      escritos.fotos.guardar(id, elegida).then(
        () => setSoloEnPantalla((antes) => ({ ...antes, foto: false })),
        () => {
          setSoloEnPantalla((antes) => ({ ...antes, foto: elegida !== undefined }));
          if (!elegida) return;
          // Without it nothing waits here.
          if (escritos.todos()[id]?.texto.trim() === "") escritos.olvidar(id);
          showWarning(SIN_FOTO);
        },
      );
    },
    /** Of this, nothing waits on the device. For `useUnsavedWork`. */
    sinGuardar: (soloEnPantalla.texto && texto) || (soloEnPantalla.foto && foto),
    escritoEn: () => escritos.todos()[id]?.escritoEn,
    /** The company has it: the field is empty again. What he has written since, on a page opened anew, waits on. */
    terminar() {
      const esEste = soloEnPantalla.texto || escritos.todos()[id]?.texto === texto;
      if (esEste) escritos.olvidar(id);
      setTexto("");
      setFoto(undefined);
    },
  };
}
