// El proxy que la compu tenga puesto para salir a internet: el del entorno o el de la configuración del
// sistema. El que se escoge con un guion bajado de la red (PAC) no se sigue: habría que correrlo aquí.
import { correrCorto } from '../../programas/principal/corto.ts';

const AJUSTES = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\Internet Settings`;
const LIMITE = 2_000;

interface Puesto {
  proxy: string;
  /** A quiénes se les habla sin él. */
  menos: string[];
}

function delEntorno(entorno: NodeJS.ProcessEnv): Puesto | null {
  const dato = (cual: string) => entorno[cual] || entorno[cual.toLowerCase()] || '';
  const proxy = dato('HTTPS_PROXY');
  return proxy ? { proxy, menos: dato('NO_PROXY').split(',') } : null;
}

/** De lo que imprime `scutil --proxy`. */
function deLaMac(dicho: string): Puesto | null {
  const dato = (cual: string) => new RegExp(`^ {2}${cual} : (.+)$`, 'm').exec(dicho)?.[1];
  if (dato('HTTPSEnable') !== '1') return null;
  const menos = Array.from(dicho.matchAll(/^ {4}\d+ : (.+)$/gm), ([, uno]) => uno!);
  return { proxy: `${dato('HTTPSProxy')}:${dato('HTTPSPort')}`, menos };
}

/** De lo que imprime `reg query`. */
function deWindows(dicho: string): Puesto | null {
  const dato = (cual: string) =>
    new RegExp(`^ +${cual} +REG_\\w+ +(.+?)\\r?$`, 'm').exec(dicho)?.[1] ?? '';
  const todos = dato('ProxyServer');
  // Uno para todo, o uno para cada cosa: «http=uno:80;https=otro:80».
  const proxy = todos.includes('=') ? /(?:^|;)https=([^;]+)/.exec(todos)?.[1] : todos;
  if (dato('ProxyEnable') !== '0x1' || !proxy) return null;
  return { proxy, menos: dato('ProxyOverride').split(';') };
}

/** «ejemplo.mx», «.ejemplo.mx» y «*.ejemplo.mx» son ese dominio y los suyos; «*» son todos. */
function esDe(servidor: string, uno: string): boolean {
  const dominio = uno
    .trim()
    .toLowerCase()
    .replace(/^\*?\./, '');
  return dominio === '*' || servidor === dominio || servidor.endsWith(`.${dominio}`);
}

/** Por cuál se llega a ese servidor, o null si se le habla directo. */
export async function proxyPara(
  servidor: string,
  { entorno = process.env, plataforma = process.platform as string, correr = correrCorto } = {},
): Promise<URL | null> {
  let puesto = delEntorno(entorno);
  if (!puesto && plataforma === 'darwin')
    puesto = deLaMac((await correr('/usr/sbin/scutil', ['--proxy'], LIMITE)).salida);
  if (!puesto && plataforma === 'win32')
    puesto = deWindows((await correr('reg.exe', ['query', AJUSTES], LIMITE)).salida);
  if (!puesto || puesto.menos.some(uno => esDe(servidor, uno))) return null;
  return new URL(puesto.proxy.includes('://') ? puesto.proxy : `http://${puesto.proxy}`);
}
