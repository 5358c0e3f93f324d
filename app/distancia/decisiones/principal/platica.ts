// La plática de quien decide una corrección viendo su copia: en su propia compu y con su cuenta de Claude, en una carpeta
// aparte que se borra al acabar. Lo que concluya viaja con su decisión.
import { randomUUID } from 'node:crypto';
import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { borrarRastro } from '../../../asistente/sesiones/principal/proceso/rastro.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import {
  type AbrirADistancia,
  YA_SE_DECIDIO,
} from '../../../dudas/platicas/comun/puente_aclaraciones.ts';
import type { Aclaraciones } from '../../../dudas/platicas/principal/crear.ts';
import type { RegistroDeCopia } from '../../mirar/comun/registros.ts';
import type { CualCopia } from '../comun/registros.ts';
import { crearPedirEvidencia, type Evidencia } from './platica_evidencia.ts';

/** Lo que se le espera para que acabe por su cuenta. */
const GRACIA = 20 * SEGUNDO;

export type Piezas = Pick<
  Base,
  'anotar' | 'casaVaremo' | 'entorno' | 'linux' | 'programa' | 'sistema'
> & {
  /** Dónde están las copias bajadas. */
  carpetaDeCopias: () => string;
  /** El panel de esa copia, con lo que esta persona decide en ella; null si ya no está. */
  panelDe: (copia: CualCopia) => Promise<RegistroDeCopia | null>;
  esperarYo: () => Promise<WhoAmI | null>;
  sesiones: () => Pick<Aclaraciones, 'abrirAparte' | 'conversaciones'>;
  /** Cada cuánto se pregunta si ya llegó la evidencia. */
  cada?: number;
  gracia?: number;
};

interface Abierta {
  carpeta: string;
  /** La huella de la corrección, como estaba al abrirla. */
  leido: string | null;
  /** Se acaba de cerrar todo lo suyo. */
  termino: Promise<void>;
  /** Lo que se decidió con ella, mientras sale. */
  sale?: Promise<unknown>;
}

export type Platicas = ReturnType<typeof crearPlaticas>;

export function crearPlaticas(piezas: Piezas) {
  const { anotar, carpetaDeCopias, linux, programa, sesiones, sistema, gracia = GRACIA } = piezas;
  const casa = join(sistema.datos, 'platicas');
  const abiertas = new Map<string, Abierta>();
  const conEntorno = () => ({ VAREMO_VISTAS: carpetaDeCopias() });
  const pedirEvidencia = crearPedirEvidencia({ ...piezas, conEntorno });

  /** De lo que se platicó no queda nada, ni lo que guarda Claude Code. */
  async function borrar(id: string): Promise<void> {
    await borrarRastro(piezas.entorno(), id, { sistema, linux });
    await rm(join(casa, id), { recursive: true, force: true, maxRetries: 5 }).catch(() =>
      anotar('a distancia: no se pudo borrar una plática; se borra al volver a abrir'),
    );
  }

  async function preparar(id: string, { copia, correccion }: AbrirADistancia) {
    const panel = await piezas.panelDe(copia);
    // Esta persona puede ya no firmar esa auditoría.
    if (!panel?.correcciones?.decide.puede) return null;
    if (!panel.correcciones.esperaSocio.some(una => una.id === correccion))
      return { error: YA_SE_DECIDIO };
    const args = ['--correccion', correccion, '--copia', panel.soloVer.carpeta];
    const { salida } = await programa(
      'distancia.py',
      ['platica', '--json', ...args, '--salida', join(casa, id)],
      { conEntorno: conEntorno() },
    );
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho) || typeof dicho.carpeta !== 'string') return null;
    return dicho as {
      carpeta: string;
      correccion: { leido?: string };
      evidencia: Evidencia | null;
    };
  }

  async function abrir(
    pedido: AbrirADistancia,
  ): Promise<{ id: string } | { error: string } | null> {
    const id = randomUUID();
    const lista = await preparar(id, pedido);
    if (!lista || 'error' in lista) {
      await borrar(id);
      return lista;
    }
    const yo = await piezas.esperarYo();
    const { evidencia } = lista;
    const correccion = {
      ...lista.correccion,
      para: 'socio',
      a_distancia: true,
      conversacion: id,
      persona_id: yo?.personaId ?? null,
      evidencia: evidencia && `evidencia/${evidencia.archivo}`,
    };
    let alTerminar = () => {};
    const termino = new Promise<void>(listo => {
      alTerminar = listo;
    });
    const carpeta = join(casa, id);
    abiertas.set(id, { carpeta, termino, leido: lista.correccion.leido ?? null });
    try {
      await sesiones().abrirAparte(id, {
        carpeta,
        alTerminar,
        vedado: [piezas.casaVaremo(), carpetaDeCopias()],
        entorno: { VAREMO_ROL: 'platica', VAREMO_CORRECCION: JSON.stringify(correccion) },
      });
    } catch (error) {
      abiertas.delete(id);
      await borrar(id);
      anotar(`a distancia: no se pudo abrir una plática (${(error as Error).message})`);
      return null;
    }
    if (evidencia)
      void pedirEvidencia(pedido.copia, evidencia, {
        carpeta,
        sigue: () => abiertas.has(id),
        decir: texto => sesiones().conversaciones.get(id)?.sesion.enviar(texto),
      }).catch(() => {});
    return { id };
  }

  /** Con lo que conteste a medias: espera a que acabe su proceso, y entonces la borra. */
  async function acabar(id: string): Promise<void> {
    const suya = abiertas.get(id);
    // Quien confirmó y cerró su hoja enseguida también decidió: lo que concluyó todavía se lee de aquí.
    await suya?.sale;
    if (!suya || !abiertas.delete(id)) return;
    const sesion = sesiones().conversaciones.get(id)?.sesion;
    if (sesion) {
      sesion.detener();
      sesion.cerrar();
      const reloj = setTimeout(() => sesion.matar(), gracia);
      await suya.termino;
      clearTimeout(reloj);
    }
    await borrar(id);
  }

  return {
    abrir,
    acabar,
    /** Manda lo que se decidió en ella: hasta que sale no se borra. */
    mandarCon<T>(id: string, mandar: () => Promise<T>): Promise<T> {
      const sale = mandar();
      const suya = abiertas.get(id);
      if (suya) suya.sale = sale.catch(() => {});
      return sale;
    },
    carpetaDe: (id: string): string | null => abiertas.get(id)?.carpeta ?? null,
    leidoDe: (id: string): string | null => abiertas.get(id)?.leido ?? null,
    /** Al abrir la aplicación no hay ninguna: las que haya se quedaron de cuando se cerró. */
    async borrarLasDeAntes(): Promise<void> {
      for (const id of await readdir(casa).catch(() => [])) if (!abiertas.has(id)) await borrar(id);
    },
  };
}
