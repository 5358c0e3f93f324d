// Lo que se decide desde el celular, con lo que la persona tuvo a la vista: si allá ya es otra cosa, no se aplica.

import type { Papel } from '../../app/cimientos/panel/comun/avance.ts';
import { citado } from '../../app/cimientos/texto/comun/comillas.ts';
import type { Pendiente } from '../../app/dudas/pendientes/comun/panel.ts';
import { enHex } from '../nube/cifrado.ts';
import { ordenado } from '../nube/python.ts';
import { type Copia, entregadoDe, type Pregunta } from './leer.ts';
import type { Contenido } from './registros.ts';

type Dicho = Omit<Contenido, 'aparato' | 'vio'> & { vio: Record<string, unknown> };

async function huellaDe(vio: unknown): Promise<string> {
  const bytes = new TextEncoder().encode(ordenado(vio));
  const suma = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return enHex(suma.subarray(0, 16));
}

/** La compu que la lleva no toma uno más largo. */
const TITULO = 400;

const conSuHuella = async ({ vio, titulo, ...dicho }: Dicho): Promise<Contenido> => ({
  ...dicho,
  titulo: titulo.slice(0, TITULO),
  vio: { ...vio, huella: await huellaDe(vio) },
  aparato: 'celular',
});

const delPapel = ({ rubro, nombre }: Papel) => ({ rubro: String(rubro), papel: nombre });

/** La versión que se leyó, con la huella de cada archivo que se aprueba, y de cuándo es su copia. */
const version = (copia: Copia, papel: Papel) => ({
  corrida: papel.corrida ?? null,
  entregado: entregadoDe(copia, papel).huellas,
  ...(copia.vista.hora && { copia: copia.vista.hora }),
});

/** `pendientes`: los que se le enseñaron; con otro abierto, allá no se aprueba. */
export const aprobar = (
  copia: Copia,
  papel: Papel,
  pendientes: readonly Pendiente[],
  nota: string,
): Promise<Contenido> =>
  conSuHuella({
    tipo: 'aprobar',
    objeto: delPapel(papel),
    titulo: `Aprobar ${citado(papel.nombre)}`,
    vio: { ...version(copia, papel), pendientes: pendientes.map(({ id }) => id) },
    ...(nota && { nota }),
  });

export const pedirCambio = (copia: Copia, papel: Papel, nota: string): Promise<Contenido> =>
  conSuHuella({
    tipo: 'cambio_papel',
    objeto: delPapel(papel),
    titulo: `Un cambio en ${citado(papel.nombre)}`,
    vio: version(copia, papel),
    nota,
  });

export const volverAPedir = (papel: Papel): Promise<Contenido> =>
  conSuHuella({
    tipo: 'volver_a_pedir',
    objeto: delPapel(papel),
    titulo: `Volver a pedir ${citado(papel.nombre)}`,
    vio: { corrida: papel.corrida ?? null, estado: papel.estado },
  });

/** La huella de lo que se leyó, como la puso la compu que lo tiene; la de una versión de antes no la trae. */
const conLeido = (leido: string) => (leido ? { leido } : {});

type DeUnPendiente = Pick<Pendiente, 'id' | 'leido' | 'recomendacion' | 'titulo'>;

export const asiPendiente = ({ id, leido, recomendacion, titulo }: DeUnPendiente) =>
  conSuHuella({
    tipo: 'asi_pendiente',
    objeto: { pendiente: id },
    titulo: `“Así” en ${id}: ${titulo}`,
    vio: { recomendacion, ...conLeido(leido) },
  });

const sinFecha = (dicho: unknown): object => {
  const { fecha: _, ...demas } = (dicho ?? {}) as Record<string, unknown>;
  return demas;
};

export const asiPeriodo = ({ periodoVisto }: Copia): Promise<Contenido> =>
  conSuHuella({
    tipo: 'asi_periodo',
    objeto: {},
    titulo: '“Así” al periodo de la auditoría',
    vio: { periodo: sinFecha(periodoVisto) },
  });

export const asiMaterialidad = ({ materialidadVista }: Copia): Promise<Contenido> =>
  conSuHuella({
    tipo: 'asi_materialidad',
    objeto: {},
    titulo: '“Así” a la materialidad',
    vio: { materialidad: sinFecha(materialidadVista) },
  });

export const contestar = (
  { id, leido, pregunta, recomendacion, tipo, titulo }: Pregunta,
  eleccion: 'asi' | 'otra' | 'si' | 'no',
  texto = '',
): Promise<Contenido> =>
  conSuHuella({
    tipo: 'contestar',
    objeto: { pregunta: id },
    // Las de la ficha se titulan todas igual.
    titulo: `Contestar ${id}: ${tipo === 'ficha' ? pregunta : titulo}`,
    vio: { recomendacion, ...conLeido(leido) },
    eleccion,
    ...(texto && { texto }),
  });
