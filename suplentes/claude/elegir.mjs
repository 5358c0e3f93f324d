// Con qué Claude Code se trabaja al arrancar el proyecto: el de la compu o, si no lo tiene, el
// suplente. Aquí se decide y se dice cuál.
import { chmodSync } from 'node:fs';
import { homedir } from 'node:os';
import { buscarClaude } from '../../app/asistente/sesiones/principal/programa/buscar.mjs';

/**
 * Contesta la frase para la terminal. Con el suplente, deja puesto VAREMO_CLAUDE en el entorno.
 * @param {NodeJS.ProcessEnv} entorno el que recibirá la aplicación
 * @param {string} suplente dónde quedó armado
 */
export function elegirClaude(entorno, suplente, plataforma = process.platform) {
  const ruta = buscarClaude({ entorno, casa: homedir(), plataforma });
  if (ruta) return `Asistente: Claude Code (${ruta}).`;
  // Windows no corre un guion como si fuera programa.
  if (plataforma === 'win32') return 'Asistente: falta Claude Code.';
  chmodSync(suplente, 0o755);
  entorno.VAREMO_CLAUDE = suplente;
  return 'Asistente: en esta compu no está Claude Code; contesta el suplente.';
}
