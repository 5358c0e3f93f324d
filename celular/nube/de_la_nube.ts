// Las auditorías de verdad: lo que baja se guarda cifrado, y lo que sale, sale cifrado.
import type { Origen } from '../copia/registros.ts';
import { ahoraEnTexto } from '../marco/reloj.ts';
import { crearAvisos } from './avisos.ts';
import { alAzar, cifrarPieza } from './cifrado.ts';
import { crearCopias } from './copias.ts';
import { CONTEOS, crearDecisiones } from './decisiones.ts';
import { borrarTodo, type Emparejado } from './guardado.ts';
import { crearHablar, SinAcceso } from './hablar.ts';
import { crearPapeles } from './papeles.ts';
import { SinSenal } from './pedir.ts';
import { crearSalida } from './salida.ts';

/** `alPerderlo`: qué se enseña cuando ya no entra. */
export function deLaNube(emparejado: Emparejado, alPerderlo: (frase: string) => void): Origen {
  const { acceso, id: este, llaves, yo } = emparejado;
  const hablar = crearHablar(acceso, alPerderlo);
  const salida = crearSalida(hablar);
  const { laUltima, ...copias } = crearCopias(hablar, llaves, yo);
  return {
    yo,
    ...copias,
    ...crearPapeles(hablar, llaves.vista),
    ...crearAvisos(hablar),
    ...crearDecisiones(emparejado, { hablar, laUltima, salida }),
    seAbrio({ compu, empresa }) {
      const cuando = ahoraEnTexto();
      const cuerpo = { empresa, compu, cuando };
      return salida.mandar({ id: alAzar(), ruta: '/v1/vistas/abierta', cuerpo, cuando });
    },
    async contar({ compu, empresa }, conteo) {
      const id = alAzar();
      const encabezado = { t: 'conteo', e: yo.epoca, a: empresa, c: compu, d: id } as const;
      const pieza = await cifrarPieza(llaves.conteo, encabezado, JSON.stringify(conteo));
      const cuerpo = { id, empresa, compu, epoca: yo.epoca, pieza };
      return salida.mandar({ id, ruta: CONTEOS, cuerpo, cuando: conteo.cuando });
    },
    async quitar() {
      try {
        // Lo que esperaba señal sale antes.
        await salida.mandarLoQueEspera();
        await hablar('POST', '/v1/celulares/quitar', { id: este });
      } catch (error) {
        if (error instanceof SinSenal)
          return { error: 'Sin señal: inténtalo cuando vuelva, o quítalo desde tu compu.' };
        if (!(error instanceof SinAcceso)) return { error: (error as Error).message };
      }
      await borrarTodo();
      return { ok: true };
    },
  };
}
