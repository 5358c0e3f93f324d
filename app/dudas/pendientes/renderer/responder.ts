// Mandar lo que la persona contesta a un pendiente, con lo que tuvo a la vista al contestarlo.

import { enLlanoConCitas } from '../../../asistente/chat/renderer/texto/markdown.ts';
import { DEL_ENCARGADO, DEL_SOCIO, decideEsta } from '../../../cimientos/nube/comun/decide.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  auxiliarEnEquipo,
  firmaEsta,
  sinAcceso,
  sinDespacho,
} from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alDecirQueSi, miNombre, soyYo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { verYa, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { CorreSola } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { porQueSinAcceso } from '../../../despacho/cuenta/renderer/acceso.ts';
import { horarioDeRutina } from '../../../fila/rutina/renderer/panel.ts';
import type { DeOtro } from '../comun/corregir.ts';
import { decideComoSocio, decideSiInsiste } from '../comun/le_toca.ts';
import { type LoDecide, pastillasDe, pastillasYaCerrado, YA_SE_CERRO } from '../comun/palabras.ts';
import type { Contestada, Pendiente } from '../comun/panel.ts';
import type { Repetido } from '../comun/peso.ts';
import type { Platicado } from '../comun/puente.ts';

/**
 * Lo que se le dice a quien no le toca decidirlo; null si le toca. Una plantilla corregida es de esta compu: la
 * decide quien la usa.
 */
export function quienLoDecide(p: Pendiente): string | null {
  const { yo = null, decide } = visor?.correcciones ?? {};
  if (p.delSocio && yo && !decideComoSocio(yo, decide?.caso)) return DEL_SOCIO;
  return !p.deUnaPlantilla && auxiliarEnEquipo() ? DEL_ENCARGADO : null;
}

/** Lo mismo, con una palabra. Lo que un socio le pidió al encargado lo puede aceptar en su copia, y no lo espera a él. */
export const aQuienLeToca: DeOtro = p => {
  const deOtro = quienLoDecide(p);
  if (deOtro === null) return soloVer?.papel === 'socio' && p.delEncargado ? 'encargado' : null;
  return deOtro === DEL_SOCIO ? 'socio' : 'encargado';
};

/** Los abiertos que esta persona puede decidir. */
export const losQueDecide = (): Pendiente[] =>
  (visor?.pendientes?.abiertas ?? []).filter(p => quienLoDecide(p) === null);

/** Si lo contestado se aplica solo, a su hora. En una copia, la rutina es de quien la lleva. */
export function correSola(): CorreSola {
  if (visor?.ejemplo) return null;
  if (soloVer) return soloVer.aMano ? 'allá' : true;
  const { modo, dias } = horarioDeRutina();
  return modo === 'sola' && dias.length > 0;
}

/** De lo que dependen sus pastillas, además de él: si vence hoy, a quién le toca y si la rutina corre sola. */
export const comoSeLeen = () => [
  hoyIso(),
  correSola(),
  visor?.correcciones?.decide?.caso,
  visor?.correcciones?.esEncargado,
];

/** Lo que se insistió en él se decide en «Lo que chocó con un aviso». */
export function quienDecideLoInsistido({ espera }: Pendiente): LoDecide {
  const { decide, esEncargado = false } = visor?.correcciones ?? {};
  if (!decide || !espera || espera === 'prueba') return 'otro';
  if (decide.caso === 'sin_nube') return 'nadie';
  return decideEsta(decide, esEncargado, { resuelve: { quien: espera } }) ? 'yo' : 'otro';
}

/** La respuesta es de esta persona: ya la dio, o le toca darla. Quien sólo mira una copia, como quien revisa su calidad, no la da. */
function esSuya(p: Pendiente): boolean {
  if (p.contestada) return soyYo(p.contestada.quien);
  return soloVer?.decide !== false && aQuienLeToca(p) === null;
}

/** Quien trabaja solo, sin la nube de un despacho, también la firma. */
const laFirma = () => firmaEsta() || sinDespacho();

/** Sus pastillas, como las lee la persona de esta compu. */
export const suyasDe = (p: Pendiente, repetido?: Repetido) =>
  yaCerrada()
    ? pastillasYaCerrado(p)
    : pastillasDe(p, {
        repetido,
        firma: laFirma(),
        sola: correSola(),
        suya: esSuya(p),
        decide: quienDecideLoInsistido(p),
      });

/** Por qué aquí ya no se contesta ninguno. A distancia lo dice la copia. */
export function yaNoSeContestan(): string | null {
  if (yaCerrada()) return YA_SE_CERRO;
  return sinAcceso && !soloVer ? porQueSinAcceso() : null;
}

export const loDecideOtro = (p: Pendiente): boolean =>
  yaNoSeContestan() !== null || quienLoDecide(p) !== null;

export const preguntaAsi = (p: Pendiente) =>
  preguntaDe(p.deUnaPlantilla ? 'asiPlantilla' : 'asiPendiente', {
    ...p,
    recomendacion: enLlanoConCitas(p.recomendacion),
    sola: correSola(),
  });

/** Como lo traerá el panel, que tarda un momento en volver a leerlo. */
export function yaContestado(p: Pendiente, contestada: Contestada): Pendiente {
  const { insiste = false, quien, razon = '' } = contestada;
  return {
    ...p,
    aviso: null,
    // Lo que aporta quien no lo decide lo deja esperando.
    ...(contestada.decide === false ? { aporto: contestada } : { contestada }),
    espera: insiste ? decideSiInsiste(p) : null,
    insistio: { quien, razon },
  };
}

/** Ya está anotado: su renglón lo dice. */
export const yaSeVe = (trabajo: Trabajo, id: string, contestada: Contestada): void =>
  verYa(trabajo, 'pendientes', pendientes => ({
    ...pendientes,
    abiertas: pendientes.abiertas.map(p => (p.id === id ? yaContestado(p, contestada) : p)),
  }));

/** `trabajo` es la auditoría en que se picó. Sin `platicado`, acepta lo que recomienda el asistente. Si no se pudo, falla con la frase. */
export async function responder(
  { id, titulo, observado, pregunta, recomendacion, contestada }: Pendiente,
  trabajo: Trabajo,
  quien = miNombre(),
  platicado?: Platicado & { texto: string },
): Promise<Contestada> {
  const { respuesta } = await alDecirQueSi(
    varemo.responderPendiente({
      trabajo,
      quien,
      id,
      recomendacion,
      eleccion: platicado ? 'platicado' : 'asi',
      texto: '',
      vista: contestada?.fecha ?? null,
      ...(platicado ?? { leido: { titulo, observado, pregunta } }),
    }),
  );
  almacen.setItem('varemo-quien', quien);
  yaSeVe(trabajo, id, respuesta);
  return respuesta;
}
