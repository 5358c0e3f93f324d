// Lo que se buscó en contra de cada conclusión importante: lo que se halló, dónde y cuánto pesa.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { cifra } from '../../../cimientos/preguntas/comun/costo.ts';
import { type Estados, numero, type Registro, texto } from '../../piezas/comun/fila.ts';
import { comun, conTexto, type FilaDeExcelencia, frase, fraseAparte } from './fila.ts';

export const PESO = {
  cambia: ['espera', 'Cambiaría la conclusión'],
  debilita: ['espera', 'Pide más evidencia'],
  no_cambia: ['listo', 'Ya se explica'],
} as const satisfies Estados;

const SIN_PESO = ['espera', 'Por revisar'] as const;
const EN_LA_FINAL = 'Se busca al abrir la visita final, con las conclusiones casi completas.';

export interface FilaDelAbogado extends FilaDeExcelencia {
  tipo: 'hallazgo' | 'sin' | 'falta';
  id?: string;
  peso?: string;
  fuente?: { nombre: string; lugar: string };
}

export interface LoContrario {
  filas: readonly FilaDelAbogado[];
  hallazgos: number;
  abiertos: number;
  importantes: number;
  faltan: number;
  /** Lo que gasta una búsqueda, contra un papel a fondo. */
  veces: number | null;
}

function enQueVa({ seguimiento, peso }: Registro, cerrado: boolean): string | null {
  const suyo = esRegistro(seguimiento) ? seguimiento : {};
  if (texto(suyo.pendiente))
    return `Está en los pendientes para el encargado (${texto(suyo.pendiente)}).`;
  if (texto(suyo.atendido)) return frase(suyo.atendido);
  if (peso === 'no_cambia') return null;
  return `Falta su seguimiento${cerrado ? '' : ': el asistente lo anota como pendiente para el encargado'}.`;
}

function hallazgo(uno: Registro, cerrado: boolean): FilaDelAbogado {
  const [tono, chip] = PESO[uno.peso as keyof typeof PESO] ?? SIN_PESO;
  return {
    tipo: 'hallazgo',
    id: texto(uno.id),
    peso: texto(uno.peso),
    tono,
    chip,
    renglones: [
      ['La conclusión', frase(uno.conclusion)],
      ['Lo que se encontró', frase(uno.evidencia)],
      ...conTexto(['Cómo se explica', frase(uno.como)]),
    ],
    fuente: { nombre: texto(uno.fuente), lugar: texto(uno.lugar) },
    ...comun(uno, texto(uno.papel), cerrado, enQueVa(uno, cerrado)),
  };
}

const sinHallazgos = (una: Registro, cerrado: boolean): FilaDelAbogado => ({
  tipo: 'sin',
  tono: 'listo',
  chip: 'Nada en contra',
  renglones: [['Lo que se revisó', frase(una.revisado)]],
  ...comun(una, texto(una.papel), cerrado),
});

function falta(una: Registro, final: boolean, cerrado: boolean): FilaDelAbogado {
  return {
    tipo: 'falta',
    ...(final
      ? { tono: 'espera', chip: 'Falta buscar' }
      : { tono: '', chip: 'En la visita final' }),
    renglones: [['Por qué es importante', fraseAparte(una.por_que)]],
    ...comun(una, texto(una.papel), cerrado, final ? null : EN_LA_FINAL),
  };
}

export function abogadoParaVer(dicho: unknown, cerrado = false): LoContrario | null {
  if (!esRegistro(dicho) || !Array.isArray(dicho.hallazgos)) return null;
  const conPapel = (lista: unknown) => registros(lista).filter(una => texto(una.papel));
  const hallazgos = conPapel(dicho.hallazgos);
  const sin = conPapel(dicho.sin_hallazgos);
  const faltan = conPapel(dicho.faltan);
  if (hallazgos.length + sin.length + faltan.length === 0) return null;
  return {
    filas: [
      ...hallazgos.map(uno => hallazgo(uno, cerrado)),
      ...sin.map(una => sinHallazgos(una, cerrado)),
      ...faltan.map(una => falta(una, dicho.final !== false, cerrado)),
    ],
    hallazgos: hallazgos.length,
    abiertos: numero(dicho.abiertos),
    faltan: faltan.length,
    importantes: numero(dicho.importantes),
    veces: cifra(dicho.veces),
  };
}
