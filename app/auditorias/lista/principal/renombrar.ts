// Cambiar el nombre que se ve de una auditoría; su equipo, la nube y la lista del despacho lo saben
// enseguida. Mientras se trabaja en ella no se le cambia: la página espera y lo intenta otra vez.

import type { CloudConfig, WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { equipo as tabla } from '../comun/puente.ts';

interface Piezas {
  registro: Pick<Registro, 'leerAlta'>;
  programa: CorrerPrograma;
  trabaja: (trabajo: string) => boolean;
  quien: () => WhoAmI | null;
  configNube: () => Promise<CloudConfig | null>;
  avisarAuditorias: () => void;
  olvidarLista: () => void;
  anunciarAuditorias: () => Promise<unknown>;
  /** Deja su nombre nuevo en la carpeta del equipo. */
  publicar: (trabajo: string) => Promise<unknown>;
  /** Lo que lleva, con su nombre nuevo. */
  mandarTiempo: (trabajo: string) => Promise<unknown>;
  anotar: Anotar;
}

const LIMITE = 30_000;
const SIN_ALTA = 'No se pudo leer esa auditoría: inténtalo otra vez.';
const NO_SE_PUDO = 'No se pudo cambiar el nombre: inténtalo otra vez.';

export function crearRenombrar(
  piezas: Piezas,
): Pick<Respuestas<typeof tabla>, 'renombrarAuditoria'> {
  const { anotar } = piezas;

  function contar(trabajo: string): void {
    anotar('alta: se le cambió el nombre a una auditoría');
    piezas.avisarAuditorias();
    piezas.olvidarLista();
    void aparte(async () => {
      if (!(await piezas.configNube())) return;
      await Promise.all([
        piezas.publicar(trabajo),
        piezas.anunciarAuditorias(),
        // El nombre es el mismo en todos sus años, no sólo en el que se ve.
        enElAno(trabajo, null, () => piezas.mandarTiempo(trabajo)),
      ]);
    }, anotar);
  }

  return {
    async renombrarAuditoria({ nuevo }, trabajo) {
      if (!(await piezas.registro.leerAlta(trabajo))) return { error: SIN_ALTA };
      const correr = (...mas: string[]) =>
        piezas.programa('alta.py', ['nombre', '--nuevo', String(nuevo), ...mas, '--json'], {
          cwd: trabajo,
          limite: LIMITE,
        });
      if (piezas.trabaja(trabajo)) {
        // Que mientras tanto no arranque otro papel: también habría que esperarlo.
        await correr('--trabaja');
        return { ocupada: true, por: 'asistente', papeles: [] };
      }
      const quien = piezas.quien()?.nombre;
      const { salida } = await correr(...(quien ? ['--quien', quien] : []));
      const dicho = ultimoJson(salida);
      if (!esRegistro(dicho)) return { error: porQueNo(salida, NO_SE_PUDO) };
      if (dicho.ocupada) return { ocupada: true, por: 'papel', papeles: textos(dicho.papeles) };
      if (dicho.error) return { error: String(dicho.error) };
      const cambio = dicho.cambio === true;
      if (cambio) contar(trabajo);
      return { ok: true, cambio, antes: String(dicho.antes), ahora: String(dicho.ahora) };
    },
  };
}
