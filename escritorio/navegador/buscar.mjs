// Dónde está el navegador que hace de ventana. Es JavaScript suelto porque también lo usa
// la preparación del proyecto, antes de que haya con qué traducir TypeScript.
import { existsSync, realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';

const NOMBRES = {
  linux: [
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
    'microsoft-edge',
  ],
  darwin: ['chromium'],
  win32: ['chrome.exe', 'msedge.exe'],
};

/** @param {NodeJS.ProcessEnv} entorno */
function lugaresDeCostumbre(sistema, entorno) {
  if (sistema === 'darwin')
    // Sin permiso de administrador, cada quien los tiene en las suyas.
    return ['/Applications', join(entorno.HOME ?? homedir(), 'Applications')].flatMap(casa =>
      ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(app =>
        join(casa, `${app}.app`, 'Contents', 'MacOS', app),
      ),
    );
  if (sistema === 'win32')
    return [entorno.ProgramFiles, entorno['ProgramFiles(x86)'], entorno.LOCALAPPDATA]
      .filter(Boolean)
      .flatMap(casa => [
        join(casa, 'Google', 'Chrome', 'Application', 'chrome.exe'),
        join(casa, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
      ]);
  return [];
}

/**
 * Los navegadores que pueden hacer de ventana, el primero antes: el que diga VAREMO_NAVEGADOR y nada más,
 * o los del camino de búsqueda y luego los de su lugar de costumbre.
 * @param {NodeJS.ProcessEnv} [entorno]
 * @param {string} [sistema]
 * @returns {string[]}
 */
export function buscarNavegadores(entorno = process.env, sistema = process.platform) {
  if (entorno.VAREMO_NAVEGADOR) return [entorno.VAREMO_NAVEGADOR].filter(existsSync);
  const camino = (entorno.PATH ?? '').split(delimiter).filter(Boolean);
  const candidatos = [
    ...(NOMBRES[sistema] ?? NOMBRES.linux).flatMap(nombre =>
      camino.map(carpeta => join(carpeta, nombre)),
    ),
    ...lugaresDeCostumbre(sistema, entorno),
  ];
  // El mismo puede estar con dos nombres.
  const hallados = new Map(candidatos.filter(existsSync).map(ruta => [realpathSync(ruta), ruta]));
  return [...hallados.values()];
}

/** @returns {string | null} */
export const buscarNavegador = (entorno = process.env, sistema = process.platform) =>
  buscarNavegadores(entorno, sistema)[0] ?? null;
