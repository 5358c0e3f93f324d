// Lo que tarda en verse lo de todas las auditorías de una persona, si nada cambió: las de esta compu, con lo que tarda
// en arrancar Python, y las copias de las demás.
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { performance } from 'node:perf_hooks';
import { desdeCopias, desdeLocales } from '../../app/agenda/agenda/comun/fuentes.ts';
import { armar } from '../../app/agenda/agenda/comun/hoja.ts';
import * as deLaSemana from '../../app/agenda/semana/comun/fuentes.ts';
import { hoja } from '../../app/agenda/semana/comun/hoja.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../../plugin/de-prueba.ts';
import type { Medida } from '../medida.ts';

const DE_AQUI = 20;
const COPIAS = 40;
const VECES = 10;
const LIMITE = 300;
const YO = { personaId: 'titular', nombre: 'Laura Campos' };

/** La de ejemplo, con todos sus registros, como si fuera la de tantos clientes. */
function auditorias(): string[] {
  const casa = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa]).dicho;
  return Array.from({ length: DE_AQUI }, (_, n) => {
    const suya = join(casa, `Cliente ${n}`);
    cpSync(trabajo, suya, { recursive: true });
    const alta = join(suya, '_control/alta.json');
    const dicha = { ...JSON.parse(readFileSync(alta, 'utf8')), identidad: `Cliente ${n}` };
    writeFileSync(alta, JSON.stringify({ ...dicha, prueba: false }));
    return suya;
  });
}

export function medir(): Medida[] {
  const args = ['ver', '--json', ...auditorias().flatMap(una => ['--trabajo', una])];
  const { auditorias: leidas } = programa('agenda.py', args).dicho;
  if (leidas.length !== DE_AQUI || leidas.some((una: object) => 'error' in una))
    throw new Error('No se leyeron todas.');
  const copias = Array.from({ length: COPIAS }, (_, n) => ({
    empresa: `${n}`,
    ejercicio: '2026',
    compu: 'c',
    persona: `Persona ${n % 5}`,
    resumen: { ...leidas[0].resumen, empresa: `Empresa ${n}`, agenda: leidas[0].bloque },
  }));
  const { bloque: semana } = programa('semana.py', args).dicho.auditorias[0];
  const conSemana = copias.map(una => ({ ...una, resumen: { ...una.resumen, semana } }));
  const mejor = (hacer: () => unknown) =>
    Math.min(
      ...Array.from({ length: VECES }, () => {
        const inicio = performance.now();
        hacer();
        return performance.now() - inicio;
      }),
    );
  const de = `de ${DE_AQUI + COPIAS} auditorías, ${COPIAS} de ellas copias, si nada cambió`;
  return [
    {
      nombre: `La agenda ${de}`,
      valor: mejor(() =>
        armar([...desdeLocales(programa('agenda.py', args).dicho), ...desdeCopias(copias)]),
      ),
      limite: LIMITE,
      unidad: 'ms',
    },
    {
      nombre: `Lo de la semana ${de}`,
      valor: mejor(() => {
        const locales = deLaSemana.desdeLocales(programa('semana.py', args).dicho);
        return hoja([...locales, ...deLaSemana.desdeCopias(conSemana)], YO);
      }),
      limite: LIMITE,
      unidad: 'ms',
    },
  ];
}
