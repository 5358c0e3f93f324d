// Abrir lo que la página señala: cada cosa se busca en la auditoría en que se picó, y nunca fuera de su lugar.
import { dirname, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ejercicioDe } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import {
  abrirDeFuera,
  abrirDocumento,
  adentro,
} from '../../../cimientos/rutas/principal/dentro.ts';
import { noAbrio } from '../../../cimientos/texto/comun/palabras.ts';
import { esDeOneDrive } from '../../../fuentes/ligas/comun/fuentes.ts';
import type { papeles } from '../comun/puente.ts';
import { esCorrida, rutaDeEntrega } from './entregas.ts';

const SIN_COPIA =
  'Su copia todavía no llega a esta compu: la baja “Revisar lo nuevo” o la rutina. “Revisarlo ahora” la trae de una vez.';

/** Su copia está en la carpeta del equipo, que puede no contestar; el papel, en la auditoría. */
const COPIA_MS = 10_000;

const NO_SE_SABE_CUAL = 'No se pudo saber cuál es su archivo: vuelve a intentarlo.';
const SIN_NAVEGADOR = 'No se pudo abrir tu navegador.';
const NO_HAY_COPIA: Readonly<Record<string, string>> = {
  sin_equipo: 'Esta auditoría no tiene carpeta del equipo: ahí vive el legajo.',
  sin_carpeta: 'La carpeta del equipo no está a la mano: ahí vive el legajo.',
  cerrado: 'No está en el legajo, que ya se cerró: para agregarlo se pide un cambio.',
};
const FALTA_SU_COPIA =
  'Todavía no está en el legajo: la app lo copia en cuanto se pone al día, en un minuto. Vuelve a intentarlo.';

/** El libro del programa de trabajo de ese año, o null si no tiene. */
export async function libroDelPrograma(
  puerta: Puerta,
  trabajo: string,
  ejercicio: string | null,
): Promise<string | null> {
  const dicho = await puerta.leerJson(join(trabajo, '_control', 'programa.json'));
  if (!esRegistro(dicho)) return null;
  // Uno de antes es de todos sus años, hasta que el plugin los separa.
  const suyo = esRegistro(dicho.ejercicios) ? dicho.ejercicios[ejercicio ?? ''] : dicho;
  return esRegistro(suyo) ? adentro(puerta, trabajo, suyo.libro) : null;
}

type Piezas = Pick<Base, 'programa' | 'registro'> & {
  puerta: Puerta;
  abrir: AbrirDeUna;
  abrirDireccion: (url: string) => Promise<boolean>;
  escritorio: Pick<Base['escritorio'], 'mostrarEnSuCarpeta'>;
};

export const crearAbrirPapeles = ({
  abrir,
  abrirDireccion,
  escritorio,
  programa,
  puerta,
  registro,
}: Piezas): Respuestas<typeof papeles> => {
  /** Sin preguntar por su copia. */
  async function suEntrega(
    corrida: string,
    trabajo: string,
  ): Promise<Record<string, unknown> | null> {
    const orden = ['legajo.py', 'entregas', `--corridas=${corrida}`, '--json'] as const;
    const dicho = await preguntar(programa, orden, trabajo).catch(() => null);
    return esRegistro(dicho?.entregas) ? { entrega: dicho.entregas[corrida] } : null;
  }

  return {
    async abrirPapel(corrida, trabajo) {
      if (!esCorrida(corrida)) return { error: 'No se encontró el papel.' };
      const copiaDe = ['legajo.py', 'copia', '--corrida', corrida, '--json'] as const;
      const dicho =
        (await aLoMas(COPIA_MS, preguntar(programa, copiaDe, trabajo)).catch(() => null)) ??
        (await suEntrega(corrida, trabajo));
      if (!dicho) return { error: NO_SE_SABE_CUAL };
      const entrega = await rutaDeEntrega(puerta, trabajo, dicho.entrega);
      if (!entrega) {
        const { estaba } = dicho;
        const regresa =
          typeof estaba === 'string'
            ? ` Estaba en “${estaba.replaceAll('/', ' › ')}”: si alguien la movió, regrésala ahí.`
            : '';
        return { error: `No encontré su entrega en la carpeta de trabajo.${regresa}` };
      }
      // Su copia en el legajo lleva de cada cifra a su fuente.
      const { ruta } = dicho;
      const copia =
        /\.xlsx?$/i.test(entrega) && typeof ruta === 'string' && registro.carpetaAlcanzable(ruta);
      const esta = copia && (await puerta.datos(copia).catch(() => null));
      return abrir(esta ? copia : entrega, trabajo);
    },

    async abrirLoQueLlego(cual, trabajo) {
      const de = cual?.de;
      if (de !== 'cliente' && de !== 'equipo') return { error: 'No se encontró el archivo.' };
      const alta = await registro.exigirAlta(trabajo);
      const espejo = alta.ejercicios?.[ejercicioDe(trabajo, alta) ?? '']?.espejos?.[de];
      const ruta = espejo && (await adentro(puerta, join(espejo, 'archivos'), cual.ruta));
      return ruta ? abrirDeFuera(puerta, abrir, ruta, trabajo) : { error: SIN_COPIA };
    },

    async abrirArchivo(relativa, trabajo) {
      if (typeof relativa !== 'string' || !relativa.trim())
        return { error: 'No se encontró el archivo.' };
      const ruta = await adentro(puerta, trabajo, relativa);
      const datos = ruta && (await puerta.datos(ruta));
      return datos
        ? abrirDocumento(abrir, ruta, trabajo, datos.carpeta)
        : { error: 'No se encontró el archivo en la carpeta de trabajo.' };
    },

    async verEnLegajo(corrida, trabajo) {
      if (!esCorrida(corrida)) return { error: 'No encontré ese papel.' };
      const orden = ['legajo.py', 'donde', '--corrida', corrida, '--json'] as const;
      const dicho = await preguntar(programa, orden, trabajo).catch(() => null);
      if (!dicho) return { error: NO_SE_SABE_CUAL };
      const { liga, ruta, motivo } = dicho;
      if (esDeOneDrive(liga))
        return (await abrirDireccion(liga)) ? { ok: true, como: 'web' } : { error: SIN_NAVEGADOR };
      const copia = typeof ruta === 'string' && registro.carpetaAlcanzable(ruta);
      if (copia && (await puerta.datos(copia)))
        return (await escritorio.mostrarEnSuCarpeta(copia))
          ? { ok: true, como: 'carpeta' }
          : { error: noAbrio(dirname(copia)) };
      return { error: NO_HAY_COPIA[String(motivo)] ?? FALTA_SU_COPIA };
    },

    async abrirLigaDeFuente(url) {
      if (!esDeOneDrive(url)) return { error: 'Esa liga no lleva a OneDrive.' };
      return (await abrirDireccion(url)) ? { ok: true } : { error: SIN_NAVEGADOR };
    },

    async abrirPrograma(trabajo) {
      const ejercicio = ejercicioDe(trabajo, await registro.leerAlta(trabajo));
      const libro = await libroDelPrograma(puerta, trabajo, ejercicio);
      return libro
        ? abrir(libro, trabajo)
        : { error: 'No encontré el libro del programa de trabajo en la carpeta de trabajo.' };
    },
  };
};
