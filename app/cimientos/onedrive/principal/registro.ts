// Lo que el registro de Windows dice de OneDrive. Microsoft no lo documenta: de lo que no se reconoce no se
// saca nada, y entonces no se sabe de quién es una carpeta.

/** Las carpetas y los sitios de las cuentas de esta compu. */
export interface CuentasDeOneDrive {
  /** La carpeta de cada cuenta. */
  carpetas: string[];
  /** Los sitios de SharePoint de sus empresas. */
  sitios: string[];
  /** Lo que alguna cuenta sincroniza de cada empresa, la propia entre ellas. */
  empresas: { nombre: string; carpetas: string[] }[];
}

export interface Sincronizada {
  carpeta: string;
  sitio: string | null;
}

export interface Lectura {
  cuentas: CuentasDeOneDrive;
  sincronizadas: Sincronizada[];
}

/** El del despacho o el de otra empresa; null si no se sabe, o no está en OneDrive. */
export type DeQuien = 'propia' | 'ajena' | null;

/**
 * El registro contesta con las letras de la consola: las que llevan acento llegan cambiadas, o como «?». Sin ellas, la
 * misma carpeta se compara igual de los dos lados.
 */
const llana = (ruta: string) =>
  ruta
    .normalize('NFC')
    .replaceAll('/', '\\')
    .replace(/[^ -~]|\?/g, '')
    .replace(/\\+$/, '')
    .toLowerCase();

export function dentroDe(ruta: string, base: string): boolean {
  const [suya, deLaBase] = [llana(ruta), llana(base)];
  return deLaBase !== '' && (suya === deLaBase || suya.startsWith(`${deLaBase}\\`));
}

/** El sitio de una empresa: el mismo en sus carpetas personales y en las de sus equipos. */
export function sitioDe(direccion: string): string | null {
  const sitio = /^https?:\/\/([^/:?#\s]+)/i.exec(direccion.trim())?.[1];
  return sitio ? sitio.toLowerCase().replace(/-my(?=\.sharepoint\.)/, '') : null;
}

const renglones = (salida: string) => salida.split(/\r?\n/);
const sinRepetir = <T>(lista: readonly T[], clave: (uno: T) => string): T[] =>
  lista.filter((uno, i) => lista.findIndex(otro => clave(otro) === clave(uno)) === i);

export interface CuentaDeWindows {
  correo: string;
  tipo: 'personal' | 'trabajo';
}

/** Los correos con que se entró a OneDrive. */
export function deRegistro(salida: string): CuentaDeWindows[] {
  const cuentas: CuentaDeWindows[] = [];
  let cuenta: string | null = null;
  for (const renglon of renglones(salida)) {
    cuenta = /\\OneDrive\\Accounts\\([^\\\s]+)\s*$/i.exec(renglon)?.[1] ?? cuenta;
    const correo = /^\s+UserEmail\s+REG_\S+\s+(\S*@\S*)\s*$/i.exec(renglon)?.[1];
    if (correo && cuenta)
      cuentas.push({ correo, tipo: /^personal$/i.test(cuenta) ? 'personal' : 'trabajo' });
  }
  return sinRepetir(cuentas, ({ correo }) => correo.toLowerCase());
}

const VALOR = /^\s{2,}(.+?)\s{2,}REG_\S+(?:\s{2,}(.*))?$/;
const LLAVE = /^HKEY_[^\\]+\\.*\\OneDrive\\Accounts(?:\\([^\\]+?))?(?:\\(.+?))?\s*$/i;

export function deCuentasCompleto(salida: string): CuentasDeOneDrive {
  const leidas: CuentasDeOneDrive = { carpetas: [], sitios: [], empresas: [] };
  let enCuenta = false;
  let empresa: { nombre: string; carpetas: string[] } | null = null;
  for (const renglon of renglones(salida)) {
    const llave = LLAVE.exec(renglon);
    if (llave) {
      const [, cuenta, resto] = llave;
      enCuenta = cuenta !== undefined && resto === undefined;
      const nombre = /^Tenants\\(.+)$/i.exec(resto ?? '')?.[1]?.trim();
      empresa = nombre ? { nombre, carpetas: [] } : null;
      if (empresa) leidas.empresas.push(empresa);
      continue;
    }
    const [, nombre = '', valor = ''] = (VALOR.exec(renglon) ?? []).map(parte => parte?.trim());
    if (empresa && /^[a-z]:\\/i.test(nombre)) empresa.carpetas.push(nombre);
    else if (enCuenta && /^UserFolder$/i.test(nombre) && valor) leidas.carpetas.push(valor);
    else if (enCuenta && /^(?:TeamSite)?SPOResourceId$/i.test(nombre)) {
      const sitio = sitioDe(valor);
      if (sitio) leidas.sitios.push(sitio);
    }
  }
  return { ...leidas, sitios: [...new Set(leidas.sitios)] };
}

export function deSincronizadas(salida: string): Sincronizada[] {
  const todas: { carpeta: string; sitio: string | null }[] = [];
  for (const renglon of renglones(salida)) {
    if (/^HKEY_/i.test(renglon)) todas.push({ carpeta: '', sitio: null });
    const una = todas.at(-1);
    const [, nombre, valor] = /^\s{2,}(\w+)\s{2,}REG_\S+\s{2,}(.*)$/.exec(renglon) ?? [];
    if (!una || !nombre || !valor) continue;
    if (/^MountPoint$/i.test(nombre)) una.carpeta = valor.trim();
    if (/^UrlNamespace$/i.test(nombre)) una.sitio = sitioDe(valor);
  }
  return todas.filter(({ carpeta }) => carpeta);
}

export function deQuienEs(ruta: string, { cuentas, sincronizadas }: Lectura): DeQuien {
  if (!ruta) return null;
  if (cuentas.carpetas.some(carpeta => dentroDe(ruta, carpeta))) return 'propia';
  const propias = new Set(cuentas.carpetas.map(llana));
  const esPropia = ({ carpetas }: { carpetas: string[] }) =>
    carpetas.some(carpeta => propias.has(llana(carpeta)));
  const suya = cuentas.empresas.find(({ carpetas }) => carpetas.some(una => dentroDe(ruta, una)));
  if (suya && esPropia(suya)) return 'propia';
  // Sin saber cuál es la empresa del despacho no se sabe cuál es otra.
  if (suya && cuentas.empresas.some(esPropia)) return 'ajena';
  const [masHonda] = sincronizadas
    .filter(({ carpeta }) => dentroDe(ruta, carpeta))
    .sort((a, b) => llana(b.carpeta).length - llana(a.carpeta).length);
  if (!masHonda?.sitio || cuentas.sitios.length === 0) return null;
  return cuentas.sitios.includes(masHonda.sitio) ? 'propia' : 'ajena';
}

/** Todas las carpetas que sincroniza; nunca un disco entero ni una de red. */
export function sincroniza({ cuentas, sincronizadas }: Lectura): string[] {
  const todas = [
    ...cuentas.carpetas,
    ...cuentas.empresas.flatMap(({ carpetas }) => carpetas),
    ...sincronizadas.map(({ carpeta }) => carpeta),
  ].map(carpeta => carpeta.trim());
  return sinRepetir(
    todas.filter(carpeta => /^[a-z]:\\[^\\]/i.test(carpeta)),
    llana,
  );
}
