// Lo que cuesta aprobar un papel, y ver después qué falta para firmar, en el primer año de una auditoría y en el quinto.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { comoTrabajo } from '../../app/cimientos/puente/comun/trabajo.ts';
import { LLAVE } from '../../plugin/de-prueba.ts';
import { auditoriaDeAnos } from '../auditoria_de_anos.ts';
import { gasta, PYTHON } from '../carpeta_grande.ts';
import type { Medida } from '../medida.ts';

const JORGE = { id: 'titular', nombre: 'Jorge Medina', titular: true, rol: 'socio' };
const PERSONA = `varemo-persona ${JSON.stringify({ llave: LLAVE, vez: 'v', cuenta: JORGE, hora_de: 'compu' })}\n`;
const EJERCICIO = '2026';

interface Papel {
  rubro: string;
  nombre: string;
  estado: string;
}

/** Con cuánto procesador contesta un programa en la auditoría de tantos años. */
function auditoria(anos: number) {
  const casa = carpetaPasajera();
  mkdirSync(join(casa, 'llaves'));
  const entorno = { VAREMO_SELLOS: join(casa, 'llaves', 'sellos.json') };
  writeFileSync(entorno.VAREMO_SELLOS, JSON.stringify({ llaves: [LLAVE] }));
  const trabajo = auditoriaDeAnos(casa, anos, entorno);
  // Como los corre la aplicación: le dice al programa en qué año se picó.
  const enSuAno = { ...entorno, VAREMO_EN: comoTrabajo(trabajo, EJERCICIO) };
  const correr = (programa: string, ...args: string[]): number => {
    const orden = [join(RAIZ, 'plugin/programas', programa), ...args, '--json'];
    return gasta(PYTHON, orden, trabajo, enSuAno, PERSONA);
  };
  return { trabajo, correr };
}

export function medir(): Medida[] {
  const [primero, quinto] = [auditoria(1), auditoria(5)];
  const avance = JSON.parse(readFileSync(join(primero.trabajo, '_control/avance.json'), 'utf8'));
  const papeles: Papel[] = avance.ejercicios[EJERCICIO].papeles;
  const porAprobar = papeles.filter(({ estado }) => estado === 'listo');
  // Uno y uno, para que a los dos les toque la misma compu.
  const contra = (hacer: (una: typeof primero, papel: Papel) => number) => {
    const pares = porAprobar.map(papel => [hacer(primero, papel), hacer(quinto, papel)] as const);
    // Lo que la compu hace además sólo puede sumarles: cuenta la mitad más rápida.
    const suya = (cual: 0 | 1) => {
      const gastos = pares.map(par => par[cual]).sort((a, b) => a - b);
      return gastos.slice(0, Math.ceil(gastos.length / 2)).reduce((suma, uno) => suma + uno, 0);
    };
    return suya(1) / suya(0);
  };
  const aprobar = contra(({ correr }, { rubro, nombre }) => {
    const cual = ['--rubro', rubro, '--nombre', nombre, '--quien', JORGE.nombre];
    return correr('avance.py', 'aprobar', ...cual, '--confirmado');
  });
  return [
    {
      nombre: 'Aprobar un papel en el quinto año, contra el primero',
      valor: aprobar,
      limite: 1.1,
      unidad: 'veces',
    },
    {
      nombre: 'Lo que falta para firmar en el quinto año, contra el primero',
      valor: contra(({ correr }) => correr('calendario.py', 'visor')),
      limite: 1.1,
      unidad: 'veces',
    },
  ];
}
