// La cuenta de Claude de la persona: la privacidad de sus clientes y con qué versión se trabaja.

import { type Revisada, revisar } from '../../app/compu/claude/comun/version/rango.ts';
import { type Caso, tarjeta } from '../../app/compu/claude/comun/version/tarjeta.ts';
import { foto as deClaude } from '../../app/compu/claude/principal/ejemplo.ts';
import { type Escena, enLasDos, pantalla } from '../escena.ts';

const HACE_UN_ANIO = { confirmado: '2025-11-08T18:00:00.000Z', plan: 'max' };

const RANGO = { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305'] };
const EN_LA_MAC = { windows: false, distro: 'Ubuntu', instalacion: 'nativa' } as const;
const LAS_TARJETAS: [Caso, Revisada][] = [
  ['no_subio', revisar('2.1.280', RANGO)],
  ['mala', revisar('2.1.305', RANGO)],
  ['volvio', revisar('2.1.300', RANGO)],
];

export const claude: Escena = {
  nombre: 'claude',
  async tomar(corrida) {
    const { js, clicEn } = corrida;
    await enLasDos(corrida, async sufijo => {
      deClaude.privacidad = { 'org-ejemplo-max': HACE_UN_ANIO };
      await js('revisarAvisoDatos()');
      await clicEn('#aviso-datos .aviso-cabeza');
      await pantalla(corrida, 'claude-tres-meses', 'Hace tres meses confirmaste', sufijo);
      await clicEn('#aviso-datos .aviso-cabeza');

      for (const [caso, r] of LAS_TARJETAS) {
        const suya = tarjeta(caso, r, EN_LA_MAC);
        await js(`mostrarClaudeCode(${JSON.stringify(suya)})`);
        await pantalla(corrida, `claude-${caso.replace('_', '-')}`, suya.titulo, sufijo);
      }
      await js('mostrarClaudeCode(null)');

      deClaude.privacidad = {};
      await js('revisarAvisoDatos()');
    });
  },
};
