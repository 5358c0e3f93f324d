// Lo que la nube dice de las versiones que hay: se le pregunta al abrir, cada hora y al volver el internet, y
// sólo se recuerda mientras la aplicación esté abierta. Aquí también se decide si una visita la detiene.
import type { Datos } from '../../../cimientos/nube/comun/registros.ts';
import type { RegistroDeActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { version as preguntar } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { type Fijada, fijada, type VisitaEnCurso } from '../comun/fijada.ts';
import type { Revisada } from '../comun/registros.ts';
import { estadoDe } from '../comun/revisada.ts';
import { comparar } from '../comun/versiones.ts';
import type { Actualizador } from './actualizador.ts';

interface Piezas {
  /** La versión que corre. */
  actual: string;
  foto: boolean;
  sistema: Pick<Sistema, 'instalada' | 'entorno'>;
  nube: Pick<Nube, 'configNube' | 'urlNube'>;
  actualizacion: RegistroDeActualizacion;
  actualizador: Pick<Actualizador, 'buscar' | 'fijar' | 'revisarRetiradas' | 'version'>;
  visitas: (hoy: string) => Promise<readonly VisitaEnCurso[]>;
  /** Ya se sabe algo: se le dice a la página. */
  alRevisar: () => unknown;
  ahora: () => Date;
}

export function crearRevision(piezas: Piezas) {
  const { actual, sistema, nube, actualizador, ahora } = piezas;
  // Una copia de desarrollo no le pregunta a la nube de verdad.
  const pregunta = !piezas.foto && (sistema.instalada || Boolean(sistema.entorno.VAREMO_NUBE_URL));
  let dicho: Datos | null = null;
  let detenida: Fijada | null = null;
  let turno: Promise<unknown> = Promise.resolve();

  const revisada = (): Revisada => estadoDe(actual, dicho);

  async function revisar(): Promise<void> {
    // Sin respuesta vale la de antes.
    dicho = (await preguntar((await nube.configNube()) ?? { url: nube.urlNube() })) ?? dicho;
    await decidir();
  }

  async function decidir(): Promise<void> {
    const enCurso = await piezas.visitas(hoyIso(ahora()));
    const r = revisada();
    detenida = fijada(r, piezas.actualizacion.leer().reglas, enCurso);
    // Si la que ya se bajó tampoco llega a la mínima, instalarla pediría actualizar otra vez: se espera a la que sí.
    const { version } = actualizador;
    const noLlega = comparar(version, r.minima) === -1;
    actualizador.revisarRetiradas(noLlega ? [...r.retiradas, version] : r.retiradas);
    actualizador.fijar(detenida !== null);
    if (!detenida && (r.estado === 'nueva' || r.estado === 'obligatoria'))
      actualizador.buscar(r.ultima, r.canal);
    await piezas.alRevisar();
  }

  /** Una tras otra: la que empezó antes nunca decide con lo que se supo después. */
  function enTurno(hacer: () => Promise<void>): Promise<void> {
    if (!pregunta) return Promise.resolve();
    const esta = turno.then(hacer);
    turno = esta.catch(() => {});
    return esta;
  }

  /** Una visita detiene la versión nueva en cuanto empieza, y la suelta en cuanto termina, sin esperar a la hora siguiente. */
  async function revisarVisitas(): Promise<void> {
    const r = revisada();
    if (r.estado !== 'nueva') return;
    const enCurso = await piezas.visitas(hoyIso(ahora()));
    const toca = fijada(r, piezas.actualizacion.leer().reglas, enCurso);
    if (JSON.stringify(toca) !== JSON.stringify(detenida)) await enTurno(decidir);
  }

  return {
    /** Lo último que dijo, entero. */
    versionNube: () => dicho,
    revisada,
    /** La que espera a que termine una visita. */
    versionFijada: () => detenida,
    revisarVersion: () => enTurno(revisar),
    revisarVisitas,
    /** Con lo que ya dijo la nube: quien pide que una visita detenga la versión puede salir enseguida. */
    decidirOtraVez: () => enTurno(decidir),
  };
}
