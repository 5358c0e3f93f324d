// Contestar algo de otra compu. Lo contestado se ve en ese momento, sin esperar a que el panel vuelva a llegar.

import type { DesdeUnaCopia } from '../../../cimientos/panel/comun/a_distancia.ts';
import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  auxiliarEnEquipo,
  firmaEsta,
  firmaOtro,
} from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, laQueSeVe, miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { repintarVisor, verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { type PendienteEnPantalla, paraLaPantalla } from '../comun/pantalla.ts';
import type { Contestado, RespuestaAlEquipo } from '../comun/puente.ts';
import type { CompuDelEquipo, DeOtra, Respondida } from '../comun/registros.ts';

export const esperaDeEquipo = () => visor?.equipo?.espera ?? null;

/** El socio que firma también decide lo suyo; en una copia, otro mientras no diga quién es, y nadie que sólo la mire. */
const comoQuien = () =>
  soloVer
    ? {
        soloLee: !soloVer.decide,
        copiaDeSocio: soloVer.papel === 'socio',
        socio: soloVer.papel === 'socio' && !firmaOtro(),
        firma: firmaEsta(),
      }
    : { socio: firmaEsta(), firma: firmaEsta() };

/** Lo que la persona contestó desde que abrió la aplicación: su auditoría y su llave. */
const recien = new Set<string>();

/** Lo que espera en las otras compus de la auditoría que se ve. */
export const loDeLasOtras = () =>
  paraLaPantalla(esperaDeEquipo(), {
    auxiliar: auxiliarEnEquipo(),
    cerrada: yaCerrada(),
    noCorre,
    recien: llave => recien.has(`${laQueSeVe()}|${llave}`),
    ...comoQuien(),
  });

/** El mismo pendiente, como está ahora; nada si ya no espera en su compu. */
export const frescoDeEquipo = (llave: string): PendienteEnPantalla | undefined =>
  loDeLasOtras()
    .compus.flatMap(({ pendientes }) => pendientes)
    .find(uno => uno.llave === llave);

/** Un pendiente, una pregunta o un papel de otra compu, como la persona lo tuvo a la vista. */
export interface DeOtraCompu {
  deOtra: DeOtra;
  clase: 'pendiente' | 'pregunta' | 'papel';
  id: string;
  huella?: string;
  corrida?: string | null;
  entregado?: Record<string, string>;
  /** Los pendientes de ese papel. */
  abiertos?: string[];
  nombre?: string;
  /** Lo que recomendaba cuando se contestó. */
  recomendacion?: string | null;
}

type Eleccion = Pick<
  RespuestaAlEquipo,
  'eleccion' | 'texto' | 'confirmado' | 'sinAbrir' | 'sinFuentes'
>;

const LISTAS = {
  pendiente: ['pendientes'],
  pregunta: ['preguntas'],
  papel: ['papeles', 'por_hacer'],
} as const;

function yaSeVe(trabajo: Trabajo, { clase, deOtra, id }: DeOtraCompu, respondida: Respondida) {
  const conElla = (c: CompuDelEquipo): CompuDelEquipo => {
    const suyas = LISTAS[clase].map(lista => [
      lista,
      (c[lista] ?? []).map(uno =>
        uno.id === id && uno.respondida?.rid !== respondida.rid ? { ...uno, respondida } : uno,
      ),
    ]);
    return { ...c, ...Object.fromEntries(suyas) };
  };
  verYa(trabajo, 'equipo', equipo => {
    if (!equipo.espera) return equipo;
    const compus = equipo.espera.compus.map(c => (c.compu === deOtra.compu ? conElla(c) : c));
    return { ...equipo, espera: { ...equipo.espera, compus } };
  });
}

function comoDecision(
  { clase, deOtra, huella, id, recomendacion = null }: DeOtraCompu,
  { eleccion, texto = '' }: Eleccion,
): DesdeUnaCopia | null {
  const va = { compu: deOtra.compu, texto };
  const vio = { recomendacion, ...(huella && { leido: huella }) };
  if (clase === 'pregunta')
    return {
      ...va,
      tipo: 'contestar',
      objeto: { pregunta: id },
      eleccion,
      vio,
      titulo: `Contestar ${id}`,
    };
  const objeto = { pendiente: id };
  if (clase !== 'pendiente') return null;
  if (eleccion === 'asi')
    return { ...va, tipo: 'asi_pendiente', objeto, vio, titulo: `“Así” en ${id}` };
  return eleccion === 'platica'
    ? { ...va, tipo: 'platica_pendiente', objeto, titulo: `Platicar ${id}` }
    : null;
}

/** Viendo una copia, lo contestado viaja por la nube a la compu que lo tiene. */
async function desdeLaCopia(x: DeOtraCompu, eleccion: Eleccion): Promise<Contestado> {
  const d = comoDecision(x, eleccion);
  if (!d) return { error: 'Eso se decide en la compu que lo tiene.' };
  try {
    await aDistancia.decidir?.(d);
  } catch (falla) {
    return { error: (falla as { paraLaPersona: string }).paraLaPersona };
  }
  const fecha = new Date().toISOString();
  return { ok: true, respuesta: { rid: fecha, quien: null, fecha } as Respondida, para: null };
}

/** Cuántas veces lo que la persona contestó cambió algo de lo que ve. */
export let contestadas = 0;

/** `trabajo` es la auditoría en que se picó. Contesta también por qué no, si no se pudo. */
export async function pedirAlEquipo(
  x: DeOtraCompu,
  { eleccion, texto = '', ...mas }: Eleccion,
  trabajo: Trabajo,
): Promise<Contestado> {
  const { abiertos: pendientes, clase, corrida, deOtra, entregado, huella, id, nombre } = x;
  const dicho = soloVer
    ? await desdeLaCopia(x, { eleccion, texto })
    : await varemo.responderEquipo({
        trabajo,
        compu: deOtra.compu,
        clase,
        id,
        eleccion,
        texto,
        quien: miNombre(),
        ...mas,
        vio: {
          ...(huella && { huella }),
          ...(corrida && { corrida }),
          ...(pendientes && { pendientes }),
          ...(entregado && eleccion === 'aprobar' && { entregado }),
        },
        ...(nombre && { nombre }),
      });
  if ('otraVersion' in dicho) {
    // El panel ya la trajo.
    contestadas++;
    repintarVisor('equipo');
  }
  if ('respuesta' in dicho) {
    contestadas++;
    const { rid, quien, fecha, sin_nube = false } = dicho.respuesta;
    recien.add(`${trabajo}|${deOtra.compu}:${clase}:${id}`);
    const suya = { rid, quien: quien ?? null, fecha, eleccion, texto, sin_nube };
    yaSeVe(trabajo, x, { ...suya, mia: true, estado: 'por_aplicar' });
  }
  return dicho;
}

/** Si no se pudo, falla con la frase para la persona. */
export const responderDeEquipo = (
  x: DeOtraCompu,
  eleccion: Eleccion,
  trabajo = laQueSeVe(),
): Promise<Exclude<Contestado, { error: string }>> =>
  alDecirQueSi(pedirAlEquipo(x, eleccion, trabajo)) as Promise<
    Exclude<Contestado, { error: string }>
  >;
