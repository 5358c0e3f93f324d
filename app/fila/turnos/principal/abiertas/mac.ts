// Qué aplicaciones ocupan más memoria en una Mac, de lo que dicen `lsappinfo`, `ps` y `top`.
import type { OpenApp } from '../../comun/memoria/espera.ts';
import { lasQueMas, type Pariente, parentela } from './juntar.ts';

interface App {
  nombre: string;
  pid: number;
  tipo: string;
  /** Su carpeta `.app`; vacía si no tiene. */
  paquete: string;
  id: string;
}

interface Proceso extends Pariente {
  uid: number;
  ruta: string;
}

const DE_CLAUDE = 'com.anthropic.claudefordesktop';
const SAFARI = 'com.apple.Safari';
const CLAUDE_CODE = /^claude$|\/claude(?:\/versions\/[^/]+)?$/;
const NUNCA = /^(?:claude|varemo)$/i;

export function appsDeLsappinfo(texto: string): App[] {
  return texto.split(/^(?=\s*\d+\) ")/m).flatMap(bloque => {
    const nombre = /^\s*\d+\) "([^"]*)"/.exec(bloque)?.[1];
    const pid = Number(/\bpid = (\d+)/.exec(bloque)?.[1] ?? 0);
    if (!nombre || pid === 0) return [];
    const dice = (clave: string) => new RegExp(`${clave}="([^"]*)"`).exec(bloque)?.[1] ?? '';
    const [tipo, paquete, id] = ['\\btype', 'bundle path', 'bundleID'].map(dice);
    return [{ nombre, pid, tipo: tipo!, paquete: paquete!, id: id! }];
  });
}

export function procesosDePs(texto: string): Proceso[] {
  return [...texto.matchAll(/^\s*(\d+)\s+(\d+)\s+(\d+)\s+(\S.*?)\s*$/gm)].map(
    ([, pid, ppid, uid, ruta]) => ({
      pid: Number(pid),
      ppid: Number(ppid),
      uid: Number(uid),
      ruta: ruta!,
    }),
  );
}

/**
 * Los bytes de cada proceso, como los enseña el Monitor de Actividad. El de una aplicación hecha para otro procesador
 * lleva una marca pegada a su número: «1234*».
 */
export function memoriaDeTop(texto: string): Map<number, number> {
  const renglones = texto.matchAll(/^\s*(\d+)[*-]?\s+(\d+(?:\.\d+)?)([BKMGT])[+-]?\s*$/gm);
  return new Map(
    [...renglones].map(([, pid, cuanto, unidad]) => [
      Number(pid),
      Number(cuanto) * 1024 ** 'BKMGT'.indexOf(unidad!),
    ]),
  );
}

export function deMac(
  textos: { lsappinfo: string; ps: string; top: string },
  yo: { pid: number; uid: number },
): OpenApp[] {
  const procesos = procesosDePs(textos.ps);
  const memoria = memoriaDeTop(textos.top);
  const porPid = new Map(procesos.map(uno => [uno.pid, uno]));
  const { conLosSuyos, conSusPadres } = parentela(procesos, ({ pid, ppid }) =>
    ppid > 1 && ppid !== pid ? porPid.get(ppid) : undefined,
  );

  // Ni la aplicación con su ventana, ni Claude Code, ni la terminal que los tenga abiertos.
  const protegidos = new Set<Proceso>();
  for (const uno of procesos) {
    if (uno.pid === yo.pid) for (const suyo of conLosSuyos(uno)) protegidos.add(suyo);
    if (uno.pid === yo.pid || CLAUDE_CODE.test(uno.ruta))
      for (const padre of conSusPadres(uno)) protegidos.add(padre);
  }

  const sePuedeCerrar = ({ nombre, pid, tipo, paquete, id }: App) =>
    tipo === 'Foreground' &&
    !protegidos.has(porPid.get(pid)!) &&
    !paquete.startsWith('/System/Library/') &&
    id !== DE_CLAUDE &&
    !NUNCA.test(nombre);

  function deLaApp({ pid, paquete, id }: App): Set<Proceso> {
    const principal = porPid.get(pid);
    const suyos = principal ? conLosSuyos(principal) : new Set<Proceso>();
    for (const uno of procesos) {
      const deSuPaquete = paquete !== '' && uno.ruta.startsWith(`${paquete}/`);
      // Las páginas de Safari corren aparte y no dicen de quién son.
      const deSafari =
        id === SAFARI &&
        uno.ppid === 1 &&
        uno.uid === yo.uid &&
        uno.ruta.includes('/WebKit.framework/');
      if (deSuPaquete || deSafari) suyos.add(uno);
    }
    return suyos;
  }

  // La misma abierta dos veces comparte sus procesos: cada uno se cuenta una vez.
  const porNombre = new Map<string, Set<Proceso>>();
  for (const app of appsDeLsappinfo(textos.lsappinfo).filter(sePuedeCerrar)) {
    const suyos = porNombre.get(app.nombre) ?? new Set();
    porNombre.set(app.nombre, suyos);
    for (const uno of deLaApp(app)) if (!protegidos.has(uno)) suyos.add(uno);
  }
  return lasQueMas(
    [...porNombre].map(([nombre, suyos]) => ({
      nombre,
      bytes: [...suyos].reduce((suma, { pid }) => suma + (memoria.get(pid) ?? 0), 0),
    })),
  );
}
