// Tres auditorías inventadas para probar la aplicación sin tocar las de la persona: la de ejemplo, ya
// avanzada, y dos recién dadas de alta.
//   npm start -- --ejemplo
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { buscarPython } from '../app/principal/programas/paquetes.mjs';
import { en, terminar } from './comun.mjs';

const NUEVAS = ['Aceros y Perfiles del Bajío, S.A. de C.V.', 'Servicios Modelo, S.C.'];

function programa(nombre, ...args) {
  const { completo, primero } = buscarPython(process.env.PATH ?? '');
  const python = process.env.VAREMO_PYTHON || completo || primero;
  if (!python) terminar('Falta Python en esta compu.');
  const orden = [en('plugin', 'programas', nombre), ...args, '--json'];
  const entorno = { ...process.env, PYTHONDONTWRITEBYTECODE: '1' };
  const dicho = execFileSync(python, orden, { encoding: 'utf8', env: entorno });
  return JSON.parse(dicho.trim().split('\n').at(-1));
}

function darDeAlta(empresa, casa) {
  const [cliente, equipo] = ['cliente', 'equipo'].map(de => join(casa, 'carpetas', empresa, de));
  const trabajo = join(casa, 'trabajo', empresa.replace(/\.$/, ''));
  for (const carpeta of [cliente, equipo]) mkdirSync(carpeta, { recursive: true });
  const alta = { empresa, ejercicio: '2026', cliente, equipo, trabajo };
  const opciones = Object.entries(alta).flatMap(([campo, valor]) => [`--${campo}`, valor]);
  programa('alta.py', 'guardar', ...opciones);
  return trabajo;
}

/** Las arma si no están; contesta la carpeta de datos que las conoce. */
export function auditoriasDeEjemplo(casa = en('dist', 'ejemplo')) {
  const datos = join(casa, 'datos');
  const registro = join(datos, 'auditorias.json');
  const { trabajo } = programa('auditoria_ejemplo.py', 'crear', '--base', join(casa, 'Varemo'));
  const antes = existsSync(registro) ? JSON.parse(readFileSync(registro, 'utf8')).recientes : [];
  if (!antes.includes(trabajo)) {
    const recientes = [trabajo, ...NUEVAS.map(empresa => darDeAlta(empresa, casa))];
    mkdirSync(datos, { recursive: true });
    writeFileSync(registro, JSON.stringify({ actual: trabajo, recientes }));
  }
  return datos;
}
