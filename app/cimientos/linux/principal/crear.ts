// Linux dentro de Windows: la aplicación es de Windows, pero los programas del plugin, Claude Code y
// git corren allá adentro. Aquí se arma la orden que los corre, sin ningún intérprete en medio.
import { join } from 'node:path';
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { correrCorto } from '../../programas/principal/corto.ts';
import { lanzar } from '../../programas/principal/lanzar.ts';
import { crearDiscos } from './discos.ts';
import { crearListo, PYTHON_LINUX } from './listo.ts';
import type { Linux } from './tipos.ts';
import { crearTraduccion } from './traducir.ts';
import { crearVivo } from './vivo.ts';

/** Las variables que pasan a Linux; ninguna otra cruza. */
export const VARIABLES =
  /^(?:(?:VAREMO|CLAUDE|ANTHROPIC|MCP|DISABLE)_.*|ENABLE_CLAUDEAI_MCP_SERVERS|BASH_MAX_OUTPUT_LENGTH|PYTHONUTF8|PYTHONIOENCODING|HTTPS?_PROXY|NO_PROXY)$/is;

const CAMINO = ['/usr/local/sbin', '/usr/local/bin', '/usr/sbin', '/usr/bin', '/sbin', '/bin'];

// Los permisos de Linux sólo se ponen desde Linux. La ruta llega como argumento, nunca en el guion.
// En un solo renglón y sin comillas dobles, que no pasan enteros por wsl.exe: con `IFS=` y `set -f`
// una ruta con blancos sigue siendo una sola.
const GUION = 'set -ef; IFS=; umask 077';
const CARPETA_PRIVADA = `${GUION}; mkdir -p -- $1; [ ! -L $1 ]; chmod 700 -- $1`;
/** El archivo toma su lugar sólo si llegaron todos sus bytes. */
const archivoPrivado = (bytes: number) =>
  `${GUION}; casa=$(dirname -- $1); mkdir -p -- $casa; chmod 700 -- $casa; cat > $1.tmp; [ $(wc -c < $1.tmp) -eq ${bytes} ]; mv -f -- $1.tmp $1`;

export function crearLinux(
  { plataforma, entorno: propio }: Sistema,
  anotar: Anotar = () => {},
): Linux {
  const elegida = propio.VAREMO_WSL;
  const DISTRO = elegida && elegida !== 'no' ? elegida : 'Ubuntu';
  const deSystem32 = (programa: string) =>
    join(propio.SystemRoot || 'C:\\Windows', 'System32', programa);
  const exe = () => deSystem32('wsl.exe');

  const preguntar = (...orden: string[]) => correrCorto(exe(), ['-d', DISTRO, '--exec', ...orden]);
  const usados = new Set<string>();
  // El de Windows ya está en Linux desde que arranca.
  const delSistema = (propio.SystemDrive || 'C:')[0]!.toUpperCase();
  const traduccion = crearTraduccion(DISTRO, disco => {
    if (disco !== delSistema) usados.add(disco);
  });
  const { aLinux, aWindows, argumento, deWindows } = traduccion;
  const listo = crearListo(preguntar);
  const { cuenta } = listo;
  const alcanzarDiscos = crearDiscos({
    mountvol: deSystem32('mountvol.exe'),
    comoRoot: (...orden) => correrCorto(exe(), ['-d', DISTRO, '-u', 'root', '--exec', ...orden]),
    uid: () => cuenta().uid,
    usados,
    anotar,
  });

  const { seguirDespierto, ...vivo } = crearVivo({
    distro: DISTRO,
    wsl: exe(),
    cmd: deSystem32('cmd.exe'),
    cuenta,
    preguntar,
  });

  const rutaLinux = (casa = cuenta().casa) =>
    [`${casa}/${PYTHON_LINUX}`, `${casa}/.local/bin`, ...CAMINO].join(':');

  /** El entorno de wsl.exe: el de la aplicación, con lo que cruza a Linux apuntado en WSLENV. */
  function entornoQueCruza(entorno: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
    const todo = { ...propio };
    const cruzan: string[] = [];
    for (const [nombre, valor] of Object.entries(entorno)) {
      if (!VARIABLES.test(nombre) || valor === undefined) continue;
      todo[nombre] = deWindows(String(valor));
      cruzan.push(nombre);
    }
    const deAntes = (propio.WSLENV ?? '')
      .split(':')
      .filter(entrada => entrada && !cruzan.includes(entrada.split('/')[0]!));
    todo.WSLENV = [...deAntes, ...cruzan.map(nombre => `${nombre}/u`)].join(':');
    return todo;
  }

  const orden: Linux['orden'] = (programa, args = [], { cwd, entorno = propio } = {}) => {
    const { casa } = cuenta();
    return [
      exe(),
      [
        '-d',
        DISTRO,
        '--cd',
        cwd === undefined ? casa : aLinux(cwd),
        '--exec',
        '/usr/bin/env',
        `PATH=${rutaLinux(casa)}`,
        programa,
        ...args.map(argumento),
      ],
      { entorno: entornoQueCruza(entorno) },
    ];
  };

  async function enPrivado(guion: string, ruta: string, entrada?: string) {
    const { codigo } = await correrCorto(
      exe(),
      ['-d', DISTRO, '--exec', '/bin/sh', '-c', guion, 'sh', ruta],
      undefined,
      entrada,
    );
    if (codigo !== 0) throw new Error('No se pudo guardar dentro de Linux.');
  }

  return {
    ...traduccion,
    ...listo,
    ...vivo,
    activo: () => plataforma === 'win32' && elegida !== 'no',
    DISTRO,
    exe,
    casa: () => aWindows(cuenta().casa),
    rutaLinux,
    orden,
    correr(programa, args, { stdio, ...opciones } = {}) {
      const [wsl, suyos, resto] = orden(programa, args, opciones);
      seguirDespierto();
      return lanzar(wsl, suyos, { ...resto, stdio });
    },
    correrCorto,
    alcanzar(rutas, ahora) {
      // Al traducirlas se sabe en qué discos están.
      for (const ruta of rutas) argumento(ruta ?? '');
      return alcanzarDiscos(ahora);
    },
    escribirPrivado: (ruta, texto) =>
      enPrivado(archivoPrivado(Buffer.byteLength(texto)), ruta, texto),
    async carpetaPrivada(ruta) {
      await enPrivado(CARPETA_PRIVADA, ruta);
      return ruta;
    },
  };
}
