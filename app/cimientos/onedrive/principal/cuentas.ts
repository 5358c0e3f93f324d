// Con qué cuentas de OneDrive se entró en esta compu: a cuál debe compartir el cliente su carpeta.
import type { LineaDeCuentas } from '../../nucleo/comun/alta.ts';
import type { CuentaDeWindows } from './registro.ts';

export interface CuentaDeMac {
  nombre: string;
  tipo: 'personal' | 'trabajo';
}

/** En la Mac sólo se ve cómo se llaman sus carpetas; el correo está en los datos de OneDrive. */
export function deCarpetas(nombres: readonly string[]): CuentaDeMac[] {
  const cuentas = new Map<string, CuentaDeMac>();
  for (const carpeta of nombres) {
    const hallada = /^OneDrive(?:\s*-\s*(.*))?$/i.exec(carpeta.normalize('NFC').trim());
    const resto = hallada?.[1]?.trim() ?? '';
    // Una biblioteca de SharePoint no es una cuenta; la Mac la nombra en su idioma.
    if (!hallada || /^(?:SharedLibraries|Bibliotecas\s*compartidas)/i.test(resto)) continue;
    const personal = !resto || /^personal$/i.test(resto);
    const nombre = personal ? 'Personal' : resto;
    // La Mac le quita los espacios; el acceso directo que queda en la casa de la persona los trae, y se lee mejor.
    const clave = nombre.replaceAll(' ', '');
    if (nombre.length > (cuentas.get(clave)?.nombre.length ?? 0))
      cuentas.set(clave, { nombre, tipo: personal ? 'personal' : 'trabajo' });
  }
  return [...cuentas.values()];
}

const linea = (texto: string): LineaDeCuentas => ({ titulo: 'OneDrive en esta compu:', texto });
const SIN_CUENTA = linea(
  'sin ninguna cuenta. Si tu cliente usa OneDrive, abre OneDrive y entra con el correo de tu despacho.',
);

export function lineaDeWindows(cuentas: readonly CuentaDeWindows[]): LineaDeCuentas {
  if (cuentas.length === 0) return SIN_CUENTA;
  const cuales = cuentas.map(
    ({ correo, tipo }) => `${correo} (${tipo === 'personal' ? 'personal' : 'de trabajo'})`,
  );
  const a = cuentas.length === 1 ? 'ese correo' : 'uno de esos correos';
  return linea(`${cuales.join(', ')}. Pide que el cliente comparta su carpeta a ${a}.`);
}

export function lineaDeMac(cuentas: readonly CuentaDeMac[]): LineaDeCuentas {
  if (cuentas.length === 0) return SIN_CUENTA;
  const cuales = cuentas.map(({ nombre, tipo }) =>
    tipo === 'personal' ? 'la personal' : `la de ${nombre}`,
  );
  return linea(
    `${cuales.join(', ')}. Pide que el cliente comparta su carpeta al correo con que entraste ahí (Varemo no lo ve: está en los datos de OneDrive, que no lee).`,
  );
}
