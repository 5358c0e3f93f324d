// «Tu equipo»: se junta de varios programas, que corren al mismo tiempo. Lo que uno no pueda decir falta sólo en su parte.

import { esAuxiliar } from '../../../cimientos/nube/comun/yo.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Rango } from '../../../compu/claude/comun/version/rango.ts';
import type { reparto as tabla } from '../comun/puente.ts';
import type {
  QueueAnswer,
  SplitSuggestion,
  TeamBoardAnswer,
  TeamModeState,
} from '../comun/registros.ts';
import { deLaCompu } from '../comun/respaldo.ts';
import { paraElTablero } from '../comun/tablero.ts';
import type { PiezasDelAviso } from './informar.ts';

const LIMITE = 90_000;
const ES_OTRA = 'Se abrió otra auditoría: vuelve a abrir “Tu equipo”.';
const NO_SE_PUDO = 'No se pudo aprobar el reparto.';
const LARGO_DEL_NOMBRE = 80;

export interface PiezasDelTablero extends Pick<Base, 'abierta' | 'conocida' | 'programa'> {
  /** Quien lo aprueba es una persona: la presenta la aplicación. */
  persona: () => Promise<string>;
  nube: Pick<Nube, 'configNube' | 'cuentaParaElReparto' | 'conexion'>;
  trabajos: () => Promise<readonly string[]>;
  faltaUna: PiezasDelAviso['faltaUna'];
  noche: () => Promise<boolean>;
  version: string;
  /** La más nueva que anuncia la nube. */
  ultima: () => string | null;
  /** Espera a que termine una visita: el despacho no cambia de versión a la mitad. */
  fijada: () => boolean;
  rangoClaude: () => Rango | null;
  /** El reparto cambió: el panel vuelve a preguntar por lo del equipo. */
  alRepartir: () => unknown;
}

export function crearTablero(
  piezas: PiezasDelTablero,
): Pick<Respuestas<typeof tabla>, 'tableroEquipo' | 'aprobarReparto'> {
  const { abierta, conocida, nube, programa } = piezas;

  /** El de ahora; la nube sólo sabe el del último aviso. */
  async function elRespaldo(suyas: readonly string[]) {
    if (await piezas.faltaUna()) return { estado: 'falta' };
    const args = ['estado', '--json', ...suyas];
    const { salida } = await programa('respaldo.py', args, { limite: LIMITE });
    const dicho = ultimoJson(salida);
    return Array.isArray(dicho) ? deLaCompu(dicho) : null;
  }

  async function preguntar<Dicho>(
    nombre: string,
    args: readonly string[],
    cwd?: string,
  ): Promise<Dicho | null> {
    const { salida } = await programa(nombre, [...args, '--json'], { cwd, limite: LIMITE });
    const dicho = ultimoJson(salida);
    return esRegistro(dicho) ? (dicho as Dicho) : null;
  }

  /** Lo que se sugiere de una auditoría; si algo la deja en una sola compu, nada. */
  async function deLaAuditoria(trabajo: string | null) {
    if (!trabajo) return { estado: null, sugerido: null };
    const [estado, sugerido] = await Promise.all([
      preguntar<TeamModeState>('equipo.py', ['estado'], trabajo),
      preguntar<SplitSuggestion>('equipo.py', ['sugerir'], trabajo),
    ]);
    const seReparte = estado !== null && !estado.razon;
    return { estado, sugerido: seReparte ? (sugerido ?? { error: 'no se pudo leer' }) : null };
  }

  return {
    async tableroEquipo({ trabajo: dicho, soloEsta = false }) {
      const trabajo = conocida(dicho) ? dicho : null;
      const conNube = !soloEsta && (await nube.configNube()) !== null;
      const suyas = (await piezas.trabajos()).flatMap(una => ['--trabajo', una]);
      const [cuenta, noche, tablero, fila, respaldo, suyo] = await Promise.all([
        conNube ? nube.cuentaParaElReparto().catch(() => null) : null,
        piezas.noche(),
        conNube ? preguntar<TeamBoardAnswer>('equipo.py', ['tablero', ...suyas]) : null,
        preguntar<QueueAnswer>('fila.py', ['ver']),
        conNube ? elRespaldo(suyas) : null,
        conNube ? deLaAuditoria(trabajo) : { estado: null, sugerido: null },
      ]);
      const leido = tablero ?? (conNube ? { error: 'no se pudo leer' } : null);
      const compus = leido?.compus?.map(una => (una.mia && respaldo ? { ...una, respaldo } : una));
      return {
        trabajo: trabajo ? enSuAno(trabajo) : null,
        noche,
        ...paraElTablero(compus ? { ...leido, compus } : leido, suyo.sugerido, fila, {
          ahora: Date.now(),
          estado: suyo.estado,
          soloAuxiliar: esAuxiliar(cuenta),
          version: piezas.version,
          ultima: piezas.ultima(),
          fijada: piezas.fijada(),
          claude: piezas.rangoClaude(),
          sinInternet: nube.conexion().sinInternet,
        }),
      };
    },

    async aprobarReparto({ trabajo, papeles, quien, visto }) {
      if (!trabajo || !Array.isArray(papeles))
        return { ok: false, error: 'No hay una auditoría abierta.' };
      if (trabajo !== abierta()) return { ok: false, error: ES_OTRA };
      const cuenta = await nube.cuentaParaElReparto().catch(() => null);
      if (esAuxiliar(cuenta))
        return { ok: false, error: 'Lo aprueba el encargado de la auditoría.' };
      const reparto = papeles.map(({ persona, ...uno }) => ({ ...uno, persona_id: persona }));
      const nombre = enUnRenglon(quien, LARGO_DEL_NOMBRE);
      const { salida } = await programa(
        'equipo.py',
        [
          'aprobar',
          '--quien',
          nombre,
          '--desde',
          '-',
          '--json',
          ...(visto === undefined ? [] : [`--visto=${visto}`]),
        ],
        {
          cwd: trabajo,
          entrada: JSON.stringify(reparto),
          limite: LIMITE,
          persona: await piezas.persona(),
        },
      );
      void piezas.alRepartir();
      const dicho = ultimoJson(salida);
      if (!esRegistro(dicho)) return { ok: false, error: NO_SE_PUDO };
      if (dicho.ok === true)
        return { ok: true, asignados: Number(dicho.asignados), visto: String(dicho.visto ?? '') };
      const error = String(dicho.error || NO_SE_PUDO);
      return dicho.por === 'otro_reparto' ? { ok: false, error, otro: true } : { ok: false, error };
    },
  };
}
