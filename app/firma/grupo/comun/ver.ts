// El grupo en palabras: quién audita cada componente, qué se hizo con su auditor y qué falta.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';

type Registro = Readonly<Record<string, unknown>>;
export type Renglon = readonly [etiqueta: string, texto: string];

const TONOS = ['listo', 'espera', 'rojo', 'curso'] as const;
type Tono = (typeof TONOS)[number] | '';

export interface Componente {
  id: string;
  titulo: string;
  chip: string;
  tono: Tono;
  estado: string;
  /** Qué es del grupo: una subsidiaria, una asociada… */
  que: string | null;
  renglones: Renglon[];
  /** Por qué pesa en el grupo, mientras le falten pasos: con todos hechos es un renglón más. */
  porQue: string | null;
  hechos: number;
  total: number;
  /** Lo que el asistente sabe de él cuando la persona lo platica. */
  contexto: string;
}

export interface Grupo {
  ejercicio: string | null;
  texto: string;
  cuenta: string;
  tono: string;
  cuantos: number;
  subsidiarias: string | null;
  porHacer: number;
  vencidos: number;
  componentes: Componente[];
  sinComponentes: boolean;
  papel: { nombre: string; listo: boolean } | null;
  sinPapel: boolean;
}

const SUBSIDIARIAS: Readonly<Record<string, string>> = {
  participacion:
    'No las consolida; las reconoce por el método de participación (la excepción de la NIF B-8).',
  consolida: 'Las consolida.',
};
const NUMEROS = ['cero', 'un', 'dos', 'tres', 'cuatro', 'cinco', 'seis'];

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '');
const numero = (valor: unknown) => (typeof valor === 'number' ? valor : 0);
const enLetra = (cuantos: number) => NUMEROS[cuantos] ?? String(cuantos);
const titulos = (pasos: readonly Registro[]) =>
  pasos.map(({ titulo }) => conMinuscula(palabra(titulo)));

/** Varios van en una frase, de cuándo a cuándo; uno, con su nombre. */
function loHecho(hechos: readonly Registro[], faltan: number): string {
  const conFecha = hechos
    .filter(({ fecha }) => palabra(fecha))
    .sort((a, b) => (palabra(a.fecha) < palabra(b.fecha) ? -1 : 1));
  const enPalabras = (paso: Registro) => palabra(paso.fecha_texto) || palabra(paso.fecha);
  const [primero, ultimo] = [conFecha[0], conFecha.at(-1)];
  if (hechos.length < 2 || !primero || !ultimo) {
    const dichos = titulos(hechos).map((titulo, i) => {
      const cuando = palabra(hechos[i]!.fecha_texto);
      return cuando ? `${titulo} (${cuando})` : titulo;
    });
    return conPunto(dichos.join('; '));
  }
  const cuantos = enLetra(hechos.length);
  const van = faltan ? `${cuantos} de sus ${enLetra(hechos.length + faltan)}` : `sus ${cuantos}`;
  const cuando =
    palabra(primero.fecha) === palabra(ultimo.fecha)
      ? `el ${enPalabras(primero)}`
      : `del ${enPalabras(primero)} al ${enPalabras(ultimo)}`;
  return `${van} pasos, ${cuando}.`;
}

function comoVa(estado: string, texto: string, faltan: number): Renglon | null {
  if (estado === 'equipo')
    return ['Su trabajo', 'En los papeles de esta auditoría, sin auditor del componente.'];
  if (!faltan && estado !== 'listo') return ['Cómo va', conPunto(texto)];
  // Lo que falta ya tiene su renglón.
  if (estado === 'vencido') return ['Cómo va', conPunto(texto.replace(/^Falta: [^.]*\.\s*/, ''))];
  return null;
}

function verComponente(uno: Registro): Componente {
  const pasos = registros(uno.pasos);
  const hechos = pasos.filter(({ hecho }) => hecho === true);
  const faltan = pasos.filter(({ hecho }) => hecho !== true);
  const [estado, texto, quien] = [
    palabra(uno.estado),
    palabra(uno.texto),
    palabra(uno.quien_texto),
  ];
  const [trabajo, porQue] = [conPunto(palabra(uno.trabajo_texto)), conPunto(palabra(uno.por_que))];
  const avance = esRegistro(uno.avance) ? conPunto(palabra(uno.avance.texto)) : '';
  const cierre = palabra(uno.cierre_texto);
  const renglones: (Renglon | false | null)[] = [
    ['Quién lo audita', conPunto(quien)],
    trabajo !== '' && ['Lo que se hace', trabajo],
    porQue !== '' && faltan.length === 0 && ['Por qué', porQue],
    hechos.length > 0 && ['Hecho', loHecho(hechos, faltan.length)],
    faltan.length > 0 && ['Falta', conPunto(titulos(faltan).join('; '))],
    comoVa(estado, texto, faltan.length),
    avance !== '' && ['Su auditoría', avance],
    cierre !== '' && ['Su cierre', `${cierre}: otro que el del grupo.`],
  ];
  const id = palabra(uno.id);
  return {
    id,
    titulo: palabra(uno.nombre) || id,
    chip: palabra(uno.chip),
    estado,
    tono: TONOS.find(tono => tono === uno.tono) ?? '',
    que: palabra(uno.que) || null,
    renglones: renglones.filter(renglon => renglon !== null && renglon !== false),
    porQue: (faltan.length > 0 && porQue) || null,
    hechos: hechos.length,
    total: numero(uno.total_pasos),
    contexto: `${quien}; ${texto}`.trim(),
  };
}

/** De lo que contesta el calendario; null si la empresa no encabeza un grupo. */
export function verGrupo({ grupo }: Registro): Grupo | null {
  if (!esRegistro(grupo) || !grupo.es_grupo) return null;
  const componentes = registros(grupo.componentes)
    .filter(({ id }) => palabra(id))
    .map(verComponente);
  const papel = esRegistro(grupo.papel) ? grupo.papel : null;
  return {
    ejercicio: grupo.ejercicio == null ? null : String(grupo.ejercicio),
    texto: conPunto(palabra(grupo.texto)),
    cuenta: palabra(grupo.cuenta),
    tono: palabra(grupo.tono),
    cuantos: componentes.length,
    componentes,
    subsidiarias: SUBSIDIARIAS[palabra(grupo.subsidiarias)] ?? null,
    porHacer: numero(grupo.por_hacer),
    vencidos: numero(grupo.vencidos),
    sinComponentes: componentes.length === 0,
    papel: papel && {
      nombre: palabra(papel.nombre) || 'Auditoría de grupo',
      listo: papel.listo === true,
    },
    sinPapel: papel === null,
  };
}
