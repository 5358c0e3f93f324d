// El legajo de lo que no está en pantalla. Lo que un asistente termina por detrás, o lo que alguien aprueba desde su compu,
// también se abre en las demás: no espera a que la persona vuelva a esa auditoría.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { siCambio } from '../../../cimientos/carpetas/principal/si_cambio.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { abiertosDe, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { avanceDe } from '../../../cimientos/panel/principal/avance.ts';
import { comoTrabajo, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';

const POR_APROBAR = 'Por aprobar/';

/**
 * Los terminados que no están en el legajo como van hoy. Con `enLaNube`, tampoco están los que todavía no tienen ahí su dirección:
 * OneDrive tarda en subirlos, y con ella se abren a distancia.
 */
async function faltan(
  trabajo: string,
  ejercicio: string,
  papeles: readonly Papel[],
  enLaNube: boolean,
): Promise<boolean> {
  const indice = await puerta.leerJson(join(trabajo, '_control', 'legajo.json'));
  const suyo = esRegistro(indice) && esRegistro(indice[ejercicio]) ? indice[ejercicio] : {};
  const estan = new Set(
    Object.entries(suyo).map(([lugar, una]) => {
      const esta = esRegistro(una) && una.tipo === 'papel' && (una.liga || !enLaNube);
      return `${esta && una.corrida} ${lugar.startsWith(POR_APROBAR)}`;
    }),
  );
  return papeles.some(({ corrida, estado }) => !estan.has(`${corrida} ${estado === 'listo'}`));
}

/** Los años en que se terminó un cambio sin verlos: mientras no llegue a su legajo, en las demás compus sigue abierto. */
const conCambioSinCopiar = siCambio(dicho => {
  const ejercicios = esRegistro(dicho) && esRegistro(dicho.ejercicios) ? dicho.ejercicios : {};
  return Object.entries(ejercicios).flatMap(([ejercicio, suyo]) => {
    const legajo = esRegistro(suyo) && esRegistro(suyo.legajo) ? suyo.legajo : {};
    const falta = registros(legajo.cambios).some(uno => uno.estado === 'hecho' && !uno.copiado);
    return falta ? [ejercicio] : [];
  });
});
const losSinCopiar = (trabajo: string) =>
  conCambioSinCopiar(join(trabajo, '_control', 'avance.json'));

/** `armar` contesta en cuánto se hace otra vez, aunque nada cambie; null si quedó al día. */
export function crearDetras({
  abierta,
  avisarAuditorias,
  registro,
  armar,
  conMicrosoft,
}: Pick<Base, 'abierta' | 'avisarAuditorias' | 'registro'> & {
  armar: (trabajo: string) => Promise<number | null>;
  /** Esta compu puede pedir direcciones: sin eso no van a llegar, y nadie las espera. */
  conMicrosoft: () => Promise<boolean>;
}) {
  /** Con qué papeles y cambios se armó ya cada uno, y hasta cuándo basta: el que no se puede poner al día no se arma cada minuto. */
  const armados = new Map<Trabajo, { como: string; hasta: number }>();
  let revisando = false;

  async function revisar(trabajo: string, ejercicio: string, alta: Alta): Promise<void> {
    if (trabajo === abierta() && ejercicio === (await registro.ejercicioEnVista(trabajo))) return;
    const avance = await avanceDe(trabajo, ejercicio);
    const papeles = (avance?.papeles ?? []).filter(
      ({ corrida, estado }) => corrida && (estado === 'listo' || estado === 'revisado'),
    );
    const sinCopiar = (await losSinCopiar(trabajo)).includes(ejercicio);
    const como = JSON.stringify([
      avance?.legajo?.cambios,
      ...papeles.map(({ corrida, estado }) => [corrida, estado]),
    ]);
    const cual = comoTrabajo(trabajo, ejercicio);
    const antes = armados.get(cual);
    const yaSeArmo = antes?.como === como;
    if (yaSeArmo && Date.now() < antes.hasta) return;
    const enLaNube = !alta.prueba && !avance?.legajo?.cerrado && (await conMicrosoft());
    if (!yaSeArmo && !sinCopiar && !(await faltan(trabajo, ejercicio, papeles, enLaNube))) return;
    const otraVez = await armar(trabajo);
    // La lista todavía lo dice abierto: sólo ve cerrarse los del año que se mira.
    if (sinCopiar) avisarAuditorias();
    armados.set(cual, { como, hasta: Date.now() + (otraVez ?? Number.POSITIVE_INFINITY) });
  }

  return async (): Promise<void> => {
    if (revisando) return;
    revisando = true;
    try {
      for (const { trabajo, alta } of await registro.auditoriasDeLaCompu()) {
        const tocan = await Promise.all([abiertosDe(trabajo, alta), losSinCopiar(trabajo)]).catch(
          () => [],
        );
        for (const ejercicio of ejerciciosDe(alta))
          if (tocan.flat().includes(ejercicio))
            await enElAno(trabajo, ejercicio, () => revisar(trabajo, ejercicio, alta)).catch(
              () => {},
            );
      }
    } finally {
      revisando = false;
    }
  };
}
