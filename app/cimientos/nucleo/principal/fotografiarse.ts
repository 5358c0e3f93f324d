// La aplicación se fotografía a sí misma. Quien lo hace vive aparte, y sólo se lee entonces.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { ParteDeFotos } from '../../../../photo/tipos.ts';
import { factor } from '../../marco/comun/letra.ts';
import type { Letra } from '../../marco/principal/letra.ts';
import type { Panel } from '../../panel/principal/vuelta.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import type { Estado } from './estado.ts';
import type { Interruptores } from './interruptores.ts';
import { ARMADO } from './lugares.ts';
import type { Salida } from './salida.ts';
import type { Sistema } from './sistema.ts';

interface Piezas {
  estado: Estado;
  sistema: Sistema;
  letra: Pick<Letra, 'leerLetra'>;
  panel: Pick<Panel, 'vuelta'>;
  salida: Pick<Salida, 'salir'>;
  interruptores: Interruptores;
  programa: CorrerPrograma;
}

export async function prepararFotos(piezas: Piezas) {
  const { estado, sistema, letra, panel, salida, interruptores, programa } = piezas;
  // Loaded on call rather than with a static import, so the built module is needed only when
  // photos are taken. The path becomes a file URL because import() does not accept a Windows path
  // with a drive letter.
  const parte: ParteDeFotos = await import(
    pathToFileURL(join(ARMADO, 'programas', 'fotos.js')).href
  );
  return {
    alNacer: parte.decirConsola,
    // The window is read from the state when this is called, not when the photos are prepared, so
    // it must exist by then: the non-null mark checks nothing at run time.
    tomar: () =>
      parte.tomarFotos({
        ventana: estado.ventana!,
        // A function, so each call sees the current value; a plain boolean would stay as it was
        // when the photos began.
        lista: () => estado.ventanaLista,
        letra() {
          const tamano = letra.leerLetra();
          return { tamano, factor: factor(tamano) };
        },
        plataforma: sistema.plataforma,
        cursorReal: interruptores.cursorReal,
        prefijo: sistema.entorno.VAREMO_FOTO!,
        hora: interruptores.hora ?? new Date().getHours(),
        pregunta: sistema.entorno.VAREMO_FOTO_PREGUNTA || null,
        vueltaDelPanel: panel.vuelta,
        programa,
        salir: salida.salir,
      }),
  };
}
