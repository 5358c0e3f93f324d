// Lo que concluye quien firma y detiene el informe, en «Lo que espera de ti».
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { firmaEsta } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula, conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { sinVerse } from '../../piezas/renderer/socio.ts';
import { SE_CONCLUYE } from '../comun/ver.ts';

export function esperaAntesDeFirmar(): Espera[] {
  const faltan = (visor?.antes?.porConcluir ?? []).filter(
    ({ tipo }) => !sinVerse(SE_CONCLUYE[tipo]),
  );
  if (faltan.length === 0 || !firmaEsta()) return [];
  const que = conMayuscula(enumerar(faltan.map(({ texto }) => conMinuscula(texto))));
  return [
    {
      clave: 'firmar',
      tono: 'warn',
      titulo: 'Antes de firmar',
      n: faltan.length,
      detalle: `${que}: el informe no se fecha antes.`,
      boton: faltan.length === 1 ? 'Verlo' : 'Verlos',
    },
  ];
}

export const irAAntesDeFirmar = (): void => irASeccion('#lista-firmar');
