// Dónde está el navegador que hace de ventana. Es JavaScript suelto porque también lo usa
// la preparación del proyecto, antes de que haya con qué traducir TypeScript.
import { existsSync } from 'node:fs';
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
    return ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
      app => `/Applications/${app}.app/Contents/MacOS/${app}`,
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
 * El navegador por usar, o null: el que diga VAREMO_NAVEGADOR, el primero del camino de búsqueda,
 * o el de su lugar de costumbre.
 * @param {NodeJS.ProcessEnv} [entorno]
 * @param {string} [sistema]
 * @returns {string | null}
 */
export function buscarNavegador(entorno = process.env, sistema = process.platform) {
  if (entorno.VAREMO_NAVEGADOR)
    return existsSync(entorno.VAREMO_NAVEGADOR) ? entorno.VAREMO_NAVEGADOR : null;
  const camino = (entorno.PATH ?? '').split(delimiter).filter(Boolean);
  const candidatos = [
    ...(NOMBRES[sistema] ?? NOMBRES.linux).flatMap(nombre =>
      camino.map(carpeta => join(carpeta, nombre)),
    ),
    ...lugaresDeCostumbre(sistema, entorno),
  ];
  return candidatos.find(existsSync) ?? null;
}
