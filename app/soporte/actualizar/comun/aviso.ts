// Lo que se le dice a la persona de una versión nueva sin ponerle nada enfrente: el aviso de «Lo nuevo» y
// la pastilla de arriba.
import type { Revisada, VersionState } from './registros.ts';
import { deLaQueSeHabla } from './revisada.ts';

/** Se actualiza sola y la última vez no pudo: la intenta cada hora o, si ya vio que no abre, espera a la que sigue. */
export type Atorada = 'se intenta' | 'no abre';

export interface ComoSeInstala {
  /** La aplicación se actualiza sola. */
  automatica?: boolean;
  /** La nueva ya se bajó, y se puede instalar. */
  bajada?: boolean;
  atorada?: Atorada | null;
  /** Algo trabaja ahora. */
  ocupado?: boolean;
}

type Aviso = Pick<VersionState, 'aviso' | 'boton' | 'accion'>;

const SIN_BOTON = { boton: null, accion: null };
const LO_NUEVO = { boton: 'Ver lo nuevo', accion: 'lo_nuevo' } as const;

function deLaNueva(r: Revisada, { automatica, bajada, atorada }: ComoSeInstala): Aviso {
  const version = deLaQueSeHabla(r);
  if (automatica)
    return {
      aviso: `${bajada ? 'Hay una' : 'Bajando la'} versión nueva de Varemo (${version}): se instala al reabrir.`,
      ...LO_NUEVO,
    };
  if (atorada === 'no abre')
    return {
      aviso: `La versión nueva de Varemo (${version}) no abre en esta compu: sigues con la ${r.actual}, que funciona igual, hasta que haya otra.`,
      ...LO_NUEVO,
    };
  return {
    aviso: atorada
      ? `Todavía no se pudo bajar la versión nueva de Varemo (${version}): se intenta otra vez cada hora.`
      : `Hay una versión nueva de Varemo (${version}). Instálala cuando quieras.`,
    ...(r.descarga ? { boton: 'Bajarla', accion: 'descargar' } : LO_NUEVO),
  };
}

function botonDeLaObligatoria(
  { descarga }: Revisada,
  { automatica, bajada }: ComoSeInstala,
): Pick<Aviso, 'boton' | 'accion'> {
  if (automatica)
    return bajada
      ? { boton: 'Reabrir e instalar', accion: 'reabrir' }
      : { boton: 'Bajando la versión nueva…', accion: null };
  return descarga ? { boton: 'Bajar la versión nueva', accion: 'descargar' } : SIN_BOTON;
}

export function paraVer(r: Revisada, como: ComoSeInstala = {}): Aviso {
  if (r.estado === 'nueva') return deLaNueva(r, como);
  if (r.estado !== 'obligatoria') return { aviso: null, ...SIN_BOTON };
  const tuya = `Tu versión de Varemo (${r.actual}) ya no sirve con la nube`;
  return como.ocupado
    ? {
        aviso: `${tuya}. Deja que termine lo que está haciendo; después te pido actualizarla.`,
        ...SIN_BOTON,
      }
    : { aviso: `${tuya}: actualízala para seguir.`, ...botonDeLaObligatoria(r, como) };
}

/** `esperando`: la persona pidió que se instale al terminar lo que corre. */
export function avisoCorto(
  { estado, aviso }: Pick<VersionState, 'estado' | 'aviso'>,
  { automatica, ocupado, esperando }: ComoSeInstala & { esperando?: boolean } = {},
): string {
  if (!aviso) return '';
  if (esperando && ocupado) return 'Se actualiza al terminar';
  if (estado === 'obligatoria')
    return ocupado ? 'Actualiza Varemo al terminar' : 'Actualiza Varemo';
  return automatica ? 'Versión nueva · se instala al reabrir' : 'Hay una versión nueva';
}
