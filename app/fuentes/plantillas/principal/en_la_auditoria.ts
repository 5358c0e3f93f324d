// Las plantillas nuevas y las corregidas llegan también a la auditoría abierta, si ya tiene las suyas. Espera a
// que nadie las esté leyendo: ni un papel que se hace ni su asistente.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { type ConSuAnoEnVista, enElQueSeVe } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Corrida } from '../../../cimientos/panel/comun/avance.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';

const INDICE = join('_PLANTILLAS PREDETERMINADAS', 'INDICE.tsv');
/** Un programa que siempre falla no se abre a cada rato. */
const OTRO_INTENTO = 10 * MINUTO;

type Piezas = Pick<Base, 'abierta' | 'anotar' | 'foto' | 'programa'> & {
  registro: ConSuAnoEnVista;
  trabaja: (trabajo: string) => boolean;
  /** Las de la auditoría abierta. */
  corridas: () => Promise<readonly Corrida[]>;
  /** Le cuenta a la persona lo que se hizo sin ella. */
  contar: (trabajo: string, frases: readonly string[]) => void;
};

const cuantas = (lista: unknown) => (Array.isArray(lista) ? lista.length : 0);

export function crearEnLaAuditoria(piezas: Piezas) {
  const { abierta, anotar, foto, programa, trabaja } = piezas;
  /** Las que ya tienen las de hoy. */
  const alDia = new Set<string>();
  const fallo = new Map<string, number>();
  let poniendo = false;

  async function ponerEn(trabajo: string): Promise<void> {
    if (trabaja(trabajo) || !(await puerta.datos(join(trabajo, INDICE)))) return;
    const corridas = await piezas.corridas();
    // Si ya se abrió otra, las que corren son de ella.
    if (trabajo !== abierta() || corridas.some(({ estado }) => estado === 'corriendo')) return;
    alDia.add(trabajo);
    const orden = ['plantillas_predeterminadas.py', '.', '--json'] as const;
    // Lo que haya que decidir se pregunta en el año que se ve.
    const dicho = await enElQueSeVe(trabajo, piezas.registro, () =>
      preguntar(programa, orden, trabajo),
    ).catch(() => null);
    if (!dicho) {
      alDia.delete(trabajo);
      fallo.set(trabajo, Date.now());
      return anotar('plantillas de la auditoría: no se pudieron poner al día');
    }
    piezas.contar(trabajo, textos(dicho.textos));
    const [nuevas, corregidas] = [cuantas(dicho.nuevas), cuantas(dicho.corregidas)];
    if (nuevas + corregidas > 0 || dicho.pendiente)
      anotar(
        `plantillas de la auditoría: ${nuevas} nuevas, ${corregidas} corregidas${dicho.pendiente ? `, ${dicho.pendiente} por decidir` : ''}`,
      );
  }

  async function poner(): Promise<void> {
    const trabajo = abierta();
    if (foto || poniendo || !trabajo || alDia.has(trabajo)) return;
    if (Date.now() - (fallo.get(trabajo) ?? 0) < OTRO_INTENTO) return;
    poniendo = true;
    await ponerEn(trabajo)
      .catch(() => {})
      .finally(() => {
        poniendo = false;
      });
  }

  return {
    poner,
    /** A las que ya estaban al día les falta algo otra vez. */
    hayNuevas(): Promise<void> {
      alDia.clear();
      return poner();
    },
  };
}
