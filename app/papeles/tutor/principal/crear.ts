// El modo tutor en esta compu: quién lo tiene prendido, la tarjeta de cada papel y lo que se contesta.
import { join } from 'node:path';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { prendido as permitido } from '../../../cimientos/nucleo/principal/candados.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { LIMITE_MS, preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Contestada, Tarjeta, tutor } from '../comun/puente.ts';
import { crearMandar, type MandarACalidad } from './mandar.ts';

const LARGO_DEL_NOMBRE = 120;
/**
 * Key in `personas` when `quienEs` finds no person id, so everyone without one shares a single
 * on/off setting on this computer.
 */
const TODOS = 'esta-compu';
const NO_LO_TRAE = 'Esta versión no trae el modo tutor.';
const NO_SE_ANOTO = 'No se pudo anotar; la revisión sigue igual.';

interface Recuerda {
  /** Por persona: false es que lo apagó. */
  personas: Readonly<Record<string, boolean>>;
  /** La última que dijo la nube: sin internet, lo suyo sigue siendo suyo. */
  ultima?: string;
}

type Piezas = Pick<Base, 'conocida' | 'datos' | 'programa' | 'sistema'> & {
  /** Lo que se sabe ahora; null si todavía no se sabe. */
  yo: () => WhoAmI | null;
  /** Quien contesta, para el programa. */
  persona: () => Promise<string>;
  mandar: MandarACalidad;
};

/**
 * Every handler asks `quienEs` again instead of keeping the person, so a change in what `yo`
 * returns takes effect on the next call. `mandarTutor` is returned beside the handlers so the
 * caller can start a send too.
 */
export function crearTutor({ conocida, datos, mandar, persona, programa, sistema, yo }: Piezas) {
  // A file that holds something other than a record counts as empty, and `personas` is always left
  // as a record, so lookups by key work. The remaining keys pass through `demas`; without that,
  // `ultima` would be lost on reading.
  const cuaderno = crearCuaderno(join(datos, 'tutor.json'), (leido): Recuerda => {
    const { personas, ...demas } = esRegistro(leido) ? leido : {};
    return { ...demas, personas: (esRegistro(personas) ? personas : {}) as Recuerda['personas'] };
  });
  const candado = () => permitido(sistema.recursos, 'tutor');
  // A failed read gives empty preferences, which `loTiene` takes as switched on.
  const recuerda = () => cuaderno.leer().catch((): Recuerda => ({ personas: {} }));

  // Without cloud the person is null, even if `ultima` holds someone. Otherwise the current id
  // wins, then the remembered one: with `yo()` null and `ultima` 'p7', the key and person are 'p7'
  // and the name is empty.
  async function quienEs(): Promise<{ clave: string; persona: string | null; nombre: string }> {
    const suyo = yo();
    const { ultima } = await recuerda();
    const suya = suyo?.sinNube ? null : (suyo?.personaId ?? ultima ?? null);
    // Writes when the id changed, not on each call. A failed write is swallowed because the id is
    // already known for this call.
    if (suya && suya !== ultima)
      await cuaderno.cambiar(antes => ({ ...antes, ultima: suya })).catch(() => {});
    return { clave: suya ?? TODOS, persona: suya, nombre: suyo?.nombre ?? '' };
  }
  // A missing entry counts as on: just a stored false turns the tutor off.
  const loTiene = async (clave: string) => (await recuerda()).personas[clave] !== false;

  const mandarTutor = crearMandar({
    programa,
    mandar,
    persona: async () => (await quienEs()).persona,
  });

  /** De cuál papel y de quién, como lo pide el programa. */
  const cual = (
    pedido: { rubro: string; papel: string; quien: string },
    { nombre, persona }: { nombre: string; persona: string | null },
  ) => [
    `--rubro=${pedido.rubro}`,
    `--papel=${pedido.papel}`,
    `--quien=${nombre || enUnRenglon(pedido.quien, LARGO_DEL_NOMBRE)}`,
    ...(persona ? [`--persona=${persona}`] : []),
    '--json',
  ];

  const respuestas: Respuestas<typeof tutor> = {
    async tutorAjuste() {
      return { candado: candado(), prendido: await loTiene((await quienEs()).clave) };
    },

    async tutorCambiar(pedido) {
      if (!candado()) return { error: NO_LO_TRAE };
      const prendido = Boolean(pedido?.prendido);
      const { clave } = await quienEs();
      try {
        await cuaderno.cambiar(antes => ({
          ...antes,
          personas: { ...antes.personas, [clave]: prendido },
        }));
        return { ok: true, prendido };
      } catch {
        return { error: 'No se pudo guardar; intenta otra vez.' };
      }
    },

    async tutorDelPapel(pedido) {
      // Here `prendido: false` means this version lacks the tutor; a person who turned it off gets
      // `prendido: true, apagado: true` below.
      if (!candado()) return { hay: false, prendido: false };
      const quien = await quienEs();
      if (!(await loTiene(quien.clave))) return { hay: false, prendido: true, apagado: true };
      const trabajo = pedido?.trabajo;
      if (!conocida(trabajo) || !pedido.papel) return { hay: false };
      // Not awaited, so the card doesn't wait for the cloud. `mandarTutor` catches its own
      // failures and skips the pass if the last attempt for this audit was under ten minutes ago.
      void mandarTutor(trabajo);
      const args = ['tutor.py', 'explicar', ...cual(pedido, quien)] as [string, ...string[]];
      // A rejected call becomes "no card", so the paper opens without an error.
      const dicho = await preguntar(programa, args, trabajo).catch(() => ({ hay: false }));
      return dicho.hay === true ? (dicho as unknown as Tarjeta) : { hay: false };
    },

    async tutorContestar(pedido) {
      if (!candado()) return { error: NO_LO_TRAE };
      if (!pedido?.papel || !pedido.pregunta)
        return { error: 'No se sabe qué pregunta contestaste.' };
      const { trabajo } = pedido;
      if (!conocida(trabajo)) return { error: 'Primero elige una auditoría.' };
      const { opcion, pregunta } = pedido;
      // Compared with null, not by truthiness: option 0 is a real answer and gives `--opcion=0`,
      // while null gives `--salto`.
      const args = [
        'contestar',
        `--pregunta=${pregunta}`,
        opcion === null ? '--salto' : `--opcion=${opcion}`,
        ...cual(pedido, await quienEs()),
      ];
      // Calls `programa` directly because the exit code and raw output are both needed below, to
      // tell success from failure and to word the error.
      const { codigo, salida } = await programa('tutor.py', args, {
        cwd: trabajo,
        persona: await persona(),
        limite: LIMITE_MS,
      });
      const dicho = codigo === 0 ? ultimoJson(salida) : null;
      if (!esRegistro(dicho) || dicho.ok !== true) return { error: porQueNo(salida, NO_SE_ANOTO) };
      // `true` skips the ten-minute wait; if a pass is already running for this audit, it asks for
      // another one afterwards, so this answer isn't left behind.
      void mandarTutor(trabajo, true);
      return dicho as unknown as Contestada;
    },
  };

  return { respuestas, mandarTutor };
}
