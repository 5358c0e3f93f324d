// La auditoría de ejemplo que llevan varias compus: su gente, sus áreas y el panel de cada quien.

import type { WhoAmI } from '../app/cimientos/nube/comun/registros.ts';
import type { Papel } from '../app/cimientos/panel/comun/avance.ts';
import type { VisorRecord } from '../app/cimientos/panel/comun/registro.ts';
import { ultimoJson } from '../app/cimientos/programas/principal/respuesta.ts';
import { cuanto } from '../app/dudas/pendientes/comun/cuanto.ts';
import { ENCARGADA, TITULAR } from '../app/equipo/entre_compus/comun/ejemplo.ts';
import { paraElVisor } from '../app/equipo/entre_compus/comun/visor.ts';
import { CORRECCIONES } from './ejemplo_correcciones.ts';
import { PANEL } from './ejemplo_panel.ts';
import { EMPRESA } from './ejemplos.ts';
import type { Fotografiada } from './tipos.ts';

export const AUXILIAR = 'Luis Mora';

const persona = (yo: Partial<WhoAmI>): WhoAmI => ({
  rol: null,
  porOmision: false,
  sinNube: false,
  titular: false,
  nombre: null,
  personaId: null,
  ...yo,
});
export const LA_ENCARGADA = persona({ rol: 'encargado', nombre: ENCARGADA, personaId: 'p2' });
export const EL_AUXILIAR = persona({ nombre: AUXILIAR, personaId: 'p3' });
export const LA_TITULAR = persona({
  rol: 'socio',
  titular: true,
  administra: true,
  nombre: TITULAR,
  personaId: 'titular',
});

export const RUBROS = [
  { clave: '500', nombre: 'Efectivo en caja y bancos' },
  { clave: '1500', nombre: 'Cuentas por cobrar' },
];

/** El panel de esa persona, con lo que su compu sabe de las demás; `delEquipo`, como lo contesta el plugin. */
export const enVariasCompus = (
  yo: WhoAmI,
  papeles: readonly Papel[],
  delEquipo: Parameters<typeof paraElVisor>[0],
): Partial<VisorRecord> => ({
  corridas: [],
  preguntas: [],
  avance: { ...PANEL.avance!, rubros: RUBROS, papeles: [...papeles] },
  pendientes: { abiertas: [], resueltas: 0, cerradas: [], vara: null, recomendada: null },
  correcciones: { ...CORRECCIONES, yo, esEncargado: false },
  equipo: paraElVisor({ estado: { activo: true }, ...delEquipo }, (p, materialidad) => {
    const { condicional = '', materialidad: pesa = '', monto } = p;
    return cuanto(
      { condicional, materialidad: pesa, monto, sinCifra: false },
      materialidad ?? null,
    );
  }),
});

/** La carta que el plugin escribe para un equipo que empieza a usar Varemo. */
export async function cartaAlEquipo(
  { programa }: Pick<Fotografiada, 'programa'>,
  quien: string,
): Promise<string> {
  const { salida } = await programa('pedir_al_equipo.py', [
    'aviso',
    '--auditoria',
    EMPRESA,
    '--quien',
    quien,
    '--ejercicio',
    '2026',
    '--json',
  ]);
  const { texto } = (ultimoJson(salida) ?? {}) as { texto?: string };
  if (!texto) throw new Error(`no hay carta al equipo: ${salida.slice(-200)}`);
  return texto;
}
