// El papel y sus fuentes en la hoja «Revisar»: cada uno con su botón, y su palomita cuando ya se abrió.
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { type Apertura, abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import type { PapelConEquipo } from '../../../equipo/entre_compus/comun/papeles.ts';
import { palomita } from '../../lista/renderer/llegada.ts';
import { abiertasDe, claveDe, EL_PAPEL, marcarAbierta } from '../comun/abiertas.ts';
import type { Fuente } from '../comun/puente.ts';

const SIN_LEER =
  'No se pudieron leer las fuentes de este papel: cierra esta hoja y ábrela otra vez.';

/** De los papeles en que se apoya, los que se nombran. */
const A_LA_VISTA = 3;

/** Dónde está lo que se revisa, y cómo se abre. */
export interface Donde {
  /** Con la que se recuerda lo que ya se abrió. */
  clave: string;
  papel: () => Promise<Apertura | null>;
  fuente: (i: number) => Promise<Apertura | null>;
  /** Lo demás que se entregó con él. */
  anexo: (relativa: string, i: number) => Promise<Apertura | null>;
  notaFuentes: string;
  /** Lo que dice el botón de una fuente que no está; sin esto, no trae botón. */
  sinCopia: string | null;
  /** Lo que el asistente dejó dicho de su papel; la de uno de otra compu se queda allá. */
  nota: (() => Promise<Apertura | null>) | null;
}

export const enEstaCompu = (trabajo: Trabajo, corrida: string): Donde => ({
  clave: claveDe(trabajo, corrida),
  papel: () => varemo.abrirPapel(corrida, trabajo),
  fuente: i => varemo.abrirFuenteDelPapel({ trabajo, corrida, i }),
  anexo: relativa => varemo.abrirArchivo(relativa, trabajo),
  notaFuentes: 'Lo que leyó el asistente para cada cifra. Es su copia en esta compu.',
  sinCopia: 'Su copia no está en esta compu.',
  nota: () => varemo.abrirNota({ trabajo, corrida }),
});

export interface EnRevision {
  readonly trabajo: Trabajo;
  readonly papel: PapelConEquipo;
  /** El archivo que se entregó, si se sabe. */
  readonly entrega: string | null;
  readonly demas: readonly string[];
  /** Los papeles en que se apoya y que todavía no aprueba nadie. */
  readonly sinAprobar: readonly string[];
  readonly fuentes: readonly Fuente[];
  readonly sinLeer?: boolean;
  readonly donde: Donde;
}

const cualEs = ({ archivo, lugar }: Fuente, i: number) => `f:${archivo}|${lugar}|${i}`;

interface Renglon {
  archivo: string;
  nota: string;
  cual: string;
  /** Sin esto no hay qué abrir. */
  abrir: (() => Promise<Apertura | null>) | null;
  alAbrir: () => void;
}

function renglon(revision: EnRevision, { archivo, nota, cual, abrir, alAbrir }: Renglon) {
  const clave = revision.donde.clave;
  const fila = nodo('div', 'fuente-aprobar');
  fila.insertAdjacentHTML('beforeend', iconoArchivo(archivo));
  const texto = con(
    nodo('div', 'fuente-texto'),
    nodo('p', 'llegada-nombre tal-cual', nombreDeArchivo(archivo) || archivo),
    nota && nodo('p', 'nota', nota),
  );
  if (abiertasDe(almacen, clave).has(cual)) fila.append(palomita());
  const suyo = boton('boton-vidrio', 'Abrir', async () => {
    if (!abrir || !(await abrirDesde(suyo, abrir()))) return;
    if (!abiertasDe(almacen, clave).has(cual)) fila.append(palomita());
    marcarAbierta(almacen, clave, cual);
    alAbrir();
  });
  suyo.setAttribute('aria-label', `Abrir “${nombreDeArchivo(archivo) || archivo}”`);
  const { sinCopia } = revision.donde;
  if (!abrir) apagar(suyo, { titulo: 'Abrir', estado: sinCopia });
  return con(fila, texto, (abrir || sinCopia) && suyo);
}

const lasAbiertas = (revision: EnRevision) => {
  const abiertas = abiertasDe(almacen, revision.donde.clave);
  return revision.fuentes.filter((fuente, i) => abiertas.has(cualEs(fuente, i))).length;
};

/** Hay fuentes que se pudieron abrir y no se abrió ninguna, o ni se pudieron leer. */
export const sinAbrirFuentes = (revision: EnRevision): boolean =>
  revision.sinLeer === true ||
  (revision.fuentes.some(({ esta }) => esta) && lasAbiertas(revision) === 0);

/** El papel no se abrió desde aquí ni desde su lista. */
export const sinAbrirPapel = (revision: EnRevision): boolean =>
  !abiertasDe(almacen, revision.donde.clave).has(EL_PAPEL);

function contar(revision: EnRevision) {
  if (revision.sinLeer) return ponerCuenta($('#cuenta-aprobar-fuentes'), 'Sin leer', 'warn');
  const [abiertas, todas] = [lasAbiertas(revision), revision.fuentes.filter(f => f.esta).length];
  const cuantas = abiertas > 0 ? `${abiertas} de ${todas}` : revision.fuentes.length;
  ponerCuenta($('#cuenta-aprobar-fuentes'), cuantas, abiertas > 0 && abiertas >= todas ? 'ok' : '');
}

function botonNota(abrir: () => Promise<Apertura | null>): HTMLElement {
  const suyo: HTMLButtonElement = boton('liga', 'Leer su nota de revisión', () =>
    abrirDesde(suyo, abrir()),
  );
  return suyo;
}

/** Un papel se puede aprobar antes que otro del que toma una cifra: quien lo revisa lo sabe. */
function enQueSeApoya(nombres: readonly string[]): HTMLElement | null {
  if (nombres.length === 0) return null;
  const dichos = nombres.slice(0, A_LA_VISTA).map(nombre => `“${nombre}”`);
  const mas = nombres.length - dichos.length;
  if (mas > 0) dichos.push(mas === 1 ? 'otro papel' : `otros ${mas} papeles`);
  const que = nombres.length === 1 ? 'que todavía no se aprueba' : 'que todavía no se aprueban';
  return con(nodo('p', 'nota'), 'Se apoya en ', talCual(enumerar(dichos)), `, ${que}.`);
}

/** `alAbrir` corre cada vez que se abre algo. Contesta el botón que abre el papel. */
export function pintarFuentes(revision: EnRevision, alAbrir: () => void): HTMLElement {
  const { papel, entrega, demas, sinAprobar, fuentes, sinLeer = false, donde } = revision;
  const suyo = renglon(revision, {
    archivo: entrega ?? papel.nombre,
    nota: papel.nota ?? 'Primero, ábrelo y revísalo.',
    cual: EL_PAPEL,
    abrir: donde.papel,
    alAbrir,
  });
  const otros = demas.map((relativa, i) =>
    renglon(revision, {
      archivo: relativa.split('/').at(-1)!,
      nota: 'Va con el papel, y lo sostiene.',
      cual: `e:${relativa}`,
      abrir: () => donde.anexo(relativa, i),
      alAbrir,
    }),
  );
  const nota = donde.nota && botonNota(donde.nota);
  const partes = [suyo, ...otros, enQueSeApoya(sinAprobar), nota];
  $('#aprobar-papel')!.replaceChildren(...partes.filter(parte => parte !== null));
  const lista = con(
    nodo('div', 'aprobar-fuentes'),
    ...fuentes.map((fuente, i) =>
      renglon(revision, {
        archivo: fuente.archivo,
        nota: [fuente.de, fuente.lugar].filter(Boolean).join(' · '),
        cual: cualEs(fuente, i),
        abrir: fuente.esta ? () => donde.fuente(i) : null,
        alAbrir() {
          contar(revision);
          alAbrir();
        },
      }),
    ),
  );
  lista.id = 'aprobar-fuentes-filas';
  $('#cuerpo-aprobar-fuentes')!.replaceChildren(
    nodo('p', 'nota', sinLeer ? SIN_LEER : donde.notaFuentes),
    lista,
  );
  verMas(lista, `fuentes-${revision.donde.clave}`);
  ponerOculto($('#aprobar-fuentes')!, fuentes.length === 0 && !sinLeer);
  contar(revision);
  return suyo.querySelector('button')!;
}
