// Lo que se dice al final de la corrida, con lo hallado en todas las fotos.
import { renglon } from './decir.ts';
import type { Hallazgos } from './hallazgos.ts';

/** Los cielos con que se ve cada pantalla, y a qué hora son. */
export const CIELOS = { dia: 12, noche: 22 } as const;
export type Cielo = keyof typeof CIELOS;

export interface FotoTomada {
  nombre: string;
  cielo: Cielo;
  hallazgos: Hallazgos;
}

/** Las faltas de forma que hacen fallar la corrida; las demás sólo se dicen. */
const DE_FALLA = [
  'se cortó la revisión',
  'pastilla partida',
  'estado del chat, partido',
  'punto doble',
  'etiqueta sin negritas',
  'aviso de por qué no se puede',
  'con su “(Revisada)”',
  'tapa lo de su título',
  'una etiqueta en negritas en su propio renglón',
  'una etiqueta en negritas más grande',
  'dos con el mismo id',
  'un “~” a la vista',
];
export const esDeFalla = (hallazgo: string): boolean => DE_FALLA.some(f => hallazgo.includes(f));

/** Estas palabras son del mismo color en toda la aplicación. */
const DE_UN_COLOR = ['por hacer', 'en fila'];
/** De lo que espera un papel a su revisión y a quién le toca, todas lo son. */
const DE_UN_PAPEL = [
  'q1-te-espera',
  'q1-avance',
  'ah-parece-destraba',
  'ah-respuestas-sin-entrar',
  'aprobar',
  'ag-revisar-palomita',
  'ai-tu-equipo',
  'equipo-tablero',
  'una-sola-compu',
];

/** Un renglón que dice que algo salió mal: una revisión, la consola de la página o el programa mismo. */
export const esFalla = (dice: string): boolean =>
  !/^\[[\w-]+\] (?!FALLA)/.test(dice) || dice.startsWith('[consola]');

type PorFoto = Exclude<keyof Hallazgos, 'orden' | 'forma' | 'colores'>;

/** Lo hallado de una clase, por foto. La segunda con el mismo nombre sólo cuenta si halló algo. */
function lista(fotos: readonly FotoTomada[], clase: PorFoto): string {
  const porFoto = new Map<string, string[]>();
  for (const { nombre, hallazgos } of fotos)
    if (hallazgos[clase].length > 0) porFoto.set(nombre, hallazgos[clase]);
  return [...porFoto].map(([nombre, vistos]) => `${nombre} (${vistos.join(', ')})`).join('; ');
}

/** Cada hallazgo con la primera foto donde se vio. */
function primeros(fotos: readonly FotoTomada[], clase: 'orden' | 'forma'): Map<string, string> {
  const vistos = new Map<string, string>();
  for (const { nombre, hallazgos } of fotos)
    for (const que of hallazgos[clase]) if (!vistos.has(que)) vistos.set(que, nombre);
  return vistos;
}

/** Las palabras de pastilla vistas en más de un color, con la primera foto de cada uno. */
function dispares(fotos: readonly FotoTomada[]): Map<string, string> {
  const palabras = new Map<string, Map<string, string>>();
  for (const { nombre, hallazgos } of fotos)
    for (const [palabra, color] of hallazgos.colores) {
      const suyos = palabras.get(palabra) ?? new Map<string, string>();
      if (!suyos.has(color)) suyos.set(color, nombre);
      palabras.set(palabra, suyos);
    }
  return new Map(
    [...palabras]
      .filter(([, colores]) => colores.size > 1)
      .map(([palabra, colores]) => [
        palabra,
        [...colores].map(([color, foto]) => `${color}, en ${foto}`).join('; '),
      ]),
  );
}

interface Datos {
  fotos: readonly FotoTomada[];
  /** El renglón de lo que se esperó a que la página se quedara quieta. */
  espera?: string;
  /** Cuántas fotos hay en la carpeta. */
  cuantas: number;
  enWindows: boolean;
}

export function resumen({ fotos, espera, cuantas, enWindows }: Datos): string[] {
  const revision = (etiqueta: string, texto: string, mal: string, bien = '') =>
    renglon(etiqueta, !mal, `${texto}${mal ? `: ${mal}` : bien}`);
  const forma = primeros(fotos, 'forma');
  const colores = dispares(fotos);
  const deUnPapel = dispares(
    fotos.filter(({ nombre }) => DE_UN_PAPEL.includes(nombre.replace(/-chica$/, ''))),
  );
  return [
    revision('estados', 'ningún estado interno en lo que se ve', lista(fotos, 'crudos')),
    ...[...primeros(fotos, 'orden')].map(([que, foto]) => `[orden-visto] ${foto}: ${que}`),
    ...[...forma].map(([que, foto]) => `[forma-visto] ${foto}: ${que}`),
    revision(
      'forma',
      'ninguna pastilla ni el estado del chat partidos en dos renglones, ningún punto doble, ninguna etiqueta sin negritas, ningún aviso de por qué no se puede debajo de sus botones, ninguna norma con su “(Revisada)”, nada de un título tapado por “Arriba” y “Abajo”, ninguna etiqueta en negritas fuera de su renglón y ningún id repetido, en ninguna foto',
      [...primeros(fotos, 'orden'), ...forma]
        .filter(([que]) => esDeFalla(que))
        .map(([que, foto]) => `${foto} (${que})`)
        .join('; '),
    ),
    ...[...colores].map(([palabra, vistos]) => `[colores-visto] “${palabra}”: ${vistos}`),
    revision(
      'colores',
      '“por hacer” y “en fila”, cada una del mismo color en toda la app; donde se trabaja un papel, todas',
      [...new Map([...[...colores].filter(([una]) => DE_UN_COLOR.includes(una)), ...deUnPapel])]
        .map(([una, vistos]) => `“${una}”: ${vistos}`)
        .join('; '),
    ),
    ...(espera ? [espera] : []),
    revision(
      'vacios',
      'ningún «null» ni «undefined» suelto en lo que se ve',
      lista(fotos, 'vacios'),
    ),
    revision(
      'preguntas',
      'toda pregunta a la vista trae su botón de la acción, no sólo “Cancelar”',
      lista(fotos, 'preguntas'),
    ),
    revision(
      'quietos',
      'ningún «…» quieto: todo texto de espera a la vista lleva algo que se mueve',
      lista(fotos, 'quietos'),
    ),
    revision(
      'dobles',
      'ningún texto de espera con dos círculos a la vez, el suyo y el de la pieza de espera',
      lista(fotos, 'dobles'),
    ),
    revision('palabras', 'ningún nombre de antes en lo que se ve', lista(fotos, 'palabras')),
    revision(
      'nombres',
      'ni un nombre de programa ni de archivo de Varemo en lo que se ve',
      lista(fotos, 'nombres'),
      ` (${cuantas} fotos)`,
    ),
    revision(
      'mirada',
      'ningún botón sin nombre, nada cortado, fuera de su botón ni encimado, y todo se distingue y se entiende',
      lista(fotos, 'mirada'),
    ),
    ...(enWindows
      ? [
          revision(
            'windows',
            'ninguna palabra ni símbolo de la Mac, ni rutas de Linux, en lo que se ve',
            lista(fotos, 'mac'),
          ),
        ]
      : []),
  ];
}
