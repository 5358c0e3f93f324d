// Lo que pide la página, ya revisado y como lo espera el programa que lleva los conteos; o la frase que dice qué falta.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { conteoDeArqueo, FALTA, valido } from '../comun/revisar.ts';

interface Falta {
  error: string;
}
type Revisado<T> = T | Falta;

export const falta = (revisado: object): revisado is Falta => 'error' in revisado;

const LARGOS = {
  titulo: 80,
  descripcion: 160,
  codigo: 40,
  ubicacion: 120,
  unidad: 20,
  quien: 120,
  vez: 20,
};
const NO_ESTA = 'No se encontró esa lista.';
const RENGLONES = 100_000;
/** En Windows un argumento no puede ser más largo que unas 32,000 letras. */
const CABE_EN_UN_ARGUMENTO = 20_000;

const campos = (pedido: unknown) => (esRegistro(pedido) ? pedido : {});
const texto = (pedido: unknown, campo: keyof typeof LARGOS) =>
  valido.texto(campos(pedido)[campo], LARGOS[campo]);
const quien = (pedido: unknown) => ['--quien', texto(pedido, 'quien') || 'quien usa esta compu'];
/** Lo que no se escribió no se manda. */
const siHay = (opcion: string, dicho: string) => (dicho ? [opcion, dicho] : []);

/** Lleva sus argumentos en dos partes: entre ellas va la foto, si tiene. */
export interface ConFoto {
  id: string;
  /** «r7», o «nuevo». */
  clave: string;
  antes: string[];
  despues: string[];
}

export interface Orden {
  args: string[];
  entrada?: string;
}

export function escoger(pedido: unknown): Revisado<{ con: (archivo: string) => string[] }> {
  const dicho = campos(pedido);
  const titulo = texto(pedido, 'titulo');
  if (!titulo) return { error: 'Escribe el nombre del almacén.' };
  const fecha = valido.fecha(dicho.fecha);
  if (!fecha) return { error: 'Escoge la fecha de la toma.' };
  const [valor, azar] = [valido.entero(dicho.valor, 0, 200), valido.entero(dicho.azar, 0, 200)];
  const piso = valido.entero(dicho.piso, 0, 50);
  if (valor === null || azar === null || piso === null || valor + azar < 1)
    return { error: 'Escoge cuántos renglones contar: al menos uno.' };
  return {
    con: archivo => [
      'escoger',
      '--archivo',
      archivo,
      '--titulo',
      titulo,
      '--fecha',
      fecha,
      '--valor',
      String(valor),
      '--azar',
      String(azar),
      '--piso',
      String(piso),
      ...(dicho.ensenarCliente === true ? ['--ensenar-cliente'] : []),
      ...siHay('--vez', texto(pedido, 'vez')),
      ...quien(pedido),
    ],
  };
}

export function arqueo(pedido: unknown): Revisado<Orden> {
  const titulo = texto(pedido, 'titulo');
  if (!titulo) return { error: FALTA.caja };
  const saldo = valido.importe(campos(pedido).saldo);
  if (saldo === null) return { error: FALTA.saldo };
  const fecha = valido.fecha(campos(pedido).fecha);
  if (!fecha) return { error: 'Escoge la fecha del arqueo.' };
  const vez = siHay('--vez', texto(pedido, 'vez'));
  const suyas = ['--titulo', titulo, '--saldo', saldo, '--fecha', fecha, ...vez];
  return { args: ['arqueo', ...suyas, ...quien(pedido)] };
}

export function contar(pedido: unknown): Revisado<ConFoto> {
  const { id: cual, renglon, contado: escrito, nota } = campos(pedido);
  const id = valido.id(cual);
  const n = valido.entero(renglon, 1, RENGLONES);
  if (id === null || n === null) return { error: 'No se encontró ese renglón.' };
  const contado = valido.cantidad(escrito);
  if (contado === null) return { error: FALTA.contado };
  const suyos = ['--toma', id, '--renglon', String(n), '--contado', contado];
  return {
    id,
    clave: `r${n}`,
    antes: ['contar', ...suyos, ...siHay('--nota', valido.nota(nota))],
    despues: quien(pedido),
  };
}

export function agregar(pedido: unknown): Revisado<ConFoto> {
  const { id: cual, contado: escrito, nota } = campos(pedido);
  const id = valido.id(cual);
  if (id === null) return { error: NO_ESTA };
  const descripcion = texto(pedido, 'descripcion');
  if (!descripcion) return { error: FALTA.descripcion };
  const contado = valido.cantidad(escrito);
  if (contado === null) return { error: FALTA.contado };
  return {
    id,
    clave: 'nuevo',
    antes: [
      'agregar',
      '--toma',
      id,
      '--descripcion',
      descripcion,
      '--contado',
      contado,
      ...siHay('--codigo', texto(pedido, 'codigo')),
      ...siHay('--ubicacion', texto(pedido, 'ubicacion')),
      ...siHay('--unidad', texto(pedido, 'unidad')),
      ...siHay('--nota', valido.nota(nota)),
      ...siHay('--vez', texto(pedido, 'vez')),
    ],
    despues: quien(pedido),
  };
}

export function arqueoContar(pedido: unknown): Revisado<Orden> {
  const id = valido.id(campos(pedido).id);
  const conteo = conteoDeArqueo(campos(pedido).conteo);
  if (id === null || conteo === null)
    return {
      error:
        'Revisa lo escrito: cuántas piezas de cada billete y moneda, y el concepto y el importe de cada vale.',
    };
  const dicho = JSON.stringify(conteo);
  const largo = dicho.length > CABE_EN_UN_ARGUMENTO;
  return {
    args: ['arqueo-contar', '--toma', id, '--conteo', largo ? '-' : dicho, ...quien(pedido)],
    ...(largo && { entrada: dicho }),
  };
}

/** Con su número solo, la quita quien usa esta compu. */
export function quitar(pedido: unknown): Revisado<Orden> {
  const id = valido.id(esRegistro(pedido) ? pedido.id : pedido);
  return id === null ? { error: NO_ESTA } : { args: ['quitar', '--toma', id, ...quien(pedido)] };
}

/** Para qué es cada foto que se elige; null si no es de ninguna lista. */
export function deQueFoto(pedido: unknown): { id: string; clave: string } | null {
  const id = valido.id(campos(pedido).id);
  const clave = String(campos(pedido).clave);
  return id !== null && /^(?:r\d{1,5}|nuevo)$/.test(clave) ? { id, clave } : null;
}

/** Los papeles de una lista. */
export const PAPELES = {
  contar: {
    titulo: 'Hoja para contar',
    en: 'Excel',
    args: ['hoja', '--xlsx'],
    mas: ['--para-contar'],
  },
  contado: { titulo: 'Lo contado', en: 'Excel', args: ['hoja', '--xlsx'], mas: [] },
  memorandum: {
    titulo: 'Memorándum de la observación',
    en: 'Word',
    args: ['memorandum', '--docx'],
    mas: [],
  },
} as const;
export type CualPapel = keyof typeof PAPELES;
export const extension = (papel: CualPapel): string =>
  PAPELES[papel].en === 'Excel' ? 'xlsx' : 'docx';

export const cualDeLista = (id: unknown): Revisado<{ id: string }> => {
  const suyo = valido.id(id);
  return suyo === null ? { error: NO_ESTA } : { id: suyo };
};
