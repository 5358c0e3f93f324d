// Lo copiado de una carpeta que ya se cambió por otra: se queda aparte hasta que la persona dice si era de otro cliente.
import { basename, join } from 'node:path';
import { ROLES } from '../../../cimientos/nucleo/comun/alta.ts';
import { anoEnVista } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { deMemoria, desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { CopiaDeAntes } from '../comun/panel.ts';
import type { deAntes as tabla } from '../comun/puente.ts';

const MINUTO = 60_000;

export function crearDeAntes({ enEsta }: { enEsta: EnEsta }) {
  let dichas = 0;
  // The text changes when the minute turns or an answer is counted: at 90 000 ms it is "1 0", and
  // after one answer "1 1".
  const rato = deMemoria(() => `${Math.floor(Date.now() / MINUTO)} ${dichas}`);

  /** La primera de este año de la que nadie ha dicho de quién era. */
  const copiaDeAntes = (alta: Fuente<Alta | null>): Fuente<CopiaDeAntes | null> =>
    desde([alta, rato], async (suya, _, { ejercicio, puerta }) => {
      // With no alta, no such year or no copies this ends as an empty object, so every role is
      // skipped and the result is null.
      const { espejos = {} } = suya?.ejercicios?.[anoEnVista(suya, ejercicio) ?? ''] ?? {};
      for (const rol of ROLES) {
        const lugar = espejos[rol] && join(espejos[rol], '_control', 'de_antes');
        if (!lugar) continue;
        const una: CopiaDeAntes = { rol, carpetas: [], archivos: 0 };
        // A folder that cannot be listed counts as empty, so the search goes on to the next role.
        for (const { nombre } of await puerta.listar(lugar).catch(() => [])) {
          const dicha = await puerta.leerJson(join(lugar, nombre)).catch(() => null);
          if (!esRegistro(dicha) || typeof dicha.carpeta !== 'string') continue;
          const carpeta = basename(dicha.carpeta);
          if (!una.carpetas.includes(carpeta)) una.carpetas.push(carpeta);
          // Names are kept once but files add up: two records for Acme with 3 and 4 files give one
          // name and 7 files. A count that is not a number adds 0.
          una.archivos += Number(dicha.archivos) || 0;
        }
        // Roles go in the order of ROLES and the first with files wins; later ones wait until this
        // one has nothing left.
        if (una.archivos > 0) return una;
      }
      return null;
    });

  const respuestas: Respuestas<typeof tabla> = {
    async copiaDeAntes({ rol, deOtro }, trabajo) {
      if (!ROLES.includes(rol)) return { error: 'Esa carpeta no es de esta auditoría.' };
      // Only a literal true counts as belonging to another client; anything else is sent as "no".
      const args = [rol, '--de-otro', deOtro === true ? 'si' : 'no'];
      const { error } = await enEsta({ trabajo }, 'espejo_carpeta.py', args);
      // Counted after the program ends, and also when it returns an error, so the next look reads
      // the folders as they were left.
      dichas++;
      return error === undefined ? { ok: true } : { error };
    },
  };
  return { copiaDeAntes, respuestas };
}
