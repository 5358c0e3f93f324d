// Los expertos que contrata el despacho: cómo va el papel de cada uno, quién usa su trabajo y qué vale como evidencia.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { palabra, palabraONada } from '../../piezas/comun/firma.ts';

export interface PapelDelExperto {
  nombre: string;
  tono: string;
  chip: string;
  aprobado: boolean;
  /** Lo que el socio que firma lee de él. */
  socio: string | null;
  usa: string;
  texto: string;
}

export interface ExpertsView {
  papeles: PapelDelExperto[];
}

const NORMA = 'NIA 620, párrafos 12 y 13';
const SIN_APROBAR = { chip: 'Sin aprobar', tono: 'espera' };
const EN_CURSO = { chip: 'En curso', tono: 'curso' };
const POR_HACER = { chip: 'Por hacer', tono: 'espera' };
const PASTILLAS = new Map<unknown, typeof POR_HACER>([
  ['revisado', { chip: 'Aprobado', tono: 'listo' }],
  ...['listo', 'por_calificar', 'calificando', 'por_corregir'].map(
    estado => [estado, SIN_APROBAR] as const,
  ),
  ...['en_fila', 'elaborando'].map(estado => [estado, EN_CURSO] as const),
]);

function elQueLoUsa(usa: unknown): string | null {
  if (!esRegistro(usa) || !palabra(usa.nombre)) return null;
  const rubro = String(usa.rubro ?? '');
  return `“${palabra(usa.nombre)}”${rubro && ` (${rubro})`}`;
}

function verPapel(dicho: Readonly<Record<string, unknown>>, norma: string): PapelDelExperto {
  const aprobado = dicho.estado === 'revisado';
  const usan = [dicho.usa, dicho.tambien].flat().flatMap(uno => elQueLoUsa(uno) ?? []);
  const [usa = 'falta ligarlo al papel del rubro que usa su trabajo', ...otros] = usan;
  const varios = otros.length > 0;
  const quien = palabra(dicho.aprobado_por) || 'una persona del equipo';
  return {
    nombre: palabra(dicho.nombre),
    ...(PASTILLAS.get(dicho.estado) ?? POR_HACER),
    aprobado,
    socio: palabraONada(dicho.socio),
    usa: `Lo usa: ${usa}${varios ? `; también ${enumerar(otros)}` : ''}.`,
    texto: aprobado
      ? `Lo aprobó ${quien}; su conclusión dice si su trabajo se usa como evidencia.`
      : `Hasta que una persona apruebe su papel, ${enumerar(usan) || 'el papel del rubro'} no ${varios ? 'toman' : 'toma'} su trabajo como evidencia (${norma}).`,
  };
}

export function expertoParaVer(experto: unknown): ExpertsView | null {
  if (!esRegistro(experto) || !Array.isArray(experto.papeles)) return null;
  const norma = palabra(experto.norma) || NORMA;
  const papeles = experto.papeles
    .filter(esRegistro)
    .filter(({ nombre }) => palabra(nombre))
    .map(uno => verPapel(uno, norma));
  return papeles.length > 0 ? { papeles } : null;
}
