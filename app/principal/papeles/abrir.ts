// Abrir lo que la página señala: cada cosa se busca en la auditoría abierta, y nunca fuera de su lugar.
import { join } from 'node:path';
import { ultimoEjercicio } from '../../comun/nucleo/altas.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import type { papeles } from '../../comun/papeles/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import type { Base } from '../base.ts';
import type { Puerta } from '../carpetas/puerta.ts';
import type { AbrirArchivo } from '../rutas/abrir.ts';
import { abrirDeFuera, adentro } from '../rutas/dentro.ts';
import { entregaDe, esCorrida } from './entregas.ts';

const SIN_COPIA =
  'Su copia todavía no llega a esta compu: la baja “Revisar lo nuevo” o la rutina. “Revisarlo ahora” la trae de una vez.';

/** El libro del programa de trabajo de una auditoría, o null si no tiene. */
export async function libroDelPrograma(puerta: Puerta, trabajo: string): Promise<string | null> {
  const dicho = await puerta.leerJson(join(trabajo, '_control', 'programa.json'));
  return esRegistro(dicho) ? adentro(puerta, trabajo, dicho.libro) : null;
}

type Piezas = Pick<Base, 'abierta' | 'registro'> & { puerta: Puerta; abrir: AbrirArchivo };

export const crearAbrirPapeles = ({
  abierta,
  abrir,
  puerta,
  registro,
}: Piezas): Respuestas<typeof papeles> => ({
  async abrirPapel(corrida) {
    const trabajo = abierta();
    if (!trabajo || !esCorrida(corrida)) return { error: 'No se encontró el papel.' };
    const entrega = await entregaDe(puerta, trabajo, corrida);
    return entrega ? abrir(entrega) : { error: 'No encontré su entrega en la carpeta de trabajo.' };
  },

  async abrirLoQueLlego(cual) {
    const trabajo = abierta();
    const de = cual?.de;
    if (!trabajo || (de !== 'cliente' && de !== 'equipo'))
      return { error: 'No se encontró el archivo.' };
    const alta = registro.arreglar(await puerta.leerJson(join(trabajo, '_control', 'alta.json')));
    const espejo = alta?.ejercicios?.[ultimoEjercicio(alta) ?? '']?.espejos?.[de];
    const ruta = espejo && (await adentro(puerta, join(espejo, 'archivos'), cual.ruta));
    return ruta ? abrirDeFuera(abrir, ruta) : { error: SIN_COPIA };
  },

  async abrirPrograma() {
    const trabajo = abierta();
    const libro = trabajo && (await libroDelPrograma(puerta, trabajo));
    return libro
      ? abrir(libro)
      : { error: 'No encontré el libro del programa de trabajo en la carpeta de la auditoría.' };
  },
});
