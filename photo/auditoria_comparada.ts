// Una auditoría pasajera con sus papeles ya comparados con los del equipo: lo inventado se escribe sólo en ella.
import { mkdirSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../app/cimientos/nucleo/principal/estado.ts';
import type { ComparisonRecord } from '../app/equipo/comparacion/comun/registros.ts';
import type { Fotografiada } from './tipos.ts';

const EJERCICIO = '2026';
const RUBROS = [
  { clave: '500', nombre: 'Efectivo en caja y bancos' },
  { clave: '510', nombre: 'Clientes' },
];

export async function auditoriaComparada({ programa }: Pick<Fotografiada, 'programa'>) {
  const casa = carpetaPasajera();
  const [trabajo, equipo] = [join(casa, 'Comercial del Ejemplo'), join(casa, 'equipo')];
  const control = join(trabajo, '_control');
  mkdirSync(join(equipo, 'archivos'), { recursive: true });
  mkdirSync(control, { recursive: true });
  const escribir = (cual: string, dicho: object) =>
    writeFileSync(join(control, `${cual}.json`), JSON.stringify(dicho));
  escribir('alta', {
    empresa: 'Comercial del Ejemplo',
    ejercicios: { [EJERCICIO]: { espejos: { equipo } } },
  });
  const { codigo, salida } = await programa('contra_equipo.py', [
    'ejemplo',
    '--salida',
    control,
    '--json',
  ]);
  if (codigo !== 0) throw new Error(`no se pudo comparar (${salida.trim().split('\n').at(-1)})`);
  const dicho = await readFile(join(control, 'contra_equipo.json'), 'utf8');
  const registro = JSON.parse(dicho) as ComparisonRecord;
  const papeles = registro.ejercicios![EJERCICIO]!.papeles!.map(({ rubro, papel }) => ({
    rubro,
    nombre: papel,
    estado: 'listo',
  }));
  escribir('avance', {
    version: 1,
    ejercicios: { [EJERCICIO]: { preparacion: { estado: 'lista' }, rubros: RUBROS, papeles } },
  });
  return { trabajo: comoTrabajo(trabajo), registro, ejercicio: EJERCICIO };
}
