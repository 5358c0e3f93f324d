// Conectar la cuenta de Claude, la privacidad de los clientes y lo que se dice de la versión de Claude Code.

import { type Revisada, revisar } from '../../app/compu/claude/comun/version/rango.ts';
import { type Caso, tarjeta } from '../../app/compu/claude/comun/version/tarjeta.ts';
import { foto as deClaude } from '../../app/compu/claude/principal/ejemplo.ts';
import { enLasDos, pantalla } from '../escena.ts';
import { recorrido } from '../marco.ts';

const HACE_UN_ANIO = { confirmado: '2025-11-08T18:00:00.000Z', plan: 'max' };

const RANGO = { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305'] };
const EN_LA_MAC = { windows: false, distro: 'Ubuntu', instalacion: 'nativa' } as const;
const LAS_TARJETAS: [Caso, Revisada][] = [
  ['no_subio', revisar('2.1.280', RANGO)],
  ['mala', revisar('2.1.305', RANGO)],
  ['volvio', revisar('2.1.300', RANGO)],
];

export const claude = recorrido({ nombre: 'claude' }, async marco => {
  const { js, pon, clicEn } = marco;
  await enLasDos(marco, async sufijo => {
    pon(deClaude, { familia: 'sin_cuenta' });
    await js("mostrar('conexion')");
    await pantalla(marco, 'conexion', 'Para seguir, entra con tu cuenta.', sufijo);
    await js('esperarEntrada(true), preguntarPorOtroAparato()');
    await pantalla(marco, 'conexion-codigo', '¿La página te dio un código?', sufijo);
    await js('dejarDeEsperarEntrada()');
    pon(deClaude, { familia: 'max' });
    await js("mostrar('conexion')");
    await pantalla(marco, 'conexion-privacidad', 'confirma lo de los datos', sufijo);
  });

  pon(deClaude, { privacidad: { 'org-ejemplo-max': HACE_UN_ANIO } });
  await js("mostrar('asistente')");
  await js('revisarAvisoDatos()');
  await clicEn('#aviso-datos .aviso-cabeza');
  await pantalla(marco, 'claude-tres-meses', 'Hace tres meses confirmaste');
  await clicEn('#aviso-datos .aviso-cabeza');
  for (const [caso, r] of LAS_TARJETAS) {
    const suya = tarjeta(caso, r, EN_LA_MAC);
    await js(`mostrarClaudeCode(${JSON.stringify(suya)})`);
    await pantalla(marco, `claude-${caso.replace('_', '-')}`, suya.titulo);
  }
});
