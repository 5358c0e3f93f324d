// Lo que contó Claude Code, sin la cuenta de la persona, su nombre ni sus carpetas: así lo puede mandar.
import { hostname, userInfo } from 'node:os';
import { join } from 'node:path';
import { esRegistro } from '../../app/cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../app/cimientos/nucleo/principal/archivos.ts';

/** Lo que la persona tiene instalado en su Claude Code puede llamarse como un cliente: sólo se dice cuánto es. */
const SUYO = new Set(['agents', 'memory_paths', 'plugins', 'skills', 'slash_commands']);
const DE_LA_CUENTA = /account|organi[sz]ation|^org_|email|^user_?(id|name)$|^signature$/i;
const CORREO = /[\w.+-]+@[\w-]+(\.[\w-]+)+/g;

/** Los datos de la cuenta, como los guarda Claude Code. */
export function deLaCuenta(configuracion: string, puesta: boolean): string[] {
  const leido = leerJsonYa(puesta ? join(configuracion, '.claude.json') : `${configuracion}.json`);
  const { oauthAccount } = esRegistro(leido) ? leido : {};
  return Object.entries(esRegistro(oauthAccount) ? oauthAccount : {}).flatMap(([cual, valor]) =>
    /name|email|uuid/i.test(cual) && typeof valor === 'string' ? [valor] : [],
  );
}

/** `lugares` son las carpetas que salen, con el nombre que llevan en su lugar. */
export function crearRecorte(lugares: Readonly<Record<string, string>>, cuenta: readonly string[]) {
  const cambios = Object.entries(lugares)
    // Claude Code también las nombra con guiones.
    .flatMap(([ruta, nombre]): [string, string][] => [
      [ruta, nombre],
      [ruta.replace(/[^A-Za-z0-9]/g, '-'), nombre.replaceAll('/', '-')],
    ])
    // Las más largas primero: una puede estar adentro de otra.
    .sort(([a], [b]) => b.length - a.length);
  const nombres = [...cuenta, ...cuenta.flatMap(uno => uno.split(/\s+/)), hostname()];
  const quien = [...new Set([...nombres, userInfo().username])]
    .filter(uno => uno.length > 2 && uno !== 'root')
    .sort((a, b) => b.length - a.length)
    .map(uno => uno.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&'))
    .join('|');
  // Enteros: «Ana» no es parte de «semana».
  const deAlguien = quien && new RegExp(`(?<![\\p{L}\\p{N}])(?:${quien})(?![\\p{L}\\p{N}])`, 'giu');
  const texto = (dicho: string) => {
    const sinLugares = cambios.reduce((va, [que, queda]) => va.replaceAll(que, queda), dicho);
    const sinCorreos = sinLugares.replace(CORREO, 'alguien@correo');
    return deAlguien ? sinCorreos.replace(deAlguien, 'alguien') : sinCorreos;
  };

  const recortar = (valor: unknown, clave = ''): unknown => {
    if (Array.isArray(valor)) {
      if (SUYO.has(clave)) return valor.length;
      const ajeno = (uno: unknown) =>
        /^mcp__(?!plugin_varemo)/.test(String(uno)) ||
        (clave === 'mcp_servers' && !JSON.stringify(uno).includes('varemo'));
      return valor.map(uno => (ajeno(uno) ? 'de la persona' : recortar(uno)));
    }
    if (esRegistro(valor))
      return SUYO.has(clave)
        ? Object.keys(valor).length
        : Object.fromEntries(
            Object.entries(valor).map(([cual, uno]) => [
              texto(cual),
              DE_LA_CUENTA.test(cual) ? '…' : recortar(uno, cual),
            ]),
          );
    return typeof valor === 'string' ? texto(valor) : valor;
  };
  return recortar;
}
