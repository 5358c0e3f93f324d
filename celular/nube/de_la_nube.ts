// Las auditorías de verdad: lo que baja se guarda cifrado, y lo que sale, sale cifrado.
import type { Origen } from '../copia/registros.ts';
import { ahoraEnTexto } from '../marco/reloj.ts';
import { crearAvisos } from './avisos.ts';
import { alAzar } from './cifrado.ts';
import { crearConteos, retomarConteos } from './conteos.ts';
import { crearCopias } from './copias.ts';
import { crearDecisiones } from './decisiones.ts';
import { borrarTodo, type Emparejado } from './guardado.ts';
import { crearHablar, SinAcceso } from './hablar.ts';
import { crearPapeles } from './papeles.ts';
import { SinSenal } from './pedir.ts';
import { crearSalida } from './salida.ts';

/** `alPerderlo`: qué se enseña cuando ya no entra. */
export function deLaNube(emparejado: Emparejado, alPerderlo: (frase: string) => void): Origen {
  const { id: este, llaves, yo } = emparejado;
  // One `hablar` for all the parts below, so they share the same access and the same `alPerderlo`.
  const hablar = crearHablar(emparejado, alPerderlo);
  // `laUltima` is taken out so that it does not end up in the returned origin; it is for `conteos`
  // and the decisions. That also fixes the order here: copies, then counts, then `salida`, which
  // needs `conteos`.
  const { laUltima, ...copias } = crearCopias(hablar, llaves, yo);
  const conteos = crearConteos(emparejado, laUltima);
  const salida = crearSalida(hablar, conteos.aQuienLaLleva, () => retomarConteos(emparejado));
  return {
    yo,
    ...copias,
    ...crearPapeles(hablar, llaves.vista),
    ...crearAvisos(hablar),
    ...crearDecisiones(emparejado, { conteos, hablar, laUltima, salida }),
    // The same `cuando` goes in the body and in the entry. The id is new each time, so two
    // openings of one audit are two entries.
    seAbrio({ compu, empresa }) {
      const cuando = ahoraEnTexto();
      const cuerpo = { empresa, compu, cuando };
      return salida.mandar({ id: alAzar(), ruta: '/v1/vistas/abierta', cuerpo, cuando });
    },
    async contar(vista, conteo, dice) {
      const suyo = await conteos.nuevo(vista, conteo, dice);
      // The count is built first, and remembering it is left to `salida` as a callback. If the
      // answer carries an error, it is forgotten again, so that `yaContado` does not keep a count
      // that was refused.
      const salio = await salida.dejar(suyo, () => conteos.recordar(conteo, dice));
      if ('error' in salio) await conteos.olvidar(conteo);
      return salio;
    },
    yaContado: conteos.yaContado,
    escribir: conteos.escribir,
    otraVez: una => salida.otraVez(una.id),
    async sacarCompu(compu) {
      try {
        await hablar('POST', '/v1/compus/quitar', { compu });
        return { ok: true };
      } catch (error) {
        // Losing access is not one more error text: it is thrown on for the caller to handle.
        if (error instanceof SinAcceso) throw error;
        return { error: (error as Error).message };
      }
    },
    // The order matters: send what waits, tell the cloud, and only then erase. If either of the
    // first two throws, this returns or throws before `borrarTodo`, and what is stored here stays.
    async quitar() {
      try {
        // Lo que esperaba señal sale antes.
        await salida.mandarLoQueEspera({ conFotos: true });
        await hablar('POST', '/v1/celulares/quitar', { id: este });
      } catch (error) {
        if (error instanceof SinSenal)
          return { error: 'Sin señal: inténtalo cuando vuelva, o quítalo desde tu compu.' };
        // Ya se borró lo que se tenía que borrar: si cambió la llave, lo que se contó se queda.
        if (error instanceof SinAcceso) throw error;
        return { error: (error as Error).message };
      }
      await borrarTodo();
      return { ok: true };
    },
  };
}
