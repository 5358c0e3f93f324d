// El legajo de lo que no está en pantalla. Lo que un asistente termina por detrás, o lo que alguien aprueba desde su compu,
// también se abre en las demás: no espera a que la persona vuelva a esa auditoría.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { abiertosDe, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { avanceDe } from '../../../cimientos/panel/principal/avance.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';

const POR_APROBAR = 'Por aprobar/';
const OTRA_VEZ = 10 * MINUTO;

/** Los terminados que no están en el legajo como van hoy. */
async function faltan(
  trabajo: string,
  ejercicio: string,
  papeles: readonly Papel[],
): Promise<boolean> {
  const indice = await puerta.leerJson(join(trabajo, '_control', 'legajo.json'));
  const suyo = esRegistro(indice) && esRegistro(indice[ejercicio]) ? indice[ejercicio] : {};
  const estan = new Set(
    Object.entries(suyo).map(
      ([lugar, una]) =>
        `${esRegistro(una) && una.tipo === 'papel' && una.corrida} ${lugar.startsWith(POR_APROBAR)}`,
    ),
  );
  return papeles.some(({ corrida, estado }) => !estan.has(`${corrida} ${estado === 'listo'}`));
}

/** `armar` contesta si quedó al día. */
export function crearDetras({
  abierta,
  registro,
  armar,
}: Pick<Base, 'abierta' | 'registro'> & { armar: (trabajo: string) => Promise<boolean> }) {
  /** Con qué papeles se armó ya cada uno, y hasta cuándo basta: el que no se puede poner al día no se arma cada minuto. */
  const armados = new Map<Trabajo, { como: string; hasta: number }>();
  let revisando = false;

  async function revisar(trabajo: string, ejercicio: string): Promise<void> {
    if (trabajo === abierta() && ejercicio === (await registro.ejercicioEnVista(trabajo))) return;
    const papeles = ((await avanceDe(trabajo, ejercicio))?.papeles ?? []).filter(
      ({ corrida, estado }) => corrida && (estado === 'listo' || estado === 'revisado'),
    );
    const como = JSON.stringify(papeles.map(({ corrida, estado }) => [corrida, estado]));
    const cual = comoTrabajo(trabajo, ejercicio);
    const antes = armados.get(cual);
    if (antes?.como === como && Date.now() < antes.hasta) return;
    if (!(await faltan(trabajo, ejercicio, papeles))) return;
    const quedo = await armar(trabajo);
    armados.set(cual, { como, hasta: quedo ? Number.POSITIVE_INFINITY : Date.now() + OTRA_VEZ });
  }

  return async (): Promise<void> => {
    if (revisando) return;
    revisando = true;
    try {
      for (const { trabajo, alta } of await registro.auditoriasDeLaCompu())
        for (const ejercicio of await abiertosDe(trabajo, alta).catch(() => []))
          await enElAno(trabajo, ejercicio, () => revisar(trabajo, ejercicio)).catch(() => {});
    } finally {
      revisando = false;
    }
  };
}
