// Tres auditorías inventadas para probar la aplicación sin tocar las de la persona:
//   npm start -- --ejemplo
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { en } from './comun.mjs';

const EMPRESAS = [
  'Comercializadora del Norte, S.A. de C.V.',
  'Aceros y Perfiles del Bajío, S.A. de C.V.',
  'Servicios Modelo, S.C.',
];

/** Las da de alta la primera vez; contesta la carpeta de datos que las conoce. */
export function auditoriasDeEjemplo(casa = en('dist', 'ejemplo')) {
  const datos = join(casa, 'datos');
  const registro = join(datos, 'auditorias.json');
  if (existsSync(registro)) return datos;
  const recientes = EMPRESAS.map((empresa, n) => {
    const [cliente, equipo] = ['cliente', 'equipo'].map(de =>
      join(casa, 'carpetas', String(n), de),
    );
    const trabajo = join(casa, 'trabajo', String(n));
    for (const carpeta of [cliente, equipo]) mkdirSync(carpeta, { recursive: true });
    writeFileSync(
      join(cliente, 'Balanza de diciembre.csv'),
      'cuenta,nombre,saldo\n1102,Bancos,1250000\n',
    );
    const alta = { empresa, ejercicio: '2026', cliente, equipo, trabajo };
    const opciones = Object.entries(alta).flatMap(([campo, valor]) => [`--${campo}`, valor]);
    execFileSync('python3', [
      en('plugin', 'programas', 'alta.py'),
      'guardar',
      '--json',
      ...opciones,
    ]);
    return trabajo;
  });
  mkdirSync(datos, { recursive: true });
  writeFileSync(registro, JSON.stringify({ actual: recientes[0], recientes }));
  return datos;
}
