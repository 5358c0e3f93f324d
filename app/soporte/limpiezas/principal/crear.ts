// Lo que una versión nueva corrige, una vez, de lo que dejaron las de antes en la auditoría abierta. Espera a que nadie
// la esté leyendo: ni un papel que se hace, ni su asistente, ni quien arma el legajo.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import { conLaMudada } from '../../../cimientos/puente/comun/trabajo.ts';
import type { Ligas } from '../../../fuentes/ligas/principal/panel.ts';

type Piezas = Pick<Base, 'abierta' | 'anotar' | 'datos' | 'foto' | 'programa'> & {
  version: string;
  registro: Pick<Base['registro'], 'leerAlta'>;
  trabaja: (trabajo: string) => boolean;
  /** A su asistente, sin que se vea en el chat; contesta si lo tomó. */
  avisarle: (trabajo: string, texto: string) => boolean;
  /** Las de la auditoría abierta. */
  corridas: () => Promise<readonly Corrida[]>;
  sinArmar: Ligas['sinArmar'];
  /** Le cuenta a la persona lo que se hizo sin ella. */
  contar: (trabajo: string, frases: readonly string[]) => void;
};

type Avisos = Readonly<Record<string, string>>;

interface Hecha {
  id: string;
  texto?: string;
  cambio?: number;
  al_asistente?: string;
}

/** Un programa que siempre falla no se abre a cada rato. */
const OTRO_INTENTO = 10 * MINUTO;

export function crearLimpiezas(piezas: Piezas) {
  const { abierta, anotar, programa } = piezas;
  /** Lo que le toca al asistente de cada auditoría, hasta que lo tome: lo ya corregido no lo vuelve a decir. */
  const avisos = crearCuaderno(
    join(piezas.datos, 'limpiezas.json'),
    (leido): Avisos =>
      Object.fromEntries(
        Object.entries(esRegistro(leido) ? leido : {}).filter(
          ([, texto]) => typeof texto === 'string',
        ),
      ) as Avisos,
  );
  const revisadas = new Set<string>();
  const fallo = new Map<string, number>();
  let limpiando = false;

  async function avisar(trabajo: string): Promise<void> {
    const { [trabajo]: texto } = await avisos.leer();
    if (texto && piezas.avisarle(trabajo, texto))
      await avisos.cambiar(({ [trabajo]: _, ...quedan }) => quedan);
  }

  /** Contesta si cambió algo de lo que se entregó. */
  async function limpiar(trabajo: string): Promise<boolean> {
    const orden = ['--trabajo', trabajo, '--version', piezas.version, '--json'];
    const dicho = await preguntar(programa, ['limpiezas.py', 'correr', ...orden], trabajo);
    revisadas.add(trabajo);
    const hechas = (dicho.hechas ?? []) as Hecha[];
    const fallaron = (dicho.fallaron ?? []) as string[];
    const paraEl = hechas.flatMap(({ al_asistente }) => al_asistente ?? []).join('\n\n');
    if (paraEl)
      await avisos.cambiar(antes => ({
        ...antes,
        [trabajo]: [antes[trabajo], paraEl].filter(Boolean).join('\n\n'),
      }));
    // A la de ejemplo se le hacen, pero no es de nadie.
    const deEjemplo = (await piezas.registro.leerAlta(trabajo))?.ejemplo;
    const seDicen = hechas.filter(({ texto }) => texto && !deEjemplo);
    if (seDicen.length > 0) {
      piezas.contar(
        trabajo,
        seDicen.map(({ texto }) => texto!),
      );
      const ids = seDicen.map(({ id }) => id).join(', ');
      anotar(`limpiezas: ${seDicen.length} al ponerse al día (${ids})`);
    }
    if (fallaron.length > 0)
      anotar(`limpiezas: no se pudieron ${fallaron.join(', ')}; se intenta otra vez al abrir`);
    return hechas.some(({ cambio }) => Number(cambio) > 0);
  }

  async function vigilar(): Promise<void> {
    const trabajo = abierta();
    if (piezas.foto || limpiando || !trabajo) return;
    limpiando = true;
    try {
      await avisar(trabajo);
      if (revisadas.has(trabajo) || Date.now() - (fallo.get(trabajo) ?? 0) < OTRO_INTENTO) return;
      if ((await piezas.corridas()).some(({ estado }) => estado === 'corriendo')) return;
      if (trabajo === abierta() && !piezas.trabaja(trabajo))
        await piezas.sinArmar(() => limpiar(trabajo));
    } catch (error) {
      fallo.set(trabajo, Date.now());
      anotar(`limpiezas: ${error instanceof Error ? error.message : error}`);
    } finally {
      limpiando = false;
    }
  }

  return {
    vigilar,
    /** La auditoría cambió de carpeta: lo que espera su asistente, también. */
    mudar: (deAntes: string, hoy: string) =>
      avisos.cambiar(antes => conLaMudada(antes, deAntes, hoy)),
  };
}
