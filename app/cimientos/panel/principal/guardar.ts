// Dejar un archivo que arma un programa donde lo guarde la persona, y enseñárselo.
import { extname, parse } from 'node:path';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { ejercicioDe } from '../../nucleo/principal/ano.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { descargasDe } from '../../nucleo/principal/sistema.ts';
import { LIMITE_MS } from '../../programas/principal/preguntar.ts';
import { porQueNo } from '../../programas/principal/respuesta.ts';
import type { Guardado } from '../comun/pedidos.ts';
import { type EnEsta, enUnRenglon } from './en_esta.ts';

type Piezas = Pick<Base, 'escritorio' | 'sistema'> & {
  enEsta: EnEsta;
  /** Sin él, lo que se guarda no es de una auditoría. */
  registro?: Pick<Base['registro'], 'leerAlta'>;
};

interface Archivo {
  /** El de la caja en que se escoge. */
  titulo: string;
  nombre: string;
  programa: string;
  /** Lo que lo pide, con la ruta donde va. */
  args: (ruta: string) => readonly string[];
  /** Lo que se averigua mientras la persona escoge dónde. */
  mas?: Promise<readonly string[]>;
  /** Lo que el programa lee. */
  entrada?: string;
  /** Lo que se dice si el programa no dio su frase. */
  noSePudo?: string;
  /** Lo que puede tardar, si es mucho. */
  limite?: number;
}

/** El nombre de una lista que cambia de un día a otro: «Lo que falta (5-11-2026).docx». */
export function conFecha(nombre: string, extension: string, hoy = new Date()): string {
  const dia = [hoy.getDate(), hoy.getMonth() + 1, hoy.getFullYear()].join('-');
  return `${nombre} (${dia}).${extension}`;
}
export const enWord = (nombre: string, hoy?: Date): string => conFecha(nombre, 'docx', hoy);

/** Como lo aceptan todos los sistemas; el punto de «S.A. de C.V.» no se junta con el de su extensión. */
const limpio = (nombre: string) =>
  nombre
    .replace(/[\\/:*?"<>|]+/g, ' ')
    .replace(/\s+/g, ' ')
    .replace(/ ,/g, ',')
    .replace(/\.+(\.\w+)$/, '$1');

/** Sin su extensión, nada lo abriría. Con ella puede ser otro que ya está: a ése nunca se le escribe encima. */
async function conExtension(ruta: string, extension: string): Promise<string> {
  if (extname(ruta).toLowerCase() === extension) return ruta;
  for (let n = 1; ; n++) {
    const otra = `${ruta}${n === 1 ? '' : ` (${n})`}${extension}`;
    if ((await puerta.datos(otra)) === null) return otra;
  }
}

const SE_ABRE_EN: Readonly<Record<string, string>> = {
  '.docx': 'Word',
  '.xlsx': 'Excel',
  '.pdf': 'PDF',
  '.ics': 'Calendario',
};

export type Donde = { ruta: string } | { cancelado: true } | { error: string };

/** Dónde queda un archivo nuevo, y cómo se llama: lo escoge la persona. */
export const crearEscogerDonde =
  ({ escritorio, sistema }: Pick<Base, 'escritorio' | 'sistema'>) =>
  async ({ nombre, titulo }: Pick<Archivo, 'nombre' | 'titulo'>): Promise<Donde> => {
    const propuesto = limpio(nombre);
    const { ext } = parse(propuesto);
    try {
      const ruta = await escritorio.elegirDondeGuardar({
        titulo,
        inicio: descargasDe(sistema),
        nombre: propuesto,
        tipos: { nombre: SE_ABRE_EN[ext] ?? ext, extensiones: [ext.slice(1)] },
      });
      return ruta ? { ruta: await conExtension(ruta, ext) } : { cancelado: true };
    } catch (error) {
      return { error: (error as Error).message };
    }
  };

const LARGO_DE_LA_EMPRESA = 80;

export const crearGuardar = ({ enEsta, registro, ...piezas }: Piezas) => {
  const escogerDonde = crearEscogerDonde(piezas);

  /** Con su empresa y su año: el mismo día se guarda la misma carta de otro cliente, y una no es la otra. */
  async function conSuEmpresa(nombre: string, pedido: unknown): Promise<string> {
    const trabajo = esRegistro(pedido) && pedido.trabajo;
    const alta = (typeof trabajo === 'string' && (await registro?.leerAlta(trabajo))) || null;
    if (!alta?.empresa || nombre.includes(alta.empresa)) return nombre;
    const empresa = enUnRenglon(alta.empresa, LARGO_DE_LA_EMPRESA);
    const suya = [empresa, ejercicioDe(String(trabajo), alta)].filter(Boolean).join(', ');
    return nombre.replace(/(?: \([\d-]+\))?\.\w+$/, final => ` - ${suya}${final}`);
  }

  return async (pedido: unknown, archivo: Archivo): Promise<Guardado & { dicho?: unknown }> => {
    const { titulo } = archivo;
    const donde = await escogerDonde({
      titulo,
      nombre: await conSuEmpresa(archivo.nombre, pedido),
    });
    if (!('ruta' in donde)) return donde;
    const { ruta } = donde;
    const args = [...archivo.args(ruta), ...((await archivo.mas) ?? [])];
    const { dicho, error } = await enEsta(pedido, archivo.programa, args, {
      entrada: archivo.entrada,
      noSePudo: archivo.noSePudo ?? 'No se pudo armar el archivo.',
      limite: archivo.limite,
    });
    if (error !== undefined) return { error };
    void piezas.escritorio.mostrarEnSuCarpeta(ruta);
    return { ok: true, ruta, dicho };
  };
};

export type Guardar = ReturnType<typeof crearGuardar>;

/** Lo que no es de la auditoría abierta: una copia, o algo del despacho. */
export const crearGuardarAparte = ({
  escritorio,
  programa,
  sistema,
}: Pick<Base, 'escritorio' | 'programa' | 'sistema'>): Guardar =>
  crearGuardar({
    escritorio,
    sistema,
    async enEsta(_, nombre, args, { entrada } = {}) {
      const { codigo, salida } = await programa(nombre, args, { entrada, limite: LIMITE_MS });
      return codigo === 0
        ? { dicho: {} }
        : { error: porQueNo(salida, 'No se pudo armar el Word.') };
    },
  });
