// Una lista o una nota de la copia que se ve, en Word. La copia no tiene carpeta de trabajo donde pedirla: va la que trae.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { palabrasDeHoy } from '../../../cimientos/texto/comun/cotidianas.ts';
import type { CopiasBajadas } from '../../copias/principal/tema.ts';
import type { mirar as tabla } from '../comun/puente.ts';
import { leerEncabezado } from './carpeta.ts';

const LARGO = 80;
/** Arriba de cada página el nombre de la empresa sí cabe completo. */
const ENTERO = 300;
const NO_SE_PUDO = 'No se pudo armar el Word.';

interface Piezas {
  copias: Pick<CopiasBajadas, 'copiasDe'>;
  guardar: Guardar;
}

/** Impreso, sólo ahí dice de qué cliente es: con su razón social, aunque a su auditoría se le diga en corto. */
async function arribaDeCadaPagina(
  carpeta: string | undefined,
  empresa: unknown,
  ejercicio: string,
): Promise<string[]> {
  const ruta = carpeta && join(carpeta, '_control', 'alta.json');
  const alta = ruta && (await puerta.leerJson(ruta).catch(() => null));
  const suya = enUnRenglon((esRegistro(alta) && alta.razon_social) || empresa, ENTERO);
  return suya ? [`--encabezado=${suya} · Ejercicio ${ejercicio}`] : [];
}

/** Guarda una nota de la copia que está en esa carpeta. */
export const crearGuardarNota =
  (guardar: Guardar) =>
  (carpeta: string): Guardar =>
  (pedido, archivo) =>
    guardar(pedido, {
      ...archivo,
      mas: leerEncabezado(carpeta).then(de =>
        de ? arribaDeCadaPagina(carpeta, de.empresa, de.ejercicio) : [],
      ),
    });

export function crearEnWord({ copias, guardar }: Piezas): Respuestas<typeof tabla>['copiaEnWord'] {
  return async d => {
    const { copia, texto, nombre, empresa } = esRegistro(d) ? d : ({} as Partial<typeof d>);
    const suyas = copia ? copias.copiasDe(copia) : [];
    if (!copia || suyas.length === 0 || typeof texto !== 'string' || !texto.trim())
      return { error: 'No encontré qué guardar.' };
    const laQueSeVe = suyas.find(({ compu }) => compu === copia.compu) ?? suyas[0];
    const deQuien = enUnRenglon(empresa, LARGO);
    const cual = enUnRenglon(nombre, LARGO) || 'De la copia';
    const { dicho: _, ...hecho } = await guardar(d, {
      titulo: 'Guardar en Word',
      nombre: enWord(`${cual}${deQuien && ` - ${deQuien}, ${copia.ejercicio}`}`),
      programa: 'nota_word.py',
      args: ruta => ['--desde', '-', '--docx', ruta],
      mas: arribaDeCadaPagina(laQueSeVe?.carpeta, empresa, copia.ejercicio),
      // Con las citas como van en el que saca la compu que la lleva.
      entrada: palabrasDeHoy(texto),
      noSePudo: NO_SE_PUDO,
    });
    return hecho;
  };
}
