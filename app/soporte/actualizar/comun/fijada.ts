// Una versión que espera a que termine una visita: el despacho puede pedir que una auditoría no cambie de
// herramienta a la mitad. Una obligatoria nunca espera.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ENTENDIDO } from './letrero.ts';
import type { Letrero, Revisada } from './registros.ts';
import { comparar, version as versionDe } from './versiones.ts';

export interface VisitaEnCurso {
  auditoria: string;
  ejercicio: string;
  visita: 'preliminar' | 'final';
  /** Cuándo termina. */
  cierra: string;
}

export interface Fijada {
  version: string;
  /** Al menos una. */
  visitas: readonly VisitaEnCurso[];
}

const CIERRA = {
  preliminar: 'al abrirse la visita final',
  final: 'al fecharse el informe',
} as const;

const suyo = (registro: unknown, clave: string): unknown =>
  esRegistro(registro) ? registro[clave] : null;

function visitaDe(delAnio: unknown, hoy: string): VisitaEnCurso['visita'] | null {
  const [visitas, legajo] = [suyo(delAnio, 'visitas'), suyo(delAnio, 'legajo')];
  const decidida = suyo(visitas, 'decidida');
  if (!esRegistro(decidida) || suyo(suyo(legajo, 'fechado'), 'fecha') || suyo(legajo, 'cerrado'))
    return null;
  const empezo = (cual: unknown) => {
    const fecha = suyo(cual, 'fecha');
    return typeof fecha === 'string' && fecha !== '' && fecha.slice(0, 10) <= hoy;
  };
  const { preliminar, final } = decidida;
  // Si es la única, queda abierta desde que se decide, aunque falten meses para su día.
  const conSuDia = !preliminar && suyo(final, 'fecha');
  if (conSuDia ? empezo(final) : suyo(visitas, 'abierta') === 'final') return 'final';
  return empezo(preliminar) ? 'preliminar' : null;
}

/** `avance`: el registro de lo que va de la auditoría; una que no se pudo leer no está en visita. `hoy`: «2026-11-09». */
export const visitasEnCurso = (
  auditorias: readonly { empresa?: string | null; avance: unknown }[],
  hoy: string,
): VisitaEnCurso[] =>
  auditorias.flatMap(({ empresa, avance }) => {
    const ejercicios = suyo(avance, 'ejercicios');
    return Object.entries(esRegistro(ejercicios) ? ejercicios : {})
      .sort(([uno], [otro]) => Number(uno) - Number(otro))
      .flatMap(([ejercicio, delAnio]) => {
        const visita = visitaDe(delAnio, hoy);
        if (!visita) return [];
        const auditoria = empresa || 'una auditoría';
        return [{ auditoria, ejercicio, visita, cierra: CIERRA[visita] }];
      });
  });

/** `reglas`: las del despacho, como las guarda esta compu. */
export function fijada(
  { estado, ultima }: Pick<Revisada, 'estado' | 'ultima'>,
  reglas: unknown,
  visitas: readonly VisitaEnCurso[],
): Fijada | null {
  const version = versionDe(ultima);
  if (estado !== 'nueva' || !version || visitas.length === 0) return null;
  if (suyo(reglas, 'fijar_version') !== true) return null;
  // La dejaron pasar, a ésa o a una más nueva.
  if ((comparar(suyo(reglas, 'pasa'), version) ?? -1) >= 0) return null;
  return { version, visitas };
}

export function textoFijada({ version, visitas }: Fijada): string {
  const { visita, auditoria, cierra } = visitas[0]!;
  const otras = visitas.length - 1;
  const mas = otras === 0 ? '' : otras === 1 ? ' (y otra)' : ` (y ${otras} más)`;
  return `Tu despacho fija la versión de Varemo mientras dura una visita: la ${version} espera a que termine la visita ${visita} de ${auditoria}${mas}, ${cierra}.`;
}

export const CORTO_FIJADA = 'Versión nueva · espera a que termine la visita';

/** `puede`: le toca dejarla pasar. */
export const letreroFijada = (una: Fijada, puede: boolean): Letrero => ({
  estado: 'fijada',
  obligatoria: false,
  version: una.version,
  novedades: [],
  mas: 0,
  faltan: null,
  sub: 'Versión nueva',
  titulo: `Varemo ${una.version} espera a que termine la visita`,
  texto: `${textoFijada(una)} Así la auditoría no cambia de herramienta a la mitad.`,
  nota: puede
    ? 'Si hace falta antes, puedes dejarla pasar: vale para todas las compus del despacho.'
    : 'Si hace falta antes, la deja pasar el titular del despacho o un socio.',
  botones: [
    ...(puede ? [{ accion: 'dejar_pasar', texto: 'Dejarla pasar' } as const] : []),
    ENTENDIDO,
  ],
});
