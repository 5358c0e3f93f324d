// «Mientras no estabas», de una copia: lo que cambió desde la última visita, dicho para quien la mira y decide. Nada de
// la compu que la lleva: ni su fila, ni su límite, ni lo que no terminó.

import type { MientrasNoEstabas, Parte } from '../../../agenda/mientras/comun/panel.ts';
import { AUSENCIA } from '../../../agenda/mientras/comun/partes.ts';
import { leTocaAprobar, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import type { Pendiente } from '../../../dudas/pendientes/comun/panel.ts';
import { pasaLaMaterialidad } from '../../../dudas/pendientes/comun/peso.ts';
import type { RegistroDeCopia } from './registros.ts';

const HORA = 3_600_000;

/** Cómo estaba una copia la última vez que se vio. */
export interface FotoDeLaCopia {
  t: string;
  /** Por «rubro|papel». */
  papeles: Readonly<Record<string, string>>;
  /** Por «compu:número»: el P4 de una no es el P4 de otra. */
  pendientes: readonly string[];
  esperaSocio: readonly string[];
  /** Con qué forma está cada papel aprobado en el legajo. */
  formas?: Readonly<Record<string, string>>;
}

type DeLaCopia = Pick<
  RegistroDeCopia,
  'avance' | 'correcciones' | 'equipo' | 'formas' | 'pendientes' | 'soloVer'
>;
type Nuevo = Pick<Pendiente, 'id'> & {
  llave: string;
  titulo?: string;
  materialidad?: string;
  fundamento?: { por_que?: string } | null;
};

const llave = ({ rubro, nombre }: Papel) => `${rubro}|${nombre}`;

/** Los de todas las compus que la llevan: cuál copia se abre depende de cuál es la más nueva. */
const losPendientes = ({ equipo, pendientes, soloVer }: DeLaCopia): Nuevo[] =>
  [
    { compu: soloVer.compu, pendientes: pendientes?.abiertas ?? [] },
    ...(equipo?.espera?.compus ?? []),
  ].flatMap(({ compu, pendientes: suyos = [] }) =>
    suyos.map(uno => ({ ...uno, llave: `${compu}:${uno.id}` })),
  );

const loQueHay = (copia: DeLaCopia) => ({
  papeles: copia.avance?.papeles ?? [],
  pendientes: losPendientes(copia),
  // La que espera la prueba del cliente todavía no la decide nadie.
  esperaSocio: (copia.correcciones?.esperaSocio ?? []).filter(una => !una.esperaPrueba),
  formas: copia.formas,
});

export function fotoDeLaCopia(copia: DeLaCopia, ahora: number): FotoDeLaCopia {
  const { papeles, pendientes, esperaSocio, formas } = loQueHay(copia);
  return {
    t: new Date(ahora).toISOString(),
    papeles: Object.fromEntries(papeles.map(papel => [llave(papel), papel.estado])),
    pendientes: pendientes.map(({ llave }) => llave),
    esperaSocio: esperaSocio.map(({ id }) => id),
    ...(Object.keys(formas).length > 0 && { formas }),
  };
}

interface QuienMira {
  /** Decide desde la copia, y es quien la firma. */
  decide: boolean;
  autoriza: boolean;
  yo: string | null;
}

/** Lo que la persona anotó al revisar un papel a distancia le llega al encargado como pendiente: para ella no es nuevo. */
const loEscribio = ({ fundamento }: Nuevo, yo: string | null) =>
  yo !== null && fundamento?.por_que === `${yo} lo revisó a distancia.`;

const RECIBIO_LA_FORMA =
  'lo nuevo de la forma (su pie, el nombre de su hoja y la letra pareja): lo que se aprobó no cambió';

export function mientrasDelSocio(
  antes: FotoDeLaCopia,
  copia: DeLaCopia,
  { autoriza, decide, yo }: QuienMira,
  ahora: number,
): MientrasNoEstabas | null {
  const fuera = ahora - Date.parse(antes.t);
  if (!(fuera >= AUSENCIA)) return null;
  const { papeles, pendientes, esperaSocio, formas } = loQueHay(copia);
  const partes: Parte[] = [];
  const poner = (
    tono: Tono,
    cuales: readonly string[],
    uno: string,
    varios: string,
    conNumero = true,
  ) => {
    const n = cuales.length;
    const texto = n === 1 ? uno : varios;
    if (n > 0) partes.push({ tono, texto: conNumero ? `${n} ${texto}` : texto, papeles: cuales });
  };
  const nombres = (cuales: readonly Papel[]) => cuales.map(({ nombre }) => nombre);
  const llegaron = (estado: Papel['estado']) =>
    papeles.filter(papel => papel.estado === estado && antes.papeles[llave(papel)] !== estado);

  // El que ya aprobó el encargado sólo le toca a quien firma.
  const deOtro = (papel: Papel) => decide && !leTocaAprobar(papel, autoriza);
  const listos = llegaron('listo');
  poner(
    'azul',
    nombres(listos.filter(papel => !deOtro(papel))),
    decide ? 'papel nuevo para que lo revises' : 'papel pasó su revisión',
    decide ? 'papeles nuevos para que los revises' : 'papeles pasaron su revisión',
  );
  poner(
    '',
    nombres(listos.filter(deOtro)),
    'ya lo aprobó el equipo: espera al socio que firma',
    'ya los aprobó el equipo: esperan al socio que firma',
  );
  poner(
    'warn',
    nombres(llegaron('por_corregir')),
    'con algo por corregir: lo corrige la compu que la lleva',
    'con algo por corregir: los corrige la compu que la lleva',
  );
  if (autoriza)
    poner(
      'warn',
      esperaSocio
        .filter(({ id }) => !antes.esperaSocio.includes(id))
        .map(({ id, que }) => que || id),
      'cosa espera que la autorices',
      'cosas esperan que las autorices',
    );
  // La foto que dejó una versión de antes no dice de qué compu es cada uno.
  const estaba = (p: Nuevo) => [p.llave, p.id].some(uno => antes.pendientes.includes(uno));
  const nuevos = pendientes.filter(p => !estaba(p) && !loEscribio(p, yo));
  const pesan = nuevos.filter(({ materialidad }) => pasaLaMaterialidad(materialidad)).length;
  const peso = pesan > 0 ? `: ${pesan} ${pesan === 1 ? 'pasa' : 'pasan'} la materialidad` : '';
  poner(
    pesan > 0 ? 'warn' : '',
    nuevos.map(({ id, titulo }) => titulo || id),
    `pendiente nuevo${peso}`,
    `pendientes nuevos${peso}`,
  );
  const aprobados = llegaron('revisado');
  const esMio = ({ aprobacion }: Papel) =>
    aprobacion?.a_distancia === true && yo !== null && aprobacion.quien === yo;
  poner(
    'ok',
    nombres(aprobados.filter(esMio)),
    'de lo que aprobaste a distancia ya se aplicó',
    'de lo que aprobaste a distancia ya se aplicaron',
  );
  poner(
    'ok',
    nombres(aprobados.filter(papel => !esMio(papel))),
    'ya lo aprobó el equipo',
    'ya los aprobó el equipo',
  );
  const conForma = papeles.filter(papel => {
    const suya = formas[llave(papel)];
    const seguia = papel.estado === 'revisado' && antes.papeles[llave(papel)] === 'revisado';
    return seguia && suya !== undefined && suya !== antes.formas?.[llave(papel)];
  });
  poner(
    '',
    nombres(conForma),
    `La copia en el legajo de un papel aprobado recibió ${RECIBIO_LA_FORMA}`,
    `Las copias en el legajo de ${conForma.length} papeles aprobados recibieron ${RECIBIO_LA_FORMA}`,
    false,
  );
  if (partes.length === 0) return null;
  return { horas: Math.floor(fuera / HORA), partes, gasto: null };
}
